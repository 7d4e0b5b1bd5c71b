#pragma once

#include "QarISpecFollower.h"
#include "QarSpecObject.h"
#include "QarSysWeakRef.h"
#include "QarZebParmBase.h"
#include "QarZebReaders.h"

#include <vector>

// A stored parameter: extension of a feature whose attributes keep all that it knows, so that undo, saving and copying
// need nothing of it. The name that the user gave is the feature's display name, the role its own name. Base of the
// engine's list parameter.
class QarZebParmAdapter : public QarZebParmBase, public virtual QarISpecFollower
{
    QAR_CLASS(QarZebParmAdapter, QarZebParmBase, QarISpecFollower)
  public:
    QarZebParmAdapter();

    // A new parameter without value. One of a feature type is the placeholder of a deleted feature.
    static QarIZebParm_var Make(const QarIContainer_var& container, const QarIZebType_var& type,
                                const QarUnicodeString& name);

    QarUnicodeString Name() const override;
    void Rename(const QarUnicodeString& name) override;
    QarZeb::Boolean IsNamed() const override;
    QarUnicodeString Pathname(const QarIParmPublisher_var& publisher,
                              QarUnicodeString* rootName = nullptr) const override;
    QarUnicodeString RelativeName(const QarIParmPublisher_var& publisher) const override;
    QarUnicodeString InternalRole() const override;
    void SetInternalRole(const QarUnicodeString& role) override;
    void SetFamily(const QarUnicodeString& family) override;
    QarUnicodeString Family() const override;

    QarZeb::Boolean IsConst() const override;
    void SetConst(QarZeb::Boolean constant) override;
    UserAccessMode UserAccess() const override;
    void SetUserAccess(UserAccessMode mode) override;
    QarZeb::Boolean IsHidden() const override;
    void SetHidden(const QarZeb::Boolean& hidden) override;
    int Visibility() const override;
    void SetVisibility(int visibility) override;

    void SetMinimumTolerance(double tolerance) override;
    void SetMaximumTolerance(double tolerance) override;
    double GetMinimumTolerance() const override;
    double GetMaximumTolerance() const override;
    int Exist() const override;

    QarIParmValuator_var Relation() const override;
    void SetRelation(const QarIParmValuator_var& valuator, QarZeb::Boolean strong) override;
    QarListValQarBaseUnknown_var* ImpactedRelations(int flag) const override;
    QarZeb::Boolean SetMKS(const QarIZebMKSUnit_var& unit) override;

    void ChangeComponentState(int from, int to) override;
    void AttributesChanged() override;
    void BeingDeleted() override;

  protected:
    QarSpecObject& Feature() const { return *feature_; }
    virtual QarIZebType_var StoredType() const;
    void ValueChanged() override;
    void LimitsChanged() override;

    // Takes on what the attributes of that feature tell. Without `canWrite` they stay as they are.
    void ShowAttributesOf(QarSpecObject& feature, bool canWrite);
    // Attributes that tell what texts read of a parameter: the type, which comes first, the value and all details.
    static const std::vector<QarISpecAttrKey_var>& ShownKeys();

  private:
    std::optional<QarZebInst> StoredValue() const;
    void ReadValue();
    void ReadLimits();
    void StoreValue();
    int Rights() const;
    void SetRights(int bits, int value);
    template <class Detail>
    void SetDetail(const QarISpecAttrKey_var& key, const Detail& value, QarZebNews news = QarZebNews::Content);

    QarSpecObject* feature_ = nullptr;
    // What drives the parameter, unless an attribute tells. Relations may lie in other documents, where an undo here
    // changes nothing: they take their outputs themselves.
    QarBaseUnknown_WR relation_;
};
