/*
 * Answers requests for a list's size, sorting, type and duplication by name. GetValue wraps the
 * current value in a new parameter and leaves other names, and objects that aren't lists, to the
 * base class.
 */
#include "QarIList.h"
#include "QarIValue.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebParameterInstance.h"

// Gives lists, also those of a document, the attributes that the language declares for them.
class QarZebListInstance : public QarZebParameterInstance
{
    QAR_CLASS(QarZebListInstance, QarZebParameterInstance)
  public:
    QarIValue* GetValue(const QarUnicodeString& name) const override;
};
QAR_EXTENSION(QarZebListInstance, "QarZebList", "ListType");

static QarIZebParm_var Attribute(const QarIList& list, const QarUnicodeString& name)
{
    // The parameter holds the value of this moment; later changes of the list don't show in it.
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    if (name == "Size") return values->CreateInteger("", list.GetSize());
    if (name == "SortExpression") return values->CreateString("", list.GetSortingExpression());
    if (name == "ListType") return values->CreateString("", list.GetListType());
    if (name == "IsSorted") return values->CreateBoolean("", QarZeb::Boolean(list.IsSorted() != 0));
    if (name == "Duplication")
        return values->CreateBoolean("", QarZeb::Boolean(list.IsDuplicateElementsAllowed() != 0));
    // Null means that the name isn't one of these, which makes GetValue ask the base class.
    return NULL_var;
}

QarIValue* QarZebListInstance::GetValue(const QarUnicodeString& name) const
{
    const QarIList_var list = GetImpl(0);
    const QarIZebParm_var attribute = list ? Attribute(*list, name) : QarIZebParm_var();
    // The attributes above come first, so they win over whatever the base class might hold under
    // the same name.
    return attribute ? QarGive(QarIValue_var(attribute)) : QarZebParameterInstance::GetValue(name);
}
