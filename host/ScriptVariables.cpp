/*
 * Chooses the names of variables for a recorded script and remembers which object has which. Add
 * turns the name of an object into a word that the script reader accepts, then counts up until it
 * is free; Find looks the object up by its identity. A name once taken isn't given back.
 */
#include "ScriptVariables.h"

#include "QarAscii.h"
#include "QarScriptWords.h"

static bool IsVariable(const QarUnicodeString& name)
{
    if (QarIsDigit(name[0])) return false;
    const std::vector<QarScriptWord> words = QarReadScriptWords(name);
    return words.size() == 2 && words[0].kind == QarScriptWord::Name; // before the end of the text
}

// As a script can write it, and no word of its language.
static QarUnicodeString AsVariable(const QarUnicodeString& name)
{
    std::u16string units(name.Units());
    for (char16_t& unit : units)
        if (unit < 0x80 && !QarIsOfName(unit)) unit = u'_';
    // "Length 1" becomes Length_1, and "1x" becomes Item_1x, since a digit can't come first. A
    // word of the language gets the same prefix. Letters beyond ASCII are kept and left to the
    // reader to judge.
    for (const std::u16string& variable : {units, u"Item_" + units})
        if (IsVariable(QarUnicodeString(variable))) return QarUnicodeString(variable);
    return "Item";
}

QarUnicodeString ScriptVariables::Add(const QarBaseUnknown_var& object, const QarUnicodeString& name)
{
    const QarUnicodeString variable = AsVariable(name);
    const auto isNew = [&](QarUnicodeString given) {
        given = given.Composed(); // as scripts read them
        given.ToLower();
        return taken_.insert(given).second;
    };
    QarUnicodeString given = variable;
    // A second object called Length gets Length_2, a third Length_3. Names that differ just in
    // capitals count as the same, though the name given keeps its own.
    for (int i = 2; !isNew(given); ++i) given = variable + "_" + QarNumberText(i);
    variables_[object->Identity()] = {object, given};
    return given;
}

QarUnicodeString ScriptVariables::Find(const QarBaseUnknown_var& object) const
{
    const auto found = object ? variables_.find(object->Identity()) : variables_.end();
    return found == variables_.end() ? QarUnicodeString() : found->second.name;
}
