/*
 * Implements a type as a node in a chain of super types and decides which argument types fit. A
 * question of kinship climbs the chain through IsaKindOf until it meets the type asked for or
 * passes the top. The tests for real, boolean, integer and string keep their answer in the node,
 * which holds because nothing here changes the super type after construction.
 */
#include "QarZebVolatileType.h"

#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebMKSUnit.h"

QarZebVolatileType::QarZebVolatileType(const QarUnicodeString& name, const QarUnicodeString& label,
                                       const QarIZebType_var& super, const QarIZebMKSUnit_var& mks)
    : name_(name),
      label_(label.GetLengthInChar() ? label : name),
      super_(super),
      mks_(mks ? mks : QarZebMKSUnit::Unknown())
{
}

QarZeb::Boolean QarZebVolatileType::FulfillArgumentType(const QarIZebType_var& given, const QarIZebType_var& declared)
{
    if (!given || !declared) return QarZeb::False;
    // Who binds a variable that has no type yet gives it one first.
    if (given == QarParmDictionary::VoidType || given == QarZebContext::UndeterminedType) return given == declared;
    if (declared == QarZebContext::ObjectType || given->IsaKindOf(declared)) return QarZeb::True;
    // Only the evaluation can tell whether the value fits.
    if (given == QarZebContext::UndefinedType) return declared != QarParmDictionary::VoidType;
    // Results of arithmetic are typed as numbers; whether they measure the right thing is for the unit check.
    const bool isArithmetic = given == QarParmDictionary::RealType || given == QarParmDictionary::IntegerType ||
                              given == QarParmDictionary::DimensionType;
    // So a Real passes where a kind of DimensionType is declared, but a given type that merely
    // derives from one of the three doesn't.
    return isArithmetic && declared->IsaKindOf(QarParmDictionary::DimensionType);
}

QarZeb::Boolean QarZebVolatileType::IsaKindOf(const QarUnicodeString& name) const
{
    return IsaKindOf(QarTypeRegistry::Get().FindType(name));
}

QarZeb::Boolean QarZebVolatileType::IsaKindOf(const QarIZebType_var& type) const
{
    // Also catches a name for which the registry finds no type, and a constant that isn't set yet.
    if (!type) return QarZeb::False;
    return type == this || (super_ && super_->IsaKindOf(type));
}

QarZeb::Boolean QarZebVolatileType::IsaReal() const { return isReal_.Get(*this, QarParmDictionary::RealType); }
QarZeb::Boolean QarZebVolatileType::IsaBoolean() const { return isBoolean_.Get(*this, QarParmDictionary::BooleanType); }
QarZeb::Boolean QarZebVolatileType::IsaInteger() const { return isInteger_.Get(*this, QarParmDictionary::IntegerType); }
QarZeb::Boolean QarZebVolatileType::IsaString() const { return isString_.Get(*this, QarParmDictionary::StringType); }

QarIZebType_var QarZebVolatileType::BaseType() const
{
    if (IsaKindOf(QarParmDictionary::DimensionType)) return QarParmDictionary::RealType;
    return this;
}

QarIType* QarZebVolatileType::SuperType() const
{
    // The local handle gives up its reference on return, so the caller gets one of its own. At the
    // top the result is null.
    const QarIType_var super = super_;
    if (super) super->AddRef();
    return super;
}
