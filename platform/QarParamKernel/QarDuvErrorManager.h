#pragma once

#include "QarErrorScope.h"

class QarJUXErrorManagerBase
{
  public:
    // Records a copy in the innermost open scope; without a scope the error is shown. Always returns.
    void ErrorThrow(QarJUXError* error);
};

// The one manager of the process. Answers what the innermost open scope has recorded, in order of recording; a class
// name includes the derived classes.
class QarDuvErrorManager : public QarJUXErrorManagerBase
{
  public:
    // Never null.
    static QarDuvErrorManager* Instance();

    int ErrorCount(const char* className) const;
    // The manager's own objects, valid until the scope closes.
    std::vector<QarJUXError*> ErrorList(const char* className) const;
    // Applies the code, one of QarErrorScope's, to the errors of that class and takes them out; the others stay.
    void ErrorSettle(const char* className, int code);

  private:
    // Null when no scope is open or nothing has been recorded.
    static QarRecordedErrors* Recorded();
};
