/*
 * Runs a text as a function with one variable and one result, and offers it to the geometric
 * modeler as a composite law over 0 to 1. The formal parameters stored on the feature tell which
 * parameters of the text Run exchanges for the caller's values. ComputesCompositeLaw cuts the
 * domain at the break points of the laws that the inputs hold, and keeps the result with the
 * factory that made it. A new state or expression, or an edited list of formal parameters, drops
 * that result, so that the next request computes it again.
 */
#include "QarZebLaw.h"

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarIProxyObject.h"
#include "QarIPrtContainer.h"
#include "QarJUXDuvLoopDetected.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebLanguageErrors.h"
#include "QarZebLawEval.h"
#include "QarZebMethodFactory.h"
#include "QarZebParmFunctions.h"
#include "QarZebReaders.h"
#include "QarZebRecordChange.h"
#include "QarZebRunningText.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarZebTextNesting.h"

#include <algorithm>

QAR_EXTENSION(QarZebLaw, "ZebLaw");

// The pieces of the composite law hold this law, which would never end by itself.
void QarZebLaw::ChangeComponentState(int from, int to)
{
    DropCompositeLaw();
    QarZebRelationPgFeat::ChangeComponentState(from, to);
}

void QarZebLaw::ExpressionHasChanged()
{
    DropCompositeLaw();
    QarZebRelationPgFeat::ExpressionHasChanged();
}

// Callers give their own values for the formal parameters.
bool QarZebLaw::DoCallersRead(const QarBaseUnknown_var& input) const { return Feature() && !LocateFormal(input); }

void QarZebLaw::Replace(const QarIZebParm_var& old, const QarIZebParm_var& replacement)
{
    QarZebRelationPgFeat::Replace(old, replacement);
    // LocateFormal goes through Feature(), so this test comes first. The replacement takes the
    // position of the old parameter, which keeps the order of the list.
    if (!Feature()) return;
    if (const int position = LocateFormal(old))
        Feature()->SetObject(QARZEB_SPECKEY_relformalparam, replacement, position);
}

// The function

QarIZebSignature_var QarZebLaw::GetDescription()
{
    // Arguments follow the order of the formal parameters. One that is neither an input nor an
    // output of the law is left out.
    const QarIZebSignature_var signature = QarZebMethodFactory::myFactory_.CreateExpressionSignature(Name());
    const std::unique_ptr<const QarListValQarBaseUnknown_var> formal(GetFormalParameters());
    for (const QarIZebParm_var parameter : *formal) {
        const bool isResult = OutParameters()->Locate(parameter);
        if (!isResult && !InParameters()->Locate(parameter)) continue;
        signature->AddArgument(QarZebExprFactory::ExprFactory->CreateArg(
            parameter->Type(), parameter->RelativeName(NULL_var), isResult ? QarIZebArg::Out : QarIZebArg::In));
    }
    return signature;
}

bool QarZebLaw::SetsOnlyItsResult() const
{
    const auto isFormal = [&](const QarBaseUnknown_var& output) { return LocateFormal(output) != 0; };
    return std::ranges::all_of(*OutParameters(), isFormal);
}

// A call gives values for both.
bool QarZebLaw::HasFormalVariableAndResult() const
{
    // True for a formal x that is read and a formal y that is set; false for x alone, y alone or
    // an empty list.
    const QarListValQarBaseUnknown_var formal = QarFormalParametersOf(this);
    const auto isResult = [&](const QarBaseUnknown_var& parameter) { return OutParameters()->Locate(parameter) != 0; };
    return std::ranges::any_of(formal, isResult) && !std::ranges::all_of(formal, isResult);
}

// One that is only switched off can be called, and so can one that sets nothing in the document.
bool QarZebLaw::IsRefused(const QarZebEvalContext* context)
{
    if (IsActivated() || SetsOnlyItsResult()) return false;
    QarUnicodeString reason;
    {
        // The reason goes into a variable outside the block, so that the error is raised after
        // this scope has ended and isn't forgotten with the others.
        const QarErrorScope errors(QarErrorScope::Forget);
        if (MayBeActive()) return false;
        reason = QarDuvErrorManager::Instance()->ErrorList(QarJUXDuvLoopDetected::ClassName()).front()->GetNLSMessage();
    }
    QarDuvEvaluationError::RaiseInContext(reason, context);
    return true;
}

void QarZebLaw::Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&,
                    const QarZebEvalContext* context) const
{
    // Places in the caller's list, which counts from 1. With the formal parameters x, an input,
    // and y, an output, arguments[1] stands in for x and arguments[2] for y.
    constexpr int variable = 1, result = 2;

    auto& self = const_cast<QarZebLaw&>(*this);
    const QarVar<QarZebExpressionFeat> text = Text();
    if (!text || !self.CheckIsEvaluable()) return;
    QarListValQarBaseUnknown_var parameters = ArgumentParameters();
    bool usesVariable = false, usesResult = false;
    for (QarBaseUnknown_var& parameter : parameters) {
        if (!arguments || !LocateFormal(parameter)) continue;
        const bool isResult = OutParameters()->Locate(parameter) != 0;
        (isResult ? usesResult : usesVariable) = true;
        const int place = isResult ? result : variable;
        // With a shorter list, the law's own parameter stays in its place.
        if (place <= arguments->Size()) parameter = (*arguments)[place];
    }
    const QarZebEvalContextImpl own(this, QarZebEvalContext::SourceExpression);
    if (!context) context = &own;
    const bool usesBoth = usesVariable && usesResult; // most texts do
    // A text may leave a formal variable unread, as y = 3 does; then the list of formal parameters
    // must hold both kinds. Without arguments the law runs on its own parameters, and this doesn't
    // apply.
    if (arguments && !usesBoth && !HasFormalVariableAndResult())
        return QarDuvEvaluationError::RaiseInContext(QarZebBadLawNbFormal().GetNLSMessage(), context);
    if (self.IsRefused(context)) return;
    // A text can call laws, which comes back to Run, so the nesting is tested before the text
    // starts.
    const QarZebTextNesting texts;
    if (texts.IsEndless()) return QarDuvEvaluationError::RaiseEndlessText(context);
    const QarZebRunningText running(*this, QarZebRunningText::Call);
    text->Run(&parameters, NULL_var, context);
    self.CheckUnitsOfRun(parameters, own);
    // The text still counts as running here when this call came from inside another run of it,
    // which keeps its intermediates.
    if (!text->IsRunning()) self.ClearIntermediates();
}

// Formal parameters

// Those of other documents are stored themselves, while the law uses their proxies.
QarListValQarBaseUnknown_var* QarZebLaw::GetFormalParameters()
{
    // The caller owns the returned list. A missing one becomes an empty list, so that it can be
    // walked without a test. With the proxies put in, callers can find the items in InParameters
    // and OutParameters.
    auto* formal = QarZeb_ListSpecObjects(Feature(), QARZEB_SPECKEY_relformalparam, IID_QarIZebParm);
    if (!formal) return new QarListValQarBaseUnknown_var;
    if (!UsedParameters().MayBeInOtherDocuments()) return formal;
    for (QarBaseUnknown_var& parameter : *formal)
        for (const QarBaseUnknown_var& used : *Parameters())
            if (AreSame(used, parameter)) parameter = used;
    return formal;
}

// Gives the position, counted from 1, or 0 when the parameter isn't formal. Needs Feature(). If a
// proxy isn't found itself, its target is looked up.
int QarZebLaw::LocateFormal(const QarBaseUnknown_var& parameter) const
{
    const int position = Feature()->Locate(QARZEB_SPECKEY_relformalparam, parameter);
    if (position || !UsedParameters().MayBeInOtherDocuments()) return position;
    return Feature()->Locate(QARZEB_SPECKEY_relformalparam, QarTargetOf<QarIZebParm>(parameter));
}

void QarZebLaw::FormalParametersHaveChanged(const char* label)
{
    DropCompositeLaw();
    QarZebRecordChange(Feature(), QarZebChangeKind::Change, label);
    QarZebTellReaders(Feature(), QarZebNews::Text);
}

void QarZebLaw::AddFormalParameter(const QarIZebParm_var& parameter)
{
    if (!parameter || !Feature()) return;
    Feature()->SetObject(QARZEB_SPECKEY_relformalparam, parameter);
    FormalParametersHaveChanged("Law : Add Formal Parameter");
}

void QarZebLaw::RemoveFormalParameter(const QarIZebParm_var& parameter)
{
    if (!parameter || !Feature()) return;
    Feature()->RemoveElement(QARZEB_SPECKEY_relformalparam, LocateFormal(parameter));
    FormalParametersHaveChanged("Law : Remove Formal Parameter");
    const QarISpecObject_var feature = parameter;
    // A parameter that lies under the law's own feature is deleted as well, unless the law still
    // uses it. This comes last, when the list no longer refers to it.
    const bool isOwn = feature && feature->GetFather() == Feature();
    if (isOwn && !Parameters()->Locate(parameter)) Feature()->Remove(feature);
}

// Null or an empty list leaves the law without formal parameters; null items are skipped.
void QarZebLaw::ChangeFormalParameters(const QarListValQarBaseUnknown_var* parameters)
{
    if (!Feature()) return;
    Feature()->ClearValue(QARZEB_SPECKEY_relformalparam);
    if (parameters)
        for (const QarIZebParm_var parameter : *parameters)
            if (parameter) Feature()->SetObject(QARZEB_SPECKEY_relformalparam, parameter);
    FormalParametersHaveChanged("Law : Change Formal Parameters");
}

// For the geometric modeler

void QarZebLaw::GetDomain(double& start, double& end)
{
    start = 0;
    end = 1;
}

std::set<double> QarZebLaw::BreakPoints() const
{
    // The set keeps the points in rising order and without duplicates, as the pieces need them. An
    // input law with the points 0, 0.4 and 1 adds 0.4; the loop skips its two ends.
    std::set<double> all{0, 1};
    for (const QarIZebParm_var input : *InParameters()) {
        const QarIZebLaw_var law = QarZebExprServices::ObjectIn(input);
        QarCompositeLaw* composite = law ? law->ComputesCompositeLaw() : nullptr;
        if (!composite) continue;
        double* points = nullptr;
        int count = 0;
        composite->GetBreakPoints(points, count);
        const std::unique_ptr<const double[]> owned(points);
        for (int i = 1; i < count - 1; ++i) all.insert(points[i]);
    }
    return all;
}

// Null while it is being computed: the law may read another one that reads it.
QarCompositeLaw* QarZebLaw::ComputesCompositeLaw()
{
    if (compositeLaw_ || isBeingComputed_) return compositeLaw_;
    const QarZebSetting computing(isBeingComputed_, true);
    const QarIPrtContainer_var part = GetContainer();
    // Kept because DropCompositeLaw has to remove the law through the factory that made it.
    factory_ = part ? part->GetGeoFactory() : QarGeoFactory_var();
    if (!factory_) return nullptr;

    const std::set<double> breakPoints = BreakPoints();
    const std::vector<double> points(breakPoints.begin(), breakPoints.end());
    std::vector<QarZebLawEval> pieces;
    // Points 0, 0.4 and 1 give the pieces 0 to 0.4 and 0.4 to 1. The vector must be complete
    // before the addresses are taken below, since growing moves the pieces.
    for (std::size_t i = 1; i < points.size(); ++i) pieces.emplace_back(this, points[i - 1], points[i]);
    std::vector<QarMathFunctionX*> functions;
    for (QarZebLawEval& piece : pieces) functions.push_back(&piece);
    compositeLaw_ =
        QarTake(factory_->CreateCompositeLaw(static_cast<int>(functions.size()), points.data(), functions.data()));
    return compositeLaw_;
}

void QarZebLaw::DropCompositeLaw()
{
    // The members are emptied before the removal, so a call that comes back meanwhile finds
    // nothing to drop. A law is stored only once the factory is known, so `factory` isn't null
    // when `dropped` is set.
    const QarVar<QarCompositeLaw> dropped = std::exchange(compositeLaw_, NULL_var);
    const QarGeoFactory_var factory = std::exchange(factory_, NULL_var);
    if (dropped && !dropped->IsNull()) factory->RemoveLaw(dropped, 1);
}
