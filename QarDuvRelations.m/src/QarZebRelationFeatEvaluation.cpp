#include "MaAlgorithmConfiguration.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarGlobalFunctions.h"
#include "QarIAlgorithmConfiguration.h"
#include "QarIApplicationResourcesManager.h"
#include "QarIExecLogEnv.h"
#include "QarIGraphicProperties.h"
#include "QarIInputDescription.h"
#include "QarIJuxPattern.h"
#include "QarIJuxVBScript.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarNesting.h"
#include "QarSpecUpdate.h"
#include "QarUndoneSince.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebFoundObjects.h"
#include "QarZebParseException.h"
#include "QarZebParsedBody.h"
#include "QarZebRelationFeat.h"
#include "QarZebRelationKeys.h"
#include "QarZebReportCycle.h"
#include "QarZebRunningText.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebStream.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>

// The evaluation of the text, and what it makes.

// Whether it can be evaluated

QarZeb::Boolean QarZebRelationFeat::IsBroken() const
{
    return HasDeletedFeaturesInside() || !HasAllParameters() || Text()->IsBroken() ||
           QarJuxServices::IsTemporarilyBroken(Feature());
}

QarZeb::Boolean QarZebRelationFeat::CanBeEvaluated() { return Text() && Text()->CanBeEvaluated() && !IsBroken(); }

// The library that it needs may have come.
bool QarZebRelationFeat::CanBeReadNow()
{
    const QarErrorScope errors(QarErrorScope::Forget);
    Text()->Replace(QarIZebTerm_var());
    return CanBeEvaluated();
}

// Raises the error when it can't be.
bool QarZebRelationFeat::CheckIsEvaluable()
{
    if (IsChecked()) return true;
    QarUnicodeString text;
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        if (CanBeEvaluated()) return bound_.isChecked = true;
        const bool isUnread = Text() && !Text()->CanBeEvaluated() && Text()->Body().GetLengthInChar();
        if (isUnread && HasAllParameters()) {
            if (CanBeReadNow()) return bound_.isChecked = true;
            ParseAgain(); // for its mistake
        }
        const auto mistakes = QarDuvErrorManager::Instance()->ErrorList(QarZebParseException::ClassName());
        const QarString& catalog = QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName;
        if (QarZebExprServices::LanguageVersion >= 2 && !mistakes.empty())
            text = QarGetNlsString(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName, "SyntaxError") +
                   mistakes.front()->GetNLSMessage();
        else if (HasDeletedFeaturesInside())
            text = QarGetNlsString(catalog, "DeletedObject");
        else if (!Text() || !Text()->Body().GetLengthInChar())
            text = QarGetNlsString(catalog, "NoText");
        else if (!CanUseParameters())
            text = UsedParameters().WhyUnusable();
        if (!text.GetLengthInChar() && !HasAllParameters()) text = QarGetNlsString(catalog, "UnfitParameters");
    }
    QarDuvEvaluationError(QarIZebNaming_var(this), text).Throw();
    return false;
}

// While somebody watches.
static void Trace(const char* event, const QarZebRelationFeat& relation)
{
    if (QarZebExprFactory::ExprFactory->EvaluationTrace() != 2) return;
    const QarUnicodeString kind = relation.Kind().IsFormula() ? "formula" : relation.Type()->Show();
    QarZebOStream::out << event << " Evaluation " << kind << " of Relation : " << relation.Name() << myendl;
}

const QarZebRelationFeat::Company& QarZebRelationFeat::FindOthers()
{
    Company& others = others_.emplace();
    others.isReported =
        !ComputesOutput() && QarIApplicationResourcesManager_var(QarGlobalFunctions::GetTypeDictionary());
    if (const QarIZebMorlanObjectFinder_var blocker = Feature() ? Feature()->GetFeatContainer() : QarIContainer_var()) {
        others.blocker = blocker;
        others.blocked = Feature();
    }
    others.keepsConfiguration = Feature() && QarIAlgorithmConfiguration_var(Feature());
    return others;
}

bool QarZebRelationFeat::IsBlockedBy(QarIZebMorlanObjectFinder& blocker)
{
    int isBroken = 0;
    if (FAILED(blocker.IsTemporarilyBroken(others_->blocked, isBroken)) || !isBroken) return false;
    const QarUnicodeString text =
        QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "EvaluationTemporarilyBroken");
    QarZebValueServices::AddDelayedMessage(GetContainer(), Name(), text, text, "W", 0, "", 0, 0);
    return true;
}

// Parameters, relations, reactions, sets and scripts tell of their changes. A rule that uses nothing else needn't run
// at each update, which would repeat what it has done with a list.
bool QarZebRelationFeat::MayFindOtherObjects()
{
    const auto tells = [](const QarIZebParm_var& input) {
        QarBaseUnknown_var object;
        if (UnderlyingSpec(input, object) || QarIJuxVBScript_var(object)) return true;
        const QarIParmPublisher_var teller = object;
        return teller && QarCast<QarZebDescendants>(teller->GetImpl());
    };
    return HasFeaturesInside() && !std::ranges::all_of(*InParameters(), tells);
}

QarZeb::Boolean QarZebRelationFeat::Evaluate()
{
    constexpr int deepest = 20;

    if (!Feature()) return QarZeb::False;
    Trace("=> DEBUT", *this);
    const QarNesting nesting(depth_);
    if (depth_ > deepest) {
        QarZebReportCycle(this);
        return QarZeb::False;
    }
    const bool isReported = Others().isReported;
    if (IsBlocked()) return QarZeb::False;
    if (!IsUpdated() && IsActivated()) {
        const UnderWay underWay(*this); // the failures of others aren't this one's
        // Before the error, which may be thrown. What else the relation may lack, such as a closed document or a
        // library, is awaited, and the last result stays until then.
        if (!IsChecked() && HasDeletedFeaturesInside()) EndInFailure();
        if (Feature() && CheckIsEvaluable()) EvaluateOrFail();
    }
    if (isReported && !QarIJuxPattern_var(this))
        QarIApplicationResourcesManager_var(QarGlobalFunctions::GetTypeDictionary())->ObjectEvaluated(this);
    Trace("=> FIN", *this);
    return QarZeb::True;
}

void QarZebRelationFeat::EvaluateOrFail()
{
    evaluation_.hasFailed = false; // who heard that its result is gone may have mended the relation
    try {
        EvaluateInternal();
    } catch (...) {
        EndInFailure();
        throw;
    }
}

// Features that the evaluation makes are deleted at its end.
void QarZebRelationFeat::EvaluateInternal()
{
    if (QarJuxServices::IsParseForced()) return;
    ClearIntermediates();
    const QarUndoneSince undone(Feature());
    const QarZebSetting emptied(evaluation_.emptied,
                                Kind().IsProgram() ? FindEmptiedLists() : QarListValQarBaseUnknown_var());
    const bool hasSucceeded = Run(ArgumentParameters(), NULL_var);
    if (Kind().IsProgram() && undone) {
        EndUndone();
    } else if (hasSucceeded) {
        TakeResult();
        QarZebRelation::Evaluate();
    } else {
        EndInFailure();
    }
    ClearIntermediates();
}

namespace
{
// The configuration of a feature during an evaluation, which may be its first.
class Configuration
{
  public:
    Configuration(QarSpecObject* feature, bool isKept) : feature_(feature)
    {
        if (!isKept) return;
        QarSoftwareConfiguration* given = nullptr;
        QarZebRelationFeat::GetConfiguration(feature, given, isNew_);
        configuration_ = QarTake(given);
    }
    Configuration(const Configuration&) = delete;
    ~Configuration()
    {
        if (isNew_ && configuration_) QarZebRelationFeat::StoreConfiguration(feature_, configuration_);
    }

    operator QarSoftwareConfiguration*() const { return configuration_; }

  private:
    QarSpecObject* const feature_;
    QarVar<QarSoftwareConfiguration> configuration_;
    int isNew_ = 0;
};
} // namespace

bool QarZebRelationFeat::Run(QarListValQarBaseUnknown_var& parameters, const QarIZebParm_var& result,
                             QarZebEvalContext::SourceKind kind)
{
    const QarVar<QarSpecObject> feature = Feature();
    const Configuration configuration(feature, Others().keepsConfiguration);
    QarZebEvalContextImpl context(*this, kind);
    context.SetConfiguration(configuration);
    QarListValQarBaseUnknown_var former, kept;
    ReadIntermediates(former);
    context.Start(former, kept);

    const QarErrorScope errors(QarErrorScope::HandOn, &context);
    const bool isCalled = kind == QarZebEvalContext::SourceAction;
    const QarZebRunningText running(*feature, isCalled ? QarZebRunningText::Call : QarZebRunningText::Event);
    const QarJournalPause journalPause;
    std::optional<QarZebFoundObjects::SearchingRule> searching;
    if (!isCalled && Kind().IsProgram() && Searches()) searching.emplace(*feature);
    evaluation_.wasRefused = false; // by a run that was no evaluation
    const QarUndoneSince undone(feature);
    if (Kind().IsProgram()) context.EndWhen(undone);
    const QarIZebSignature_var signature = Text()->Signature();
    try {
        Text()->Run(&parameters, result, &context);
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        if (!context.Undone() || !undone) throw;
    }
    if (Feature() && !context.NoChange()) WriteIntermediates(former, kept); // it may be deleted by now
    NoteRefusals();
    if (QarDuvErrorManager::Instance()->ErrorCount(QarDuvEvaluationError::ClassName())) return false;
    const bool hasSameText = Text() && Text()->HasSignature(signature); // it may change that itself
    if (hasSameText) CheckUnitsOfRun(parameters, context);
    return true;
}

void QarZebRelationFeat::TellMistakesAgain()
{
    if (!Feature()) return;
    const bool isSwitchedOff = !IsActivated() && ActivityFacet(); // actions have none
    if (!isSwitchedOff && Text() && Text()->HadUnitMistake() && CanBeEvaluated()) CheckUnits();
    TellFailureAgain();
}

void QarZebRelationFeat::TellFailureAgain()
{
    if (IsUpdated() || !IsActivated() || !IsSynchronous()) return;
    for (const QarIZebParm_var input : *InParameters()) QarZebWaitingRelations::RunBefore(input);
    if (evaluation_.isWaiting || evaluation_.hasFailed) return; // it tells by itself
    if (Kind().IsProgram() || HasIntermediates()) return;
    if (HasAllParameters() && CheckIsEvaluable() && !Try()) QarSpecUpdate::TakeAsFailed(*Feature());
}

// Features that evaluations make

int QarZebRelationFeat::HasIntermediates() { return GetSettings().hasIntermediates; }

void QarZebRelationFeat::ReadIntermediates(QarListValQarBaseUnknown_var& features) const
{
    if (!GetSettings().hasIntermediates) return;
    const int size = Feature()->GetListSize(QARZEB_SPECKEY_intermede);
    for (int i = 1; i <= size; ++i) features.Append(Feature()->GetSpecObject(QARZEB_SPECKEY_intermede, i));
}

QarZeb::Boolean QarZebRelationFeat::Keep(const QarISpecObject_var& feature)
{
    if (!QarJuxServices::DoNotKeep()) {
        if (!feature || feature->GetFather()) return QarZeb::True;
        if (Feature()) Feature()->SetSpecObject(QARZEB_SPECKEY_intermede, feature);
    }
    NoteFeatureInside();
    return QarZeb::True;
}

void QarZebRelationFeat::WriteIntermediates(const QarListValQarBaseUnknown_var& former,
                                            const QarListValQarBaseUnknown_var& kept)
{
    const bool isOneForOne = former.Size() == kept.Size();
    if (!isOneForOne) Feature()->ClearValue(QARZEB_SPECKEY_intermede);
    for (int i = 1; i <= kept.Size(); ++i) {
        const QarISpecObject_var feature = kept[i];
        if (!isOneForOne)
            Feature()->SetSpecObject(QARZEB_SPECKEY_intermede, feature);
        else if (former[i] != kept[i] && feature && !feature->GetFather())
            Feature()->SetSpecObject(QARZEB_SPECKEY_intermede, feature, i);
    }
    if (kept.Size()) NoteFeatureInside();
}

namespace
{
// Deleting a feature may hide those that it reads. This shows them again, if they were shown before.
class ShownInputs
{
  public:
    explicit ShownInputs(const QarIInputDescription_var& feature)
    {
        if (feature) feature->ListInputs(inputs_);
        for (const QarIGraphicProperties_var input : inputs_) wereShown_.push_back(input && input->GetShow() == 1);
    }
    ShownInputs(const ShownInputs&) = delete;
    ~ShownInputs()
    {
        for (int i = 1; i <= inputs_.Size(); ++i) Show(inputs_[i], wereShown_[i - 1]);
    }

  private:
    static void Show(const QarBaseUnknown_var& input, bool isShown)
    {
        const QarIGraphicProperties_var properties = input;
        if (!properties) return;
        properties->SetShow(isShown);
        if (const QarIModelEvents_var views = input) views->Dispatch(QarModifyShowAttribut(input, !isShown));
    }

    QarListValQarBaseUnknown_var inputs_;
    std::vector<bool> wereShown_;
};
} // namespace

void QarZebRelationFeat::ClearIntermediates()
{
    if (!HasIntermediates()) return;
    for (int i = Feature()->GetListSize(QARZEB_SPECKEY_intermede); i > 0; --i) {
        const QarISpecObject_var feature = Feature()->GetSpecObject(QARZEB_SPECKEY_intermede, i);
        if (!feature || feature->GetFather()) continue; // it was placed somewhere meanwhile
        const ShownInputs inputs(feature);
        Feature()->Remove(feature);
    }
    Feature()->ClearValue(QARZEB_SPECKEY_intermede);
}

// The versions of its algorithms

HRESULT QarZebRelationFeat::GetConfiguration(const QarISpecObject_var& feature,
                                             QarSoftwareConfiguration*& configuration, int& created)
{
    configuration = nullptr;
    created = 0;
    const QarIAlgorithmConfiguration_var algorithms = feature;
    if (!algorithms) return E_FAIL;
    if (QarISpecAttrAccess_var(feature)->GetKey(MaAlgorithmConfiguration))
        return algorithms->GetConfiguration(configuration, created);
    configuration = QarGive(QarMake<QarSoftwareConfiguration>());
    created = 1;
    return S_OK;
}

HRESULT QarZebRelationFeat::StoreConfiguration(const QarISpecObject_var& feature,
                                               QarSoftwareConfiguration* configuration)
{
    const QarIAlgorithmConfiguration_var algorithms = feature;
    if (!algorithms || !configuration) return E_FAIL;
    char* buffer = nullptr;
    int length = 0;
    configuration->Stream(buffer, length);
    delete[] buffer;
    if (!length) return S_OK;
    QarSoftwareConfiguration* present = nullptr;
    int isNew = 0;
    algorithms->GetConfiguration(present, isNew);
    return QarTake(present) == configuration && isNew ? algorithms->StoreConfiguration() : E_FAIL;
}

// The part's own update

HRESULT QarZebRelationFeat::IntegrateToUpdate(int on)
{
    if (!on) {
        QarJuxServices::RemoveInLinkToRelationForUpdate(this);
        return S_OK;
    }
    if (!HasFeaturesInside()) return E_FAIL;
    QarJuxServices::AddInLinkToRelationForUpdate(this);
    return QarJuxServices::HasInLinkToRelationForUpdate(this) ? S_OK : E_FAIL;
}

int QarZebRelationFeat::IsIntegratedToUpdate()
{
    if (!Feature()) return 0;
    if (Feature()->HasValue(QARZEB_SPEZEBY_relIntegratedToUpdate))
        return Feature()->GetBoolean(QARZEB_SPEZEBY_relIntegratedToUpdate);
    return QarJuxServices::HasInLinkToRelationForUpdate(this);
}
