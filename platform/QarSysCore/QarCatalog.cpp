#include "QarCatalog.h"

#include "QarEnvironment.h"

#include <algorithm>

#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <vector>

namespace
{
using Catalogs = std::unordered_map<std::string, QarCatalog>;

Catalogs& Loaded()
{
    static auto* catalogs = new Catalogs; // errors in static storage still build their texts after `main`
    return *catalogs;
}

bool IsPlainName(std::string_view name)
{
    return !name.empty() && std::ranges::all_of(name, [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '_';
    });
}

// The folder beside the one that this library was loaded from.
std::filesystem::path InstalledResources()
{
    Dl_info library{};
    if (!dladdr(reinterpret_cast<const void*>(&InstalledResources), &library)) return {};
    return std::filesystem::path(library.dli_fname).parent_path().parent_path() / "resources";
}

std::vector<std::string> Folders()
{
    std::vector<std::string> folders;
    QarToken path(QarUnicodeString(QarGetEnv("QarMsgCatalogPath")));
    for (QarUnicodeString folder = path.GetNextToken(";"); folder.GetLengthInChar(); folder = path.GetNextToken(";"))
        folders.push_back(folder.CastToCharPtr());
    static const std::string installed = InstalledResources().string();
    folders.push_back(installed);
    return folders;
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

bool QarCatalog::Read(const std::string& path)
{
    std::ifstream file(path);
    std::string line;
    while (std::getline(file, line)) {
        const std::size_t equals = line.find('='), quote = line.find('"');
        if (line.starts_with('#') || equals == line.npos || quote == line.npos || quote < equals) continue;
        const std::string key = line.substr(0, line.find_last_not_of(" \t", equals - 1) + 1);
        texts_[key] = Unquote(std::string_view(line).substr(quote + 1));
    }
    return file.eof() && !file.bad();
}

bool QarCatalog::Load(const QarString& name, const char* ending, const QarUnicodeString& folder)
{
    if (!IsPlainName(name.CastToCharPtr())) return false;
    const std::string file = std::string(name.CastToCharPtr()) + ending;
    QarCatalog catalog;
    if (!catalog.Read(std::filesystem::path(folder.CastToCharPtr()) / file)) return false;
    QarCatalog& loaded = Loaded()[file];
    for (auto& [key, text] : catalog.texts_) loaded.texts_[key] = text;
    return true;
}

QarCatalog* QarCatalog::Find(const QarString& name, const char* ending)
{
    const std::string file = std::string(name.CastToCharPtr()) + ending;
    if (const auto loaded = Loaded().find(file); loaded != Loaded().end()) return &loaded->second;
    for (const std::string& folder : Folders())
        if (Load(name, ending, folder.c_str())) return &Loaded()[file];
    return nullptr;
}

const QarUnicodeString* QarCatalog::Text(const QarString& key) const
{
    const auto found = texts_.find(key.CastToCharPtr());
    return found == texts_.end() ? nullptr : &found->second;
}
