/*
 * Describes one callable with its notation, arguments, result and evaluator, and prints it in
 * three forms. Arguments count from 1, and in method and attribute notation the first is the
 * object. It is filled step by step after construction, and the order matters: an output argument
 * replaces the mask of editors, and the setters of that mask and of the optional rank look at the
 * arguments noted so far, so arguments go first.
 */
#include "QarZebSignature.h"

#include "QarAssertion.h"
#include "QarParmDictionary.h"
#include "QarZebArg.h"
#include "QarZebContext.h"
#include "QarZebEvaluator.h"
#include "QarZebRaiseExc.h"
#include "QarZebSwitches.h"

namespace
{
// The editors that offer functions with output arguments: those where values are set.
constexpr unsigned short ContextsOfOutArguments = 0x92;
} // namespace

QarZebSignature::QarZebSignature(const QarIZebType_var& kind, const QarUnicodeString& name,
                                 const QarIZebEvaluator_var& evaluator)
    : QarZebExprComponent(kind, name), evaluator_(evaluator), nodeEvaluator_(evaluator)
{
    // The kind must be the signature type or derive from it.
    if (!kind->IsaKindOf(QarZebContext::SignatureType)) QarZebRaiseExc::RaiseInvalidType();
}

// A method f of type T with result R shows as "T->f (...): R", an attribute without the
// parentheses. An object without a type isn't split off and stays among the arguments.
QarUnicodeString QarZebSignature::ShowIt(QarZeb::Boolean identify, QarZeb::Boolean display) const
{
    const auto typeText = [&](const QarIZebType_var& type) { return display ? type->UserName() : type->Name(); };
    const bool isAttribute = notation_ == AttributeMode;

    QarUnicodeString text;
    int first = 1;
    if (notation_ == MethodMode || isAttribute) {
        const QarIZebArg_var object = arguments_.Size() ? arguments_[1] : QarBaseUnknown_var();
        if (object && object->Type()) {
            text = typeText(object->Type()) + "->";
            first = 2;
        }
    }
    text += Name();
    if (!isAttribute) text += " (";
    text += ShowArguments(first, identify, display);
    if (!isAttribute) text += ")";
    text += ": ";
    const QarIZebArg_var result = ReturnedArg();
    const auto* returned = QarCast<QarZebArg>(result);
    return text + (identify && returned ? returned->Identify() : typeText(result->Type()));
}

QarUnicodeString QarZebSignature::ShowArguments(int first, bool identify, bool display) const
{
    QarUnicodeString text;
    for (int i = first; i <= arguments_.Size(); ++i) {
        const auto* argument = QarCast<QarZebArg>(arguments_[i]);
        QAR_ASSERT(argument);
        if (i > first) text += ", ";
        text += identify ? argument->Identify() : argument->Show(display ? 1 : 0);
    }
    return variableArguments_ ? text + ", ..." : text;
}

// A function shows as f(...), a method as a.f(...) and an attribute as a.f, with "a" standing for
// any object.
QarUnicodeString QarZebSignature::ShowCall() const
{
    const bool isAttribute = notation_ == AttributeMode, hasObject = notation_ == MethodMode || isAttribute;
    const QarUnicodeString text = (hasObject ? "a." : "") + Name();
    return isAttribute ? text : text + "(" + ShowArguments(hasObject ? 2 : 1, false, true) + ")";
}

// Arguments x, an output of type T, and y of type U with result R give "x : Out T, y : U : R". A
// void result is left out.
HRESULT QarZebSignature::DisplayForSignatureEditors(QarUnicodeString& text) const
{
    QarUnicodeString shown;
    for (const QarIZebArg_var argument : arguments_) {
        if (shown.GetLengthInChar()) shown += ", ";
        shown += argument->Name() + " : " + (argument->GetMode() == QarIZebArg::Out ? "Out " : "");
        shown += argument->Type()->Name();
    }
    const QarIZebType_var result = ReturnedArg()->Type();
    if (!(result == QarParmDictionary::VoidType)) shown += " : " + result->Name();
    text = shown;
    return S_OK;
}

void QarZebSignature::SetNotation(Mode notation, QarZebPrinterFunction printer)
{
    notation_ = notation;
    printer_ = printer;
}

void QarZebSignature::NoteOutArgument(const QarIZebArg_var& argument)
{
    // Replaces the whole mask, whatever was set before.
    if (argument->GetMode() == QarIZebArg::Out) editionContext_ = ContextsOfOutArguments;
}

void QarZebSignature::AddArgument(const QarIZebArg_var& argument)
{
    if (!argument) return;
    arguments_.Append(argument);
    NoteOutArgument(argument);
}

// Null empties the prototype.
void QarZebSignature::SetPrototype(const QarListValQarBaseUnknown_var* arguments)
{
    arguments_ = arguments ? *arguments : QarListValQarBaseUnknown_var();
    for (const QarIZebArg_var argument : arguments_) NoteOutArgument(argument);
}

QarIZebArg_var QarZebSignature::ReturnedArg() const
{
    // Made on first request and kept, so the result is never null and later calls get the same
    // object.
    if (!returned_) returned_ = QarMake<QarZebArg>(QarParmDictionary::VoidType, "", QarIZebArg::Out);
    return returned_;
}

void QarZebSignature::SetReturnedArg(const QarIZebArg_var& rc)
{
    QAR_ASSERT(rc != NULL_var);
    if (rc->GetMode() != QarIZebArg::Out) QarZebRaiseExc::RaiseInvalidArg(rc->Name());
    returned_ = rc;
}

void QarZebSignature::SetRankOfOptionalArguments(int rank)
{
    // A rank beyond the present arguments is dropped silently: rank 2 has no effect while there
    // are none.
    if (rank >= 0 && rank <= arguments_.Size()) optionalRank_ = rank;
}

void QarZebSignature::SetAllowedEditionContext(unsigned short mask)
{
    // With an output argument the mask can only shrink: 0x13 becomes 0x12.
    editionContext_ = editionContext_ == ContextsOfOutArguments ? mask & ContextsOfOutArguments : mask;
}

// Starts from all bits, or from the narrower mask of output arguments, and only takes bits away.
// Quality 3 clears 64 and 128, which turns 0xFF into 0x3F and 0x92 into 0x12.
void QarZebSignature::SetFunctionQuality(unsigned short quality)
{
    if (editionContext_ != ContextsOfOutArguments) editionContext_ = 0xFF;
    unsigned cleared = 0;
    if (!(quality & 1)) cleared |= 32;
    if (quality & 2) cleared |= 64 | 128;
    if (quality & 4) cleared |= 1 | (QarZebVersion8 ? 2 : 0) | 4 | 8 | 64;
    if (quality & 8) cleared |= 1 | 2 | 4 | 8;
    editionContext_ &= ~cleared;
}

// Both evaluators are replaced together, as in the constructor, and the change is noted after
// that.
void QarZebSignature::SetEvaluator(const QarIZebEvaluator_var& evaluator)
{
    evaluator_ = evaluator;
    nodeEvaluator_ = evaluator;
    changes_.Note();
}

QarZeb::Boolean QarZebSignature::IsRunnable() { return evaluator_ && evaluator_->IsRunnable(); }

// An evaluator of the engine also gets the signature it runs for; others get only the arguments.
// Without an evaluator nothing happens and the result keeps its value.
void QarZebSignature::Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                          const QarZebEvalContext* context) const
{
    if (const auto* own = QarCast<QarZebEvaluator>(evaluator_))
        own->DoFor(*this, arguments, result, context);
    else if (evaluator_)
        evaluator_->Do(arguments, result, context);
}
