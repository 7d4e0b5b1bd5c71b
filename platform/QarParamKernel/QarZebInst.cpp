/*
 * Holds a single value and shows, compares and converts it. kind_ tells which member counts:
 * number_ for Booleans, integers, reals and enumerations, text_ for texts, object_ for objects;
 * type_ adds the exact type. Become turns the value into another type in place, with NumberFor
 * working out the number, and leaves it untouched when it answers false. A number with inOwnUnit_
 * set is converted to MKS units only when it becomes a quantity.
 */
#include "QarZebInst.h"

#include "QarIAlias.h"
#include "QarIEnumere.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParm.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebReadValue.h"
#include "QarZebValueServices.h"

#include <cmath>
#include <limits>

namespace
{
// 17 for the usual 64-bit double: enough digits to get the same number back from the text.
constexpr int allDigits = std::numeric_limits<double>::max_digits10;

// Name by which people know an object.
QarUnicodeString NameOf(const QarBaseUnknown_var& object)
{
    if (const QarIAlias_var named = object) return named->GetAlias();
    const QarIZebParm_var parameter = object;
    return parameter ? parameter->Name() : QarUnicodeString();
}

// A reference to a plain value is no plain value itself.
QarIZebType_var TypeOf(const QarBaseUnknown_var& object)
{
    const QarIZebType_var type = QarZebValueServices::MainType(object);
    return QarZebInst::KindOf(type) == QarZebInst::Kind::Object ? type : QarParmDictionary::FeatureType;
}
} // namespace

QarZebInst::Kind QarZebInst::KindOf(const QarIZebType_var& type)
{
    if (!type) return Kind::Object;
    // Integer types are expected to answer yes to IsaReal too, so IsaInteger is asked only inside.
    if (type->IsaReal()) return type->IsaInteger() ? Kind::Integer : Kind::Real;
    if (type->IsaBoolean()) return Kind::Boolean;
    if (type->IsaString()) return Kind::Text;
    return QarIEnumere_var(type) ? Kind::Enumeration : Kind::Object;
}

QarZebInst::QarZebInst(QarZeb::Boolean value) : QarZebInst(QarParmDictionary::BooleanType, Kind::Boolean, value) {}
QarZebInst::QarZebInst(int value) : QarZebInst(QarParmDictionary::IntegerType, Kind::Integer, value) {}
QarZebInst::QarZebInst(double value) : QarZebInst(QarParmDictionary::RealType, Kind::Real, value) {}
QarZebInst::QarZebInst(const QarUnicodeString& value)
    : type_(QarParmDictionary::StringType), kind_(Kind::Text), text_(value)
{
}
// Leaves type_ empty: Type asks the object itself.
QarZebInst::QarZebInst(const QarBaseUnknown_var& value) : kind_(Kind::Object), object_(value) {}

QarZebInst QarZebInst::DefaultOf(const QarIZebType_var& type)
{
    QarZebInst value(type, KindOf(type), 0);
    const QarIEnumere_var enumeration = type;
    // Texts of an enumeration count from 1, so 0 would name none. Without texts it stays 0.
    if (enumeration && enumeration->Size()) value.SetNumber(1);
    return value;
}

QarZebInst QarZebInst::Copy(const QarIZebInst& value)
{
    const auto* own = QarCast<QarZebInst>(&value);
    return own ? *own : QarZebInst(value.AsObject()); // a list
}

QarIZebType_var QarZebInst::Type() const
{
    // Asked of the object each time. A null reference falls through to type_ or, without one, to
    // the undefined type.
    if (IsObject() && !IsNull()) return TypeOf(object_);
    // Callers read each Integer as an int, which can't hold this number.
    if (kind_ == Kind::Integer && !IsInRange(number_)) return QarParmDictionary::RealType;
    return type_ ? type_ : QarZebContext::UndefinedType;
}

QarUnicodeString QarZebInst::Show() const
{
    switch (kind_) {
    case Kind::Boolean:
        return number_ ? "true" : "false";
    case Kind::Integer:
        // 3000000000 doesn't fit a 32-bit int, so it is written from the double.
        return IsInRange(number_) ? QarNumberText(AsInteger()) : QarZebNumbersDisplay::Text(number_, allDigits);
    case Kind::Enumeration:
        return QarIEnumere_var(type_)->GetText(AsInteger());
    case Kind::Text:
        return text_;
    case Kind::Object:
        return IsNull() ? "NULL" : NameOf(object_);
    case Kind::Real:
        break;
    }
    // Only reals get here. A plain one has no magnitude, and so no unit to show.
    const QarIZebMagnitude_var magnitude = type_;
    return magnitude ? magnitude->Unit()->Show(number_, 0) : QarZebNumbersDisplay::Text(number_);
}

QarZeb::Boolean QarZebInst::Compare(const QarIZebInst_var& other) const
{
    if (!other) return QarZeb::False;
    const QarZebInst* value = Own(other);
    // Copy makes a value of this class from any other, so the second call doesn't come here again.
    if (!value) return Compare(QarMake<QarZebInst>(Copy(*other)));
    if (kind_ == Kind::Object || value->kind_ == Kind::Object)
        return kind_ == value->kind_ && AsObject() == value->AsObject();
    // Integer and Real count as one family. The <= below leans on the order in which Kind is
    // declared, so reordering it changes which pairs are compared as numbers.
    const auto family = [](Kind kind) { return kind == Kind::Integer ? Kind::Real : kind; };
    if (family(kind_) == family(value->kind_) && kind_ <= Kind::Real)
        return QarZebValueServices::AreEqual(number_, value->number_);
    // What is left is compared by its text, such as a Boolean with a Text.
    return AsString() == value->AsString();
}

bool QarZebInst::IsSame(const QarZebInst& other) const
{
    // NaN differs from itself, so two of them need a test of their own. Unlike Compare, this takes
    // numbers exactly and also looks at type and unit.
    const bool sameNumber = number_ == other.number_ || (std::isnan(number_) && std::isnan(other.number_));
    return kind_ == other.kind_ && sameNumber && inOwnUnit_ == other.inOwnUnit_ && text_ == other.text_ &&
           object_ == other.object_ && type_ == other.type_;
}

bool QarZebInst::Become(const QarIZebType_var& type, Kind kind)
{
    // Of the types of objects, only those of features refuse plain values.
    if (kind == Kind::Object) return kind_ == Kind::Object || !type->IsaKindOf(QarParmDictionary::FeatureType);
    // An object doesn't turn into a plain value. A null one is accepted for any type, but remains
    // a null object.
    if (kind_ == Kind::Object) return IsNull();
    if (kind == Kind::Text) {
        // The assignment also sets the plain string type, so type_ has to follow it.
        if (kind_ != Kind::Text) *this = QarZebInst(AsString());
        type_ = type;
        return true;
    }
    // An empty text becomes a null object instead of failing as a number. After true, the kind may
    // therefore differ from the one asked for.
    if (kind_ == Kind::Text && !text_.GetLengthInChar()) {
        *this = QarZebInst(QarBaseUnknown_var());
        return true;
    }
    const std::optional<double> number = NumberFor(type, kind);
    if (!number) return false;
    // In a plain Real, the number still counts in the unit of the quantity that may get it next.
    const bool staysInOwnUnit = inOwnUnit_ && kind == Kind::Real && !QarIZebMagnitude_var(type);
    *this = QarZebInst(type, kind, kind == Kind::Integer ? *number + 0.0 : *number); // an integer has no -0
    // The assignment has replaced the whole value, so the flag worked out before it is put back
    // here.
    inOwnUnit_ = staysInOwnUnit;
    return true;
}

std::optional<double> QarZebInst::NumberFor(const QarIZebType_var& type, Kind kind) const
{
    // Also when just one side is Boolean: an Integer 1 reaches a Boolean type only by way of its
    // text, if that can be read as one.
    const bool isText = kind_ == Kind::Text || (kind_ == Kind::Boolean) != (kind == Kind::Boolean);
    if (isText) return QarZebReadValue(type, AsString());
    if (kind == Kind::Integer) return IsInRange(number_) ? std::optional(WholePart(number_)) : std::nullopt;
    if (kind == Kind::Enumeration) {
        const int texts = QarIEnumere_var(type)->Size();
        // With three texts, 3 passes and 4 is refused. An enumeration without texts takes any
        // number, as there is nothing to check against.
        const bool hasText = number_ >= 1 && number_ <= texts;
        return hasText || !texts ? std::optional<double>(AsInteger()) : std::nullopt;
    }
    // If the magnitude's unit is the millimetre, 12.5 in its own unit becomes 0.0125. Other
    // numbers are taken over as they are.
    const QarIZebMagnitude_var magnitude = inOwnUnit_ ? type : QarIZebType_var();
    return magnitude ? magnitude->Unit()->ConvertToMKS(number_) : number_;
}
