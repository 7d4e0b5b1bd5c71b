/*
 * Lists the parameter with a list's size as a child of that list, followed by the children that
 * the base class gives.
 */
#include "QarDuvList.h"
#include "QarISpecAttrAccess.h"
#include "QarZebBasicAdapter.h"
#include "QarZebChildren.h"
#include "QarZebSpecKeys.h"

// Lets who walks through a document find the parameter that counts the items of a list.
class QarZebListPublisher : public QarZebBasicAdapter
{
    QAR_CLASS(QarZebListPublisher, QarZebBasicAdapter, QarIParmPublisher)
  public:
    void GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children) override;
};
QAR_EXTENSION(QarZebListPublisher, "ListType");

void QarZebListPublisher::GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children)
{
    const QarISpecAttrAccess_var list = GetImpl(0);
    // Without this attribute, the method ends before the base class is asked.
    if (!list->HasAttribute(QARZEB_SPECKEY_ListSize)) return;
    // The parameter is left out where SizeOf gives null or zero.
    if (QarDuvList::SizeOf(*list)) QarZebChildren(list, QARZEB_SPECKEY_ListSize).List(interfaceName, children);
    QarZebBasicAdapter::GetDirectChildren(interfaceName, children);
}
