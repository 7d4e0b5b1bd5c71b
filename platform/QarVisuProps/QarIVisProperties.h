#pragma once

#include "QarNotification.h"
#include "QarPathElement.h"

QAR_INTERFACE(QarIVisProperties);

// How an object looks: what one kind of property says.
class QarVisPropertiesValues
{
  public:
    void GetColor(int& red, int& green, int& blue) const
    {
        red = red_;
        green = green_;
        blue = blue_;
    }
    void SetColor(int red, int green, int blue, int = 0)
    {
        red_ = red;
        green_ = green;
        blue_ = blue;
    }

    int GetLayer() const { return layer_; }
    // They are numbered from 0.
    HRESULT SetLayer(int layer) { return layer < 0 ? E_FAIL : Set(layer_, layer); }
    // 0 and 2 shown, 1 hidden.
    int GetShow() const { return show_; }
    HRESULT SetShow(int show) { return Set(show_, show); }
    // Not 0: can be picked.
    int GetPick() const { return pick_; }
    HRESULT SetPick(int pick) { return Set(pick_, pick); }

  private:
    static HRESULT Set(int& place, int value)
    {
        place = value;
        return S_OK;
    }

    int red_ = 0, green_ = 0, blue_ = 0;
    int layer_ = 0, show_ = 0, pick_ = 1;
};

// Answered by objects whose looks can be chosen. Property kinds: 0 colour, 6 layer, 7 show, 8 pick. The last three
// belong to the whole object, which is geometry kind 0; a colour belongs to one of the kinds 1 to 5.
class QarIVisProperties : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIVisProperties)

    // Whether the object has geometry of that kind.
    virtual int IsDefined(int geometryKind) = 0;
    virtual HRESULT ReadProperties(QarVisPropertiesValues& values, int propertyKind, int geometryKind) = 0;
    virtual HRESULT WriteProperties(const QarVisPropertiesValues& values, int propertyKind, int geometryKind) = 0;
};

// An object got other looks.
class QarModifyVisProperties : public QarNotification
{
    QAR_CLASS(QarModifyVisProperties, QarNotification)
  public:
    QarModifyVisProperties(const QarBaseUnknown_var& object, QarPathElement* path, int geometryKind, int propertyKind,
                           const QarVisPropertiesValues& values)
        : object_(object), path_(path), geometryKind_(geometryKind), propertyKind_(propertyKind), values_(values)
    {
    }

    QarBaseUnknown_var GetObject() const { return object_; }
    QarPathElement* GetPath() const { return path_; }
    int GetGeometryKind() const { return geometryKind_; }
    int GetPropertyKind() const { return propertyKind_; }
    const QarVisPropertiesValues& GetValues() const { return values_; }

  private:
    QarBaseUnknown_var object_;
    QarVar<QarPathElement> path_;
    int geometryKind_, propertyKind_;
    QarVisPropertiesValues values_;
};
