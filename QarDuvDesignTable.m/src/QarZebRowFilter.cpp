#include "QarZebRowFilter.h"

#include "QarCallbackManager.h"
#include "QarErrorScope.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebRelationExp.h"
#include "QarOneChange.h"
#include "QarSpecUpdate.h"
#include "QarSwitchGuard.h"
#include "QarTrial.h"
#include "QarZebDesignTable.h"
#include "QarZebExprServices.h"
#include "QarZebFoundObjects.h"
#include "QarZebRelationOrder.h"
#include "QarZebSetting.h"

#include <utility>

void QarZebRowFilter::Subscribe()
{
    const QarIRelationEvents_var events = table_.GetConfigurationsFilter();
    if (subscription_ || !events) return;
    subscription_ = AddCallback(&table_, events, events->GetEvaluateNotification(), onEvaluation_);
}

void QarZebRowFilter::Unsubscribe()
{
    const int subscription = std::exchange(subscription_, 0);
    const QarIZebRelationExp_var check = table_.GetConfigurationsFilter();
    if (subscription && check) RemoveCallback(&table_, check, subscription);
}

bool QarZebRowFilter::AreKnown()
{
    const unsigned present = QarUndoHistory::Exchanges();
    if (std::exchange(exchanges_, present) != present) FollowCheck();
    if (!basis_ && change_ != QarOneChange::WhenFollowed()) areKnown_ = false;
    return areKnown_;
}

const QarRawCollint* QarZebRowFilter::RejectedRows()
{
    static const QarRawCollint none;
    const QarZebRelation_var filter = table_.GetConfigurationsFilter();
    if (!QarIZebCheck_var(filter) || !filter->MayBeTried()) return &none;
    return AreKnown() ? &rejected_ : nullptr;
}

bool QarZebRowFilter::RejectsChosen(int row)
{
    const QarIZebRelationExp_var filter = table_.GetConfigurationsFilter();
    const QarIZebCheck_var check = filter;
    if (!check || !filter->IsActivated()) return false;
    if (AreKnown()) return rejected_.Locate(row) != 0;
    const QarIZebParm_var result = check->GetResultParameter();
    return result && result->IsSet() && !result->Value()->AsBoolean();
}

void QarZebRowFilter::FollowCheck()
{
    if (!areKnown_) return;
    const std::optional<QarUnicodeString> basis = Basis();
    areKnown_ = basis && basis == basis_;
}

// Whatever the rejected rows depend on besides the sheet: the texts of the check and of the relations that lead to it,
// the values that no row sets, and those that a rule may leave as they are. Apart from these, the table's own choice of
// a row changes none of it. No result when that can't be told, as for a check that reads objects: any change may then
// reject others.
std::optional<QarUnicodeString> QarZebRowFilter::Basis() const
{
    QarUnicodeString basis;
    std::unordered_set<const QarBaseUnknown*> known;
    std::vector<QarIZebRelationExp_var> relations{table_.GetConfigurationsFilter()};
    while (!relations.empty()) {
        const QarIZebRelationExp_var relation = relations.back();
        relations.pop_back();
        if (!relation) return std::nullopt;
        basis += relation->Body(QarZeb::False, NULL_var) + "\n";
        for (const QarIZebParm_var input : *relation->InParameters()) {
            if (!input || QarZebExprServices::ObjectIn(input)) return std::nullopt;
            if (!known.insert(input->Identity()).second) continue;
            if (setByRows_.contains(QarZebRelation::Meant(input))) continue;
            if (const QarZebRelation_var driver = input->Relation(); driver && driver != &table_) {
                relations.emplace_back(driver);
                if (driver->SetsAnew(input)) continue;
            }
            const QarIZebInst_var value = input->Value();
            basis += !value                     ? QarUnicodeString("-")
                     : input->Type()->IsaReal() ? QarUnicodeString::BuildFromNum(value->AsReal(), "%.17g")
                                                : value->AsString();
            basis += "\n";
        }
    }
    return basis;
}

// Trying the rows

namespace
{
// The relations by which the filter depends on the parameters that the rows set. They follow each row that is tried.
class LeadingRelations
{
  public:
    LeadingRelations(const QarZebRelation& table, const QarZebRelation& filter,
                     const std::vector<QarZebRowFilter::RowParameter>& parameters)
        : relations_(QarZebRelationOrder::LeadingTo({filter, true, false}, [&](const QarZebRelation& relation) {
              return &relation != &table && relation.MayBeTried();
          }))
    {
        for (const auto& set : parameters) NoteReaders(QarZebRelationNeighbours::Dependents(set.parameter));
        for (const QarZebRelation_var& relation : relations_) {
            if (QarZebFoundObjects::HasAny(*QarSpecObject::Of(relation))) readers_.insert(relation);
            if (readers_.contains(relation)) NoteReaders({*relation, QarZebRelationNeighbours::Switches::GiveWay});
        }
    }

    // Also those that read features which depend on the parameters.
    void Follow() const
    {
        for (const QarZebRelation_var& relation : relations_) {
            const bool isReached = readers_.contains(relation) || !QarISpecObject_var(relation)->IsUpToDate();
            if (isReached && relation->IsActivated()) relation->RunInTrial();
        }
    }

  private:
    void NoteReaders(QarZebRelationNeighbours::Dependents dependents)
    {
        while (const QarZebRelation* reader = dependents.Next()) readers_.insert(reader);
    }

    const std::vector<QarZebRelation_var> relations_;   // in their order
    std::unordered_set<const QarZebRelation*> readers_; // also those that may find what depends on the parameters
};

// False also when the filter can't be evaluated for the present row.
bool Accepts(QarZebRelation& filter, const QarIZebCheck_var& check)
{
    const QarIZebParm_var result = check->GetResultParameter();
    if (!result) return false;
    result->Unset();
    filter.RunInTrial();
    return result->IsSet() && result->Value()->AsBoolean();
}
} // namespace

const QarRawCollint& QarZebRowFilter::TryRows(int count, const std::vector<RowParameter>& parameters,
                                              const std::function<void(int row)>& choose)
{
    const QarZebRelation_var filter = table_.GetConfigurationsFilter();
    areKnown_ = false;
    rejected_.RemoveAll();
    setByRows_.clear();
    for (const auto& [parameter, isLeftToUser] : parameters)
        if (!isLeftToUser) setByRows_.insert(QarZebRelation::Meant(parameter));
    {
        const QarTrial trial;
        const LeadingRelations leading(table_, *filter, parameters);
        const QarSwitchGuard quiet(QarJUXMessages, 0);
        const QarErrorScope ignored(QarErrorScope::Forget);
        const QarZebSetting trying(isTrying_, true);
        for (int row = 1; row <= count; ++row) {
            choose(row);
            const QarTrial ofThisRow; // the next one doesn't begin with what follows from it
            const QarSpecUpdate::OneUpdate update;
            leading.Follow();
            if (!Accepts(*filter, filter)) rejected_.Append(row);
        }
    }
    basis_ = Basis();
    change_ = QarOneChange::WhenFollowed();
    areKnown_ = true;
    return rejected_;
}
