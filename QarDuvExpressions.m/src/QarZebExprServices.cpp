/*
 * Offers what the other classes need to know about loops, types, names, copies and events. The
 * loop functions share one stack of iteration numbers, from which an identifier is made. The
 * questions about types let an object speak for itself before they fall back on the type of the
 * parameter that holds it. Events are declared in the type dictionary and looked up there by name
 * when they are sent, so the language is loaded before either.
 */
#include "QarZebExprServices.h"

#include "LifeCycleObject.h"
#include "QarGlobalFunctions.h"
#include "QarIParmVariable.h"
#include "QarIProxyObject.h"
#include "QarISpecObject.h"
#include "QarITypeDictionary.h"
#include "QarIZebFeature.h"
#include "QarIZebInst.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebInst.h"
#include "QarZebMethodDictionary.h"
#include "QarZebParameterPath.h"
#include "QarZebParmFunctions.h"
#include "QarZebValueServices.h"
#include "QarZebVolatileType.h"

#include <algorithm>
#include <array>
#include <optional>

// Both are null until somebody sets them. IsPointer allows for this and answers no as long as
// there is no pointer type.
QarIType_var QarZebExprServices::PointerType, QarZebExprServices::ValuePointerType;
int QarZebExprServices::LanguageVersion = 2;
QarRawCollint QarZebExprServices::_LoopLevels;
int QarJuxVersion16 = 1;

// Loops

void QarZebExprServices::IncreaseLoopLevel() { _LoopLevels.Append(0); }

void QarZebExprServices::DecreaseLoopLevel()
{
    // A call too many finds the stack empty and does nothing.
    if (_LoopLevels.Size()) _LoopLevels.RemovePosition(_LoopLevels.Size());
}

void QarZebExprServices::SetCurrentLoopIteration(int iteration)
{
    // Positions count from 1, so the size is the place of the innermost loop. The outer loops keep
    // their numbers.
    if (_LoopLevels.Size()) _LoopLevels[_LoopLevels.Size()] = iteration;
}

QarUnicodeString QarZebExprServices::ComputeLoopIdentifier()
{
    QarUnicodeString identifier;
    // The outermost loop comes first: iteration 2 outside and 5 inside give "2-5-", and no loop
    // gives an empty text. The dash keeps "1-12-" apart from "11-2-".
    for (const int iteration : _LoopLevels) identifier += QarNumberText(iteration) + "-";
    return identifier;
}

// Types

unsigned char QarZebExprServices::AreCompatibleTypes(const QarUnicodeString& a, const QarUnicodeString& b)
{
    // Pairs of names that count as the same type, in either order. Two equal names match no pair
    // and give false, so that comparison is left to the caller.
    constexpr std::array<std::pair<const char*, const char*>, 4> sameTypes = {{{"DTSheet", "DTSheetType"},
                                                                               {"OrvelAction", "juxAction"},
                                                                               {"VBScript", "juxVBScript"},
                                                                               {"OrvelLaw", "ZebLaw"}}};
    return std::ranges::any_of(sameTypes, [&](const auto& names) {
        return (a == names.first && b == names.second) || (a == names.second && b == names.first);
    });
}

QarZeb::Boolean QarZebExprServices::CanBeValuatedBy(const QarIZebType_var& a, const QarIZebType_var& b)
{
    // The arguments change places: a can take a value of b when b fulfils what a asks for.
    return QarZebVolatileType::FulfillArgumentType(b, a);
}

QarZeb::Boolean QarZebExprServices::FulfillArgumentType(const QarIZebType_var& a, const QarIZebType_var& b)
{
    return QarZebVolatileType::FulfillArgumentType(a, b);
}

bool QarZebExprServices::FitsResult(const QarIZebType_var& variable, const QarIZebType_var& argument)
{
    constexpr auto object = QarZebInst::Kind::Object;
    // An object on either side is let through without comparing the types.
    if (QarZebInst::KindOf(variable) == object || QarZebInst::KindOf(argument) == object) return true;
    // An integer type may count as a kind of real, and then the test of kinds alone would let 2.7
    // go into an integer variable.
    const bool cutsOffDecimals = variable->IsaInteger() && argument == QarParmDictionary::RealType;
    return variable->IsaKindOf(argument) && !cutsOffDecimals;
}

QarIZebType_var QarZebExprServices::ValueType(const QarIZebParm_var& parameter)
{
    const QarIZebType_var type = parameter->Type();
    // The undefined type says nothing about the content, so the value is asked. Without a value
    // the undefined type is the answer.
    const QarIZebInst_var value = type == QarZebContext::UndefinedType ? parameter->Value() : QarIZebInst_var();
    return value ? value->Type() : type;
}

QarIZebType_var QarZebExprServices::DeclaredType(const QarIZebParm_var& parameter)
{
    const QarIParmVariable_var variable = parameter;
    const QarIZebType_var declared = variable ? variable->GetVariableType() : QarIZebType_var();
    // Falls back on the present type for whatever is no variable or was declared without a type.
    return declared ? declared : parameter->Type();
}

bool QarZebExprServices::IsKind(const QarIZebType_var& type, const QarIZebType_var& kind)
{
    // Copes with null on either side; IsPointer copes only with a missing pointer type and needs a
    // type to ask.
    return type && kind && type->IsaKindOf(kind);
}

bool QarZebExprServices::IsPointer(const QarIZebType_var& type)
{
    const QarIZebType_var pointer = PointerType;
    return pointer && type->IsaKindOf(pointer);
}

QarBaseUnknown_var QarZebExprServices::ObjectIn(const QarIZebParm_var& parameter)
{
    // A plain value has no object, so it isn't fetched at all.
    if (!parameter || HoldsPlainValue(*parameter)) return NULL_var;
    const QarIZebInst_var value = parameter->Value();
    return value ? value->AsObject() : QarBaseUnknown_var();
}

QarIZebParm_var QarZebExprServices::AsParameter(const QarBaseUnknown_var& object)
{
    const QarIZebParm_var parameter = object;
    // What is a parameter already comes back as it is; anything else is wrapped in a new volatile
    // reference.
    return parameter ? parameter : QarParmDictionary::GetVolatileFactory()->CreateObjectReference(object);
}

namespace
{
// What an object says of itself. Nothing when it has no type.
std::optional<bool> IsObjectOf(const QarBaseUnknown_var& object, const QarIZebType_var& type)
{
    const QarIInstance_var instance = object;
    // Only a yes of the instance is final. After a no, the type of the feature may still be of the
    // kind.
    if (instance && QarTake(instance->IsSupporting(QarIType_var(type)))) return true;
    if (const QarIZebFeature_var feature = object) {
        const QarIZebType_var own = feature->GetType();
        return own && own->IsaKindOf(type);
    }
    // An instance that isn't a feature has said no; an object that is neither can't tell, which
    // leaves the decision to the caller.
    return instance ? std::optional(false) : std::nullopt;
}
} // namespace

int QarZebExprServices::IsaKindOf(const QarIZebParm_var& parameter, const QarIZebType_var& type)
{
    if (!parameter || !type) return 0;
    const QarIZebType_var own = ValueType(parameter);
    const QarBaseUnknown_var object = ObjectIn(parameter);
    // The object of a proxy may be in a document that isn't loaded.
    if (object && !IsPointer(own) && !QarIProxyObject_var(parameter)) {
        const std::optional<bool> answer = IsObjectOf(object, type);
        // A parameter that is referred to has the type of its value, but the reference still is one.
        if (answer && (*answer || !QarIZebParm_var(object))) return *answer;
    }
    // Reached for plain values, pointers, proxies, objects that can't tell and references whose
    // value said no.
    return own->IsaKindOf(type);
}

int QarZebExprServices::IsaKindOfObject(const QarBaseUnknown_var& object, const QarIZebType_var& type)
{
    if (const QarIZebParm_var parameter = object) return IsaKindOf(parameter, type);
    // There is no parameter whose type could help out, so an object that can't tell counts as a
    // no.
    return object && type && IsObjectOf(object, type).value_or(false);
}

QarZeb::Boolean QarZebExprServices::IsVolatile(const QarIZebParm_var& parameter)
{
    if (!parameter) return QarZeb::True;
    if (QarISpecObject_var(parameter) || QarZeb_IsNewLitt(parameter)) return QarZeb::False;
    const QarIZebType_var type = parameter->Type();
    const bool isPointer = type == PointerType || type == ValuePointerType;
    // Pointers are singled out before the test for features, so what they lead to is never looked
    // at.
    if (isPointer || !type->IsaKindOf(QarParmDictionary::FeatureType)) return QarZeb::True;
    const QarIZebInst_var value = parameter->Value();
    // A feature parameter is as lasting as its content: without a value, or with an object that is
    // no QarISpecObject, it counts as volatile.
    return !value || !QarISpecObject_var(value->AsObject());
}

QarUnicodeString QarZebExprServices::NameInText(const QarIZebParm_var& parameter,
                                                const QarIParmPublisher_var& publisher)
{
    return parameter ? QarZebValueServices::AsWritten(parameter->RelativeName(publisher)) : "????";
}

QarUnicodeString QarZebExprServices::NameForReader(const QarIZebParm_var& parameter,
                                                   const QarIParmPublisher_var& publisher)
{
    const QarUnicodeString name = NameInText(parameter, publisher);
    // The name is compared without its back quotes. If it would lead to another parameter from
    // where the publisher stands, the reference is written in its place.
    return QarZebMeansAnother(QarZebValueServices::SuppressBackQuote(name), parameter, publisher)
               ? QarZebReferenceTo(parameter, publisher)
               : name;
}

// Copies

// Null when the type tells the unit.
static QarIZebMKSUnit_var OwnUnit(const QarIZebParm_var& parameter)
{
    const QarIZebType_var type = parameter->Type();
    const bool isNumber = type == QarParmDictionary::RealType || type == QarParmDictionary::DimensionType;
    const QarIZebMKSUnit_var unit = isNumber ? QarIZebMKS_var(parameter)->GetMKS() : QarIZebMKSUnit_var();
    // Only the two exact types can have a unit of their own. A unit equal to that of the type
    // counts as none, because a copy of that type brings it along anyway.
    return unit == type->MKS() ? QarIZebMKSUnit_var() : unit;
}

QarIZebParm_var QarZebExprServices::CopyOf(const QarIZebParm_var& parameter, const QarIZebParmFactory_var& factory)
{
    const QarIZebMKSUnit_var unit = OwnUnit(parameter);
    // A unit for which a magnitude is known decides the type of the copy. One without a magnitude
    // can't, and is set on the finished copy instead.
    const QarIZebMagnitude_var quantity = unit ? QarParmDictionary::FindMagnitude(unit->Name()) : NULL_var;
    const QarIZebInst_var value = parameter->Value();
    // The type then comes from the value, since an integer parameter can hold a value of another
    // type.
    const bool isInteger = value && parameter->Type() == QarParmDictionary::IntegerType; // or too large for one
    const QarIZebType_var type = quantity    ? QarIZebType_var(quantity)
                                 : isInteger ? value->Type()
                                             : ValueType(parameter);
    const QarIZebParm_var copy = factory ? factory->CreateParm(type, "") : NULL_var;
    // Both a missing factory and one that makes nothing end here, so null means that there is no
    // copy.
    if (!copy) return NULL_var;
    if (unit && !quantity) QarIZebMKS_var(copy)->SetMKS(unit);
    try {
        copy->Valuate(value);
    } catch (...) {
        // Nobody else knows the copy yet, so it has to be deleted before the exception goes on.
        QarDelete(copy);
        throw;
    }
    return copy;
}

// Events

namespace
{
// Nothing may have needed it before.
void LoadLanguage() { QarZebMethodDictionary::GetMethodDictionary()->InitMethods(); }

HRESULT DeclareEvent(const QarUnicodeString& name, const QarListValQarUnicodeString& argumentNames,
                     const QarListValQarUnicodeString& argumentTypeNames, bool hasReturnValue)
{
    // The two lists are read in pairs and must be equally long; an event also needs a name.
    if (argumentNames.Size() != argumentTypeNames.Size() || !name.GetLengthInChar()) return E_INVALIDARG;
    LoadLanguage();
    const QarIZebSignature_var event = QarParmDictionary::CreateEventW(name);
    for (int i = 1; i <= argumentNames.Size(); ++i) {
        const QarIZebType_var type = QarParmDictionary::FindType(argumentTypeNames[i]);
        // Leaves before the event is added to the package, so one with an unknown type or a
        // nameless argument doesn't get in.
        if (!type || !argumentNames[i].GetLengthInChar()) return E_INVALIDARG;
        event->AddArgument(QarParmDictionary::CreateArg(argumentNames[i], type, QarIZebArg::In));
    }
    // The return value is one more argument, after the named ones: two names give an event with
    // three arguments.
    if (hasReturnValue)
        event->AddArgument(QarParmDictionary::CreateArg("ReturnValue", QarParmDictionary::IntegerType, QarIZebArg::In));
    event->SetInformation(QarZebSigInfoInternal);
    return QarGlobalFunctions::GetTypeDictionary()->AddSignatureToPackage(event, "QarPackageEvents");
}
} // namespace

HRESULT QarZebExprServices::CreateEventW(const QarUnicodeString& name, const QarListValQarUnicodeString& argumentNames,
                                         const QarListValQarUnicodeString& argumentTypeNames)
{
    return DeclareEvent(name, argumentNames, argumentTypeNames, false);
}

HRESULT QarZebExprServices::CreateEventWithReturnValue(const QarUnicodeString& name,
                                                       const QarListValQarUnicodeString& argumentNames,
                                                       const QarListValQarUnicodeString& argumentTypeNames)
{
    return DeclareEvent(name, argumentNames, argumentTypeNames, true);
}

void QarZebExprServices::SendEvent(const QarIInstance_var& instance, const char* name,
                                   const QarListValQarBaseUnknown_var& arguments)
{
    if (!instance) return;
    LoadLanguage();
    QarListValQarBaseUnknown_var events;
    QarGlobalFunctions::GetTypeDictionary()->ListSignatures("QarPackageEvents", events);
    // The first event of that name is sent and ends the search. A name that no event has is passed
    // over without an error.
    for (const QarIZebSignature_var event : events)
        if (event->Name() == name) return instance->AdviseSpecificEvent(event, arguments);
}
