#pragma once

#include "QarIAlias.h"
#include "QarISpecObject.h"
#include "QarIZebTerm.h"
#include "QarZebBasicAdapter.h"
#include "TestRelation.h"

// A relation as a document has it: a feature with a name, a comment and parameters, which owns its expression.
class StoredRelation : public TestRelation, public QarZebBasicAdapter, public virtual QarIAlias
{
    QAR_CLASS(StoredRelation, TestRelation, QarIAlias, QarIAllowUserInfo)
  public:
    StoredRelation() : TestRelation("") {}

    void SetAlias(const QarUnicodeString& alias) override { QarISpecObject_var(this)->SetDisplayName(alias); }
    QarUnicodeString GetAlias() const override { return QarISpecObject_var(this)->GetDisplayName(); }
    QarUnicodeString Show() const override { return GetAlias(); }
    void SetComment(const QarUnicodeString& comment) override { QarZebBasicAdapter::SetComment(comment); }
    void Add(const QarIZebParm_var& parameter, QarIZebArg::Mode) override { parameters_.Append(parameter); }
    QarListValQarBaseUnknown_var* Parameters() const override { return &parameters_; }

  private:
    mutable QarListValQarBaseUnknown_var parameters_;
};

class StoredExpression : public virtual QarIZebExpression
{
    QAR_CLASS(StoredExpression, QarBaseUnknown, QarIZebExpression)
  public:
    QarUnicodeString Name() const override { return ""; }
    void Rename(const QarUnicodeString&) override {}
    QarUnicodeString Show() const override { return body_; }
    QarIZebType_var Type() const override { return NULL_var; }
    QarUnicodeString Comment() const override { return ""; }
    void SetComment(const QarUnicodeString&) override {}
    UserAccessMode UserAccess() const override { return AccessFull; }
    void SetUserAccess(UserAccessMode) override {}

    QarIZebSignature_var Signature() override { return NULL_var; }
    QarUnicodeString Body() const override { return body_; }
    void SetBody(const QarUnicodeString&, const QarUnicodeString& body) override { body_ = body; }
    // The formal arguments are a1, a2 and so on.
    QarUnicodeString ViewBody(const QarListValQarUnicodeString& names) override
    {
        QarUnicodeString text = body_;
        for (int i = 1; i <= names.Size(); ++i)
            text.ReplaceAll("a" + QarUnicodeString::BuildFromNum(i, "%d"), names[i]);
        return text;
    }
    QarIZebExpression_var Copy() override { return NULL_var; }
    void Replace(const QarIZebTerm_var&) override {}
    void Replace(const QarIZebExpression_var&) override {}
    QarZeb::Boolean CanBeEdited() const override { return QarZeb::True; }
    QarZeb::Boolean CanBeEvaluated() override { return QarZeb::True; }
    QarZeb::Boolean UsesExternalFunctions() const override { return QarZeb::False; }
    QarZeb::Boolean IsBroken() override { return QarZeb::False; }
    QarZeb::Boolean IsTimeConsuming() const override { return QarZeb::False; }

  private:
    QarUnicodeString body_;
};

// The expression of a new relation, which the caller holds.
QarIZebExpression_var MakeExpression(QarISpecObject_var& relation, const char* name, const char* body);
