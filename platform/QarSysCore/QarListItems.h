#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <utility>

// The entries of a list, as a vector keeps them. A single one lies in here: most lists have no more, and so need no
// memory of their own.
template <class Item>
class QarListItems
{
  public:
    QarListItems() : many_(nullptr) {}
    QarListItems(std::initializer_list<Item> items) : QarListItems()
    {
        for (const Item& item : items) Append(item);
    }
    QarListItems(const QarListItems& other) : QarListItems()
    {
        if (other.size_ > 1) MakeRoom(other.size_);
        for (const Item& item : other) Append(item);
    }
    QarListItems(QarListItems&& other) noexcept : QarListItems() { TakeFrom(other); }
    // GCC takes the assignment of a class with such a member for noexcept if there is only one here, which gets its
    // argument by value and is noexcept. Then callers forget their destructors when there is no memory for the copy.
    QarListItems& operator=(const QarListItems& other) { return *this = QarListItems(other); }
    // The former entries go last: their destructors may look at this list.
    QarListItems& operator=(QarListItems&& other) noexcept
    {
        QarListItems taken = std::move(other); // which may be this list itself
        const QarListItems former = std::move(*this);
        TakeFrom(taken);
        return *this;
    }
    ~QarListItems()
    {
        Clear();
        if (room_) Free();
    }

    int Size() const { return static_cast<int>(size_); }
    Item* begin() { return room_ ? many_ : &one_; }
    Item* end() { return begin() + size_; }
    const Item* begin() const { return room_ ? many_ : &one_; }
    const Item* end() const { return begin() + size_; }

    void Append(Item item) // may have been an entry, which growing moves away
    {
        constexpr std::size_t smallestBlock = 24; // of memory; growing one by one would take several

        if (size_ == std::max(room_, 1U)) MakeRoom(std::max({smallestBlock / sizeof(Item), 2UL, 2UL * room_}));
        std::construct_at(end(), std::move(item));
        ++size_;
    }
    void Insert(int place, const Item& item)
    {
        Append(item);
        std::rotate(begin() + place, end() - 1, end());
    }
    void Remove(int place)
    {
        std::move(begin() + place + 1, end(), begin() + place);
        std::destroy_at(end() - 1);
        --size_;
    }
    void Clear()
    {
        std::destroy(begin(), end());
        size_ = 0;
    }

    friend bool operator==(const QarListItems& a, const QarListItems& b) { return std::ranges::equal(a, b); }

  private:
    void MakeRoom(std::size_t room)
    {
        Item* items = std::allocator<Item>().allocate(room);
        std::uninitialized_move(begin(), end(), items);
        std::destroy(begin(), end());
        if (room_) Free();
        many_ = items;
        room_ = static_cast<std::uint32_t>(room);
    }
    void Free() { std::allocator<Item>().deallocate(many_, room_); }
    // Called while there are none here.
    void TakeFrom(QarListItems& other) noexcept
    {
        if (other.room_) {
            many_ = std::exchange(other.many_, nullptr);
        } else if (other.size_) {
            std::construct_at(&one_, std::move(other.one_));
            std::destroy_at(&other.one_);
        }
        size_ = std::exchange(other.size_, 0);
        room_ = std::exchange(other.room_, 0);
    }

    union {
        Item one_;   // as long as there is room for no more
        Item* many_; // else
    };
    std::uint32_t size_ = 0, room_ = 0;
};
