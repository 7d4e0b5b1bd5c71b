/*
 * Keeps an expression as texts and reads them only when a question calls for it. Reach parses
 * either the declaration alone or the body too, and the outcome stays in reading_ for later calls;
 * Store replaces texts, status and reading together. Evaluate and Run pass through Watch, which
 * bounds the nesting and turns failures into evaluation errors, while a run inside a running one
 * goes to RunInside. Arguments, layers and units are left to the evaluator.
 */
#include "QarZebExpressionFeat.h"

#include "ExpressionGrammar.h"
#include "QarAssertion.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarEvaluating.h"
#include "QarIZebSpecImpl.h"
#include "QarMemoryReserve.h"
#include "QarNesting.h"
#include "QarSwitchGuard.h"
#include "QarUserStop.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebExpressionSteps.h"
#include "QarZebExpressionVol.h"
#include "QarZebInnerRuns.h"
#include "QarZebMajordome.h"
#include "QarZebMethodDictionary.h"
#include "QarZebNameIndex.h"
#include "QarZebParseException.h"
#include "QarZebProc.h"
#include "QarZebRaiseExc.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebTextNesting.h"
#include "QarZebValueServices.h"
#include "QarZebWords.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

QAR_EXTENSION(QarZebExpressionFeat, "Expression", "QarZebExpressionVol");

QarZebExpressionFeat::QarZebExpressionFeat() = default;
// Defined here, where QarZebInnerRuns is a complete type, as deleting innerRuns_ requires.
QarZebExpressionFeat::~QarZebExpressionFeat() = default;

void QarZebExpressionFeat::ChangeComponentState(int from, int to)
{
    // Set before the base class hears of the change, so whatever that call sets off finds the flag
    // up to date.
    isGone_ = to != inMemory;
    QarBaseUnknown::ChangeComponentState(from, to);
}

// Whoever still holds an expression that was deleted finds no texts.
QarVar<QarZebExpressionBase> QarZebExpressionFeat::Holder() const
{
    // A new, empty holder for each call: what is written into one is gone at the next.
    if (IsNull()) return QarMake<QarZebExpressionVol>("", "", "", "");
    const QarIZebSpecImpl_var stored = GetImpl(0);
    // Behind a QarIZebSpecImpl the holder is implementation 1; otherwise implementation 0 is the
    // holder itself.
    const QarVar<QarZebExpressionBase> holder = QarCast<QarZebExpressionBase>(stored ? stored->GetImpl(1) : GetImpl(0));
    QAR_ASSERT(holder);
    return holder;
}

QarZebExpressionFeat::Kind QarZebExpressionFeat::GetKind() const
{
    // Parse goes by the first member, CopyBy by the second. The third is the type that Replace
    // demands of a tree.
    return {&QarZebTermFactory::ParseFormula, &QarIZebRelationFactory::CreateFunctionalExpression,
            QarZebContext::ValuationType};
}

namespace
{
// The parser is given this name whatever the expression is called. The signature gets the real
// name afterwards, so renaming takes no new parsing of the body.
constexpr const char* AnyName = "Expression";

// The version of the texts that the parser reads.
constexpr QarSwitch LanguageVersion{[] { return QarZebExprServices::LanguageVersion; },
                                    [](int version) { QarZebExprServices::LanguageVersion = version; }};
} // namespace

// Texts

QarUnicodeString QarZebExpressionFeat::Name() const { return Holder()->GetName(); }
QarIZebType_var QarZebExpressionFeat::Type() const { return Holder()->GetType(); }
QarUnicodeString QarZebExpressionFeat::Comment() const { return Holder()->GetComment(); }
void QarZebExpressionFeat::SetComment(const QarUnicodeString& comment) { Holder()->SetComment(comment); }
QarUnicodeString QarZebExpressionFeat::GetParam() const { return Holder()->GetParam(); }
QarUnicodeString QarZebExpressionFeat::Body() const { return Holder()->GetBody(); }

void QarZebExpressionFeat::Rename(const QarUnicodeString& name)
{
    Holder()->SetName(name);
    // The signature was given its name when it was read, so it has to be told of the new one.
    if (const QarIZebSignature_var signature = Signature()) signature->Rename(name);
}

void QarZebExpressionFeat::SetBody(const QarUnicodeString& declaration, const QarUnicodeString& body)
{
    const QarSwitchGuard version(LanguageVersion, QarJuxParserVersion); // in which new texts are written
    // Parse runs before Store is entered, so if it throws, the old texts are still in place. A
    // text that merely can't be parsed is stored all the same, with a reading that has no tree.
    Store(declaration, body, Parse(declaration, body));
}

void QarZebExpressionFeat::Store(const QarUnicodeString& declaration, const QarUnicodeString& body, Reading reading)
{
    const QarMemoryReserve forAllOfIt;
    const QarVar<QarZebExpressionBase> texts = Holder();
    texts->SetParam(declaration);
    texts->SetBody(body);
    SetOpenedStatus(reading.information);
    reading_ = std::move(reading);
}

// Shows the body with the arguments replaced by the given names, the first by the first and so on:
// with arguments a and b and the names x and y, "a+b*a" becomes "x+y*x". What lies between the
// names is copied as it was written.
QarUnicodeString QarZebExpressionFeat::ViewBody(const QarListValQarUnicodeString& names)
{
    const QarUnicodeString body = Body();
    const QarIZebSignature_var signature = Signature();
    // Too few names would leave arguments without a replacement, so the body is shown unchanged.
    // More names than arguments do no harm.
    if (!signature || signature->PrototypeSize() > names.Size()) return body;
    QarZebNameIndex arguments;
    for (const QarIZebArg_var argument : *signature->Prototype()) arguments.Add(argument->Name());

    QarZebMajordome reading;
    QarUnicodeString scanned, name;
    if (QarTake(reading.PreprocessString(body, scanned))) return body;
    const QarZebWords words(scanned);
    const std::u16string_view written = body.Units();
    std::u16string shown;
    std::size_t done = 0;
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i) {
        const bool isName = words.IsOfKind(i, {NAME, PATH_NAME, ASSIGNED_NAME, OBJECT_NAME, LIST_NAME});
        // A name right after a MEMBER word is left alone, even when an argument has the same name.
        if (!isName || words.IsOfKind(i - 1, {MEMBER})) continue;
        const auto [kind, position, length] = words[i];
        reading.DecodeParameterName(scanned.SubString(position, length), position, name);
        const int place = arguments.Find(name, QarNameForm::Any);
        if (place < 0) continue;
        // The position was found in the scanned text but is used in the written one, so this
        // relies on the scan not shifting any character.
        shown += written.substr(done, position - done);
        // Places in the index count from 0, those in the list from 1.
        shown += names[place + 1].Units();
        done = position + length;
    }
    return QarUnicodeString(shown + std::u16string(written.substr(done)));
}

QarZebOwnNames QarZebExpressionFeat::OwnNames() const
{
    QarZebMethodDictionary& dictionary = *QarZebMethodDictionary::GetMethodDictionary();
    QarZebOwnNames names;
    QarZebMajordome reading;
    QarUnicodeString scanned, name;
    // If the scan reports a failure, both lists stay empty.
    if (QarTake(reading.PreprocessString(Body(), scanned))) return names;
    const QarZebWords words(scanned);
    bool isDeclaration = false; // from "let" to the last variable that it declares
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i) {
        const auto [kind, position, length] = words[i];
        const bool isName = words.IsOfKind(i, {NAME, ASSIGNED_NAME, FUNCTION_NAME});
        // Names and commas keep a declaration going, and the first other word ends it: after "let
        // a, b" both are variables, but a name behind the next operator is not. This must be
        // worked out before the test below skips a word.
        isDeclaration = kind == LET || (isDeclaration && (isName || kind == ','));
        if (!isName || words.IsOfKind(i - 1, {MEMBER})) continue;
        reading.DecodeParameterName(scanned.SubString(position, length), position, name);
        if (isDeclaration)
            names.variables.Append(QarZebValueServices::AsWritten(name));
        else if (dictionary.FindConstant(name))
            names.constants.Append(name);
    }
    return names;
}

QarIZebExpression_var QarZebExpressionFeat::Copy() { return CopyBy(Holder()->GetFactory()); }

QarIZebExpression_var QarZebExpressionFeat::CopyBy(const QarIZebRelationFactory_var& factory) const
{
    // Only the texts are passed on, so the copy does its own parsing. Without a factory there is
    // no copy.
    return factory ? ((*factory).*GetKind().make)(Name(), Comment(), GetParam(), Body()) : NULL_var;
}

unsigned int QarZebExpressionFeat::GetOpenedStatus() const { return Holder()->GetOpened(); }

// Writing it would modify a document.
void QarZebExpressionFeat::SetOpenedStatus(unsigned int information)
{
    if (information != GetOpenedStatus()) Holder()->SetOpened(information);
}

void QarZebExpressionFeat::Note(unsigned int flag, bool isSet)
{
    // Changes one flag and keeps the rest: from status 6, clearing flag 2 gives 4 and setting flag
    // 1 gives 7.
    const unsigned int others = GetOpenedStatus() & ~flag;
    SetOpenedStatus(isSet ? others | flag : others);
}

QarZeb::Boolean QarZebExpressionFeat::IsBroken()
{
    if (Has(QarZebSigInfoInvalid)) return QarZeb::True;
    // Without external functions the stored status is the whole answer. With them the text is
    // parsed and the fresh reading is asked; the stored status isn't changed by this.
    if (!UsesExternalFunctions()) return QarZeb::False;
    Reach(ParsedBody);
    return (reading_.information & QarZebSigInfoInvalid) != 0;
}

// The tree

void QarZebExpressionFeat::Reach(Level level) const
{
    // The levels are ordered, so a parsed body serves those who need just the signature, and
    // asking again costs nothing.
    if (level <= reading_.level) return;
    // Old texts are read in the version they were written in, unlike those given to SetBody. The
    // guard holds for this method only, as the version is shared by all expressions.
    const QarSwitchGuard version(LanguageVersion, Holder()->GetParserVersion());
    reading_ = level == ParsedBody ? Parse(GetParam(), Body()) : ParseSignature(GetParam());
    if (Has(QarZebSigInfoInvalid)) reading_.evaluator = NULL_var; // until it is given once more
}

QarZebExpressionFeat::Reading QarZebExpressionFeat::ParseSignature(const QarUnicodeString& declaration) const
{
    Reading reading{ParsedSignature};
    // The error is owned here just to be deleted; what callers see of a failure is the missing
    // signature.
    const std::unique_ptr<QarZebParseError> error(
        QarZebTermFactory::myFactory_.ParseSignature(AnyName, declaration, reading.signature));
    // The level is set even so, which keeps Reach from parsing the same bad declaration at each
    // question.
    if (!reading.signature) return reading;
    reading.signature->Rename(Name());
    reading.information = reading.signature->GetInformation();
    return reading;
}

QarZebExpressionFeat::Reading QarZebExpressionFeat::Parse(const QarUnicodeString& declaration,
                                                          const QarUnicodeString& body) const
{
    QarIZebTerm_var root;
    const std::unique_ptr<QarZebParseError> error(
        (QarZebTermFactory::myFactory_.*GetKind().parse)(AnyName, Comment(), declaration, body, root));
    // A bad body still leaves the signature, so the arguments can be asked for. There is neither a
    // root nor an evaluator, and that is how CanBeEvaluated notices.
    if (!root) return {.level = ParsedBody, .signature = ParseSignature(declaration).signature};
    // Replace reads this text back when it is given the tree alone.
    QarCast<QarZebProc>(root)->SetText(body);
    return ReadingOf(root);
}

QarZebExpressionFeat::Reading QarZebExpressionFeat::ReadingOf(const QarIZebTerm_var& root) const
{
    ++textsRead_;
    const QarIZebSignature_var signature = root->Signature();
    signature->Rename(Name());
    const QarIZebEvaluator_var evaluator = QarCast<QarZebSignature>(signature)->Evaluator();
    const bool isRunnable = evaluator && evaluator->IsRunnable();
    // An evaluator that can't run is dropped here, so the rest of the code has to test only for
    // null.
    return {ParsedBody, signature->GetInformation(), root, signature, isRunnable ? evaluator : NULL_var};
}

void QarZebExpressionFeat::Replace(const QarIZebTerm_var& term)
{
    if (!term) return Forget();
    const QarIZebType_var expected = GetKind().tree;
    // A kind without a type for its tree accepts any term.
    QAR_ASSERT(!expected || term->Type() == expected);
    Reading reading = ReadingOf(term);
    // The declaration is written anew from the signature of the tree, and before the reading is
    // moved into Store.
    const QarUnicodeString declaration = QarZebTermFactory::myFactory_.ComputeInternalSignature(reading.signature);
    Store(declaration, QarCast<QarZebProc>(term)->GetText(), std::move(reading));
}

void QarZebExpressionFeat::Replace(const QarIZebExpression_var& expression)
{
    if (!expression) QarZebRaiseExc::RaiseNullPtrAccess();
    const auto* other = QarCast<QarZebExpressionFeat>(expression);
    QAR_ASSERT(other);
    // A tree that the other expression has already is used directly. If it has none, it isn't made
    // to parse; its texts are parsed here.
    if (other->reading_.root)
        Replace(other->reading_.root);
    else
        SetBody(other->GetParam(), other->Body());
}

QarIZebSignature_var QarZebExpressionFeat::Signature()
{
    Reach(ParsedSignature);
    return reading_.signature;
}

QarZeb::Boolean QarZebExpressionFeat::CanBeEvaluated()
{
    Reach(ParsedBody);
    return bool(reading_.evaluator);
}

QarIZebTerm_var QarZebExpressionFeat::AccessTreeRoot()
{
    Reach(ParsedBody);
    if (!Has(QarZebSigInfoInvalid)) return reading_.root;
    // Ends by throwing, which is why nothing is returned after it.
    QarZebRaiseExc::RaiseNotEvaluable(Name());
}

void QarZebExpressionFeat::ParseForEvaluation() const
{
    Reach(ParsedBody);
    // For those who need an evaluator to go on: after this call there is one, or an exception is
    // under way.
    if (!reading_.evaluator) QarZebRaiseExc::RaiseNotEvaluable(Name());
}

// Evaluation

static void RaiseCycle(const QarZebEvalContext* context)
{
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "EvaluationCycle",
                                          {}, context);
}

// Whatever goes wrong ends as an evaluation error.
template <class Evaluation>
void QarZebExpressionFeat::Watch(const QarZebEvalContext* context, const Evaluation& evaluate) const
{
    constexpr int deepest = 11;

    QarUserStop::Obey();
    QarIZebEvaluator& evaluator = Evaluator();
    const QarBaseUnknown_var held = this; // whoever hears of a value may delete the expression
    std::optional<QarZebEvalContextSimple> own;
    // Callers may leave the context out. The one made here lives as long as the evaluation, so the
    // code below can count on having one.
    if (!context) context = &own.emplace(QarZebEvalContext::SourceExpression);
    const QarErrorScope errors(QarErrorScope::HandOn, context);
    const QarEvaluating evaluating;
    std::optional<QarZebExpressionSteps> steps;
    if (QarZebExpressionSteps::AreWanted()) steps.emplace(this);
    const QarNesting nesting(depth_);
    // A depth of 11 still runs and 12 is taken for a cycle. Raised outside the try block, so this
    // error isn't caught and wrapped below.
    if (depth_ > deepest) return RaiseCycle(context);
    try {
        evaluate(evaluator, context);
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        // A stop is no failure of the expression and must reach the caller as it is, so it is
        // caught ahead of everything else.
        throw;
    } catch (...) { // also from a function that the host gave
        const QarVar<QarError> error = QarError::Caught();
        // An error that was reported already isn't raised a second time; the method then runs on
        // to its end. The others keep their message and gain the context.
        if (!error->IsReported()) QarDuvEvaluationError::RaiseInContext(error->GetNLSMessage(), context);
    }
    if (steps) steps->TellOutputs();
}

void QarZebExpressionFeat::Evaluate(const QarZebEvalContext* context)
{
    Watch(context, [](QarIZebEvaluator& evaluator, const QarZebEvalContext* used) { evaluator.Evaluate(used); });
}

void QarZebExpressionFeat::Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                               const QarZebEvalContext* context) const
{
    // An inner run goes around Watch, so its depth is bounded by the limit in RunInside and not by
    // the lower level of Watch's own count.
    if (IsRunning()) return RunInside(arguments, result, context);
    Watch(context,
          [&](QarIZebEvaluator& evaluator, const QarZebEvalContext* used) { evaluator.Do(arguments, result, used); });
}

void QarZebExpressionFeat::RunInside(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context) const
{
    const QarBaseUnknown_var held = this;
    const QarNesting nesting(depth_);
    if (depth_ > QarZebTextNesting::deepest) {
        // The nesting is ended as a whole before the error is raised.
        QarZebTextNesting::EndAll();
        return QarDuvEvaluationError::RaiseEndlessText(context);
    }
    // Made for the first inner run and kept for later ones, so an expression that is never run
    // inside itself goes without. The depth passed on tells the levels apart.
    if (!innerRuns_) innerRuns_ = std::make_unique<QarZebInnerRuns>();
    innerRuns_->Run(*this, depth_, arguments, result, context);
}

void QarZebExpressionFeat::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                              const QarZebEvalContext* context) const
{
    // Straight to the evaluator, without the limit, the steps and the handling of errors that Run
    // gets from Watch.
    Evaluator().Do(arguments, result, context);
}

QarZeb::Boolean QarZebExpressionFeat::CheckMagnitude(QarIZebMKSUnit_var& unit, const QarZebEvalContext* context)
{
    return Evaluator().CheckMagnitude(unit, context);
}

QarIZebParm_var QarZebExpressionFeat::Result() const { return Evaluator().Result(); }

// Arguments

int QarZebExpressionFeat::ParmNumber() const { return Evaluator().ParmNumber(); }
QarIZebParm_var QarZebExpressionFeat::GetParm(int i) const { return Evaluator().GetParm(i); }
void QarZebExpressionFeat::Assign(int i, const QarIZebParm_var& parameter) { Evaluator().Assign(i, parameter); }
void QarZebExpressionFeat::SetParameters(QarListValQarBaseUnknown_var* arguments)
{
    Evaluator().SetParameters(arguments);
}
// Fills the arguments from left to right, beginning with number 0. The count goes on from call to
// call until a layer is selected or made, or the layers are deleted.
void QarZebExpressionFeat::Push(const QarIZebParm_var& parameter) { Assign(next_++, parameter); }

void QarZebExpressionFeat::SelectLayer(int layer)
{
    Evaluator().SelectLayer(layer);
    // Push starts again at the first argument, so finish pushing for one layer before turning to
    // another.
    next_ = 0;
}
void QarZebExpressionFeat::RemoveLayer(int layer) { Evaluator().RemoveLayer(layer); }
void QarZebExpressionFeat::NewLayer()
{
    Evaluator().NewLayer();
    next_ = 0;
}
void QarZebExpressionFeat::DeleteLayers()
{
    Evaluator().DeleteLayers();
    // The count belonged to a layer that is gone, so it starts over here as well.
    next_ = 0;
}
int QarZebExpressionFeat::Layers() const { return Evaluator().Layers(); }
int QarZebExpressionFeat::CurrentLayer() const { return Evaluator().CurrentLayer(); }
