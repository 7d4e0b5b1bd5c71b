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

bool QarIsLotusWorkbook(const QarUnicodeString& path)
{
    QarUnicodeString ending = GetFileExtensionName(path);
    ending.ToLower();
    if (ending.Units().starts_with(u"xls")) return false; // "bracket.123.xlsx"
    const std::u16string_view text = path.Units();
    return text.substr(text.find_last_of(u"/\\") + 1).find(u".123", 1) != text.npos;
}

QarISpecObject_var QarCreateOleLinkedObject(const QarUnicodeString& path, const QarIContainer_var& container,
                                            const char* startUp, const char* catalog, int, int)
{
    CLSID program;
    if (QarFileAccess(path, 0) != 0) return NULL_var;
    if (FAILED(CLSIDFromProgID(QarIsLotusWorkbook(path) ? u"Lotus123.Workbook.98" : u"Excel.Application", program)))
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
    return S_OK;
}
