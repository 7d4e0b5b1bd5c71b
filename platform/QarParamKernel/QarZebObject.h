/*
 * Answers questions about the type by passing them on to Type(), so that a derived class gets them
 * all by supplying that one method.
 */
#pragma once

#include "QarIZebType.h"

// Base of expression components: something with a type and a name. Tests go to Type().
class QarZebObject : public virtual QarBaseUnknown
{
    QAR_CLASS(QarZebObject, QarBaseUnknown)
  public:
    virtual QarIZebType_var Type() const = 0;
    // This and the tests below go through the result of Type() without testing it for null.
    virtual QarZeb::Boolean Isa(const QarIZebType_var& type) const { return Type()->Isa(type); }
    virtual QarZeb::Boolean IsaKindOf(const QarIZebType_var& type) const { return Type()->IsaKindOf(type); }
    virtual QarZeb::Boolean IsaBoolean() const { return Type()->IsaBoolean(); }
    virtual QarZeb::Boolean IsaInteger() const { return Type()->IsaInteger(); }
    virtual QarZeb::Boolean IsaString() const { return Type()->IsaString(); }
    virtual QarUnicodeString Name() const = 0;
    // A class whose Name() falls back to something else for unnamed objects has to override this,
    // or the fallback counts as a name.
    virtual QarZeb::Boolean IsNamed() const { return Name().GetLengthInChar() > 0; }
    virtual QarUnicodeString Show() const = 0;
    virtual void Rename(const QarUnicodeString& name) = 0;
    // "<type> name".
    virtual QarUnicodeString Identify() const = 0;
};
