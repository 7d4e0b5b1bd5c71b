#pragma once

#include "QarUnicodeString.h"

class QarISpecAttrKey;
class QarSpecObject;

// Where a file lies, as a stored document names it: seen from the document's folder, for documents that are moved or
// copied with their files, and whole, for those that are moved alone.
struct QarStoredPlace {
    QarUnicodeString near, whole;

    // As the document at the second path sees it.
    static QarStoredPlace Of(const QarUnicodeString& path, const QarUnicodeString& document);
    // As a text names a file. Recorded scripts have both places in one path: the near one stands behind "/./".
    static QarStoredPlace Named(const QarUnicodeString& path);
    QarUnicodeString AsOnePath(const QarUnicodeString& document) const;
    // Whether the attribute names a file.
    static bool IsNamedBy(const QarSpecObject& feature, const QarISpecAttrKey& key);

    // The first that is there: the near place, the whole path, the file of the same name beside the document. Empty
    // when there is none.
    QarUnicodeString Find(const QarUnicodeString& document) const;
    // The near place as a whole path.
    QarUnicodeString SeenFrom(const QarUnicodeString& document) const;
};
