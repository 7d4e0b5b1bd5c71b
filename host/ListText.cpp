#include "ListText.h"

#include "ParameterText.h"
#include "QarDuvList.h"
#include "QarIParmValuator.h"
#include "QarISpecAttribute.h"
#include "QarISpecObject.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebParmServices.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <memory>

namespace
{
QarUnicodeString Quoted(QarUnicodeString text)
{
    text.ReplaceAll("\\", "\\\\");
    text.ReplaceAll("\"", "\\\"");
    return "\"" + text + "\"";
}

QarUnicodeString ShowName(const QarISpecObject_var& feature)
{
    const QarIParmPublisher_var root = QarZebParmServices::GetLocalLiteralsRoot(feature, NULL_var);
    return QarZebValueServices::AsWritten(QarZebParmServices::GetObjectPathname(feature, root));
}

constexpr int shownLevels = 10; // of lists in lists, which a rule can make as deep as it likes

QarUnicodeString Show(const QarIList_var& list, int levels);

QarUnicodeString ShowItem(const QarBaseUnknown_var& item, int levels)
{
    const QarISpecObject_var feature = item;
    const bool isKeptByList = feature && QarIList_var(feature->GetFather()); // a stored list keeps values as features
    if (feature && !isKeptByList) return ShowName(feature);
    const QarIZebParm_var parameter = item;
    if (!parameter) return item ? "<object>" : "NULL";
    if (const QarIList_var list = ListIn(parameter)) return levels ? Show(list, levels - 1) : "List(...)";
    const QarZebInst::Kind kind = QarZebInst::KindOf(parameter->Type());
    const bool isText = kind == QarZebInst::Kind::Text || kind == QarZebInst::Kind::Enumeration;
    return isText && parameter->IsSet() ? Quoted(parameter->Show()) : ShowValue(parameter);
}

QarUnicodeString Show(const QarIList_var& list, int levels)
{
    QarUnicodeString items;
    for (int i = 1; i <= list->GetSize(); ++i)
        items += (i > 1 ? ", " : "") + ShowItem(QarTake(list->GetItem(i)), levels);
    return "List(" + items + ")";
}
} // namespace

QarUnicodeString ShowList(const QarIList_var& list) { return Show(list, shownLevels); }

QarUnicodeString ListOf(const QarUnicodeString& items)
{
    constexpr std::u16string_view function = u"List", openings = u"([{", closings = u")]}";
    std::u16string_view inner = items.Units();
    if (inner.starts_with(function)) inner.remove_prefix(function.size());
    const std::size_t bracket = inner.empty() ? openings.npos : openings.find(inner.front());
    if (bracket != openings.npos && inner.back() == closings[bracket]) inner = inner.substr(1, inner.size() - 2);

    const auto isInNumber = [](char16_t sign, char16_t next) { return sign == u',' && next != u' '; };
    const bool isOfSpreadsheet = inner.find(u';') != inner.npos; // then all commas are in numbers
    if (!isOfSpreadsheet && (inner.empty() || std::ranges::adjacent_find(inner, isInNumber) != inner.end())) return {};
    std::u16string text(inner);
    bool isQuoted = false;
    for (char16_t& sign : text) {
        if (sign == u'"') isQuoted = !isQuoted;
        if (isOfSpreadsheet && !isQuoted) sign = sign == u';' ? u',' : sign == u',' ? u'.' : sign;
    }
    return "List(" + QarUnicodeString(text) + ")";
}

QarListValQarISpecObject_var ListsWith(const QarISpecObject_var& item)
{
    const std::unique_ptr<QarListValQarBaseUnknown_var> places(
        item->InverseAttrLink(QarISpecObject::ClassName(), QarDuvList::sValues, ""));
    QarListValQarISpecObject_var lists;
    for (const QarISpecAttribute_var place : *places) {
        const QarISpecObject_var owner = place->GetOwner();
        const QarIZebParm_var list = owner->GetFather() == item->GetFather() ? owner : NULL_var;
        if (QarIList_var(list) && !list->Relation()) lists.Append(owner);
    }
    return lists;
}

QarIList_var ListIn(const QarIZebParm_var& parameter)
{
    return QarZebExprServices::IsPointer(parameter->Type()) ? NULL_var : QarZebExprServices::ObjectIn(parameter);
}
