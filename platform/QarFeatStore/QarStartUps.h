#pragma once

#include "QarSpecObject.h"

// The start-ups: prototypes of the features that documents hold. One object for each, made when it is first asked for
// and kept as long as the process lives.
class QarStartUps
{
  public:
    // Null for a late type without start-up.
    static QarVar<QarSpecObject> Find(const QarUnicodeString& lateType);
    // Also null when the start-up is in another catalog.
    static QarVar<QarSpecObject> Find(const QarUnicodeString& lateType, const QarUnicodeString& catalog);
    // One of that catalog, null when there is no such catalog.
    static QarVar<QarSpecObject> FindAny(const QarUnicodeString& catalog);
    // For other libraries: one more, with the attributes of its base. An existing one stays.
    static QarVar<QarSpecObject> Declare(const char* lateType, const char* base, const char* catalog = "Literals.feat");
};
