/*
 * Gathers the families of built-in functions into one index, by which a script's calls are found.
 * The index and the list of names both come from the same families, so a new family needs only its
 * entry there.
 */
#include "QarScriptFunctions.h"

#include "QarScriptValues.h"

#include <unordered_map>

namespace
{
// Must stand before the index, which is filled from it when the program starts.
const std::span<const QarScriptBuiltin> families[] = {
    QarScriptConversions(), QarScriptNumberFunctions(), QarScriptTextFunctions(), QarScriptTextSearches(),
    QarScriptNumberTexts(), QarScriptArrayFunctions(),  QarScriptMessages()};

// By their names in small letters.
const auto functions = [] {
    std::unordered_map<QarUnicodeString, const QarScriptBuiltin*> all;
    for (const auto family : families)
        for (const QarScriptBuiltin& function : family) {
            QarUnicodeString name = function.name;
            name.ToLower();
            // Keeps a pointer into the family's own table, which must therefore last as long as
            // the program. Of two equal names the later one wins.
            all[name] = &function;
        }
    return all;
}();
} // namespace

const QarScriptBuiltin* QarFindScriptBuiltin(const QarUnicodeString& name)
{
    const auto found = functions.find(name);
    return found == functions.end() ? nullptr : found->second;
}

std::vector<QarUnicodeString> QarScriptBuiltinNames()
{
    std::vector<QarUnicodeString> names;
    for (const auto family : families)
        for (const QarScriptBuiltin& function : family) names.emplace_back(function.name);
    return names;
}

bool QarScriptIsGiven(std::span<const any> arguments, std::size_t index)
{
    // An argument that is Empty or Null counts as left out, so its default applies.
    return index < arguments.size() && arguments[index]->vt != VT_EMPTY && arguments[index]->vt != VT_NULL;
}

int QarScriptOptional(std::span<const any> arguments, std::size_t index, int otherwise)
{
    return QarScriptIsGiven(arguments, index) ? QarScriptToInteger(arguments[index]) : otherwise;
}
