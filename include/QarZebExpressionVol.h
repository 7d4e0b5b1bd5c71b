/*
 * Keeps the four texts and the flags of a formula in ordinary members, so they last only as long
 * as the object. The setters just store: nothing is parsed here, and a new body leaves the flags
 * of the former one in place until SetOpened replaces them.
 */
#pragma once

#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebEngine.h"
#include "QarZebExpressionBase.h"

// The texts of a formula that belongs to no document.
class QarZebExpressionVol : public QarZebExpressionBase
{
    QAR_CLASS(QarZebExpressionVol, QarZebExpressionBase)
  public:
    // The comment comes last here, and all four have the same type, so a mixed-up order still
    // compiles.
    QarZebExpressionVol(const QarUnicodeString& name, const QarUnicodeString& declaration, const QarUnicodeString& body,
                        const QarUnicodeString& comment)
        : name_(name), declaration_(declaration), body_(body), comment_(comment)
    {
    }

    QarUnicodeString GetName() const override { return name_; }
    void SetName(const QarUnicodeString& name) override { name_ = name; }
    QarUnicodeString GetComment() const override { return comment_; }
    void SetComment(const QarUnicodeString& comment) override { comment_ = comment; }
    QarUnicodeString GetParam() const override { return declaration_; }
    void SetParam(const QarUnicodeString& declaration) override { declaration_ = declaration; }
    QarUnicodeString GetBody() const override { return body_; }
    void SetBody(const QarUnicodeString& body) override { body_ = body; }
    unsigned int GetOpened() const override { return opened_; }
    // Replaces all flags at once: with 0x100 stored, passing 0x200 leaves 0x200, not 0x300.
    void SetOpened(unsigned int information) override { opened_ = information; }
    QarIZebRelationFactory_var GetFactory() const override { return QarParmDictionary::GetVolatileFactory(); }
    int GetParserVersion() const override { return QarJuxParserVersion; }

  private:
    QarUnicodeString name_, declaration_, body_, comment_;
    unsigned int opened_ = 0;
};
