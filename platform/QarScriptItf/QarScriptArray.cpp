/*
 * Holds the items of each script array in one flat vector and limits how many all living arrays
 * have together. Of, Copy and Resize call Take before they fill items_; it books the array's share
 * in itemsOfAll, and the destructor gives it back. Find turns the positions of a script into a
 * number in that vector.
 */
#include "QarScriptArray.h"

#include "QarScriptCode.h"
#include "QarScriptError.h"
#include "QarScriptValues.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace
{
constexpr std::size_t mostItems = QarMostTextBytes / sizeof(any);
std::size_t itemsOfAll = 0;

std::size_t CountItems(const std::vector<QarScriptArray::Bounds>& dimensions)
{
    std::size_t count = dimensions.empty() ? 0 : 1;
    for (const auto& bounds : dimensions) {
        // Checked after each factor, so that the product is still small when the next one comes.
        // Dimensions of 3 and 0 places give 0 items.
        count *= bounds.Count();
        if (count > mostItems) throw std::length_error("too many items");
    }
    return count;
}
} // namespace

any QarScriptFirstValue(QarScriptType type)
{
    switch (type) {
    case QarScriptType::Integer:
        return 0;
    case QarScriptType::Real:
        return 0.0;
    case QarScriptType::Text:
        return QarUnicodeString();
    case QarScriptType::Truth:
        return false;
    default:
        return {};
    }
}

any QarScriptArray::Make(std::vector<Bounds> dimensions, QarScriptType type)
{
    QarScriptArray* made = new QarScriptArray(type);
    // The value holds the array before Resize can throw, so that a failure doesn't leave it
    // behind.
    any array = any::Own({VT_ARRAY, {.pdispVal = made}});
    made->Resize(std::move(dimensions), false);
    return array;
}

any QarScriptArray::Of(std::vector<any> items)
{
    any array = Make();
    QarScriptArray& made = *In(array);
    made.Take(items.size());
    // Three items give 0 to 2, none give 0 to -1. This must come before the move, which takes the
    // items away.
    made.dimensions_ = {{0, static_cast<int>(items.size()) - 1}};
    made.items_ = std::move(items);
    return array;
}

any QarScriptArray::Separate(any value)
{
    const QarScriptArray* array = In(value);
    // A caller that gives up its value must move it in: a second holder would count as sharing and
    // cause a copy.
    return array && array->IsShared() ? Copy(value) : std::move(value);
}

any QarScriptArray::Copy(const any& array, int depth)
{
    if (depth > QarScriptCode::deepest) QarScriptError::Fail("TooDeep");
    const QarScriptArray& other = *In(array);
    any copy = Make({}, other.type_);
    QarScriptArray& made = *In(copy);
    made.Take(other.items_.size());
    made.dimensions_ = other.dimensions_;
    made.items_ = other.items_;
    // The copied items still share the inner arrays until each is replaced by its own copy.
    for (any& item : made.items_)
        if (In(item)) item = Copy(item, depth + 1);
    return copy;
}

QarScriptArray::~QarScriptArray() { itemsOfAll -= taken_; }

void QarScriptArray::Take(std::size_t count)
{
    count += sizeof(QarScriptArray) / sizeof(any); // small arrays need more than their items
    // The new share replaces the old one instead of adding to it. The throw comes before any
    // change, so the count stays right.
    const std::size_t others = itemsOfAll - taken_;
    if (others + count > mostItems) throw std::length_error("too many items");
    itemsOfAll = others + count;
    taken_ = count;
}

std::size_t QarScriptArray::Find(std::span<const any> positions) const
{
    if (dimensions_.empty()) QarScriptError::Fail("EmptyArray");
    if (positions.size() != dimensions_.size())
        QarScriptError::Fail("PositionCount", {QarNumberText(static_cast<int>(positions.size())),
                                               QarNumberText(static_cast<int>(dimensions_.size()))});
    // With dimensions 0 to 2 and 1 to 4, the positions 2 and 3 give 2 * 1 + (3 - 1) * 3 = 8 of 12
    // items.
    std::size_t found = 0, step = 1;
    for (std::size_t i = 0; i < positions.size(); ++i) {
        const any& given = positions[i];
        const auto [first, last] = dimensions_[i];
        const int position = given->vt == VT_I4 ? given->lVal : QarScriptToInteger(given);
        if (position < first || position > last)
            QarScriptError::Fail("NoSuchPlace", {QarNumberText(position), QarNumberText(first), QarNumberText(last)});
        found += step * (position - first);
        step *= dimensions_[i].Count();
    }
    return found;
}

void QarScriptArray::BeginWith(int position)
{
    // Needs at least one dimension. For position 1, 0 to 4 becomes 1 to 5.
    Bounds& bounds = dimensions_.front();
    bounds = {position, bounds.last - bounds.first + position};
}

void QarScriptArray::Resize(std::vector<Bounds> dimensions, bool keeps)
{
    // 5 to 4 is a dimension without places, 5 to 3 an error. In 64 bits, since the smallest int
    // has none below it.
    for (const Bounds& bounds : dimensions)
        if (bounds.last < std::int64_t(bounds.first) - 1)
            QarScriptError::Fail("NoPlaces", {QarNumberText(bounds.first), QarNumberText(bounds.last)});
    const auto isSame = [](const Bounds& a, const Bounds& b) { return a.first == b.first && a.last == b.last; };
    const bool hasItems = keeps && !dimensions_.empty();
    // The sizes are compared first, so that back() is never asked of an empty list. Only the last
    // dimension can change because its items are added or dropped at the end, and the numbers of
    // the others stay.
    if (hasItems && (dimensions.size() != dimensions_.size() || dimensions.back().first != dimensions_.back().first ||
                     !std::equal(dimensions.begin(), dimensions.end() - 1, dimensions_.begin(), isSame)))
        QarScriptError::Fail("OnlyLastKept");
    const std::size_t count = CountItems(dimensions);
    Take(count);
    // Otherwise resize would keep old values where the first value of the type belongs.
    if (!hasItems) items_ = {};
    items_.resize(count, QarScriptFirstValue(type_));
    if (items_.capacity() > 2 * count) items_.shrink_to_fit();
    dimensions_ = std::move(dimensions);
}
