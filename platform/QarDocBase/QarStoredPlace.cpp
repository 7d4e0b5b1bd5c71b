#include "QarStoredPlace.h"

#include "QarFileId.h"
#include "QarFiles.h"
#include "QarSpecAttrKey.h"
#include "QarSpecObject.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace
{
constexpr std::u16string_view nearMark = u"/./";

fs::path Native(QarUnicodeString path)
{
    path.ReplaceAll("\\", "/");
    return path.CastToCharPtr();
}

fs::path FolderOf(const QarUnicodeString& path) { return Native(path).parent_path(); }

// The file itself may be a link, which is copied as such.
fs::path WithRealFolder(const QarUnicodeString& path)
{
    const fs::path given = fs::absolute(Native(path));
    return fs::path(QarFileId::RealPath(given.parent_path().c_str()).CastToCharPtr()) / given.filename();
}
} // namespace

QarStoredPlace QarStoredPlace::Of(const QarUnicodeString& path, const QarUnicodeString& document)
{
    const fs::path whole = WithRealFolder(path);
    return {whole.lexically_relative(FolderOf(document)).c_str(), whole.c_str()};
}

QarStoredPlace QarStoredPlace::Named(const QarUnicodeString& path)
{
    const std::size_t end = path.Units().find(nearMark);
    if (end == std::u16string_view::npos) return {path, path};
    return {QarUnicodeString(path.Units().substr(end + nearMark.size())), path};
}

QarUnicodeString QarStoredPlace::AsOnePath(const QarUnicodeString& document) const
{
    return QarUnicodeString(FolderOf(document).c_str()) + QarUnicodeString(nearMark) + near;
}

bool QarStoredPlace::IsNamedBy(const QarSpecObject& feature, const QarISpecAttrKey& key)
{
    static const QarISpecAttrKey_var text = QarSpecAttrKey::Get("filepath", TCOctets),
                                     workbook = QarSpecAttrKey::Get("path", TCText);
    return &key == text || (&key == workbook && feature.IsSubTypeOf("QarOleSite"));
}

QarUnicodeString QarStoredPlace::SeenFrom(const QarUnicodeString& document) const
{
    return (FolderOf(document) / Native(near)).lexically_normal().c_str();
}

QarUnicodeString QarStoredPlace::Find(const QarUnicodeString& document) const
{
    const QarUnicodeString seen = SeenFrom(document);
    if (QarFileAccess(seen, 0) == 0) return seen;
    const QarUnicodeString other = QarFileId::Locate(whole, document);
    return QarFileAccess(other, 0) == 0 ? other : "";
}
