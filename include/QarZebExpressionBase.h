#pragma once

#include "QarIZebRelationFactory.h"
#include "QarIZebType.h"
#include "QarZebContext.h"

// What an expression object keeps of itself: its texts, and what the last parse that counted found out.
class QarZebExpressionBase : public virtual QarBaseUnknown
{
    QAR_CLASS(QarZebExpressionBase, QarBaseUnknown)
  public:
    virtual QarUnicodeString GetName() const = 0;
    virtual void SetName(const QarUnicodeString& name) = 0;
    virtual QarUnicodeString GetComment() const = 0;
    virtual void SetComment(const QarUnicodeString& comment) = 0;
    // The declaration of the arguments, as "(x : #In #Real) : #Real".
    virtual QarUnicodeString GetParam() const = 0;
    virtual void SetParam(const QarUnicodeString& declaration) = 0;
    virtual QarUnicodeString GetBody() const = 0;
    virtual void SetBody(const QarUnicodeString& body) = 0;
    // The information word of the signature.
    virtual unsigned int GetOpened() const = 0;
    virtual void SetOpened(unsigned int information) = 0;
    virtual QarIZebType_var GetType() const { return QarZebContext::ValuationType; }
    // Makes copies.
    virtual QarIZebRelationFactory_var GetFactory() const = 0;
    // Version of the language in which the texts are written.
    virtual int GetParserVersion() const = 0;
};
