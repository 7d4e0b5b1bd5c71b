#pragma once

#include "QarBaseDispatch.h"
#include "any.h"

#include <cstdint>
#include <span>
#include <vector>

// What a variable or argument is declared as. Other types hold anything.
enum class QarScriptType : unsigned char { Any, Integer, Real, Text, Truth, Object };

// What a variable of that type has before it is set.
any QarScriptFirstValue(QarScriptType type);

// An array of a script, as a value of the kind VT_ARRAY. Values that are copied share it, so that a subroutine changes
// the array that it is given; an assignment calls Separate.
class QarScriptArray : public QarBaseDispatch
{
    QAR_CLASS(QarScriptArray, QarBaseUnknown)
  public:
    struct Bounds {
        int first, last;
        std::size_t Count() const { return static_cast<std::size_t>(std::int64_t(last) - first + 1); }
    };

    // With the positions of each dimension. Without any, it has no items until it gets others. Throws std::length_error
    // beyond the limit for all arrays.
    static any Make(std::vector<Bounds> dimensions = {}, QarScriptType type = QarScriptType::Any);
    // The positions begin with 0.
    static any Of(std::vector<any> items);
    // The value for another variable or item: an array is copied, unless nothing else has it.
    static any Separate(any value);
    // Null for other values.
    static QarScriptArray* In(const any& value)
    {
        return value->vt == VT_ARRAY ? static_cast<QarScriptArray*>(value->pdispVal) : nullptr;
    }

    ~QarScriptArray();

    const std::vector<Bounds>& Dimensions() const { return dimensions_; }
    QarScriptType Type() const { return type_; } // of the items
    // Those of the first dimension follow each other.
    std::span<any> Items() { return items_; }
    // The number of an item among all. Throws a QarScriptError without line for a position that isn't there.
    std::size_t Find(std::span<const any> positions) const;

    // The positions of the first dimension begin there.
    void BeginWith(int position);
    // Gives it other positions. With `keeps`, items stay where only the last dimension differs; else that is an error.
    void Resize(std::vector<Bounds> dimensions, bool keeps);

  private:
    // With copies of the arrays inside it. What is put into another array is copied, so that this limits how deep they
    // can be, and each can end those inside it.
    static any Copy(const any& array, int depth = 0);
    explicit QarScriptArray(QarScriptType type) : type_(type) {}
    void Take(std::size_t count);

    std::vector<Bounds> dimensions_;
    const QarScriptType type_;
    std::vector<any> items_;
    std::size_t taken_ = 0;
};
