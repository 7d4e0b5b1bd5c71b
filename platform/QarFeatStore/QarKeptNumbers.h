#pragma once

#include "QarSpecObject.h"

#include <memory>

// Former values of attributes that held a number. What follows a changed value is mostly the same each time: as long as
// it is, steps of undo share the list of the attributes, and each keeps only its numbers.
class QarKeptNumbers
{
  public:
    QarKeptNumbers() = default;
    // None yet, but probably of the same attributes.
    static QarKeptNumbers After(const QarKeptNumbers& former);

    void Add(QarSpecObject& feature, QarISpecAttrKey* key, double number)
    {
        if (numbers_.size() == numbers_.capacity() || !IsNext(feature, key)) MakeRoom(feature, key);
        numbers_.push_back(number);
    }
    void EndWithoutSpareRoom() { numbers_.shrink_to_fit(); }
    void Clear() { numbers_.clear(); }

    std::size_t Size() const { return numbers_.size(); }
    QarSpecObject& Feature(std::size_t i) const { return *(*places_)[i].feature; }
    // As the change that leads back to it. An exchange may leave no number in that.
    QarSpecChange::Value Get(std::size_t i) const;
    void Set(std::size_t i, QarSpecChange::Value& former);
    // In bytes. A list of places counts where it was begun.
    std::size_t Memory() const { return numbers_.size() * sizeof(double) + ownPlaces_ * sizeof(Place); }

  private:
    struct Place {
        bool Is(const QarSpecObject& other, const QarISpecAttrKey* otherKey) const
        {
            return static_cast<QarSpecObject*>(feature) == &other && key == otherKey;
        }

        QarVar<QarSpecObject> feature;
        QarISpecAttrKey* key;
    };

    // Whether the list of the attributes has it already at the end of the numbers.
    bool IsNext(const QarSpecObject& feature, const QarISpecAttrKey* key) const
    {
        return places_ && numbers_.size() < places_->size() && (*places_)[numbers_.size()].Is(feature, key);
    }
    void MakeRoom(QarSpecObject& feature, QarISpecAttrKey* key);
    void AddPlace(QarSpecObject& feature, QarISpecAttrKey* key);

    std::vector<double> numbers_;
    std::shared_ptr<std::vector<Place>> places_; // others may use more of them
    std::size_t ownPlaces_ = 0;
};
