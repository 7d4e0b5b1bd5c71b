/*
 * Turns failures into error objects with a text for the user, and throws them. A text stored by
 * Setup comes first; without one, the key is looked up in the message catalog when somebody asks.
 * Throw notes the place and leaves the throwing to the virtual raise, so that the handle has the
 * type of the object's own class. The last error and the assertion handler are single variables
 * for the whole process.
 */
#include "QarError.h"

#include "QarAssertion.h"
#include "QarListVal.h"
#include "QarMemoryReserve.h"
#include "QarMsgCatalog.h"

#include <cstdio>
#include <cstdlib>
#include <exception>
#include <new>
#include <stdexcept>

QarError::QarError(unsigned) {}
QarError::QarError(unsigned, const char* key, const char* catalog) : QarError(key, catalog) {}
QarError::QarError(const char* key, const char* catalog) : key_(key), catalog_(catalog) {}

void QarError::Throw(QarError* error, const char* file, int line)
{
    error->file_ = file;
    error->line_ = line;
    error->raise();
    std::terminate(); // the compiler doesn't believe a virtual function
}

QarUnicodeString QarError::GetNLSMessage() const
{
    if (text_.GetLengthInChar()) return text_;
    const QarUnicodeString unknown =
        QarMsgCatalog::BuildMessage("QarDuvEvaluationErrors", "UnknownError", nullptr, 0, IsA());
    return QarMsgCatalog::BuildMessage(catalog_, key_, nullptr, 0, unknown);
}

QarUnicodeString QarError::GetNLSDiagnostic() const { return GetNLSMessage(); }

QarError* QarError::Setup(const QarUnicodeString& text, int)
{
    text_ = text;
    return this;
}

QarVar<QarError> QarError::Caught()
{
    const QarMemoryReserve toTellOfIt(std::nothrow);
    const char* key = "UnknownError";
    try {
        // Throws the current exception once more, so that the clauses below can sort it by type.
        // With none being handled, this ends the program.
        throw;
    } catch (const ThrowSmartPtr& error) {
        // An error of this family comes back as the same object, with its text and place.
        return error.operator->();
    } catch (const std::bad_alloc&) {
        key = "NoMemory";
    } catch (const std::length_error&) { // of a container
        key = "NoMemory";
    } catch (...) {
    }
    const auto error = QarMake<QarError>();
    error->Setup(QarGetNlsString("QarDuvEvaluationErrors", key), 0);
    return error;
}

static QarVar<QarError>& LastError()
{
    static auto* error = new QarVar<QarError>; // may still be asked for after `main`
    return *error;
}

QarError* QarError::QarGetLastError(HRESULT, void*) { return QarGive(LastError()); }

void QarError::QarSetLastError(HRESULT, QarError* error) { LastError() = error; }

void QarError::QarCleanLastError() { LastError() = NULL_var; }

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
    // The default arguments are evaluated here, so the place noted is this call and not the one
    // that used the null handle.
    QarError::Throw(error);
}

void QarThrowOutsideList(int position, int size)
{
    auto* error = new QarListPositionError;
    error->Setup("Position " + QarNumberText(position) + " is outside a list of " + QarNumberText(size) + ".", 0);
    QarError::Throw(error);
}

void QarFatalAssertion(const char* text, const char* file, int line)
{
    // The handler may return: the message is still printed and the process still aborts.
    if (assertionHandler) assertionHandler(text, file, line);
    std::fprintf(stderr, "%s (%s:%d)\n", text, file, line);
    std::abort();
}

QarAssertionHandler QarSetAssertionHandler(QarAssertionHandler handler)
{
    return std::exchange(assertionHandler, handler);
}
