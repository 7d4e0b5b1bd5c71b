#include "QarCatalog.h"

#include "QarAscii.h"
#include "QarEnvironment.h"
#include "QarFiles.h"
#include "QarIsUtf8.h"
#include "QarPieces.h"
#include "QarUserHandler.h"

#include <algorithm>
#include <dlfcn.h>
#include <filesystem>
#include <sstream>

namespace
{
using Catalogs = std::unordered_map<std::string, QarCatalog>;

Catalogs& Loaded()
{
    static auto* catalogs = new Catalogs; // errors in static storage still build their texts after `main`
    return *catalogs;
}

bool IsPlainName(std::string_view name) { return !name.empty() && std::ranges::all_of(name, QarIsOfName); }

// CATALOG_FOLDER leads there from the folder of this library, unless it is absolute.
const QarUnicodeString& InstalledResources()
{
    static const auto* folder = [] {
        Dl_info library{};
        dladdr(reinterpret_cast<const void*>(&InstalledResources), &library);
        std::error_code error; // the file may be gone already
        const auto folder = std::filesystem::canonical(library.dli_fname, error).parent_path() / CATALOG_FOLDER;
        return new QarUnicodeString(folder.lexically_normal().c_str());
    }();
    return *folder;
}
// The loader's path may be relative, and the host may change its folder later.
[[maybe_unused]] const QarUnicodeString& foundAtLoad = InstalledResources();

std::vector<QarUnicodeString> Folders()
{
    std::vector<QarUnicodeString> folders = QarPieces(QarGetEnv("QarMsgCatalogPath"), ";");
    folders.push_back(InstalledResources());
    return folders;
}

// Messages would be empty, and nobody would know why. No catalog has the words for it.
void TellIfNotInstalled()
{
    static bool isTold = false;
    if (isTold || QarFileAccess(InstalledResources(), 0) == 0) return;
    isTold = true; // first: whoever shows it may look for a message
    QarUserHandler::Get().Show(
        {"Error", "", "Messages have no text: the folder " + InstalledResources() + " is missing."});
}

// The text between the quotes of an entry.
QarUnicodeString Unquote(std::string_view quoted)
{
    std::string text;
    for (std::size_t i = 0; i < quoted.size() && quoted[i] != '"'; ++i) {
        if (quoted[i] != '\\' || i + 1 == quoted.size())
            text += quoted[i];
        else
            text += quoted[++i] == 'n' ? '\n' : quoted[i];
    }
    return QarUnicodeString(std::string_view(text));
}
} // namespace

bool QarCatalog::Read(const QarUnicodeString& path)
{
    std::string content;
    if (QarReadFile(path, content) != 0) return false;
    std::istringstream lines{std::string(QarWithoutMark(content))};
    for (std::string line; std::getline(lines, line);) {
        const std::size_t key = line.find_first_not_of(" \t"), equals = line.find('='), quote = line.find('"');
        if (equals == line.npos || quote == line.npos || quote < equals || key == equals || line[key] == '#') continue;
        const std::size_t keyEnd = line.find_last_not_of(" \t", equals - 1) + 1;
        texts_[line.substr(key, keyEnd - key)] = Unquote(std::string_view(line).substr(quote + 1));
    }
    return true;
}

bool QarCatalog::Load(const QarString& name, const char* ending, const QarUnicodeString& folder)
{
    if (!IsPlainName(name.CastToCharPtr())) return false;
    const std::string file = std::string(name.CastToCharPtr()) + ending;
    QarUnicodeString path;
    QarMakePath(folder, file.c_str(), path);
    QarCatalog catalog;
    if (!catalog.Read(path)) return false;
    QarCatalog& loaded = Loaded()[file];
    for (auto& [key, text] : catalog.texts_) loaded.texts_[key] = text;
    return true;
}

QarCatalog* QarCatalog::Find(const QarString& name, const char* ending)
{
    const std::string file = std::string(name.CastToCharPtr()) + ending;
    if (const auto loaded = Loaded().find(file); loaded != Loaded().end()) return &loaded->second;
    for (const QarUnicodeString& folder : Folders())
        if (Load(name, ending, folder)) return &Loaded()[file];
    TellIfNotInstalled();
    return nullptr;
}

const QarUnicodeString* QarCatalog::Text(const QarString& key) const
{
    const auto found = texts_.find(key.CastToCharPtr());
    return found == texts_.end() ? nullptr : &found->second;
}
