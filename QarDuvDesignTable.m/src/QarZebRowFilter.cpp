#include "QarZebRowFilter.h"

#include "QarCallbackManager.h"
#include "QarErrorScope.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebRelationExp.h"
#include "QarJuxServices.h"
#include "QarOneChange.h"
#include "QarSpecUpdate.h"
#include "QarSwitchGuard.h"
#include "QarZebDesignTable.h"
#include "QarZebExprServices.h"
#include "QarZebParmLimits.h"
#include "QarZebRelationOrder.h"
#include "QarZebSetting.h"

#include <memory>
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

const QarRawCollint* QarZebRowFilter::RejectedRows() const
{
    static const QarRawCollint none;
    if (!QarIZebCheck_var(table_.GetConfigurationsFilter())) return &none;
    return areKnown_ ? &rejected_ : nullptr;
}

bool QarZebRowFilter::RejectsChosen(int row) const
{
    const QarIZebRelationExp_var filter = table_.GetConfigurationsFilter();
    const QarIZebCheck_var check = filter;
    if (!check || !filter->IsActivated()) return false;
    if (areKnown_) return rejected_.Locate(row) != 0;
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
// and the values that no row sets. The table's own choice of a row changes none of it. No result
// when that can't be told, as for a check that reads objects.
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
            if (const QarBaseUnknown_var driver = input->Relation(); driver && driver != &table_) {
                relations.emplace_back(driver);
                continue;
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
// Puts value and range of a parameter back at its end. Until then, nobody hears of the parameter's changes.
class Untouched
{
  public:
    explicit Untouched(const QarIZebParm_var& parameter)
        : parameter_(parameter), value_(parameter->Value()), limits_(QarZebParmLimits::Of(parameter->Manipulator()))
    {
        QarIParmEvents_var(parameter_)->DefineSendBehavior(0);
    }
    Untouched(const Untouched&) = delete;
    ~Untouched()
    {
        if (parameter_->Manipulator()) parameter_->CreateManipulator()->SetRange(0, 0, 0, 0);
        parameter_->Valuate(value_);
        if (limits_.hasLow || limits_.hasHigh)
            parameter_->CreateManipulator()->SetRange(limits_.low, limits_.hasLow, limits_.high, limits_.hasHigh);
        QarIParmEvents_var(parameter_)->DefineSendBehavior(1);
    }

  private:
    QarIZebParm_var parameter_;
    QarIZebInst_var value_;
    QarZebParmLimits limits_;
};

// Keeps the filter active while rows are tried, and has it evaluated only by Accepts.
class AskedFilter
{
  public:
    explicit AskedFilter(const QarIZebRelationExp_var& filter) : filter_(filter), wasActive_(filter->IsActivated())
    {
        if (!wasActive_) filter_->Activate();
        filter_->SetSynchronous(QarZeb::False);
    }
    AskedFilter(const AskedFilter&) = delete;
    ~AskedFilter()
    {
        if (!wasActive_) filter_->Desactivate();
        filter_->SetSynchronous(QarZeb::True);
    }

    // False also when the filter can't be evaluated for the present row.
    bool Accepts()
    {
        const QarISpecObject_var feature = filter_;
        feature->SetUpToDate(0);
        QarJuxServices::Update(feature);
        const QarIZebParm_var result = QarIZebCheck_var(filter_)->GetResultParameter();
        return filter_->IsUpdated() && result && result->IsSet() && result->Value()->AsBoolean();
    }

  private:
    QarIZebRelationExp_var filter_;
    bool wasActive_;
};

// The relations that read parameters whose values are tried. Those that lead to the filter compute with each row, and
// once more when the former values are back. The others needn't compute at all.
class Readers
{
  public:
    Readers(const QarZebRelation& table, const QarZebRelation_var& filter)
        : table_(table), leading_(QarZebRelationOrder::LeadingTo({*filter, true, false}))
    {
        std::erase(leading_, &table);
        asked_.insert(leading_.begin(), leading_.end());
        asked_.insert(filter);
    }
    Readers(const Readers&) = delete;
    ~Readers()
    {
        const QarOneChange together;
        for (const auto& [reader, wasUpdated] : readers_)
            if (asked_.contains(reader))
                reader->HaveTurnNext();
            else if (QarSpecObject* feature = wasUpdated ? QarSpecObject::Of(reader) : nullptr)
                QarSpecUpdate::TakeAsFollowed(*feature);
    }

    // Called before the parameter's value changes.
    void Add(const QarIZebParm_var& parameter)
    {
        for (QarZebRelationNeighbours::Dependents readers(parameter); QarZebRelation* reader = readers.Next();)
            if (reader != &table_) readers_.emplace_back(reader, reader->IsUpdated());
    }
    void Follow()
    {
        for (const auto& [reader, wasUpdated] : readers_) // the silent parameters haven't marked them
            if (asked_.contains(reader)) QarISpecObject_var(reader)->SetUpToDate(0);
        for (const QarZebRelation_var& relation : leading_) QarJuxServices::Update(QarISpecObject_var(relation));
    }

  private:
    const QarZebRelation& table_;
    std::vector<QarZebRelation_var> leading_;                  // to the filter, in their order
    std::unordered_set<const QarZebRelation*> asked_;          // these and the filter
    std::vector<std::pair<QarZebRelation_var, bool>> readers_; // and whether they were up to date
};

constexpr QarSwitch synchronousRelations{&QarJuxServices::IsRelSynchronicityEnabled,
                                         &QarJuxServices::EnableRelSynchronicity};
} // namespace

void QarZebRowFilter::TryRows(int count, const std::vector<RowParameter>& parameters,
                              const std::function<void(int row)>& choose)
{
    const QarIZebRelationExp_var check = table_.GetConfigurationsFilter();
    areKnown_ = false;
    rejected_.RemoveAll();
    setByRows_.clear();
    Unsubscribe();
    {
        const QarErrorScope errors(QarErrorScope::HandOn); // also of the evaluations that follow when all is put back
        const QarOneChange untilAllIsPutBack;
        AskedFilter asked(check);
        Readers readers(table_, check);
        std::vector<std::unique_ptr<Untouched>> untouched;
        for (const auto& [parameter, isLeftToUser] : parameters) {
            readers.Add(parameter);
            untouched.push_back(std::make_unique<Untouched>(parameter));
            if (!isLeftToUser) setByRows_.insert(QarZebRelation::Meant(parameter));
        }

        const QarSwitchGuard onlyOnDemand(synchronousRelations, 0), unshown(QarJUXUIEvents, 0),
            quiet(QarJUXMessages, 0);
        const QarErrorScope ignored(QarErrorScope::Forget);
        const QarZebSetting trying(isTrying_, true);
        for (int row = 1; row <= count; ++row) {
            choose(row);
            readers.Follow();
            if (!asked.Accepts()) rejected_.Append(row);
        }
    }
    basis_ = Basis();
    Subscribe();
    areKnown_ = true;
}
