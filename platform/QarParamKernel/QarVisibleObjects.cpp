/*
 * Collects the children of a publisher that the user may see, either parameters or relations. Both
 * entry points use one template, which walks the children with a visitor that asks an object for
 * the wanted interface and its user access. Hits are appended to the caller's list, which isn't
 * cleared first.
 */
#include "QarILinkableObject.h"
#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"
#include "QarParmDictionary.h"
#include "QarVisitorAdapter.h"
#include "QarZebParmServices.h"

namespace
{
template <class Interface>
class VisibleObjects : public QarVisitorAdapter
{
  public:
    VisibleObjects(const QarIParmPublisher_var& top, QarListValQarBaseUnknown_var& found, bool staysInDocument)
        : found_(found), document_(staysInDocument ? QarZebParmServices::GetDocument(top) : nullptr)
    {
    }

    HRESULT Visit(QarBaseUnknown* object) override
    {
        constexpr int invisible = 0;
        const QarVar<Interface> seen = object;
        // The object itself is listed, not its interface. One that lacks the interface or is
        // invisible is passed over, and the answer stays S_OK so that it doesn't count as a
        // failure.
        if (seen && seen->UserAccess() != invisible) found_.Append(object);
        return S_OK;
    }
    HRESULT VisitPublisherForRecursion(const QarIParmPublisher_var& publisher) override
    {
        // A null document_ means no limit, so publishers of other documents are accepted, too.
        return !document_ || QarZebParmServices::GetDocument(publisher) == document_ ? S_OK : E_FAIL;
    }

  private:
    QarListValQarBaseUnknown_var& found_;
    const QarDocument* document_;
};

template <class Interface>
void AddVisible(const QarIParmPublisher_var& publisher, QarListValQarBaseUnknown_var& found, bool isRecursive,
                bool staysInDocument)
{
    if (!publisher) return;
    VisibleObjects<Interface> visitor(publisher, found, staysInDocument);
    publisher->VisitChildren(&visitor, isRecursive);
}
} // namespace

void QarParmDictionary::VisibleParms(const QarIParmPublisher_var& publisher, QarListValQarBaseUnknown_var& parameters,
                                     QarZeb::Boolean recursive, int documents)
{
    // The number is turned round: 0 gives true and keeps the walk in the publisher's document, 1
    // gives false and lifts the limit.
    AddVisible<QarIZebParm>(publisher, parameters, recursive, !documents);
}

void QarParmDictionary::VisibleRelations(const QarIParmPublisher_var& publisher,
                                         QarListValQarBaseUnknown_var& relations, QarZeb::Boolean recursive)
{
    AddVisible<QarIZebRelation>(publisher, relations, recursive, false);
}
