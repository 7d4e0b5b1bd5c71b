/*
 * Writes a list, with the lists inside it, as one line of text, and condenses the same content to
 * a number for comparison. Both walk the items in order and ask ListInside about each: a list
 * leads one level deeper, all else becomes text in ShowItem. Both end at the same depth, but only
 * the text also ends at a number of items.
 */
#include "ListText.h"

#include "ParameterText.h"
#include "QarIParmValuator.h"
#include "QarISpecObject.h"
#include "QarQuickDigest.h"
#include "QarUserStop.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebListOperations.h"
#include "QarZebParmServices.h"
#include "QarZebValueServices.h"

namespace
{
QarUnicodeString Quoted(QarUnicodeString text)
{
    // Backslashes go first: the other way round, those put before the quotes would be doubled as
    // well. The text a"b becomes "a\"b".
    text.ReplaceAll("\\", "\\\\");
    text.ReplaceAll("\"", "\\\"");
    return "\"" + text + "\"";
}

QarUnicodeString ShowName(const QarISpecObject_var& feature)
{
    const QarIParmPublisher_var root = QarZebParmServices::GetLocalLiteralsRoot(feature, NULL_var);
    if (const QarIZebParm_var parameter = feature) return QarZebExprServices::NameForReader(parameter, root);
    return QarZebValueServices::AsWritten(QarZebParmServices::GetObjectPathname(feature, root));
}

// Null for what is no list, or is called by its name.
QarIList_var ListInside(const QarBaseUnknown_var& item)
{
    const QarIZebParm_var parameter = QarZebIsListValue(item) ? item : NULL_var;
    return parameter ? ListIn(parameter) : QarIList_var();
}

// Any but a list inside.
QarUnicodeString ShowItem(const QarBaseUnknown_var& item)
{
    if (!QarZebIsListValue(item)) return ShowName(item);
    const QarIZebParm_var parameter = item;
    if (!parameter) return item ? "<object>" : "NULL";
    const QarZebInst::Kind kind = QarZebInst::KindOf(parameter->Type());
    const bool isText = kind == QarZebInst::Kind::Text || kind == QarZebInst::Kind::Enumeration;
    // An unset text goes to ShowValue, too, and reads <unset> without quotes, unlike a text of
    // these letters. A list must not get here: ShowValue would begin again at level 0 with a new
    // count.
    return isText && parameter->IsSet() ? Quoted(parameter->Show()) : ShowValue(parameter);
}

// Lists inside may be as deep as a rule has made them, and hold the same items again and again.
constexpr int mostLevels = 10, mostItemsInside = 100'000;

QarUnicodeString Show(const QarIList& list, int level, int& itemsInside)
{
    QarUnicodeString items;
    for (int i = 1; i <= list.GetSize(); ++i) {
        QarUserStop::Obey(); // the items can be long texts
        if (i > 1) items += ", ";
        // The outermost list, at level 0, is shown whole and its items don't count. All lists
        // inside it share one count.
        const bool isShown = !level || (level <= mostLevels && itemsInside++ < mostItemsInside);
        if (!isShown) return "List(" + items + "...)";
        const QarBaseUnknown_var item = QarTake(list.GetItem(i));
        const QarIList_var inner = ListInside(item);
        items += inner ? Show(*inner, level + 1, itemsInside) : ShowItem(item);
    }
    return "List(" + items + ")";
}
} // namespace

QarUnicodeString ShowList(const QarIList_var& list)
{
    int itemsInside = 0;
    return Show(*list, 0, itemsInside);
}

std::uint64_t ListDigests::Of(const QarIList_var& list, int level)
{
    // Show writes a list this deep as List() or List(...), so only whether it is empty matters.
    if (level > mostLevels) return list->GetSize() != 0;
    // The level is part of the key, since a list that begins deeper is cut off earlier. A list
    // that holds itself gets an entry for each level until the depth ends it.
    const auto [known, isNew] = known_.try_emplace({list->Identity(), level}, Known{list, 0});
    if (!isNew) return known->second.digest;
    QarQuickDigest digest;
    for (int i = 1; i <= list->GetSize(); ++i) {
        QarUserStop::Obey();
        const QarBaseUnknown_var item = QarTake(list->GetItem(i));
        const QarIList_var inner = ListInside(item);
        if (!inner) digest.Add(ShowItem(item));
        // No UTF-16 unit reaches 65536, so "ab", "c" and "a", "bc" can't run together into the
        // same sequence.
        digest.Add(UINT16_MAX + 1); // ends an item
        if (inner) digest.Add(Of(inner, level + 1));
    }
    return known->second.digest = digest.Value();
}

QarIList_var ListIn(const QarIZebParm_var& parameter)
{
    return QarZebExprServices::IsPointer(parameter->Type()) ? NULL_var : QarZebExprServices::ObjectIn(parameter);
}
