#include "QarLinkableNames.h"

#include "QarFileId.h"
#include "QarFiles.h"

namespace
{
// The last part of a path.
std::u16string_view FileName(std::u16string_view path) { return path.substr(path.find_last_of(u"/\\") + 1); }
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
    return name.length() ? QarGive(QarIDocId_var(QarMake<QarFileId>(GetFileFromName_B(name)))) : nullptr;
}

HRESULT QarFindDocId(const _SEQUENCE_octet& name, QarUnicodeString&, QarUnicodeString& path, QarDocument* document)
{
    path = GetFileFromName_B(name);
    if (!path.GetLengthInChar()) return E_FAIL;
    if (QarFileAccess(path, 0) == 0 || !document || !document->GetDocId()) return S_OK;
    QarUnicodeString beside = document->GetDocId()->GetPath();
    const int folder = beside.GetLengthInChar() - static_cast<int>(FileName(beside.Units()).size());
    beside = beside.SubString(0, folder) + QarUnicodeString(FileName(path.Units()));
    if (QarFileAccess(beside, 0) == 0) path = beside;
    return S_OK;
}

QarUnicodeString GetFileExtensionName(const QarUnicodeString& path)
{
    const std::u16string_view name = FileName(path.Units());
    const std::size_t dot = name.rfind(u'.');
    return dot == name.npos ? QarUnicodeString() : QarUnicodeString(name.substr(dot + 1));
}
