/*
 * Keeps a list of the living servers and answers lookups by program name from it. Constructing a
 * server enters its address, destroying it takes that out, and the class id is made from the name
 * itself. The registry functions imitate a single key and consult the same list.
 */
#include "QarAutomationServer.h"

#include "QarUnicodeString.h"

#include <algorithm>
#include <ranges>
#include <vector>

namespace
{
std::vector<const QarAutomationServer*>& Servers()
{
    // Made on first use, so that servers which are static objects can register in whatever order
    // they start.
    static std::vector<const QarAutomationServer*> servers;
    return servers;
}

constexpr const char* excel = "Excel.Application";
constexpr int success = 0, fileNotFound = 2, moreData = 234;
} // namespace

QarAutomationServer::QarAutomationServer(const char* name, int version, Maker maker)
    : id_(name), version_(version), maker_(std::move(maker))
{
    Servers().push_back(this);
}

QarAutomationServer::~QarAutomationServer() { std::erase(Servers(), this); }

const QarAutomationServer* QarAutomationServer::Find(const CLSID& id)
{
    // Newest first; when that one goes, an older one of the same name is found again.
    for (const QarAutomationServer* server : Servers() | std::views::reverse)
        if (server->id_ == id) return server;
    return nullptr;
}

HRESULT CLSIDFromProgID(const OLECHAR* name, CLSID& id)
{
    const QarAutomationServer* server =
        QarAutomationServer::Find(CLSID(QarUnicodeString(std::u16string_view(name)).CastToCharPtr()));
    if (!server) return E_FAIL;
    id = server->Id();
    return S_OK;
}

int RegOpenKeyExW(HKEY root, const OLECHAR* path, int, int, HKEY& key)
{
    const bool isThere = root == HKEY_CLASSES_ROOT && path &&
                         std::u16string_view(path) == u"Excel.Application\\CurVer" &&
                         QarAutomationServer::Find(CLSID(excel));
    key = isThere ? HKEY::ExcelVersion : HKEY::None;
    return isThere ? success : fileNotFound;
}

int RegQueryValueW(HKEY key, const OLECHAR* subkey, OLECHAR* value, int& bytes)
{
    // Asked again, as the server may have gone since the key was opened.
    const QarAutomationServer* server = QarAutomationServer::Find(CLSID(excel));
    if (key != HKEY::ExcelVersion || subkey || !server) return fileNotFound;
    const QarUnicodeString text = QarUnicodeString(excel) + "." + QarNumberText(server->Version());
    const int room = bytes;
    // Set even when the buffer is too small, so that the caller learns the size:
    // "Excel.Application.16" takes 21 * 2 = 42 bytes.
    bytes = (text.GetLengthInChar() + 1) * static_cast<int>(sizeof(OLECHAR));
    if (room < bytes) return moreData;
    *std::ranges::copy(text.Units(), value).out = 0;
    return success;
}

int RegCloseKey(HKEY) { return success; }
