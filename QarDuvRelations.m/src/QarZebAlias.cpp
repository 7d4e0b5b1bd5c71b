#include "QarIAlias.h"
#include "QarIJuxReaction.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarKnownNames.h"
#include "QarMsgCatalog.h"
#include "QarSpecAttrKey.h"
#include "QarSpecObjServices.h"
#include "QarZebParmServices.h"
#include "QarZebReaders.h"
#include "QarZebRecordChange.h"

// The name that the user gives to a knowledge object. Until then, and after an empty one, it is the display name.
class QarZebAlias : public virtual QarIAlias
{
    QAR_CLASS(QarZebAlias, QarBaseUnknown)
  public:
    void SetAlias(const QarUnicodeString& alias) override;
    QarUnicodeString GetAlias() const override;

  protected:
    // Null once it is deleted.
    QarISpecObject_var Feature() const { return GetImpl(0); }
    void Record(const char* label) const { QarZebRecordChange(Feature(), QarZebChangeKind::Change, label); }
};

class QarZebRelationAliasExt : public QarZebAlias
{
    QAR_CLASS(QarZebRelationAliasExt, QarZebAlias, QarIAlias)
  public:
    void SetAlias(const QarUnicodeString& alias) override;
};
QAR_EXTENSION(QarZebRelationAliasExt, "Relation", "ConstraintSatisfaction");

// A set directly below the root of its document always has the same name.
class QarZebRelationSetAlias : public QarZebAlias
{
    QAR_CLASS(QarZebRelationSetAlias, QarZebAlias, QarIAlias)
  public:
    void SetAlias(const QarUnicodeString& alias) override;
    QarUnicodeString GetAlias() const override;

  protected:
    virtual const char* KeyOfDefault() const { return "Relations"; }

  private:
    bool IsAtTop() const;
};
QAR_EXTENSION(QarZebRelationSetAlias, "RelationSet");

class QarZebParameterSetAlias : public QarZebRelationSetAlias
{
    QAR_CLASS(QarZebParameterSetAlias, QarZebRelationSetAlias, QarIAlias)
  public:
    QarUnicodeString GetAlias() const override;

  protected:
    const char* KeyOfDefault() const override { return "Parameters"; }
};
QAR_EXTENSION(QarZebParameterSetAlias, "ParameterSet");

// A reaction names its action, too, unless that is a script which others call by its name.
class QarJuxAliasExt : public QarZebAlias
{
    QAR_CLASS(QarJuxAliasExt, QarZebAlias, QarIAlias)
  public:
    void SetAlias(const QarUnicodeString& alias) override;
};
QAR_EXTENSION(QarJuxAliasExt, "JuxMacrosSet", "OptOptimizationSet", "juxVBScript", "juxAction", "juxReaction",
              "Expression", "OptMultiConstraint");

// Every knowledge object

// Lives as long as the process, like the constants of other keys.
static const QarISpecAttrKey_var& AliasKey = *new QarISpecAttrKey_var(QarSpecAttrKey::Get("ZebAliasName", TCText));

// Documents find these by the display name that they gave them.
static bool KeepsDisplayName(const QarISpecObject_var& feature) { return feature->IsSubTypeOf("JuxMacrosSet"); }

void QarZebAlias::SetAlias(const QarUnicodeString& alias)
{
    const QarISpecObject_var feature = Feature();
    if (!feature) return;
    feature->AddAttribute(AliasKey->GetName(), AliasKey->GetKind());
    QarISpecAttrAccess_var(feature)->SetString(AliasKey, alias);
    if (alias.GetLengthInChar() && !KeepsDisplayName(feature)) feature->SetDisplayName(alias); // by which it is found
    QarKnownNames::Change(*feature);
    QarZebTellReaders(feature, QarZebNews::Name);
}

QarUnicodeString QarZebAlias::GetAlias() const
{
    const QarISpecObject_var feature = Feature();
    if (!feature) return {};
    const QarUnicodeString alias = QarISpecAttrAccess_var(feature)->GetString(AliasKey);
    return alias.GetLengthInChar() ? alias : feature->GetDisplayName();
}

// Relations

void QarZebRelationAliasExt::SetAlias(const QarUnicodeString& alias)
{
    QarZebAlias::SetAlias(alias);
    Record("Relation/ConstraintSatisfaction : change name");
}

// Sets

bool QarZebRelationSetAlias::IsAtTop() const
{
    const QarISpecObject_var set = Feature(), father = set ? set->GetFather() : set;
    return father && father == QarZebParmServices::GetLocalLiteralsRoot(set, NULL_var);
}

void QarZebRelationSetAlias::SetAlias(const QarUnicodeString& alias)
{
    const QarISpecObject_var set = Feature();
    if (!set || (IsAtTop() && !QarSpecIsClipSource(set->GetFeatContainer()))) return;
    QarZebAlias::SetAlias(alias);
    Record("QarZebRelationSetAlias::SetAlias");
}

QarUnicodeString QarZebRelationSetAlias::GetAlias() const
{
    const QarISpecObject_var set = Feature();
    const bool hasDefault = set && (!set->GetFather() || IsAtTop());
    return hasDefault ? QarGetNlsString("QarMethodName", KeyOfDefault()) : QarZebAlias::GetAlias();
}

QarUnicodeString QarZebParameterSetAlias::GetAlias() const
{
    const bool isExternal = QarZebParmServices::IsExternalParameterSet(Feature());
    return isExternal ? QarGetNlsString("QarMethodName", "ExternalParameters") : QarZebRelationSetAlias::GetAlias();
}

// Actions, reactions, scripts and their sets

void QarJuxAliasExt::SetAlias(const QarUnicodeString& alias)
{
    QarZebAlias::SetAlias(alias);
    if (const QarIAlias_var action = QarOwnActionOf(Feature())) action->SetAlias(alias);
    Record("VBScript/MacroSet/Action/Reaction modified");
}
