#include "QarDocument.h"
#include "QarIParmPublisher.h"

namespace
{
// The first container of a document leads to the document's parameter root.
class QarRootContainer : public virtual QarILiteralsRoot
{
    QAR_CLASS(QarRootContainer, QarBaseUnknown, QarILiteralsRoot)
  public:
    QarIParmPublisher_var GetLiteralsRoot() override
    {
        return QarILinkableObject_var(this)->GetDocument()->GetLiteralsRoot();
    }

    static int IsRoot(const QarBaseUnknown_var& container)
    {
        const QarDocument* document = QarILinkableObject_var(container)->GetDocument();
        return document && document->Containers().front() == container;
    }
};
QAR_EXTENSION(QarRootContainer, "QarContainer");
QAR_CONDITION(QarRootContainer, QarILiteralsRoot, &QarRootContainer::IsRoot);
} // namespace
