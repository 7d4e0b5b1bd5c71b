/*
 * Brings the features of a relation's evaluation up to date and finds out whether the relation
 * still keeps the same ones as before. Start sets the lists, Ask looks at the next former feature,
 * TryToFindOutput may put it at an output, and Keep compares and moves on, so Keep must follow the
 * order of the former list for NoChange to hold. Update leads to RaiseUpdateError when it fails.
 * Features without a father can be collected as temporaries, which Temporaries::Delete later
 * removes.
 */
#include "QarZebEvalContextImpl.h"

#include "LifeCycleObject.h"
#include "QarDuvEvaluationError.h"
#include "QarEnvironment.h"
#include "QarIJuxPattern.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarJuxPatternError.h"
#include "QarJuxServices.h"
#include "QarMfVisuModes.h"
#include "QarMsgCatalog.h"
#include "QarSwitchGuard.h"
#include "QarZebContext.h"
#include "QarZebExprFactory.h"
#include "QarZebRelation.h"
#include "QarZebRelationKind.h"
#include "QarZebStream.h"

#include <memory>
#include <ranges>
#include <vector>

QarZebEvalContextImpl::QarZebEvalContextImpl(const QarZebEvalContextImpl& other)
    : QarZebEvalContextSimple(other), relation_(other.relation_), configuration_(other.configuration_)
{
    SetLineno(other.GetLineno());
}

QarIContainer_var QarZebEvalContextImpl::Container() const
{
    // Null when the relation isn't a feature, and then there is no container either.
    const QarISpecObject_var feature = relation_;
    return feature ? feature->GetFeatContainer() : QarIContainer_var();
}

// Features that the relation keeps

void QarZebEvalContextImpl::Start(QarListValQarBaseUnknown_var& previous, QarListValQarBaseUnknown_var& kept) const
{
    // The first caller's lists stay: a second Start, as from a nested evaluation with the same
    // context, changes neither the lists nor the count.
    if (previous_) return;
    previous_ = &previous;
    kept_ = &kept;
    count_ = 0;
    noChange_ = QarZeb::True;
}

// Compares by position. With A, B as former features, Keep(A) and Keep(C) leave count_ at 2 and
// noChange_ false, and nothing sets it back. Once the former list is used up, or without one, the
// relation itself is asked to keep the object, and its refusal counts as a change. The object is
// added to kept_ in either case.
void QarZebEvalContextImpl::Keep(const QarBaseUnknown_var& object) const
{
    if (previous_ && count_ < previous_->Size()) {
        if ((*previous_)[++count_] != object) noChange_ = QarZeb::False;
    } else {
        const QarZebRelation_var relation = relation_;
        if (!relation || !relation->Keep(object)) noChange_ = QarZeb::False;
    }
    if (kept_) kept_->Append(object);
}

// Looks ahead without moving count_, so the answer is the same until Keep is called. The lists
// count from 1, hence count_ + 1 for the next one.
QarBaseUnknown_var QarZebEvalContextImpl::Ask() const
{
    return previous_ && count_ < previous_->Size() ? (*previous_)[count_ + 1] : QarBaseUnknown_var();
}

QarZeb::Boolean QarZebEvalContextImpl::NoChange() const
{
    // The count matters too: if A, B were there before and only A came now, all comparisons
    // succeeded, but B is left over. Without Start the answer is False.
    return QarZeb::Boolean(noChange_ && previous_ && count_ == previous_->Size());
}

QarZeb::Boolean QarZebEvalContextImpl::TryToFindOutput(const QarIZebParm_var& output, QarISpecObject_var& object) const
{
    object = NULL_var;
    // A single difference earlier in the evaluation ends the reuse, since the positions in the
    // former list then no longer tell which feature belongs to which output.
    if (!noChange_ || !output || !QarZebIsFormula(relation_)) return QarZeb::False;
    if (output->IsSet()) {
        object = QarZebExprServices::ObjectIn(output);
    } else {
        // The feature is only looked at here. It still has to go through Keep, or the next output
        // would get the same one.
        object = Ask();
        if (object) output->ValuateObject(object);
    }
    return QarZeb::Boolean(bool(object));
}

// Updates

void QarZebEvalContextImpl::UpdateAndKeep(const QarISpecObject_var& object) const
{
    // A pattern doesn't keep the features of its evaluation: they become temporaries. For other
    // relations Keep comes after the update, so a feature whose update throws isn't kept.
    if (QarIJuxPattern_var(relation_)) {
        StoreAndUpdateTemporaryObject(object);
    } else {
        Update(object);
        Keep(object);
    }
}

// A feature that has a father is updated as well but never becomes a temporary, and E_FAIL tells
// the caller so. The father is asked for again after the update, because the update may have given
// it one.
HRESULT QarZebEvalContextImpl::StoreAndUpdateTemporaryObject(const QarISpecObject_var& object) const
{
    if (!object) return E_FAIL;
    if (!object->GetFather()) temporaries_.Add(object); // first, since the update may end the evaluation
    Update(object);
    return object->GetFather() ? E_FAIL : S_OK;
}

namespace
{
constexpr QarSwitch displayMode{&QarMfVisuModes::GetVisuEventsMode, &QarMfVisuModes::SetVisuEventsMode};
constexpr int eventsHeldBack = 4;

// The features at the inputs that the attribute has: none, one or a list.
template <class Visitor>
bool AllOfInputs(const QarISpecAttrAccess_var& feature, const QarISpecAttribute& attribute, Visitor visit)
{
    // Attributes of another quality, or with values that aren't features, count as passed.
    constexpr int input = 1;

    const bool isList = attribute.GetKind() == TCList;
    const int kind = isList ? attribute.GetElementKind() : attribute.GetKind();
    if (attribute.GetQuality() != input || (kind != TCComponent && kind != TCReference)) return true;
    const QarISpecAttrKey_var key = attribute.GetKey();
    const int last = isList ? feature->GetListSize(key) : 0;
    // For a list i runs from 1 to its size, so an empty list gives no round; for a single value it
    // runs once, with 0. Null values are skipped, and the first refusal of visit ends the search.
    for (int i = isList; i <= last; ++i)
        if (const QarISpecObject_var value = feature->GetSpecObject(key, i); value && !visit(value, kind)) return false;
    return true;
}

// Whether an update would build nothing but the feature and its components.
bool IsBuiltAlone(const QarISpecObject_var& root)
{
    // Walks down through the components with a list of its own instead of recursion. The root
    // itself isn't asked whether it is up to date, since it is the one to be built.
    std::vector<QarISpecObject_var> waiting{root};
    while (!waiting.empty()) {
        const QarISpecObject_var feature = waiting.back();
        waiting.pop_back();
        const auto isReady = [&](const QarISpecObject_var& value, int kind) {
            // A component that belongs to another father is treated like a reference: it would be
            // built besides, unless it is up to date already.
            if (kind != TCComponent || value->GetFather() != feature) return value->IsUpToDate() != 0;
            waiting.push_back(value);
            return true;
        };
        const std::unique_ptr<const QarListValQarBaseUnknown_var> attributes(feature->ListAttributes());
        for (const QarISpecAttribute_var attribute : *attributes)
            if (!AllOfInputs(feature, *attribute, isReady)) return false;
    }
    return true;
}
} // namespace

void QarZebEvalContextImpl::Update(const QarISpecObject_var& object) const
{
    if (!object || object->IsUpToDate()) return;
    QarUnicodeString reason;
    {
        // When other features would be built too, the mode is set to what it is already, so
        // nothing changes. The block ends the guard before an error is raised.
        const QarSwitchGuard display(displayMode, IsBuiltAlone(object) ? eventsHeldBack : displayMode.isOn());
        if (QarJuxServices::Update(object, &reason)) return;
    }
    RaiseUpdateError(reason);
}

// May return normally, when errors are ignored or dropped. Update then returns as well with a
// feature that isn't up to date, and its callers go on with it.
void QarZebEvalContextImpl::RaiseUpdateError(const QarUnicodeString& reason) const
{
    constexpr const char* catalog = "QarJuxPatternErrors";
    // Both settings are read at the first failed update and stay as they are for the rest of the
    // process.
    static const bool isIgnored = QarGetEnv("NO_UPDATE_ERROR_SHOWN");
    static const bool stopsNoPattern = QarGetEnv("XW_RestoreM08FQ3Behaviour");

    if (isIgnored) {
        if (QarZebExprFactory::IsTracingNodes())
            QarZebOStream::out << "Update failed... But since NO_UPDATE_ERROR_SHOWN is on we ignore it ! " << myendl;
        return;
    }
    if (DropsErrors()) return;
    const QarIJuxPattern_var pattern = relation_;
    if (!pattern) {
        QarDuvEvalUpdateError(this, reason).Throw();
    } else if (stopsNoPattern) {
        // This error names the pattern by its path and leaves out the reason of the failed update.
        const QarUnicodeString path = QarZebParmServices::GetObjectPathname(pattern, NULL_var);
        QarDuvEvaluationError(this, QarGetNlsString(catalog, "KelmarError", {path})).Throw();
    } else {
        QarJuxPatternError(pattern, QarGetNlsString(catalog, "UpdateError", {reason}),
                           QarGetNlsString(catalog, "PatternError"), QarJUXErrorSeverity::Error, 1)
            .Throw();
    }
}

// Temporary features

namespace
{
void LetGoOfComponent(const QarISpecObject_var& feature)
{
    const QarISpecAttrAccess_var access = feature;
    if (const QarISpecAttrKey_var key = access->GetKey("Component")) access->ClearValue(key);
}

void TakeOffDisplay(const QarISpecObject_var& feature)
{
    constexpr unsigned shown = 1, rest = 0x0FFFFFFF, removed = 0x20000000; // the state is in the highest bits

    const QarISpecAttrAccess_var access = feature;
    const QarISpecAttrKey_var key = access->GetKey("VisuGraph");
    if (!key) return;
    // Keeps the lower 28 bits and replaces the highest four: 0x10000005 becomes 0x20000005. A
    // feature without a value starts from 1 and gets 0x20000001.
    const unsigned word = access->HasValue(key) ? access->GetInteger(key) : shown;
    access->SetInteger(key, static_cast<int>((word & rest) | removed));
}

void Remove(const QarISpecObject_var& feature)
{
    // Has to come first, as the attribute can't be reached once the feature is deleted.
    TakeOffDisplay(feature);
    QarDelete(feature);
}

template <class Features>
void ForEachAlone(const Features& features, void (*action)(const QarISpecObject_var& feature))
{
    for (const QarISpecObject_var& feature : features) {
        // A feature that has got a father since it was added belongs to that father and stays.
        if (feature->IsNull() || feature->GetFather()) continue;
        try {
            action(feature);
        } catch (...) { // the others go nevertheless
        }
    }
}
} // namespace

void QarZebEvalContextImpl::Temporaries::Delete() noexcept
{
    // Two passes: first all let go of their components, so that no temporary holds another one
    // that way, then they are deleted, the last added first. With A, B, C the second pass takes C,
    // B, A.
    ForEachAlone(features_, &LetGoOfComponent);
    ForEachAlone(std::views::reverse(features_), &Remove);
}
