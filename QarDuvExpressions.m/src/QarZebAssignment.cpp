/*
 * Carries out assignments between parameters, from the check of whether the target may be set to
 * the storing of the value. Valuation stores what it gets, while ValuationSet first asks whether
 * the types agree and may cast or raise an error. Both pass through MayAssign and end in Assign,
 * or in Unset when there is no value to give. The flags of a parameter carry state from one
 * assignment to the next: they decide whether a value goes to the target or to the parameter it
 * stands for.
 */
#include "QarZebExprServices.h"

#include "QarDuvEvaluationError.h"
#include "QarIJuxPattern.h"
#include "QarIZebInst.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebDrivers.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprFactory.h"
#include "QarZebFoundObjects.h"
#include "QarZebMaySet.h"
#include "QarZebParmAttr.h"
#include "QarZebParmSpec.h"
#include "QarZebRunningText.h"
#include "QarZebStream.h"
#include "QarZebValuateParameter.h"

// What "=" and "set" do.
namespace
{
// Flags of a parameter that holds an object. A source with the first one makes its target stand for the parameter that
// it gives it: the next value that is assigned to the target goes to that parameter.
constexpr int MakesStandIn = 1, StandsIn = 2;

// Null for plain values and for parameters of another class, which have no flags. The pointer
// leads into the parameter itself, so a change through it lasts.
int* FlagsOf(const QarIZebParm_var& parameter)
{
    if (QarZebExprServices::HoldsPlainValue(*parameter)) return nullptr;
    auto* holder = QarCast<QarZebParmSpec>(parameter);
    return holder ? &holder->_flags : nullptr;
}

// A relation that follows its inputs drives what it sets. Only texts that were called have to ask.
bool MayAssign(const QarIZebParm_var& target, const QarIZebParm_var& source, const QarZebEvalContext* context)
{
    const QarZebRunningText* text = QarZebRunningText::Innermost();
    if (!text || !text->IsCalled()) return true;
    // The second test needs the value of the source, so a null source is judged by the target
    // alone.
    return QarZebMaySet(target, context) && (!source || QarZebMaySwitch(*target, source->Value()));
}

// A calculation that failed, and has told why, gives no source.
HRESULT Unset(const QarIZebParm_var& target, const QarIZebParm_var& source, const char* warning)
{
    if (source)
        QarZebTakeValueAway(target);
    else
        QarZebEndInFailure(target);
    if (QarZebExprFactory::IsTracingNodes()) QarZebOStream::out << warning << myendl;
    return S_OK;
}

bool IsTakenByPattern(const QarIZebParm_var& parameter, const QarZebEvalContext* context)
{
    const QarIJuxPattern_var pattern = context ? context->Relation() : QarIZebRelation_var();
    return pattern && SUCCEEDED(pattern->OfferParameter(parameter));
}

HRESULT Assign(const QarIZebParm_var& target, const QarIZebParm_var& source, const QarZebEvalContext* context)
{
    // Expects the context to be a QarZebEvalContextSimple, as the cast doesn't check it.
    if (context) static_cast<const QarZebEvalContextSimple*>(context)->NoteAssignment(target);
    QarZebFoundObjects::SearchingRule::NoteSet(target);
    const QarIZebInst_var value = source->Value();
    const int* sourceFlags = FlagsOf(source);
    int* flags = FlagsOf(target);
    const bool makesStandIn = sourceFlags && *sourceFlags & MakesStandIn;
    // With source flags 1 and target flags 0, the target gets 2 and takes the value, which is the
    // parameter it now stands for. A following source without flags goes past the next test, and
    // its value ends up in that parameter.
    if (makesStandIn && flags) *flags |= StandsIn;
    if (makesStandIn || !flags || !(*flags & StandsIn)) {
        target->Valuate(value);
        return S_OK;
    }
    const QarIZebInst_var held = target->Value();
    const QarIZebParm_var standsFor = held ? held->AsObject() : QarBaseUnknown_var();
    // If a pattern takes the parameter or it may not be set, nothing is stored and the target goes
    // on standing for it.
    if (!standsFor || IsTakenByPattern(standsFor, context) || !QarZebMaySet(standsFor, context)) return S_OK;
    // The value goes to the parameter, not to the target. The flag is then cleared, so the
    // assignment after this one reaches the target itself again.
    standsFor->Valuate(value);
    *flags &= ~StandsIn;
    return S_OK;
}

// The result of a calculation with quantities is typed as a number.
bool IsNumberForQuantity(const QarIZebType_var& source, const QarIZebType_var& target)
{
    const bool isNumber = source == QarParmDictionary::RealType || source == QarParmDictionary::IntegerType ||
                          source == QarParmDictionary::DimensionType;
    return isNumber && QarIZebMagnitude_var(target);
}

// Whether the target takes the value as it is.
bool Takes(const QarIZebParm_var& target, const QarIZebParm_var& source)
{
    const QarIZebType_var given = QarZebExprServices::ValueType(source);
    // The quick way for the common case: a plain value of exactly the target's type needs no look
    // at the declared types.
    if (QarZebExprServices::HoldsPlainValue(*source) && given == target->Type()) return true;
    const QarIZebType_var declared = QarZebExprServices::DeclaredType(target);
    return QarZebExprServices::IsaKindOf(source, declared) || IsNumberForQuantity(given, declared);
}

// Turns a pointer into what it points at, and everything else into a pointer. False when there is nothing to turn.
bool Cast(const QarIZebParm_var& target, const QarIZebParm_var& source)
{
    // Needs a source that is set, since its value is used without a test. ValuationSet makes sure
    // of that.
    const QarIZebType_var sourceType = source->Type();
    const QarBaseUnknown_var object = source->Value()->AsObject();
    if (QarZebExprServices::IsPointer(sourceType)) {
        if (!object) return false;
        // A pointer to a parameter gives the value of that parameter. A pointer to another kind of
        // object gives the object.
        if (const QarIZebParm_var pointed = object)
            target->Valuate(pointed->Value());
        else
            target->ValuateObject(object);
        return true;
    }
    if (!QarZebExprServices::IsPointer(target->Type())) return false;
    // A source of an atom type is pointed at itself, because its value is no object. For other
    // types the target points at the object that the source holds.
    target->ValuateObject(sourceType->IsaKindOf(QarZebContext::AtomType) ? QarBaseUnknown_var(source) : object);
    return true;
}
} // namespace

HRESULT QarZebExprServices::Valuation(const QarIZebParm_var& target, const QarIZebParm_var& source,
                                      const QarZebEvalContext* context)
{
    if (!target) return E_FAIL;
    // Comes before the tests for permission and for a set source: an attribute that takes the
    // source as its reference is done here.
    if (auto* attribute = HoldsPlainValue(*target) ? nullptr : QarCast<QarZebParmAttr>(target))
        if (attribute->ReferTo(source)) return S_OK;
    // A refused assignment gives S_OK as well, so the result doesn't tell a caller whether the
    // target changed.
    if (!MayAssign(target, source, context)) return S_OK;
    if (!source || !source->IsSet()) return Unset(target, source, "=> Warning: Affectation with an Unset value");
    return Assign(target, source, context);
}

void QarZebExprServices::Valuate(QarIZebParm& target, QarZebInst::Kind kind, double number)
{
    // Any number but 0 is true, even 0.5. An integer out of range is stored as a real number, so
    // its size isn't lost.
    if (kind == QarZebInst::Kind::Boolean)
        target.Valuate(QarZeb::Boolean(number != 0));
    else if (kind == QarZebInst::Kind::Integer && QarZebInst::IsInRange(number))
        target.Valuate(QarZebInst::IntegerOf(number));
    else
        target.Valuate(number);
}

HRESULT QarZebExprServices::ValuationSet(const QarIZebParm_var& target, const QarIZebParm_var& source,
                                         const QarZebEvalContext* context)
{
    if (!target) return E_FAIL;
    if (!MayAssign(target, source, context)) return S_OK;
    if (source && source->IsSet()) {
        if (Takes(target, source)) return Assign(target, source, context);
        if (QarJuxVersion16 && Cast(target, source)) return S_OK;
    }
    // The value is taken away before the error is raised, so the target doesn't keep an old one.
    Unset(target, source, "=> Warning: Affectation with an Unset value (Cast failed)");
    // An unset source gets no error here, just the warning in the trace. A source that is set can
    // reach this point only because its type didn't fit.
    if (context && source && source->IsSet())
        QarDuvEvaluationError::RaiseInContext("QarJuxParseErrors", "QarZebBadKindOfArg4",
                                              {DeclaredType(target)->Name(), ValueType(source)->Name()}, context);
    return S_OK;
}
