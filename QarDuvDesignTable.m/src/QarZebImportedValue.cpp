#include "QarZebImportedValue.h"

#include "QarIParmManipulator.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarJournalCall.h"
#include "QarParmDictionary.h"
#include "QarPieces.h"
#include "QarZebExprServices.h"
#include "QarZebReadValue.h"
#include "QarZebValueServices.h"

#include <algorithm>

// Blanks beside a sign belong to nobody.
static QarUnicodeString Trimmed(const QarUnicodeString& item) { return item.Strip(1, ' '); }

QarZebImportedValue::QarZebImportedValue(const QarUnicodeString& text) : present_(text)
{
    QarUnicodeString all = text;
    const int open = text.SearchSubString("<"), close = text.SearchSubString(">");
    const bool isMarked = open >= 0 && close > open;
    if (isMarked) {
        present_ = Trimmed(text.SubString(open + 1, close - open - 1));
        all.Remove(close, 1);
        all.Remove(open, 1);
    }
    const bool isList = all.SearchSubString(";") > 0;
    if (!isList) return;
    for (const QarUnicodeString& item : QarPieces(all, ";")) authorized_.push_back(Trimmed(item));
    if (!isMarked) present_ = authorized_.front();
}

// "007" and "+1" are no integers: they would read differently afterwards.
static QarIZebType_var TypeOf(const QarUnicodeString& item)
{
    const QarIZebType_var type = QarZebValueServices::TypeOfValue(item);
    if (type != QarParmDictionary::IntegerType) return type;
    const int number = static_cast<int>(*QarZebReadValue(type, item));
    return QarNumberText(number) == item ? type : QarParmDictionary::RealType;
}

QarIZebType_var QarZebImportedValue::Type() const
{
    QarIZebType_var all = TypeOf(present_);
    for (const QarUnicodeString& item : authorized_) {
        const QarIZebType_var type = TypeOf(item);
        if (QarZebExprServices::FulfillArgumentType(type, all)) continue;
        all = QarZebExprServices::FulfillArgumentType(all, type) ? type : QarParmDictionary::StringType;
    }
    return all;
}

bool QarZebImportedValue::Fits(const QarIZebType_var& type) const
{
    const auto isTaken = [&](const QarUnicodeString& item) { return type->IsaString() || QarZebReadValue(type, item); };
    return isTaken(present_) && std::ranges::all_of(authorized_, isTaken);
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
