#pragma once

#include "QarListVal.h"
#include "QarUnicodeString.h"

// Counts who uses the proxies of a document: those that nobody uses are not saved. The owner is the same text for
// taking and giving back; the reason only stands in the traces.
class QarZebProxiesServices
{
  public:
    // E_FAIL for an object that is no proxy.
    static HRESULT AddRefProxy(const QarBaseUnknown_var& object, const QarUnicodeString& owner,
                               const QarUnicodeString& reason);
    static HRESULT ReleaseProxy(const QarBaseUnknown_var& object, const QarUnicodeString& owner,
                                const QarUnicodeString& reason);

    // Holds the proxies of a list while whoever uses them is changed. The list stays the caller's, who leaves it as it
    // is.
    class ListProtection
    {
      public:
        ListProtection(const QarListValQarBaseUnknown_var& list, const QarUnicodeString& owner,
                       const QarUnicodeString& reason);
        ListProtection(const ListProtection&) = delete;
        ListProtection& operator=(const ListProtection&) = delete;
        virtual ~ListProtection();

      private:
        const QarListValQarBaseUnknown_var& list_;
        QarUnicodeString owner_, reason_;
    };
};
