#include "QarZebDesignTable.h"

#include "QarDuvErrorManager.h"
#include "QarIParmAsStored.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarISpecAttribute.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarJUXDuvValueError.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarSpecAttrKey.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebSetting.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"
#include "QarZebUsrFactory.h"
#include "QarZebValuateParameter.h"

#include <algorithm>
#include <memory>

// Giving the bound parameters the values of a row.

namespace
{
// Parameters that were changed, and tell of it once all of them have their new values.
class ChangedParameters
{
  public:
    ChangedParameters() = default;
    ChangedParameters(const ChangedParameters&) = delete;
    ~ChangedParameters()
    {
        for (const QarIParmEvents_var& each : silent_) each->DefineSendBehavior(1);
    }

    void Silence(const QarIParmEvents_var& parameter)
    {
        parameter->DefineSendBehavior(0);
        silent_.push_back(parameter);
    }
    void Tell()
    {
        const std::vector<QarIParmEvents_var> changed = std::exchange(silent_, {});
        for (const QarIParmEvents_var& each : changed) each->DefineSendBehavior(1);
        for (const QarIParmEvents_var& each : changed) each->SendChangeValueNotification(QarZeb::True);
    }

  private:
    std::vector<QarIParmEvents_var> silent_;
};

// A refused value is no error here: the parameter keeps the one that it has.
class IgnoredValueErrors
{
  public:
    ~IgnoredValueErrors()
    {
        QarDuvErrorManager::Instance()->ErrorSettle(QarJUXDuvValueError::ClassName(), QarErrorScope::Forget);
    }

  private:
    QarErrorScope scope_{QarErrorScope::HandOn};
};

// The range of a parameter, in the type's own unit, as texts with their unit give it.
class Range
{
  public:
    Range(const QarIZebParm_var& parameter, const QarZebCellText& cell, const QarUnicodeString& unit)
        : parameter_(parameter)
    {
        const QarIZebParm_var reader = QarParmDictionary::GetVolatileFactory()->CreateParm(parameter->Type(), "");
        const auto read = [&](const QarUnicodeString& text, int& isSet) {
            reader->Unset();
            reader->Valuate(QarJuxServices::AddUnitExtension(text, unit));
            const QarIParmAsStored_var stored = reader;
            isSet = text.GetLengthInChar() && reader->IsSet();
            return isSet && stored ? stored->ValueStored() : 0;
        };
        low_ = read(cell.low, hasLow_);
        high_ = read(cell.high, hasHigh_);
    }

    void Set() const { parameter_->CreateManipulator()->SetRange(low_, hasLow_, high_, hasHigh_); }
    // Whether the value had to be moved to a bound.
    bool Clamp() const
    {
        const QarIParmAsStored_var stored = parameter_;
        if (!stored || !parameter_->IsSet()) return false;
        const double value = stored->ValueStored();
        if (hasLow_ && value < low_)
            stored->ValuateStored(low_);
        else if (hasHigh_ && value > high_)
            stored->ValuateStored(high_);
        else
            return false;
        return true;
    }

  private:
    QarIZebParm_var parameter_;
    double low_ = 0, high_ = 0;
    int hasLow_ = 0, hasHigh_ = 0;
};
} // namespace

// Lives as long as the process, like the constants of other keys.
static const QarISpecAttrKey_var& rangedColumnsKey =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get("RangedColumns", TCList, TCText));

QarListValQarUnicodeString QarZebDesignTable::RangedColumns() const
{
    const std::unique_ptr<QarListValQarUnicodeString> columns(Attributes()->GetStrings(rangedColumnsKey));
    return columns ? *columns : QarListValQarUnicodeString();
}

void QarZebDesignTable::SetRangedColumns(const QarListValQarUnicodeString& columns)
{
    if (columns == RangedColumns()) return;
    Feature()->AddAttribute(rangedColumnsKey->GetName(), TCList, TCText);
    Attributes()->SetStrings(rangedColumnsKey, columns);
}

void QarZebDesignTable::RemoveRange(const Binding& binding)
{
    QarListValQarUnicodeString columns = RangedColumns();
    const int ranged = columns.Locate(binding.column);
    const QarIZebRelation_var driver = binding.parameter->Relation();
    if (!ranged || (driver && driver != this)) return;
    binding.parameter->CreateManipulator()->SetRange(0, 0, 0, 0);
    columns.RemovePosition(ranged);
    SetRangedColumns(columns);
}

void QarZebDesignTable::ValuateParameters(int configuration)
{
    const QarZebSheetColumns& columns = Columns();
    const QarIZebSheet_var sheet = Sheet();
    if ((isBroken_ && !DataAvailable()) || !sheet) return;
    if (configuration < 0 || configuration >= sheet->Rows()) return;
    const bool isActive = IsActivated();
    const bool followsFilter = filterSubscription_ != 0;
    RemoveFilterCallback();
    ChangedParameters changed;
    const auto give = [&](const QarIZebParm_var& parameter, const QarUnicodeString& text) {
        if (!isTryingConfigurations_) {
            if (QarZebValuateParameter(parameter, QarZebUsrFactory::Current()->Bind(text), 1).IsError()) return;
            changed.Silence(parameter);
        }
        parameter->Valuate(text);
    };

    const std::vector<Binding> bindings = Bindings();
    QarListValQarUnicodeString rangedColumns = RangedColumns();
    const auto apply = [&](const Binding& binding) {
        const QarIZebParm_var& parameter = binding.parameter;
        const int place = columns.Find(binding.column);
        if (!place || (!isActive && parameter->IsReadOnly())) return;
        const QarZebSheetColumns::Column& column = columns[place];
        const QarZebCellText cell(sheet->Cell(configuration + 1, place));
        const bool hasOwnRange = configuration && cell.HasBounds();
        const bool isRanged = hasOwnRange || column.limits.HasLimits();
        const int ranged = rangedColumns.Locate(column.name);
        const auto hadRange = [&] { return ranged || ValuesOf(place)->haveRanges; };
        if (!hasOwnRange && column.limits.HasLimits())
            Range(parameter, column.limits, column.symbol).Set();
        else if (hasOwnRange || (parameter->Manipulator() && hadRange()))
            parameter->CreateManipulator()->SetRange(0, 0, 0, 0); // that of another row doesn't hold for this one
        if (isRanged && !ranged) rangedColumns.Append(column.name);
        if (!isRanged && ranged) rangedColumns.RemovePosition(ranged);

        // The name of a column is no value, but may have a default.
        const QarUnicodeString text = QarJuxServices::AddUnitExtension(cell.value, column.symbol);
        const bool takesEmptyText = !cell.HasLimits() && parameter->Type() == QarParmDictionary::StringType;
        if ((configuration || cell.HasLimits()) && (text.GetLengthInChar() || takesEmptyText)) give(parameter, text);

        if (!hasOwnRange) return;
        const Range range(parameter, cell, column.symbol);
        range.Set();
        if (range.Clamp() && !isTryingConfigurations_)
            AddDelayedMessage(QarDesignTableText("OutOfRange", {parameter->RelativeName(NULL_var), parameter->Show()}),
                              QarDesignTableText("OutOfRangeHd"), "I");
    };
    {
        const IgnoredValueErrors ignored;
        std::ranges::for_each(bindings, apply);
    }
    if (!isTryingConfigurations_) SetRangedColumns(rangedColumns);
    changed.Tell();

    if (!followsFilter) return;
    AddFilterCallback();
    const QarIZebRelationExp_var filter = GetConfigurationsFilter();
    const QarErrorScope errors(QarErrorScope::HandOn); // the table has its values also when the filter fails
    if (filter && filter->IsActivated() && !filter->IsUpdated()) filter->Evaluate();
}

QarZeb::Boolean QarZebDesignTable::Evaluate()
{
    constexpr int deepest = 20;

    if (isTryingConfigurations_) return QarZeb::True; // the parameters have the values of the row that is tried
    Load();
    const QarZebSetting deeper(evaluations_, evaluations_ + 1);
    if (evaluations_ > deepest) {
        const QarUnicodeString text = QarGetNlsString("QarDuvEvaluationErrors", "EvaluationCycle");
        AddDelayedMessage(text, text, "E");
        return QarZeb::False;
    }
    if (isBroken_ && !DataAvailable()) {
        if (UserAccess() == AccessFull)
            AddDelayedMessage(QarDesignTableText("EvaluateMessage", {Name()}), QarDesignTableText("EvaluateHeader"),
                              "W");
        return QarZeb::False;
    }
    const int row = ConfigurationRow();
    if (!row) return QarZeb::False;
    if (IsRowMissing()) {
        ComputeLightBroken();
        return QarZeb::False;
    }
    ValuateParameters(row);
    const bool isTriedByOther = !QarJuxServices::IsRelSynchronicityEnabled();
    if (!areInvalidConfigurationsKnown_ && !isTriedByOther) GetInvalidConfigurations(0);
    ComputeLightBroken();
    return QarZebRelation::Evaluate();
}
