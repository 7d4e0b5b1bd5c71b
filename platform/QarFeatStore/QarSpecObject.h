#pragma once

#include "LifeCycleObject.h"
#include "QarIAlias.h"
#include "QarIContainer.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecObject.h"

#include <variant>
#include <vector>

// The main object of every feature. It holds its components; they know their father, and outlive it only in the hands
// of others.
class QarSpecObject : public virtual QarISpecObject,
                      public virtual QarISpecAttrAccess,
                      public virtual QarIAlias,
                      public virtual LifeCycleObject
{
    QAR_CLASS(QarSpecObject, QarBaseUnknown, QarISpecObject, QarISpecAttrAccess, QarIAlias, LifeCycleObject)
  public:
    // A start-up; features are instantiated from it.
    explicit QarSpecObject(QarMetaClass* lateType) { SetLateType(lateType); }
    ~QarSpecObject() override;

    const char* IsA() const override;

    QarUnicodeString GetName() const override { return name_; }
    void SetName(const QarUnicodeString& name) override { name_ = displayName_ = name; }
    QarUnicodeString GetDisplayName() const override { return displayName_; }
    void SetDisplayName(const QarUnicodeString& name) override { displayName_ = name; }
    void SetAlias(const QarUnicodeString& alias) override { alias_ = alias; }
    QarUnicodeString GetAlias() const override { return alias_.GetLengthInChar() ? alias_ : displayName_; }
    QarUnicodeString GetType() const override { return IsA(); }
    int IsSubTypeOf(const QarUnicodeString& lateType) const override;
    QarISpecObject_var GetStartUp() const override { return startUp_; }
    QarISpecObject_var GetReference() const override { return reference_; }
    QarISpecObject_var GetFather() const override { return father_; }
    // Features live in memory only, each as long as a handle or its father holds it.
    QarIContainer_var GetFeatContainer() const override { return NULL_var; }
    QarISpecObject_var Instanciate(const QarUnicodeString& name, const QarIContainer_var& container, int = 0) override;
    QarISpecAttribute_var AddAttribute(const QarUnicodeString& name, int kind, int elementKind = 0,
                                       int quality = 0) override;
    void RemoveAttribute(const QarUnicodeString& name) override;
    QarListValQarBaseUnknown_var* ListAttributes() const override;
    HRESULT Remove(const QarISpecObject_var& feature, int = 0) override;

    QarISpecAttrKey_var GetKey(const QarUnicodeString& name) const override;
    int HasAttribute(const QarISpecAttrKey_var& key) const override { return Find(key) != nullptr; }
    int HasValue(const QarISpecAttrKey_var& key) const override { return GetListSize(key) != 0; }
    void ClearValue(const QarISpecAttrKey_var& key) override;
    int GetQuality(const QarISpecAttrKey_var& key) const override;
    void SetQuality(const QarISpecAttrKey_var& key, int quality) override;
    int GetListSize(const QarISpecAttrKey_var& key) const override;

    QarUnicodeString GetString(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetString(const QarISpecAttrKey_var& key, const QarUnicodeString& value, int index = 0) override;
    int GetInteger(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetInteger(const QarISpecAttrKey_var& key, int value, int index = 0) override;
    double GetReal(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetReal(const QarISpecAttrKey_var& key, double value, int index = 0) override;
    int GetBoolean(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetBoolean(const QarISpecAttrKey_var& key, int value, int index = 0) override;
    QarISpecObject_var GetSpecObject(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& value, int index = 0) override;
    QarBaseUnknown_var GetObject(const QarISpecAttrKey_var& key, int index = 0) const override;
    HRESULT SetObject(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& value, int index = 0) override;

    QarListValQarUnicodeString* GetStrings(const QarISpecAttrKey_var& key) const override;
    HRESULT SetStrings(const QarISpecAttrKey_var& key, const QarListValQarUnicodeString& values) override;
    QarListValQarISpecObject_var* GetSpecObjects(const QarISpecAttrKey_var& key,
                                                 const char* interfaceName = nullptr) const override;
    int Locate(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& object) const override;
    HRESULT RemoveElement(const QarISpecAttrKey_var& key, int index) override;
    HRESULT RemoveSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& object, int keep = 0) override;
    void MoveSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& object, int index) override;

    // Deletes the feature and its components. Extensions that override it end with this one.
    HRESULT remove(int closing) override;

  private:
    using Objects = std::vector<QarBaseUnknown_var>;
    using Texts = std::vector<QarUnicodeString>;

    // A single value is a list of one entry, an unset one is empty.
    struct Attribute {
        QarISpecAttrKey_var key;
        int kind; // of the value, or of the entries of a list
        bool isList;
        int quality;
        std::variant<std::vector<int>, std::vector<double>, Texts, Objects> values;
    };

    const Attribute* Find(const QarISpecAttrKey_var& key) const;
    Attribute* Find(const QarISpecAttrKey_var& key);
    template <class Value>
    Value Read(const QarISpecAttrKey_var& key, int index) const;
    template <class Value>
    HRESULT Write(const QarISpecAttrKey_var& key, const Value& value, int index);

    Objects Children() const;
    bool IsChild(const QarBaseUnknown_var& object) const;
    bool IsBelow(const QarSpecObject* other) const;
    void LeaveFather();
    void DeleteIfChild(const QarBaseUnknown_var& object);

    QarUnicodeString name_, displayName_, alias_;
    QarISpecObject_var startUp_, reference_;
    QarSpecObject* father_ = nullptr;
    std::vector<Attribute> attributes_;
    bool removing_ = false;
};
