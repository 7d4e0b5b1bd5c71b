#include "QarError.h"

#include "QarAssertion.h"
#include "QarListVal.h"

#include <cstdio>
#include <cstdlib>
#include <exception>

QarError::QarError(unsigned) {}
QarError::QarError(unsigned, const char* key, const char* catalog) : QarError(key, catalog) {}
QarError::QarError(const char* key, const char* catalog) : key_(key ? key : ""), catalog_(catalog ? catalog : "") {}

void QarError::Throw(QarError* error, const char* file, int line)
{
    const QarVar<QarError> held = QarTake(error);
    held->file_ = file;
    held->line_ = line;
    held->raise();
    std::terminate();
}

QarUnicodeString QarError::GetNLSMessage() const { return text_.GetLengthInChar() ? text_ : QarUnicodeString(IsA()); }

QarUnicodeString QarError::GetNLSDiagnostic() const { return GetNLSMessage(); }

QarError* QarError::Setup(const QarUnicodeString& text, int)
{
    text_ = text;
    return this;
}

static QarVar<QarError> lastError;

QarError* QarError::QarGetLastError(HRESULT, void*)
{
    if (lastError) lastError->AddRef();
    return lastError;
}

void QarError::QarSetLastError(HRESULT, QarError* error) { lastError = error; }

void QarError::QarCleanLastError() { lastError = NULL_var; }

namespace
{
// A null handle was used.
class QarNullVarError : public QarError
{
    QAR_ERROR(QarNullVarError, QarError)
};

class QarListPositionError : public QarError
{
    QAR_ERROR(QarListPositionError, QarError)
};

QarAssertionHandler assertionHandler = nullptr;
} // namespace

void QarThrowNullVar()
{
    auto* error = new QarNullVarError;
    error->Setup("A null handle was used.", 0);
    QarError::Throw(error, __FILE__, __LINE__);
}

void QarThrowOutsideList(int position, int size)
{
    auto* error = new QarListPositionError;
    error->Setup("Position " + QarUnicodeString::BuildFromNum(position, "%d") + " is outside a list of " +
                     QarUnicodeString::BuildFromNum(size, "%d") + ".",
                 0);
    QarError::Throw(error, __FILE__, __LINE__);
}

void QarFatalAssertion(const char* text, const char* file, int line)
{
    if (assertionHandler) assertionHandler(text, file, line);
    std::fprintf(stderr, "%s (%s:%d)\n", text, file, line);
    std::abort();
}

QarAssertionHandler QarSetAssertionHandler(QarAssertionHandler handler)
{
    return std::exchange(assertionHandler, handler);
}
