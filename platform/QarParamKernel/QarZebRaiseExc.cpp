#include "QarZebRaiseExc.h"

#include "QarMsgCatalog.h"

#include <utility>

namespace
{
const char* source = "";
int line = 0;

template <class Error>
[[noreturn]] void Raise(std::initializer_list<QarUnicodeString> parameters = {})
{
    const char* key = Error::ClassName() + sizeof("QarZeb") - 1;
    auto* error = new Error;
    error->Setup(QarGetNlsString("QarParamKernel", key, parameters), 0);
    QarError::Throw(error, std::exchange(source, ""), std::exchange(line, 0));
}

QarUnicodeString Text(int number) { return QarUnicodeString::BuildFromNum(number, "%d"); }
} // namespace

void QarZebRaiseExc::Locate(const char* file, int number)
{
    source = file;
    line = number;
}

void QarZebRaiseExc::Locate(std::source_location place) { Locate(place.file_name(), static_cast<int>(place.line())); }

void QarZebRaiseExc::RaiseInvalidType() { Raise<QarZebInvalidType>(); }
void QarZebRaiseExc::RaiseConstObject() { Raise<QarZebConstObject>(); }
void QarZebRaiseExc::RaiseAssertFailed() { Raise<QarZebAssertFailed>(); }
void QarZebRaiseExc::RaiseBoundError(int a, int b, int c) { Raise<QarZebBoundError>({Text(a), Text(b), Text(c)}); }
void QarZebRaiseExc::RaiseInvalidArg(const QarUnicodeString& name) { Raise<QarZebInvalidArg>({name}); }
void QarZebRaiseExc::RaiseNotEvaluable(const QarUnicodeString& name) { Raise<QarZebNotEvaluable>({name}); }
void QarZebRaiseExc::RaiseUnsetParameter(const QarUnicodeString& name) { Raise<QarZebUnsetParameter>({name}); }
void QarZebRaiseExc::RaiseNullPtrAccess() { Raise<QarZebNullPtrAccess>(); }
void QarZebRaiseExc::RaiseNotYetImplemented() { Raise<QarZebNotYetImplemented>(); }
void QarZebRaiseExc::RaiseUnderlyingError() { Raise<QarZebUnderlyingError>(); }
void QarZebRaiseExc::RaiseWrongNumberArg() { Raise<QarZebWrongNumberArg>(); }
void QarZebRaiseExc::RaiseWrongTypesArg() { Raise<QarZebWrongTypesArg>(); }
void QarZebRaiseExc::RaiseParseStop() { Raise<QarZebParseStop>(); }
