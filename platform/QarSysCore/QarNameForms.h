#pragma once

#include "QarUnicodeString.h"

#include <algorithm>
#include <iterator>
#include <unordered_map>
#include <vector>

// Some keyboards write an "ö" as one character, others as an "o" and the accent behind it. Such names look the same, so
// they are the same: the one is found that is written just so; without it, the only one that is written in another
// form.

enum class QarNameForm { AsWritten, Any };

// Letters of any language with their accents, digits and "_".
bool QarIsOfWord(char16_t unit);
// Where the word stands in the text, not as a part of another one. npos for nowhere.
std::size_t QarFindWord(std::u16string_view text, std::u16string_view word, std::size_t from = 0);

// False for most names, which nobody needs to look for twice.
bool QarHasOtherForms(const QarUnicodeString& name);

// What `find` gives for the first of these ways to look for the name that leads to something.
template <class Find>
auto QarFindInForms(const QarUnicodeString& name, const Find& find)
{
    auto found = find(QarNameForm::AsWritten);
    return found || !QarHasOtherForms(name) ? found : find(QarNameForm::Any);
}

inline bool QarIsSameName(const QarUnicodeString& a, const QarUnicodeString& b, QarNameForm form = QarNameForm::Any)
{
    return a == b || (form == QarNameForm::Any && QarHasOtherForms(a) && a.Composed() == b.Composed());
}

// The forms in which the names of an index are written. Only keeps names that aren't in the composed form.
class QarNameForms
{
  public:
    // As often as the name is there.
    void Add(const QarUnicodeString& name);
    void Remove(const QarUnicodeString& name);
    // How the name may be written in the index, apart from this form.
    std::vector<QarUnicodeString> OthersOf(const QarUnicodeString& name) const;

    // With the name itself, and with its other forms if any counts.
    template <class Visit>
    void ForEach(const QarUnicodeString& name, QarNameForm form, const Visit& visit) const
    {
        visit(name);
        if (form == QarNameForm::Any) std::ranges::for_each(OthersOf(name), visit);
    }
    // What `find` gives for the name, or for the only other form that leads to something.
    template <class Search>
    auto Find(const QarUnicodeString& name, QarNameForm form, const Search& find) const
    {
        auto found = find(name);
        if (found || form == QarNameForm::AsWritten) return found;
        for (const QarUnicodeString& other : OthersOf(name)) {
            auto next = find(other);
            if (next && found) return decltype(found)();
            if (next) found = next;
        }
        return found;
    }

  private:
    std::unordered_multimap<QarUnicodeString, QarUnicodeString> byComposed_;
};

// The first thing of that name in a list; its end for none.
template <class List, class NameOf>
auto QarFindNamed(const List& list, const QarUnicodeString& name, const NameOf& nameOf)
{
    const auto isNamedSo = [&](const auto& thing) { return nameOf(thing) == name; };
    const auto isMeant = [&](const auto& thing) { return QarIsSameName(nameOf(thing), name); };
    const auto found = std::find_if(list.begin(), list.end(), isNamedSo);
    if (found != list.end() || !QarHasOtherForms(name)) return found;
    const auto other = std::find_if(list.begin(), list.end(), isMeant);
    const bool isOnly = other == list.end() || std::find_if(std::next(other), list.end(), isMeant) == list.end();
    return isOnly ? other : list.end();
}
