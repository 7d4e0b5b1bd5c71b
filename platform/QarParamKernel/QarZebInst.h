#pragma once

#include "QarIZebInst.h"
#include "QarIZebType.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <typeinfo>

// A value of the kernel: a number with its type, a text, or an object. Copied by value. Whoever holds one alone may
// overwrite it; handles on it that others hold keep what they got.
class QarZebInst : public QarIZebInst // not virtual, which makes a parameter's own value cheap to reach
{
    QAR_CLASS(QarZebInst, QarBaseUnknown, QarIZebInst)
  public:
    enum class Kind : char { Boolean, Integer, Real, Enumeration, Text, Object };
    // What the values of a type are. Types that take any value count as Object.
    static Kind KindOf(const QarIZebType_var& type);

    explicit QarZebInst(QarZeb::Boolean value);
    explicit QarZebInst(int value);
    explicit QarZebInst(double value);
    explicit QarZebInst(const QarUnicodeString& value);
    // Null: the language's NULL.
    explicit QarZebInst(const QarBaseUnknown_var& value);
    // A number of that type, in storage units; a Boolean is 0 or 1, an enumeration's text has its number.
    QarZebInst(const QarIZebType_var& type, Kind kind, double number) : number_(number), type_(type), kind_(kind) {}
    template <std::same_as<bool> Value>
    explicit QarZebInst(Value) = delete; // would be an integer

    // The default value of a type: zero, False, an empty text, the first text of an enumeration, NULL.
    static QarZebInst DefaultOf(const QarIZebType_var& type);
    // A copy of any value.
    static QarZebInst Copy(const QarIZebInst& value);
    // The same value as one of the kernel's, or null when it is none.
    static QarZebInst* Own(QarIZebInst* value)
    {
        return value && &typeid(*value) == &typeid(QarZebInst) ? static_cast<QarZebInst*>(value) : nullptr;
    }

    QarIZebType_var Type() const override;
    QarUnicodeString Show() const override;
    QarZeb::Boolean AsBoolean() const override { return IsNumber() && number_ != 0; }
    int AsInteger() const override { return IntegerOf(number_); }
    double AsReal() const override { return number_; }
    QarUnicodeString AsString() const override { return kind_ == Kind::Object ? QarUnicodeString() : Show(); }
    QarBaseUnknown_var AsObject() const override { return IsNull() ? QarBaseUnknown_var() : object_; }
    QarZeb::Boolean Compare(const QarIZebInst_var& other) const override;

    Kind GetKind() const { return kind_; }
    bool IsNumber() const { return kind_ < Kind::Text; }
    bool IsObject() const { return kind_ == Kind::Object; }
    // A deleted object is none, until its deletion is undone.
    bool IsNull() const { return kind_ == Kind::Object && (!object_ || object_->IsNull()); }
    // AsReal, for the tree walk, which remembers where it lies.
    const double& Number() const { return number_; }
    // In storage units.
    void SetNumber(double number)
    {
        number_ = number;
        inOwnUnit_ = false;
    }
    // Without decimals; the nearest one for a number that is too large, 0 for none.
    static int IntegerOf(double number)
    {
        return std::isnan(number) ? 0 : static_cast<int>(std::clamp<double>(number, Int::min(), Int::max()));
    }
    // Without decimals. What a rounding error keeps from being whole counts as whole.
    static double WholePart(double number)
    {
        const double nearest = std::round(number);
        const bool isWhole = std::abs(number - nearest) <= 1e-12 * std::max(1.0, std::abs(number));
        return isWhole ? nearest : std::trunc(number);
    }
    // Calculations go beyond it with whole numbers, parameters of type Integer don't.
    static bool IsInRange(double integer) { return integer >= Int::min() && integer <= Int::max(); }
    // Whether it may be overwritten with the other one where it lies. Who remembers the place counts on a value of the
    // same kind.
    bool MayBecome(const QarZebInst& other) const
    {
        return !IsShared() && kind_ == other.kind_ && inOwnUnit_ == other.inOwnUnit_;
    }
    // Equal to the last bit.
    bool IsSame(const QarZebInst& other) const;

    // Whether nothing but the number tells the value.
    bool IsPlainNumber() const { return !inOwnUnit_ && kind_ <= Kind::Real; }
    // Whether a parameter of that kind takes the number as it is.
    bool Fits(Kind kind) const
    {
        if (!IsPlainNumber()) return false;
        if (kind_ == Kind::Integer) return kind == Kind::Real || (kind == Kind::Integer && IsInRange(number_));
        return kind_ == kind;
    }
    // Turns into the value as a parameter of that type and kind holds it: numbers convert into each other, everything
    // else is read from its text. An empty text becomes NULL where only texts can be empty. False, and no change, when
    // it doesn't fit.
    bool Become(const QarIZebType_var& type, Kind kind);

  protected:
    // Whether the number counts in the own unit of the type that it is converted to, not in storage units.
    bool inOwnUnit_ = false;
    double number_ = 0;

  private:
    using Int = std::numeric_limits<int>;

    std::optional<double> NumberFor(const QarIZebType_var& type, Kind kind) const;

    QarIZebType_var type_; // null for objects, which know their own
    Kind kind_;
    QarUnicodeString text_;
    QarBaseUnknown_var object_;
};
