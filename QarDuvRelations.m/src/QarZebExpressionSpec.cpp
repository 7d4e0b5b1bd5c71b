/*
 * Reads and writes the texts, the state and the language version of an expression as attributes of
 * its feature, without a copy in memory. Read and Write are the common way for the texts, and
 * SetBody also stamps the current parser version, which GetParserVersion later returns so that an
 * old text can be told from a new one. The accessors ask for the feature anew and cope with its
 * absence: reading then gives an empty or null result or a default, and writing an attribute does
 * nothing.
 */
#include "QarIAlias.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarIZebSpecImpl.h"
#include "QarZebEngine.h"
#include "QarZebExpressionBase.h"
#include "QarZebRecordChange.h"
#include "QarZebSpecKeys.h"

// The texts of an expression that is saved with its document. They live on its feature, the body with the version of
// the language in which it is written.
class QarZebExpressionSpec : public QarZebExpressionBase, public virtual QarIZebSpecImpl
{
    QAR_CLASS(QarZebExpressionSpec, QarZebExpressionBase, QarIZebSpecImpl)
  public:
    QarUnicodeString GetName() const override { return QarAliasOf(GetImpl(0)); }
    void SetName(const QarUnicodeString& name) override;
    QarUnicodeString GetComment() const override { return Read(QARZEB_SPECKEY_comment); }
    void SetComment(const QarUnicodeString& comment) override;
    QarUnicodeString GetParam() const override { return Read(QARZEB_SPECKEY_param); }
    // Records no change and leaves the parser version alone, unlike SetComment and SetBody
    // respectively.
    void SetParam(const QarUnicodeString& declaration) override { Write(QARZEB_SPECKEY_param, declaration); }
    QarUnicodeString GetBody() const override { return Read(QARZEB_SPECKEY_body); }
    void SetBody(const QarUnicodeString& body) override;
    unsigned int GetOpened() const override;
    void SetOpened(unsigned int information) override;
    QarIZebType_var GetType() const override;
    QarIZebRelationFactory_var GetFactory() const override;
    int GetParserVersion() const override;

    QarBaseUnknown* GetUnderlyingObject() const override { return nullptr; }

  private:
    // Null once the feature is deleted.
    QarISpecAttrAccess_var Feature() const { return GetImpl(0); }
    // An empty text may mean that nothing is written or that the feature is gone; callers can't
    // tell the two apart.
    QarUnicodeString Read(const QarISpecAttrKey_var& key) const;
    // Gives no sign when the feature is gone and the text is therefore lost.
    void Write(const QarISpecAttrKey_var& key, const QarUnicodeString& text);
    void UpgradeParserVersion();
};
QAR_EXTENSION(QarZebExpressionSpec, "Expression");

// Added to a feature with its first body. Lives as long as the process, like the constants of other keys.
static const QarISpecAttrKey_var& ParserVersionKey =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get("ParserVersion", TCInteger));

QarUnicodeString QarZebExpressionSpec::Read(const QarISpecAttrKey_var& key) const
{
    const QarISpecAttrAccess_var feature = Feature();
    return feature ? feature->GetString(key) : QarUnicodeString();
}

void QarZebExpressionSpec::Write(const QarISpecAttrKey_var& key, const QarUnicodeString& text)
{
    if (const QarISpecAttrAccess_var feature = Feature()) feature->SetString(key, text);
}

void QarZebExpressionSpec::SetName(const QarUnicodeString& name)
{
    if (const QarIAlias_var alias = GetImpl(0)) alias->SetAlias(name);
    // Recorded after the new name is set, and also when the feature has no alias to set.
    QarZebRecordChange(QarISpecObject_var(Feature()), QarZebChangeKind::Change, "QarZebNaming::SetNameInternal");
}

void QarZebExpressionSpec::SetComment(const QarUnicodeString& comment)
{
    Write(QARZEB_SPECKEY_comment, comment);
    QarZebRecordChange(QarISpecObject_var(Feature()), QarZebChangeKind::Change,
                       "QarZebExpressionSpec::SetCommentInternal");
}

void QarZebExpressionSpec::SetBody(const QarUnicodeString& body)
{
    Write(QARZEB_SPECKEY_body, body);
    // Belongs to each new body. Without it a text in today's language would be read by the rules
    // of the version stored earlier, or of version 1 if none was.
    UpgradeParserVersion();
}

unsigned int QarZebExpressionSpec::GetOpened() const
{
    const QarISpecAttrAccess_var feature = Feature();
    return feature ? feature->GetInteger(QARZEB_SPECKEY_opened) : 0;
}

void QarZebExpressionSpec::SetOpened(unsigned int information)
{
    if (const QarISpecAttrAccess_var feature = Feature())
        feature->SetInteger(QARZEB_SPECKEY_opened, static_cast<int>(information));
}

QarIZebType_var QarZebExpressionSpec::GetType() const
{
    // The start-up from which the feature was instantiated serves as its type, the reverse of how
    // the factory creates an expression from a type.
    const QarISpecObject_var feature = Feature();
    return feature ? feature->GetStartUp() : NULL_var;
}

QarIZebRelationFactory_var QarZebExpressionSpec::GetFactory() const
{
    const QarISpecObject_var feature = Feature();
    // Null also when the container doesn't offer the factory's interface.
    return feature ? feature->GetFeatContainer() : NULL_var;
}

int QarZebExpressionSpec::GetParserVersion() const
{
    constexpr int beforeVersionsWereStored = 1;

    // Wins over the stored version, even for a feature that is deleted.
    if (QarJuxForceLastParserVersion) return QarJuxParserVersion;
    const QarISpecAttrAccess_var feature = Feature();
    // The attribute is looked for first, since a feature whose body was never set through SetBody
    // may lack it. Such a feature answers 1.
    const bool isStored = feature && feature->HasAttribute(ParserVersionKey);
    return isStored ? feature->GetInteger(ParserVersionKey) : beforeVersionsWereStored;
}

void QarZebExpressionSpec::UpgradeParserVersion()
{
    const QarISpecAttrAccess_var feature = Feature();
    if (!feature) return;
    // Must come before the value is set, as older features don't have the attribute. Name and kind
    // are taken from the key, so that the key finds what was added.
    QarISpecObject_var(feature)->AddAttribute(ParserVersionKey->GetName(), ParserVersionKey->GetKind());
    feature->SetInteger(ParserVersionKey, QarJuxParserVersion);
}
