#pragma once

#include "QarIZebRelationFactory.h"
#include "QarIZebType.h"
#include "QarZebContext.h"

// What an expression object stores: its texts, and what was found out when it got them.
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
    // Flags that tell what was found out: the constants QarZebSigInfo…, as in signatures.
    virtual unsigned int GetOpened() const = 0;
    virtual void SetOpened(unsigned int information) = 0;
    virtual QarIZebType_var GetType() const { return QarZebContext::ValuationType; }
    // The factory that makes copies of the object.
    virtual QarIZebRelationFactory_var GetFactory() const = 0;
    // Version of the language in which the texts are written.
    virtual int GetParserVersion() const = 0;
};
