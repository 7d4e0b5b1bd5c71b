/*
 * Holds a name with its type and refuses a null type.
 */
#include "QarZebExprComponent.h"

#include "QarZebRaiseExc.h"

QarZebExprComponent::QarZebExprComponent(const QarIZebType_var& type, const QarUnicodeString& name)
    : name_(name), type_(type)
{
    if (!type_) QarZebRaiseExc::RaiseNullPtrAccess();
}
