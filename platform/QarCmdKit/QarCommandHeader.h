#pragma once

#include "QarBaseUnknown.h"
#include "QarUnicodeString.h"

// Starts a command by its identifier, as an entry of a menu does. The command's own library is loaded only then. The
// application keeps every header.
class QarCommandHeader : public virtual QarBaseUnknown
{
    QAR_CLASS(QarCommandHeader, QarBaseUnknown)
  public:
    QarCommandHeader(const char* identifier, const char* library, const char* commandClass, void* argument,
                     int available);

    // Null when there is none.
    static QarCommandHeader* GetHeaderFromList(const char* identifier);

    void SetLockUnavailable(int lock) { isAvailable_ = !lock; }
    // The libraries of the user interface aren't here: QarUserHandler is told.
    void StartCommand();

  private:
    QarUnicodeString identifier_;
    bool isAvailable_;
};
