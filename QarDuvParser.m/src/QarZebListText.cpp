/*
 * Rewrites questions about a list into calls that the language knows, such as GetItem, IndexOf,
 * Sort, Filter and Extract. A list is kept as its text and the type of its items; an empty text
 * means that there is no list, and each request then gives an empty result, so that calls can be
 * chained and checked once at the end. Conditions and computed values are first read with the item
 * as a variable of the items' type, then turned into a quoted text in which the item is called x.
 */
#include "QarZebListText.h"

#include "ExpressionGrammar.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZebExprFactory.h"
#include "QarZebJoinedText.h"
#include "QarZebMajordome.h"
#include "QarZebMendText.h"
#include "QarZebMethodDictionary.h"
#include "QarZebPartOfText.h"
#include "QarZebValueServices.h"
#include "QarZebWords.h"

using Text = QarUnicodeString;

QarZebListText::QarZebListText(QarZebMajordome& names, const Text& list) : names_(names)
{
    const QarZebPartOfText part(names, list);
    if (!part.IsList()) return;
    // A method written behind several operands would belong to the last one only, hence the call
    // around them.
    own_ = QarZebWords(part.own).AreOneOperand() ? part.own : "Copy(" + part.own + ")"; // which can have methods
    type_ = part.itemsType;
}

// Single items

Text QarZebListText::At(const Text& place) const
{
    if (!*this || !place.GetLengthInChar()) return {};
    // Only a list that is a single word takes square brackets: Widths[2], but
    // Copy(...).GetItem(2).
    const bool isName = QarZebWords(own_).End() == QarZebWords::First + 1;
    return own_ + (isName ? "[" + place + "]" : ".GetItem(" + place + ")");
}

Text QarZebListText::PlaceOf(const Text& value) const
{
    if (!*this) return {};
    // The comparison is only made up so that WithUnits adds a missing unit. Its first 6
    // characters, "#x == ", are cut off again: for lengths shown in mm, 3 becomes IndexOf(3mm, 1).
    const Text compared = WithUnits("#x", "#x == " + value);
    return compared.GetLengthInChar() ? own_ + ".IndexOf(" + compared.SubString(6, -1) + ", 1)" : Text();
}

Text QarZebListText::Extreme(const Text& function) const
{
    // Items of unknown type are let through and sorted as numbers; only a type known to be none is
    // refused.
    if (!*this || (type_ && !type_->IsaReal())) return {};
    // Ascending for "min" and descending for "max", so the wanted item comes first either way.
    return own_ + ".Sort(\"" + (function == "min" ? "<" : ">") + "\", \"Real\", \"\", \"\").GetItem(1)";
}

// Items of a kind

QarIZebType_var QarZebListText::TypeToRead() const { return type_ ? type_ : QarParmDictionary::RealType; }

static QarZebPartOfText Read(QarZebMajordome& names, const Text& part, const Text& item, const QarIZebType_var& type)
{
    // The item is passed as a variable, or its name would mean nothing in the part.
    return {names, part, QarZebExprFactory::ExprFactory->CreateFormalVar(type, item, QarZeb::False)};
}

bool QarZebListText::IsTruth(const Text& item, const Text& value) const
{
    return Read(names_, value, item, TypeToRead()).IsTruth();
}

Text QarZebListText::WithUnits(const Text& item, const Text& condition) const
{
    const QarZebWords words(condition);
    const auto isItem = [&](std::size_t i) { return words.Text(i, i + 1) == item; };
    const auto compares = [&](std::size_t i) { return words.BindingOf(i) == QarZebBinding::Comparison; };
    // Words that bind no tighter than a comparison end its side. In w > 3*n the number is only a
    // factor and gets no unit.
    const auto endsSide = [&](std::size_t i) { return words.BindingOf(i) <= QarZebBinding::Comparison; };
    const QarIZebMagnitude_var measured = type_;
    std::vector<QarZebTextChange> units;
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i) {
        // Matches w > 3, and 3 < w with the sides swapped.
        const bool isBare = words.IsNumber(i) && !words.IsUnit(i + 1),
                   isBehind = compares(i - 1) && isItem(i - 2) && endsSide(i + 1),
                   isBefore = compares(i + 1) && isItem(i + 2) && endsSide(i - 1);
        if (!isBare || !(isBehind || isBefore)) continue;
        // This is reached only for such a bare number, so other conditions pass even if the type
        // is unknown.
        if (!type_) return {}; // nobody knows what they will measure
        // Length 0 inserts without replacing anything. Plain numbers have no magnitude, and their
        // condition stays as it is.
        if (measured) units.push_back({words[i].Behind(), 0, measured->Unit()->Symbol()});
    }
    // The positions are those of the unchanged condition, so the changes are collected first and
    // made together.
    return QarZebChangeText(condition, units);
}

namespace
{
// What Filter and Extract are told about each item. They call it x, and know no other names.
class ItemText
{
  public:
    ItemText(QarZebMajordome& names, const Text& part, const Text& item)
        : names_(names), part_(part), words_(part_), item_(item)
    {
    }

    // The same name behind a MEMBER word belongs to some other value.
    bool IsItem(std::size_t i) const { return words_.Text(i, i + 1) == item_ && words_[i - 1].kind != MEMBER; }
    bool NamesOther(std::size_t i) const;
    // Other values are joined to it: "x >= " + Need. Empty where the item is calculated with some: a text has less
    // digits.
    Text Own() const;

  private:
    // Of a comparison.
    bool BeginsSide(std::size_t i) const
    {
        return !words_.EndsOperand(i - 1) && words_.BindingOf(i - 1) <= QarZebBinding::Comparison;
    }

    QarZebMajordome& names_;
    const Text part_;
    const QarZebWords words_;
    const Text item_;
};

// Units and the dictionary's constants are known without the text's names, so they can stay inside
// the quotes.
bool ItemText::NamesOther(std::size_t i) const
{
    const bool isName = words_.IsOfKind(i, {NAME, PATH_NAME, RELATIVE_NAME, OBJECT_NAME, LIST_NAME});
    return isName && !IsItem(i) && !words_.IsUnit(i) && words_[i - 1].kind != MEMBER &&
           !QarZebMethodDictionary::GetMethodDictionary()->FindConstant(words_.Text(i, i + 1));
}

// For the item w, w >= Need is copied as x, then " >= " is written and Need joined: "x >= " +
// Need.
Text ItemText::Own() const
{
    QarZebJoinedText text;
    int copied = 0;
    std::size_t end = QarZebWords::First;
    // Copies what lies between the last replaced words and word i. It then skips up to end, which
    // must already stand behind the words being replaced.
    const auto copyUpTo = [&](std::size_t i) {
        text.Write(part_.SubString(copied, words_[i].position - copied));
        copied = words_[end - 1].Behind();
    };
    for (std::size_t i = end; i < words_.End(); i = end) {
        end = i + 1;
        if (IsItem(i)) {
            copyUpTo(i);
            text.Write("x");
        }
        const std::size_t side = BeginsSide(i) ? words_.EndOfValue(i, QarZebBinding::Sum) : end;
        const auto has = [&](auto is) {
            for (std::size_t k = i; k < side; ++k)
                if ((this->*is)(k)) return true;
            return false;
        };
        if (!has(&ItemText::NamesOther) || has(&ItemText::IsItem)) continue;
        const Text value = words_.Text(i, side);
        const QarZebPartOfText joined(names_, value);
        // In w + Need > 5 the other name doesn't begin its side, so it can't be taken out as a
        // value of its own. Values that aren't numbers are refused as well.
        if (!BeginsSide(i) || !joined.type || !joined.type->IsaReal()) return {};
        end = side;
        copyUpTo(i);
        text.Join(QarZebBesideText(value));
    }
    text.Write(part_.SubString(copied, -1));
    return text.Own();
}
} // namespace

QarZebListText QarZebListText::Filter(const Text& item, const Text& condition) const
{
    const Text complete = *this ? WithUnits(item, condition) : Text();
    // Without a list the condition is empty here and can't be a truth value, which leads to the
    // empty result below.
    const QarZebPartOfText part = Read(names_, complete, item, TypeToRead());
    const Text written = part.IsTruth() ? ItemText(names_, part.own, item).Own() : Text();
    if (!written.GetLengthInChar()) return {names_, "", type_};
    return {names_, own_ + ".Filter(\"" + TypeToRead()->Name() + "\", " + written + ")", type_};
}

QarZebListText QarZebListText::Extract(const Text& item, const Text& value) const
{
    // Unlike Filter, this needs the type to be known, as nothing is read without it.
    const QarZebPartOfText part = Read(names_, *this && type_ ? value : Text(), item, TypeToRead());
    const Text written = part.type ? ItemText(names_, "y = " + part.own, item).Own() : Text();
    // A value joined from outside makes a sum of several words, which is refused; w * 2 gives the
    // single literal "y = x * 2".
    const bool isLiteral = written.GetLengthInChar() && QarZebWords(written).End() == QarZebWords::First + 1;
    if (!isLiteral) return {names_, "", type_};
    return {names_, own_ + ".Extract(\"" + type_->Name() + "\", \"" + part.type->Name() + "\", " + written + ")",
            part.type};
}
