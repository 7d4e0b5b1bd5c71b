#include "QarOleLink.h"

#include "QarAutomationServer.h"
#include "QarDocument.h"
#include "QarFileId.h"
#include "QarFiles.h"
#include "QarLinkableNames.h"
#include "QarOsmSUHandler.h"
#include "QarSpecObject.h"

QAR_EXTENSION(QarOleLink, "QarOleSite");

namespace
{
QarISpecAttrKey_var PathOf(const QarSpecObject& link) { return link.GetKey("path"); }
} // namespace

QarWorkbookKind QarWorkbookKindOf(QarUnicodeString ending)
{
    ending.ToLower();
    if (ending == "xls" || ending == "xlsx" || ending == "xlsm") return QarWorkbookKind::Excel;
    return ending == "123" ? QarWorkbookKind::Lotus : QarWorkbookKind::None;
}

bool QarHasProgramFor(QarWorkbookKind kind)
{
    if (kind == QarWorkbookKind::None) return true;
    CLSID program;
    return SUCCEEDED(
        CLSIDFromProgID(kind == QarWorkbookKind::Lotus ? u"Lotus123.Workbook.98" : u"Excel.Application", program));
}

QarISpecObject_var QarCreateOleLinkedObject(const QarUnicodeString& path, const QarIContainer_var& container,
                                            const char* startUp, const char* catalog, int, int)
{
    if (QarFileAccess(path, 0) != 0 || !QarHasProgramFor(QarWorkbookKindOf(GetFileExtensionName(path))))
        return NULL_var;
    QarISpecObject_var made;
    if (FAILED(QarOsmSUHandler(startUp, "", catalog).Instanciate(made, container, ""))) return NULL_var;
    QarSpecObject* link = QarSpecObject::Of(made);
    link->SetString(PathOf(*link), QarFileId::RealPath(path)); // the host may be started in another folder next time
    return made;
}

HRESULT QarGetOleLinkedObjectPath(const QarISpecObject_var& object, QarUnicodeString& path)
{
    QarSpecObject* link = QarSpecObject::Of(object);
    if (!link || !PathOf(*link)) return E_FAIL;
    const QarDocument* document = link->GetDocument();
    path = QarFileId::Locate(link->GetString(PathOf(*link)), document ? document->GetDocId() : nullptr);
    QarStoredPlace::Keep(*link, *PathOf(*link), path);
    return S_OK;
}
