#include "QarStoredPlace.h"

#include "QarDocument.h"
#include "QarFileId.h"
#include "QarFiles.h"
#include "QarSpecAttrKey.h"
#include "QarSpecObject.h"

#include <filesystem>

namespace fs = std::filesystem;

namespace
{
constexpr std::u16string_view nearMark = u"/./";

fs::path FolderOf(const QarUnicodeString& path) { return fs::path(QarNativePath(path)).parent_path(); }
} // namespace

QarStoredPlace QarStoredPlace::Of(const QarUnicodeString& path, const QarUnicodeString& document)
{
    const fs::path whole = QarFileId::PathInRealFolder(path).CastToCharPtr(); // a link is copied as such
    return {whole.lexically_relative(FolderOf(document)).c_str(), whole.c_str()};
}

QarUnicodeString QarStoredPlace::AsOnePath(const QarUnicodeString& document) const
{
    return QarUnicodeString(FolderOf(document).c_str()) + QarUnicodeString(nearMark) + near;
}

QarUnicodeString QarStoredPlace::FindNamed(const QarUnicodeString& path, const QarDocument* document)
{
    if (!path.GetLengthInChar()) return path;
    const std::size_t end = path.Units().find(nearMark);
    const bool hasBoth = end != std::u16string_view::npos;
    const QarStoredPlace place{hasBoth ? QarUnicodeString(path.Units().substr(end + nearMark.size())) : path, path};
    const bool hasFile = document && document->GetDocId();
    const QarUnicodeString found = place.Find(hasFile ? document->GetDocId()->GetPath() : "");
    return found.GetLengthInChar() ? found : path;
}

bool QarStoredPlace::IsNamedBy(const QarSpecObject& feature, const QarISpecAttrKey& key)
{
    static const QarISpecAttrKey_var text = QarSpecAttrKey::Get("filepath", TCOctets),
                                     workbook = QarSpecAttrKey::Get("path", TCText);
    return &key == text || (&key == workbook && feature.IsSubTypeOf("QarOleSite"));
}

void QarStoredPlace::Keep(QarSpecObject& feature, QarISpecAttrKey& key, const QarUnicodeString& found)
{
    if (feature.GetString(&key) == found) return;
    QarSpecChange place = QarSpecChange::Value{&key, QarSpecEntry(found)};
    feature.Exchange(place);
}

QarUnicodeString QarStoredPlace::NearPath(const QarUnicodeString& document) const
{
    return (FolderOf(document) / QarNativePath(near)).lexically_normal().c_str();
}

QarUnicodeString QarStoredPlace::Find(const QarUnicodeString& document) const
{
    const QarUnicodeString nearPath = NearPath(document);
    if (QarFileAccess(nearPath, 0) == 0) return nearPath;
    const QarUnicodeString other = QarFileId::Locate(whole, document);
    return QarFileAccess(other, 0) == 0 ? other : "";
}
