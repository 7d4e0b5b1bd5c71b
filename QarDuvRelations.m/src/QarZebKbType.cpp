/*
 * Answers questions about the type of a knowledge feature from its metaclass, its start-up and,
 * for instances, its declared type. Isa asks for exactly the same metaclass, while the IsaKindOf
 * forms also accept more general types, and IsaSortOf brings the same answer to the kernel's type
 * interface. A start-up and the features made from it use the same code, so the methods must work
 * for both.
 */
#include "QarIInstance.h"
#include "QarISpecObject.h"
#include "QarIType.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarMetaClass.h"
#include "QarParmDictionary.h"
#include "QarSpecObjServices.h"
#include "QarZebEquationContext.h"
#include "QarZebRaiseExc.h"

// The type of the knowledge that users make: relations, sets, sheets, reactions. Each feature answers for its late
// type, as does the start-up, under which the dictionary knows the type.
class QarZebKbType : public virtual QarIZebType, public virtual QarIType
{
    QAR_CLASS(QarZebKbType, QarBaseUnknown, QarIZebType, QarIType)
  public:
    QarUnicodeString Name() const override { return GetMetaObject()->GetName(); }
    QarUnicodeString Show() const override { return Name(); }
    QarUnicodeString UserName() const override { return QarISpecObject_var(this)->GetDisplayName(); }
    // The value of such a parameter is the feature itself, so there is no separate type for it.
    QarIZebType_var GetValueType() const override { return this; }
    QarIZebMKSUnit_var MKS() const override;
    QarZeb::Boolean Isa(const QarIZebType_var& type) const override;
    QarZeb::Boolean IsaKindOf(const QarUnicodeString& name) const override;
    QarZeb::Boolean IsaKindOf(const QarIZebType_var& type) const override;
    QarZeb::Boolean IsaReal() const override { return QarZeb::False; }
    QarZeb::Boolean IsaBoolean() const override { return QarZeb::False; }
    QarZeb::Boolean IsaInteger() const override { return QarZeb::False; }
    QarZeb::Boolean IsaString() const override { return QarZeb::False; }

    // A kernel type without the engine's interface becomes null in the conversion, and IsaKindOf
    // then raises the error for a null pointer.
    unsigned char IsaSortOf(const QarIType_var& type) const override { return IsaKindOf(QarIZebType_var(type)); }
    QarIType* SuperType() const override;
};

QAR_EXTENSION(QarZebKbType, "Relation", "DictionnaryType", "RelationSet", "OptOptimizationSet", "ParameterSet",
              "DTSheet", "BehaviourBase", "OptAlgorithm", "juxVBScript", "juxReaction", "ConstraintSatisfaction",
              "Loop", "EquivalentDimensions");

namespace
{
// The start-up of lists is the kernel's own type, which exists before the engine. Lists are left to the engine: one of
// the two classes answers for an object, never both.
class QarZebListKbType : public QarZebKbType
{
    QAR_CLASS(QarZebListKbType, QarZebKbType)
};
QAR_EXTENSION(QarZebListKbType, "ListType");

// A list has a start-up, but the start-up of lists has none. It gets 0 here, so this class doesn't
// answer for it.
int IsList(const QarBaseUnknown_var& object) { return !!QarISpecObject_var(object)->GetStartUp(); }
// Stated for both interfaces, as the class offers both; with one left out, the start-up would
// still get that interface from here.
QAR_CONDITION(QarZebListKbType, QarIZebType, &IsList);
QAR_CONDITION(QarZebListKbType, QarIType, &IsList);
} // namespace

QarIZebMKSUnit_var QarZebKbType::MKS() const
{
    const QarIZebParmFactory_var factory = QarZebEquationContext::GetDictionary()->GetParmFactory();
    return factory ? factory->CreateMKSUnit() : QarIZebMKSUnit_var();
}

QarZeb::Boolean QarZebKbType::Isa(const QarIZebType_var& type) const
{
    if (!type) QarZebRaiseExc::RaiseNullPtrAccess();
    // A derived metaclass isn't enough here, in contrast to IsaKindOf.
    return GetMetaObject() == type->GetMetaObject();
}

QarZeb::Boolean QarZebKbType::IsaKindOf(const QarUnicodeString& name) const
{
    const QarIZebType_var type = QarZebEquationContext::GetDictionary()->FindType(name, "", 1);
    // A name that the dictionary doesn't know gives False, whereas a null type passed directly
    // raises an error.
    return type && IsaKindOf(type);
}

QarZeb::Boolean QarZebKbType::IsaKindOf(const QarIZebType_var& type) const
{
    if (!type) QarZebRaiseExc::RaiseNullPtrAccess();
    // The general feature type accepts whatever this class answers for, without a look at the
    // metaclass.
    if (type == QarParmDictionary::FeatureType || GetMetaObject()->IsAKindOf(type->GetMetaObject()))
        return QarZeb::True;
    // What follows asks about declared feature types, so a type such as that of a real number ends
    // here.
    if (!type->IsaKindOf(QarParmDictionary::FeatureType)) return QarZeb::False;
    // Under which texts know the objects.
    const QarIInstance_var instance = GetImpl(0);
    // An object that is no instance has no declared type and isn't of the wanted kind.
    const QarIType_var declared = instance ? QarTake(instance->Type()) : QarIType_var();
    return declared && declared->IsaSortOf(type);
}

QarIType* QarZebKbType::SuperType() const
{
    const QarIType_var super = QarSpecObjServices::GetSuperType(GetImpl(0));
    // The chain of super types ends in the general feature type rather than in null. The caller
    // gets a raw pointer through QarGive, the counterpart of QarTake.
    return QarGive(super ? super : QarIType_var(QarParmDictionary::FeatureType));
}
