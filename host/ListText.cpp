#include "ListText.h"

#include "ParameterText.h"
#include "QarIParmValuator.h"
#include "QarISpecObject.h"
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

constexpr int shownLevels = 10; // of lists in lists, which a rule can make as deep as it likes

QarUnicodeString Show(const QarIList_var& list, int levels);

QarUnicodeString ShowItem(const QarBaseUnknown_var& item, int levels)
{
    if (!QarZebIsListValue(item)) return ShowName(item);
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
    for (int i = 1; i <= list->GetSize(); ++i) {
        QarUserStop::Obey(); // the items can be long texts
        items += (i > 1 ? ", " : "") + ShowItem(QarTake(list->GetItem(i)), levels);
    }
    return "List(" + items + ")";
}
} // namespace

QarUnicodeString ShowList(const QarIList_var& list) { return Show(list, shownLevels); }

QarIList_var ListIn(const QarIZebParm_var& parameter)
{
    return QarZebExprServices::IsPointer(parameter->Type()) ? NULL_var : QarZebExprServices::ObjectIn(parameter);
}
