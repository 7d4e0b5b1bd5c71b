#include "QarZebListDuplicates.h"

#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebListOperations.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <set>
#include <unordered_set>
#include <vector>

namespace
{
// The items that were met so far. Finds what equals a value as QarIZebInst::Compare does, without comparing them all.
class KnownItems
{
  public:
    // False when the same one is there.
    bool Add(const QarBaseUnknown_var& item)
    {
        const QarIZebParm_var parameter = item;
        const QarIZebInst_var value =
            parameter && QarZebExprServices::IsVolatile(parameter) ? parameter->Value() : QarIZebInst_var();
        if (!value) return AddObject(item);
        const QarZebInst::Kind kind = QarZebInst::KindOf(value->Type());
        if (kind == QarZebInst::Kind::Object) return AddObject(value->AsObject());
        const bool isNumber = kind == QarZebInst::Kind::Integer || kind == QarZebInst::Kind::Real;
        return isNumber ? AddNumber(value->AsReal(), parameter, value->AsString()) : AddText(value->AsString());
    }

  private:
    // Numbers of one unit.
    struct Quantity {
        QarIZebMKS_var measure;
        std::set<double> numbers;
    };

    bool AddObject(const QarBaseUnknown_var& object)
    {
        return objects_.insert(object ? object->Identity() : nullptr).second;
    }

    // A number also equals the text that it is written as.
    bool AddText(const QarUnicodeString& text) { return !textsOfNumbers_.contains(text) && texts_.insert(text).second; }

    bool AddNumber(double number, const QarIZebMKS_var& measure, const QarUnicodeString& text)
    {
        if (std::isnan(number)) return true; // equals nothing
        const auto fits = [&](const Quantity& quantity) { return QarZebMeasureTheSame(quantity.measure, measure); };
        auto quantity = std::ranges::find_if(quantities_, fits);
        if (quantity == quantities_.end()) quantity = quantities_.insert(quantity, {measure, {}});
        if (HasNumberNear(number, quantity->numbers) || texts_.contains(text)) return false;
        quantity->numbers.insert(number);
        textsOfNumbers_.insert(text);
        return true;
    }

    // Numbers that are equal within the tolerance are neighbours.
    static bool HasNumberNear(double number, const std::set<double>& numbers)
    {
        const auto equals = [&](double other) { return QarZebValueServices::AreEqual(number, other); };
        const auto next = numbers.lower_bound(number);
        return (next != numbers.end() && equals(*next)) || (next != numbers.begin() && equals(*std::prev(next)));
    }

    std::unordered_set<const QarBaseUnknown*> objects_;
    std::vector<Quantity> quantities_;
    std::unordered_set<QarUnicodeString> textsOfNumbers_, texts_;
};
} // namespace

void QarZebRemoveDuplicates(QarIList& list)
{
    KnownItems known;
    std::vector<int> repeated;
    for (int i = 1; i <= list.GetSize(); ++i) {
        const QarBaseUnknown_var item = QarTake(list.GetItem(i));
        if (item && !known.Add(item)) repeated.push_back(i);
    }
    // From the end, since all items behind a removed one move.
    for (const int position : repeated | std::views::reverse) list.RemoveItem(position);
}
