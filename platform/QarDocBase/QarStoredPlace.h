#pragma once

#include "QarUnicodeString.h"

class QarDocument;
class QarISpecAttrKey;
class QarSpecObject;

// Where a file lies, as a stored document names it: seen from the document's folder, for documents that are moved or
// copied with their files, and whole, for those that are moved alone.
struct QarStoredPlace {
    QarUnicodeString near, whole;

    // As the document at the second path sees it.
    static QarStoredPlace Of(const QarUnicodeString& path, const QarUnicodeString& document);
    // Both places in one path, for recorded scripts: the near one stands behind "/./".
    QarUnicodeString AsOnePath(const QarUnicodeString& document) const;
    // The file that a text or script of the document means by a path, also by such a one: it begins in the document's
    // folder, wherever the program was started. The path itself when there is none.
    static QarUnicodeString FindNamed(const QarUnicodeString& path, const QarDocument* document);
    // Whether the attribute names a file.
    static bool IsNamedBy(const QarSpecObject& feature, const QarISpecAttrKey& key);
    // The attribute names the file where it was found, such as beside the document: what was read there is meant from
    // now on, whatever comes to the former place. The user has changed nothing, so undo doesn't know of it.
    static void Keep(QarSpecObject& feature, QarISpecAttrKey& key, const QarUnicodeString& found);

    // The first that is there: the near place, the whole path, the file of the same name beside the document. Empty
    // when there is none.
    QarUnicodeString Find(const QarUnicodeString& document) const;
    // The near place as a whole path.
    QarUnicodeString NearPath(const QarUnicodeString& document) const;
};
