/*
 * Reads and writes the named attributes of a pointer by passing each request on to the parameter
 * that it points at. Both directions find the attribute by name and call the same access function,
 * whose first argument is True for reading and False for writing.
 */
#include "QarZebParmPointerVolatileInstance.h"

#include "QarIValue.h"
#include "QarZebExprServices.h"
#include "QarZebMethodFactory.h"
#include "QarZebValueAttribute.h"

QAR_EXTENSION(QarZebParmPointerVolatileInstance, "QarZebParmPointerVolatile");

static const QarZebValueAttribute* Find(const QarUnicodeString& name)
{
    const QarZebValueAttribute* attribute = QarZebValueAttribute::Find(name);
    // An attribute that isn't marked for pointers counts as unknown here.
    return attribute && attribute->Has(QarZebValueAttribute::OfPointers) ? attribute : nullptr;
}

QarIZebParm_var QarZebParmPointerVolatileInstance::Pointed() const { return QarZebExprServices::ObjectIn(GetImpl(0)); }

QarIType* QarZebParmPointerVolatileInstance::Type() const
{
    const QarIZebParm_var pointer = GetImpl(0);
    return pointer ? QarGive(QarIType_var(pointer->Type())) : nullptr;
}

QarIValue* QarZebParmPointerVolatileInstance::GetValue(const QarUnicodeString& name) const
{
    const QarZebValueAttribute* attribute = Find(name);
    const QarIZebParm_var pointed = Pointed();
    if (!attribute || !pointed) return nullptr;
    // A read fills a new parameter of the attribute's type, which gets its unit before access
    // stores the value.
    const QarIZebParm_var value = QarZebMethodFactory::myFactory_.CreateParm("", attribute->type);
    if (attribute->Has(QarZebValueAttribute::UnitOfOwner)) QarZebValueAttribute::GiveUnit(pointed, value);
    attribute->access(QarZeb::True, pointed, value, NULL_var);
    return QarGive(QarIValue_var(value));
}

HRESULT QarZebParmPointerVolatileInstance::SetValue(const QarUnicodeString& name, const QarIValue_var& value)
{
    const QarZebValueAttribute* attribute = Find(name);
    const QarIZebParm_var pointed = Pointed(), given = value;
    // An unset value is refused like an unknown name, so nothing is written from it.
    if (!attribute || !pointed || !given || !given->IsSet()) return E_FAIL;
    return attribute->access(QarZeb::False, pointed, given, NULL_var);
}
