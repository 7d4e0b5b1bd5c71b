/*
 * Each raise builds its error here, with the catalog text for its class, and throws it with a
 * place. That is the one `Locate` left before, else the caller's own, and the throw uses it up.
 */
#include "QarZebRaiseExc.h"

#include "QarMsgCatalog.h"

#include <utility>

namespace
{
const char* source = nullptr;
int line = 0;

template <class Error>
[[noreturn]] void Raise(const std::source_location& place, std::initializer_list<QarUnicodeString> parameters = {})
{
    // Skips the prefix to get the catalog key: sizeof counts the closing zero, so 7 - 1 = 6, and
    // QarZebInvalidType gives InvalidType.
    const char* key = Error::ClassName() + sizeof("QarZeb") - 1;
    auto* error = new Error;
    error->Setup(QarGetNlsString("QarParamKernel", key, parameters), 0);
    if (!source) QarZebRaiseExc::Locate(place.file_name(), static_cast<int>(place.line()));
    // Clearing `source` lets the next raise tell its own place; `line` may stay, as it is read
    // only after `Locate` has set it.
    QarError::Throw(error, std::exchange(source, nullptr), line);
}

} // namespace

void QarZebRaiseExc::Locate(const char* file, int number)
{
    source = file;
    line = number;
}

// `at` was filled in where the raise was called; a default taken in here would name this file.
void QarZebRaiseExc::RaiseInvalidType(Place at) { Raise<QarZebInvalidType>(at); }
void QarZebRaiseExc::RaiseConstObject(Place at) { Raise<QarZebConstObject>(at); }
void QarZebRaiseExc::RaiseAssertFailed(Place at) { Raise<QarZebAssertFailed>(at); }
void QarZebRaiseExc::RaiseBoundError(int a, int b, int c, Place at)
{
    Raise<QarZebBoundError>(at, {QarNumberText(a), QarNumberText(b), QarNumberText(c)});
}
void QarZebRaiseExc::RaiseInvalidArg(const QarUnicodeString& name, Place at) { Raise<QarZebInvalidArg>(at, {name}); }
void QarZebRaiseExc::RaiseNotEvaluable(const QarUnicodeString& name, Place at)
{
    Raise<QarZebNotEvaluable>(at, {name});
}
void QarZebRaiseExc::RaiseUnsetParameter(const QarUnicodeString& name, Place at)
{
    Raise<QarZebUnsetParameter>(at, {name});
}
void QarZebRaiseExc::RaiseNullPtrAccess(Place at) { Raise<QarZebNullPtrAccess>(at); }
void QarZebRaiseExc::RaiseNotYetImplemented(Place at) { Raise<QarZebNotYetImplemented>(at); }
void QarZebRaiseExc::RaiseUnderlyingError(Place at) { Raise<QarZebUnderlyingError>(at); }
void QarZebRaiseExc::RaiseWrongNumberArg(Place at) { Raise<QarZebWrongNumberArg>(at); }
void QarZebRaiseExc::RaiseWrongTypesArg(Place at) { Raise<QarZebWrongTypesArg>(at); }
void QarZebRaiseExc::RaiseParseStop(Place at) { Raise<QarZebParseStop>(at); }
