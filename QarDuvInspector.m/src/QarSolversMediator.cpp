/*
 * Answers questions about a parameter with the help of agents and keeps former values to compare
 * with. How hands the parameter to one agent, while WhatIf chooses between two, depending on
 * whether the value differs from the last one saved. The answers stay in two lists that
 * GetHowResults and GetWhatIfResults copy out afterwards. SetStartingState empties the history and
 * saves the values of the document's parameters as its first entry, and each WhatIf for a
 * parameter appends another.
 */
#include "QarSolversMediator.h"

#include "QarDocument.h"
#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarIZebFeature.h"
#include "QarIZebRelation.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"

#include <unordered_set>

// Passes no list on, so that the other constructor returns early and the starting state is set
// once, after the agent for the root has been made.
QarSolversMediator::QarSolversMediator(QarDocument* document, const QarISpecObject_var& root)
    : QarSolversMediator(document, nullptr)
{
    changes_ = QarMake<QarJUXInspectorWhatIfAgent>(document, root);
    SetStartingState();
}

QarSolversMediator::QarSolversMediator(QarDocument* document, const QarListValQarBaseUnknown_var* parameters)
    : how_(QarMake<QarJUXInspectorHowAgent>()), dependents_(QarMake<QarJUXWhatIfParmNoValue>(document))
{
    how_->SetMode(1); // else the inputs of a law that a formula calls would be missing
    // Without a list the history stays empty until SetStartingState or a WhatIf fills it, and
    // HasChanged gives false for an empty history.
    if (!parameters) return;
    changes_ = QarMake<QarJUXInspectorWhatIfAgent>(document, parameters);
    SetStartingState();
}

// Questions

void QarSolversMediator::SetStartingState()
{
    UnprepareWhatIf();
    UnprepareHow();
    history_.clear();
    // Has to precede the save, which takes its parameters from the list filled here.
    GetAllParms();
    SaveOldValues(parameters_);
}

void QarSolversMediator::PrepareWhatIfOnly()
{
    whatIfResults_.RemoveAll();
    if (changes_) changes_->Activate();
    dependents_->Activate();
}

void QarSolversMediator::UnprepareWhatIf()
{
    whatIfResults_.RemoveAll();
    if (changes_) changes_->DesActivate();
    dependents_->DesActivate();
}

void QarSolversMediator::PrepareHowOnly()
{
    // The agents of the other question are stopped first, so that they don't work along with this
    // one.
    UnprepareWhatIf();
    howResults_.RemoveAll();
    how_->Activate();
}

void QarSolversMediator::UnprepareHow()
{
    howResults_.RemoveAll();
    how_->DesActivate();
}

void QarSolversMediator::InitLists()
{
    whatIfResults_.RemoveAll();
    howResults_.RemoveAll();
}

void QarSolversMediator::How(const QarIZebParm_var& parameter)
{
    // A null parameter leaves the former answer in place, here and in WhatIf.
    if (!parameter) return;
    howResults_.RemoveAll();
    how_->SetCurrentParameter(parameter);
    how_->Analyze();
    how_->GetResults(&howResults_);
}

void QarSolversMediator::WhatIf(const QarIZebParm_var& parameter)
{
    if (!parameter) return;
    whatIfResults_.RemoveAll();
    if (HasChanged(parameter)) {
        // This agent isn't given the parameter: it is asked for what it already holds. The other
        // one has to be given the parameter and run before it has results.
        if (changes_) changes_->GetResults(&whatIfResults_);
    } else {
        dependents_->SetCurrentParameter(parameter);
        dependents_->Analyze();
        dependents_->GetResults(&whatIfResults_);
    }
    // Comes after HasChanged, which must compare with the earlier entries. Even an empty answer
    // makes an entry, so the index grows by one with each question.
    SaveOldValues(whatIfResults_);
}

int QarSolversMediator::GetHowResults(QarListValQarBaseUnknown_var* results)
{
    if (!results) return 0;
    // Adds to what the caller's list holds, so the count below includes the caller's own objects,
    // less duplicates. GetWhatIfResults replaces the list instead.
    for (const QarBaseUnknown_var& result : std::as_const(howResults_)) results->Append(result);
    results->RemoveDuplicates();
    return results->Size();
}

int QarSolversMediator::GetWhatIfResults(QarListValQarBaseUnknown_var* results)
{
    if (!results) return 0;
    *results = whatIfResults_;
    return results->Size();
}

// Parameters

void QarSolversMediator::GetAllParms()
{
    // Emptied before the document is tested, so that no stale objects remain when there is none.
    for (QarListValQarBaseUnknown_var* list : {&parameters_, &relations_, &modifiableInputs_}) list->RemoveAll();
    QarDocument* document = dependents_->GetMyDocument();
    if (!document) return;
    const QarIParmPublisher_var root = document->GetLiteralsRoot();
    QarParmDictionary::VisibleParms(root, parameters_, QarZeb::True, 0);
    QarParmDictionary::VisibleRelations(root, relations_, QarZeb::True);
    for (const QarIZebRelation_var relation : std::as_const(relations_))
        for (const QarIZebParm_var input : *relation->InParameters())
            if (!input->IsReadOnly()) modifiableInputs_.Append(input);
}

void QarSolversMediator::GetFilteredParamList(const QarIParmPublisher_var& publisher,
                                              QarListValQarBaseUnknown_var* parameters)
{
    if (!parameters) return;
    // No publisher means no filter: the caller gets the parameters of the whole document.
    if (!publisher) {
        *parameters = parameters_;
        return;
    }
    QarParmDictionary::VisibleParms(publisher, *parameters, QarZeb::True, 0);
    if (const QarIZebRelation_var relation = publisher)
        for (const QarBaseUnknown_var& input : *relation->InParameters()) parameters->Append(input);
    QarListValQarISpecObject_var features;
    publisher->GetAllChildren(QarIZebFeature::ClassName(), features);
    for (const QarISpecObject_var& feature : std::as_const(features))
        if (!QarIZebParm_var(feature)) parameters->Append(QarZebExprServices::AsParameter(feature));
}

void QarSolversMediator::ApplyFilter(const QarISpecObject_var& publisher)
{
    filtered_.RemoveAll();
    // Without this test an object that is no publisher would arrive as null, which means no
    // filter, and all parameters would pass instead of none.
    if (QarIParmPublisher_var(publisher)) GetFilteredParamList(publisher, &filtered_);
}

int QarSolversMediator::FilterList(const QarListValQarBaseUnknown_var* parameters, QarListValQarBaseUnknown_var* passed,
                                   int filter)
{
    if (!parameters || !passed || !parameters->Size()) return 0;
    std::unordered_set<const QarBaseUnknown*> inputs;
    // A set, as an input that several relations read may be in the list more than once.
    if (filter == ModifiableInputs)
        for (const QarBaseUnknown_var& input : std::as_const(modifiableInputs_)) inputs.insert(input->Identity());
    const auto passes = [&](const QarIZebParm_var& parameter) {
        // Erasing gives 1 the first time and 0 after that, so a parameter passes once: with inputs
        // {a, b}, the list {a, a, c} gives {a}.
        if (filter == ModifiableInputs) return parameter && inputs.erase(parameter->Identity());
        // With any filter but the two named ones everything passes, null entries too.
        return filter != ComputedParameters || (parameter && parameter->Relation());
    };
    for (const QarBaseUnknown_var& parameter : *parameters)
        if (passes(parameter)) passed->Append(parameter);
    // Counts the whole list, with what the caller had in it before.
    return passed->Size();
}

// Former values

void QarSolversMediator::SaveOldValues(const QarListValQarBaseUnknown_var& parameters)
{
    QarJUXParamVersionKeeper& values = history_.emplace_back();
    for (const QarIZebParm_var parameter : parameters)
        if (parameter) values.AddToList(parameter, parameter->Value());
}

// Looks back from the given entry, since an entry holds just the parameters saved at that time.
// Indexes start at 1, the history at 0: for a parameter saved in the first of three entries, index
// 3 tries history_[2], history_[1] and history_[0], and stops at 1, which gives true. If no entry
// has it, index reaches 0 and the answer is false.
bool QarSolversMediator::FindOldValue(const QarIZebParm_var& parameter, int index, QarBaseUnknown_var& value) const
{
    if (index < 1 || index > GetOldValueListIndex()) return false;
    while (index && !history_[index - 1].GetValue(parameter, value)) --index;
    return index != 0;
}

QarIZebInst_var QarSolversMediator::GetOldValue(const QarIZebParm_var& parameter, int index) const
{
    QarBaseUnknown_var value;
    FindOldValue(parameter, index, value);
    return value;
}

bool QarSolversMediator::HasChanged(const QarIZebParm_var& parameter) const
{
    QarBaseUnknown_var value;
    // A parameter without a saved value counts as unchanged, so WhatIf searches its dependents.
    if (parameter->IsNull() || !FindOldValue(parameter, GetOldValueListIndex(), value)) return false;
    const QarIZebInst_var old = value, present = parameter->Value();
    // Values are compared when both exist. If one is missing, the parameter has changed; if both
    // are, it hasn't.
    return old && present ? !old->Compare(present) : !old != !present;
}

int QarSolversMediator::GetOldObjects(QarListValQarBaseUnknown_var* objects, int index) const
{
    // Reads this one entry and doesn't look back as FindOldValue does. A wrong index leaves the
    // caller's list untouched.
    if (!objects || index < 1 || index > GetOldValueListIndex()) return 0;
    objects->RemoveAll();
    return history_[index - 1].GetAllObjects(*objects);
}
