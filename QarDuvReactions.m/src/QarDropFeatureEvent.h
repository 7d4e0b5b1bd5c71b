#pragma once

#include "QarIBehaviourRoot.h"
#include "QarISpecObject.h"
#include "QarMathPoint.h"
#include "QarNotification.h"
#include "QarosBase.h"

#include <optional>

QAR_INTERFACE(QarDropFeatureEvent, QarosBase);

// A feature was dropped on others. Sent on the dropped feature, and given to the scripts of its behaviours.
class QarDropFeatureEvent : public QarNotification, public virtual QarosBase, public virtual QarIBehaviourRoot
{
    QAR_CLASS(QarDropFeatureEvent, QarNotification, QarDropFeatureEvent, QarIBehaviourRoot)
  public:
    // `point`: where the feature was dropped; null when that isn't known.
    QarDropFeatureEvent(const QarISpecObject_var& dropped, const QarListValQarISpecObject_var& targets,
                        const QarMathPoint* point);
    QarDropFeatureEvent(const QarISpecObject_var& dropped, const QarISpecObject_var& target, const QarMathPoint* point)
        : QarDropFeatureEvent(dropped, QarListValQarISpecObject_var{target}, point)
    {
    }

    const QarISpecObject_var& GetDroppedSpecObject() const { return dropped_; }
    const QarListValQarISpecObject_var& GetTargets() const { return targets_; }
    bool HasCoordinates() const { return point_.has_value(); }
    QarMathPoint GetCoordinates() const { return point_.value_or(QarMathPoint(0, 0, 0)); }

    // For scripts

    HRESULT GetDroppedFeature(QarosBase*& feature);
    // The first target that answers the interface of that name.
    HRESULT GetTargetOfType(BSTR interfaceName, QarosBase*& target);
    HRESULT HasCoordinates(bool& has);
    // E_FAIL without point.
    HRESULT GetX(double& x) { return Get(&QarMathPoint::GetX, x); }
    HRESULT GetY(double& y) { return Get(&QarMathPoint::GetY, y); }
    HRESULT GetZ(double& z) { return Get(&QarMathPoint::GetZ, z); }

    HRESULT get_Application(QarBaseDispatch*& application) override;
    HRESULT get_Parent(QarBaseDispatch*& parent) override;
    HRESULT get_Name(BSTR& name) override;
    HRESULT put_Name(BSTR) override { return E_ABORT; }
    HRESULT GetItem(BSTR name, QarBaseDispatch*& item) override;

    const IID& GetClassID() override { return IID_QarosBase; }
    const char* GetClassNameW() override { return QarosBase::ClassName(); }
    QarBaseDispatch* GetRoot() override;

  private:
    HRESULT Get(double (QarMathPoint::*coordinate)() const, double& value) const;

    const QarISpecObject_var dropped_;
    const QarListValQarISpecObject_var targets_;
    const std::optional<QarMathPoint> point_;
};
