#include "QarLinkableNames.h"

#include "QarDocEnvManager.h"
#include "QarFileId.h"

namespace
{
constexpr const char* catalog = "Literals.feat";
} // namespace

_SEQUENCE_octet GetDocumentLinkableName(const QarUnicodeString& path, const char*)
{
    const char* bytes = path.CastToCharPtr();
    return _SEQUENCE_octet({bytes, bytes + path.GetLengthInByte()});
}

_SEQUENCE_octet GetDocumentLinkableName(QarIDocId* id, const char* type)
{
    return id ? GetDocumentLinkableName(id->GetPath(), type) : _SEQUENCE_octet();
}

QarUnicodeString GetFileFromName_B(const _SEQUENCE_octet& name)
{
    return QarUnicodeString(std::string_view(reinterpret_cast<const char*>(name.data()), name.length()));
}

QarIDocId* QarCreateDocIdFromNameB(const _SEQUENCE_octet& name)
{
    if (!name.length()) return nullptr;
    const QarUnicodeString path = GetFileFromName_B(name);
    if (const QarIDocEnvironment_var dataManagement = QarDocEnvManager::GetEnvironment("MORLAN5"))
        if (QarIDocId* id = dataManagement->GetDocId(path, "")) return id;
    return QarGive(QarIDocId_var(QarMake<QarFileId>(path)));
}

HRESULT QarFindDocId(const _SEQUENCE_octet& name, QarUnicodeString&, QarUnicodeString& path, QarDocument* document)
{
    path = GetFileFromName_B(name);
    if (!path.GetLengthInChar()) return E_FAIL;
    path = QarFileId::Locate(path, document ? document->GetDocId() : nullptr);
    return S_OK;
}

QarBaseUnknown* QarBindInterface_B(const _SEQUENCE_octet& name, const IID& id, void*)
{
    if (GetFileFromName_B(name) != catalog) return nullptr;
    static const auto& document = *[] {
        auto* made = new QarVar<QarDocument>(QarMake<QarDocument>(catalog));
        (*made)->AddContainer("QarFeatCont");
        return made;
    }();
    return document->FindInterface(id) ? QarGive(QarBaseUnknown_var(document)) : nullptr;
}

QarUnicodeString GetFileExtensionName(const QarUnicodeString& path)
{
    const std::u16string_view text = path.Units();
    const std::u16string_view name = text.substr(text.find_last_of(u"/\\") + 1);
    const std::size_t dot = name.rfind(u'.');
    return dot == 0 || dot == name.npos ? QarUnicodeString() : QarUnicodeString(name.substr(dot + 1));
}
