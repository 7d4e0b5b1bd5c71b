#include "QarZebExpressionFeat.h"

#include "ExpressionGrammar.h"
#include "QarAssertion.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarEvaluating.h"
#include "QarIZebSpecImpl.h"
#include "QarNesting.h"
#include "QarSwitchGuard.h"
#include "QarUserStop.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebExpressionSteps.h"
#include "QarZebExpressionVol.h"
#include "QarZebInnerRuns.h"
#include "QarZebMajordome.h"
#include "QarZebNameIndex.h"
#include "QarZebParseException.h"
#include "QarZebProc.h"
#include "QarZebRaiseExc.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebWords.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <vector>

QAR_EXTENSION(QarZebExpressionFeat, "Expression", "QarZebExpressionVol");

QarZebExpressionFeat::QarZebExpressionFeat() = default;
QarZebExpressionFeat::~QarZebExpressionFeat() = default;

// Whoever still holds an expression that was deleted finds no texts.
QarVar<QarZebExpressionBase> QarZebExpressionFeat::Holder() const
{
    if (IsNull()) return QarMake<QarZebExpressionVol>("", "", "", "");
    const QarIZebSpecImpl_var stored = GetImpl(0);
    const QarVar<QarZebExpressionBase> holder = QarCast<QarZebExpressionBase>(stored ? stored->GetImpl(1) : GetImpl(0));
    QAR_ASSERT(holder);
    return holder;
}

QarZebExpressionFeat::Kind QarZebExpressionFeat::GetKind() const
{
    return {&QarZebTermFactory::ParseFormula, &QarIZebRelationFactory::CreateFunctionalExpression,
            QarZebContext::ValuationType};
}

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
    if (const QarIZebSignature_var signature = Signature()) signature->Rename(name);
}

void QarZebExpressionFeat::SetBody(const QarUnicodeString& declaration, const QarUnicodeString& body)
{
    Holder()->SetParam(declaration);
    Holder()->SetBody(body);
    Parse();
    SetOpenedStatus(information_);
}

QarUnicodeString QarZebExpressionFeat::ViewBody(const QarListValQarUnicodeString& names)
{
    const QarUnicodeString body = Body();
    const QarIZebSignature_var signature = Signature();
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
        if (!isName || words.IsOfKind(i - 1, {MEMBER})) continue;
        const auto [kind, position, length] = words[i];
        reading.DecodeParameterName(scanned.SubString(position, length), position, name);
        const int place = arguments.Find(name, QarNameForm::Any);
        if (place < 0) continue;
        shown += written.substr(done, position - done);
        shown += names[place + 1].Units();
        done = position + length;
    }
    return QarUnicodeString(shown + std::u16string(written.substr(done)));
}

QarIZebExpression_var QarZebExpressionFeat::Copy() { return CopyBy(Holder()->GetFactory()); }

QarIZebExpression_var QarZebExpressionFeat::CopyBy(const QarIZebRelationFactory_var& factory) const
{
    return factory ? ((*factory).*GetKind().make)(Name(), Comment(), GetParam(), Body()) : NULL_var;
}

unsigned int QarZebExpressionFeat::GetOpenedStatus() const { return Holder()->GetOpened(); }

// Writing it would modify a document.
void QarZebExpressionFeat::SetOpenedStatus(unsigned int information)
{
    if (information != GetOpenedStatus()) Holder()->SetOpened(information);
}

void QarZebExpressionFeat::NoteUnitMistake(bool hasOne)
{
    const unsigned int others = GetOpenedStatus() & ~unitMistake;
    SetOpenedStatus(hasOne ? others | unitMistake : others);
}

QarZeb::Boolean QarZebExpressionFeat::IsBroken()
{
    if (Has(QarZebSigInfoInvalid)) return QarZeb::True;
    if (!UsesExternalFunctions()) return QarZeb::False;
    Reach(ParsedBody);
    return (information_ & QarZebSigInfoInvalid) != 0;
}

// The tree

namespace
{
constexpr const char* AnyName = "Expression";

// The version of the texts that the parser reads.
constexpr QarSwitch LanguageVersion{[] { return QarZebExprServices::LanguageVersion; },
                                    [](int version) { QarZebExprServices::LanguageVersion = version; }};
} // namespace

void QarZebExpressionFeat::Reach(Level level) const
{
    if (level <= level_) return;
    if (level == ParsedBody) return Parse();
    ParseSignature();
}

void QarZebExpressionFeat::Forget() const
{
    level_ = Nothing;
    root_ = NULL_var;
    signature_ = NULL_var;
    evaluator_ = NULL_var;
    information_ = QarZebSigInfoInvalid;
}

void QarZebExpressionFeat::ParseSignature() const
{
    Forget();
    level_ = ParsedSignature;
    const QarSwitchGuard version(LanguageVersion, Holder()->GetParserVersion());
    const std::unique_ptr<QarZebParseError> error(
        QarZebTermFactory::myFactory_.ParseSignature(AnyName, GetParam(), signature_));
    if (!signature_) return;
    signature_->Rename(Name());
    information_ = signature_->GetInformation();
}

void QarZebExpressionFeat::Parse() const
{
    const QarSwitchGuard version(LanguageVersion, Holder()->GetParserVersion());
    QarIZebTerm_var root;
    const std::unique_ptr<QarZebParseError> error(
        (QarZebTermFactory::myFactory_.*GetKind().parse)(AnyName, Comment(), GetParam(), Body(), root));
    if (root) {
        Adopt(root);
        QarCast<QarZebProc>(root)->SetText(Body());
    } else {
        ParseSignature();
        level_ = ParsedBody;
        information_ = QarZebSigInfoInvalid;
    }
}

void QarZebExpressionFeat::Adopt(const QarIZebTerm_var& root) const
{
    Forget();
    level_ = ParsedBody;
    root_ = root;
    signature_ = root->Signature();
    signature_->Rename(Name());
    information_ = signature_->GetInformation();
    const QarIZebEvaluator_var evaluator = QarCast<QarZebSignature>(signature_)->Evaluator();
    if (evaluator && evaluator->IsRunnable()) evaluator_ = evaluator;
}

void QarZebExpressionFeat::Replace(const QarIZebTerm_var& term)
{
    if (!term) return Forget();
    const QarIZebType_var expected = GetKind().tree;
    QAR_ASSERT(!expected || term->Type() == expected);
    Adopt(term);
    SetOpenedStatus(information_);
    const QarVar<QarZebExpressionBase> texts = Holder();
    texts->SetParam(QarZebTermFactory::myFactory_.ComputeInternalSignature(signature_));
    texts->SetBody(QarCast<QarZebProc>(term)->GetText());
}

void QarZebExpressionFeat::Replace(const QarIZebExpression_var& expression)
{
    if (!expression) QarZebRaiseExc::RaiseNullPtrAccess();
    const auto* other = QarCast<QarZebExpressionFeat>(expression);
    QAR_ASSERT(other);
    if (other->root_)
        Replace(other->root_);
    else
        SetBody(other->GetParam(), other->Body());
}

QarIZebSignature_var QarZebExpressionFeat::Signature()
{
    Reach(ParsedSignature);
    return signature_;
}

QarZeb::Boolean QarZebExpressionFeat::CanBeEvaluated()
{
    Reach(ParsedBody);
    return bool(evaluator_);
}

QarIZebTerm_var QarZebExpressionFeat::AccessTreeRoot()
{
    Reach(ParsedBody);
    if (!Has(QarZebSigInfoInvalid)) return root_;
    QarZebRaiseExc::RaiseNotEvaluable(Name());
}

void QarZebExpressionFeat::ParseForEvaluation() const
{
    Reach(ParsedBody);
    if (!evaluator_) QarZebRaiseExc::RaiseNotEvaluable(Name());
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
    if (!context) context = &own.emplace(QarZebEvalContext::SourceExpression);
    const QarErrorScope errors(QarErrorScope::HandOn, context);
    const QarEvaluating evaluating;
    std::optional<QarZebExpressionSteps> steps;
    if (QarZebExpressionSteps::AreWanted()) steps.emplace(this);
    const QarNesting nesting(depth_);
    if (depth_ > deepest) return RaiseCycle(context);
    try {
        evaluate(evaluator, context);
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        throw;
    } catch (...) { // also from a function that the host gave
        const QarVar<QarError> error = QarError::Caught();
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
    if (IsRunning()) return RunInside(arguments, result, context);
    Watch(context,
          [&](QarIZebEvaluator& evaluator, const QarZebEvalContext* used) { evaluator.Do(arguments, result, used); });
}

void QarZebExpressionFeat::RunInside(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context) const
{
    constexpr int deepest = 50; // as texts may call themselves

    const QarBaseUnknown_var held = this;
    const QarNesting nesting(depth_);
    if (depth_ > deepest) return RaiseCycle(context);
    if (!innerRuns_) innerRuns_ = std::make_unique<QarZebInnerRuns>();
    innerRuns_->Run(*this, depth_, arguments, result, context);
}

void QarZebExpressionFeat::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                              const QarZebEvalContext* context) const
{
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
void QarZebExpressionFeat::Push(const QarIZebParm_var& parameter) { Assign(next_++, parameter); }

void QarZebExpressionFeat::SelectLayer(int layer)
{
    Evaluator().SelectLayer(layer);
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
    next_ = 0;
}
int QarZebExpressionFeat::Layers() const { return Evaluator().Layers(); }
int QarZebExpressionFeat::CurrentLayer() const { return Evaluator().CurrentLayer(); }
