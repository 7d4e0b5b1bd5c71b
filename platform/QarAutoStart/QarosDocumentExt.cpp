#include "QarBaseObject.h"
#include "QarDocument.h"

// Documents as scripts see them.
class QarosDocumentExt : public QarBaseObject
{
    QAR_CLASS(QarosDocumentExt, QarBaseObject, QarosBase)
  public:
    // Empty before the first save.
    HRESULT get_Name(BSTR& name) override
    {
        const auto* document = QarCast<QarDocument>(GetImpl(0));
        if (!document) return E_FAIL;
        name = document->DisplayName().ConvertToBSTR();
        return S_OK;
    }
};
QAR_EXTENSION(QarosDocumentExt, "QarDocument");
