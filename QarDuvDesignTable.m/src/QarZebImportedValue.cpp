/*
 * Splits the text of a value cell into a present value and, for a list, all values that are
 * allowed, and applies them to a parameter. The constructor does all the parsing; the other
 * methods only read its results. Type serves a parameter that is yet to be made, while Fits,
 * IsAllowed and Restrict deal with one that exists.
 */
#include "QarZebImportedValue.h"

#include "QarBlanks.h"
#include "QarIParmManipulator.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarJournalCall.h"
#include "QarParmDictionary.h"
#include "QarZebCellText.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebParmLimits.h"
#include "QarZebReadValue.h"
#include "QarZebTypeOfConstant.h"
#include "QarZebValuateParameter.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <optional>

// The items between the semicolons. A text in quotes may have semicolons itself.
static std::vector<QarUnicodeString> Items(const QarUnicodeString& text)
{
    std::vector<QarUnicodeString> items;
    for (std::u16string_view rest = text.Units(); !rest.empty();) {
        // Blanks and an opening bracket may precede the quote. In "a;b";"c" the search for the
        // semicolon begins at the closing quote, so the first item is "a;b". Without a closing
        // quote, the next semicolon ends the item.
        const std::size_t first = std::min(rest.find_first_not_of(u" <"), rest.size());
        const bool isQuoted = rest.substr(first).starts_with(u'"');
        const std::size_t close = isQuoted ? rest.find(u'"', first + 1) : rest.npos;
        const std::size_t end = std::min(rest.find(u';', close == rest.npos ? 0 : close), rest.size());
        // Two semicolons in a row make no empty item: 10mm;;20mm gives two.
        if (end) items.emplace_back(rest.substr(0, end));
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return items;
}

// Reading the whole text first sets isText_ if it is one quoted text, and then its semicolons
// don't make a list. isText_ has to stay declared before present_, or its initializer would undo
// what Read has set.
QarZebImportedValue::QarZebImportedValue(const QarUnicodeString& text) : present_(Read(text))
{
    const bool isList = text.SearchSubString(";") > 0;
    if (!isList || isText_) return;
    std::optional<QarUnicodeString> marked;
    for (const QarUnicodeString& item : Items(text)) {
        authorized_.push_back(Read(QarTrimmed(item)));
        // The first item in brackets wins. 10mm;<20mm>;30mm allows three values and presents 20mm;
        // without brackets it would be 10mm.
        if (!marked && QarZebCellText(item).hasDefault) marked = authorized_.back();
    }
    present_ = marked.value_or(authorized_.front());
}

// Takes off brackets, then quotes: "007" has five characters, of which the middle three remain.
// One quoted item sets isText_ for the whole value.
QarUnicodeString QarZebImportedValue::Read(const QarUnicodeString& item)
{
    const QarZebCellText cell(item);
    const QarUnicodeString value = cell.hasDefault ? QarTrimmed(cell.value) : item;
    if (QarZebTypeOfConstant(value) != QarParmDictionary::StringType) return value;
    isText_ = true;
    return value.SubString(1, value.GetLengthInChar() - 2);
}

// "007" and "+1" are no integers: they would read differently afterwards.
static QarIZebType_var TypeOf(const QarUnicodeString& item)
{
    const QarIZebType_var type = QarZebTypeOfConstant(item);
    // What is no constant of a known type is taken as a text.
    if (!type) return QarParmDictionary::StringType;
    if (type != QarParmDictionary::IntegerType) return type;
    const int number = static_cast<int>(*QarZebReadValue(type, item));
    return QarNumberText(number) == item ? type : QarParmDictionary::RealType;
}

// Starts with the type of the present value and widens it when an item needs that. If neither type
// can stand for the other, it becomes a text, as for 10mm;abc.
QarIZebType_var QarZebImportedValue::Type() const
{
    if (isText_) return QarParmDictionary::StringType;
    QarIZebType_var all = TypeOf(present_);
    for (const QarUnicodeString& item : authorized_) {
        const QarIZebType_var type = TypeOf(item);
        if (QarZebExprServices::FulfillArgumentType(type, all)) continue;
        all = QarZebExprServices::FulfillArgumentType(all, type) ? type : QarParmDictionary::StringType;
    }
    return all;
}

// A text parameter takes anything. For other types one unreadable item is enough to refuse the
// whole list.
bool QarZebImportedValue::Fits(const QarIZebType_var& type) const
{
    const auto isTaken = [&](const QarUnicodeString& item) { return type->IsaString() || QarZebReadValue(type, item); };
    return isTaken(present_) && std::ranges::all_of(authorized_, isTaken);
}

bool QarZebImportedValue::IsSameAs(const QarZebImportedValue& other, const QarIZebType_var& type) const
{
    const auto areSame = [&](const QarUnicodeString& a, const QarUnicodeString& b) {
        const auto number = QarZebReadValue(type, a), otherNumber = QarZebReadValue(type, b);
        return number && otherNumber ? QarZebValueServices::AreEqual(*number, *otherNumber) : a == b;
    };
    // Lists are the same only with equal length and order, so 10;20 differs from 20;10.
    return areSame(present_, other.present_) && std::ranges::equal(authorized_, other.authorized_, areSame);
}

// With a list, only the parameter's range can forbid the value: Restrict replaces the values that were allowed before.
bool QarZebImportedValue::IsAllowed(const QarIZebParm_var& parameter) const
{
    if (authorized_.empty()) return !QarZebValuateParameter(parameter, QarMake<QarZebInst>(present_), 1).IsError();
    const QarIZebType_var type = parameter->Type();
    const auto number = QarZebReadValue(type, present_);
    // A value that can't be read as a number has no range to break, so it is allowed.
    return !number || QarZebParmLimits::Of(parameter->Manipulator()).HaveInRange(type, *number);
}

// In the type's own unit.
static QarRawColldouble ReadNumbers(const QarIZebType_var& type, const std::vector<QarUnicodeString>& items)
{
    const QarIZebMagnitude_var magnitude = type;
    QarRawColldouble numbers;
    for (const QarUnicodeString& item : items)
        if (const auto number = QarZebReadValue(type, item))
            numbers.Append(magnitude ? magnitude->Unit()->ConvertFromMKS(*number) : *number);
    numbers.RemoveDuplicates();
    return numbers;
}

void QarZebImportedValue::Restrict(const QarIZebParm_var& parameter) const
{
    // Without a list, the values that were allowed before stay as they are.
    if (authorized_.empty()) return;
    const QarIParmManipulator_var limits = parameter->CreateManipulator();
    // No script can make this call, which the user who records one has to know.
    QarJournalCall call(QarIParmManipulator::ClassName(), limits, "SetAuthorizedValues");
    if (const QarIZebType_var type = parameter->Type(); type->IsaReal()) {
        limits->SetAuthorizedValues(ReadNumbers(type, authorized_));
    } else {
        QarListValQarUnicodeString texts;
        for (const QarUnicodeString& item : authorized_) texts.Append(item);
        texts.RemoveDuplicates();
        limits->SetAuthorizedValues(texts);
    }
    call.End(S_OK);
}
