/*
 * Keeps numbers in one vector and their attributes in a parallel list that several objects can
 * share. After begins an empty object on the former one's list; while the same attributes follow
 * in the same order, only numbers are added.
 */
#include "QarKeptNumbers.h"

#include "QarMemoryReserve.h"

#include <bit>

namespace
{
// An attribute without value. No calculation ends with these bits.
constexpr auto none = std::bit_cast<double>(std::uint64_t{0x7ff8'6e6f'6e65'0000});

// Compares bits, because a NaN is unequal even to itself.
bool IsNone(double number) { return std::bit_cast<std::uint64_t>(number) == std::bit_cast<std::uint64_t>(none); }
} // namespace

QarKeptNumbers QarKeptNumbers::After(const QarKeptNumbers& former)
{
    QarKeptNumbers next;
    next.places_ = former.places_;
    return next;
}

void QarKeptNumbers::MakeRoom(QarSpecObject& feature, QarISpecAttrKey* key)
{
    const QarMemoryReserve forTheWayBack;
    if (numbers_.size() == numbers_.capacity()) numbers_.reserve(2 * numbers_.size() + 1);
    if (!IsNext(feature, key)) AddPlace(feature, key);
}

void QarKeptNumbers::AddPlace(QarSpecObject& feature, QarISpecAttrKey* key)
{
    // Others may use the places beyond this object's numbers, so a deviation copies the common
    // part: with 3 numbers and 5 places, 3 are copied. At the very end the shared list can simply
    // grow.
    if (!places_ || numbers_.size() < places_->size()) {
        auto own = std::make_shared<std::vector<Place>>();
        if (places_) own->assign(places_->begin(), places_->begin() + static_cast<std::ptrdiff_t>(numbers_.size()));
        places_ = std::move(own);
        ownPlaces_ = numbers_.size();
    }
    places_->push_back({&feature, key});
    ++ownPlaces_;
}

QarSpecChange::Value QarKeptNumbers::Get(std::size_t i) const
{
    return {(*places_)[i].key, IsNone(numbers_[i]) ? QarSpecValue() : QarSpecValue(numbers_[i])};
}

void QarKeptNumbers::Set(std::size_t i, QarSpecChange::Value& former)
{
    const double* number = former.value.FindReal();
    numbers_[i] = number ? *number : none;
}
