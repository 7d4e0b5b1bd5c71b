#pragma once

#include "QarError.h"

#include <source_location>

// What the raises below throw, each class by the raise of its name.
class QarZebInvalidType : public QarError // also a list read or written as a plain value
{
    QAR_ERROR(QarZebInvalidType, QarError)
};
class QarZebConstObject : public QarError
{
    QAR_ERROR(QarZebConstObject, QarError)
};
class QarZebAssertFailed : public QarError // only ends the parse or evaluation, unlike a fatal assertion
{
    QAR_ERROR(QarZebAssertFailed, QarError)
};
class QarZebBoundError : public QarError
{
    QAR_ERROR(QarZebBoundError, QarError)
};
class QarZebInvalidArg : public QarError
{
    QAR_ERROR(QarZebInvalidArg, QarError)
};
class QarZebNotEvaluable : public QarError
{
    QAR_ERROR(QarZebNotEvaluable, QarError)
};
class QarZebUnsetParameter : public QarError
{
    QAR_ERROR(QarZebUnsetParameter, QarError)
};
class QarZebNullPtrAccess : public QarError
{
    QAR_ERROR(QarZebNullPtrAccess, QarError)
};
class QarZebNotYetImplemented : public QarError
{
    QAR_ERROR(QarZebNotYetImplemented, QarError)
};
class QarZebUnderlyingError : public QarError // the parameter is computed by a relation already
{
    QAR_ERROR(QarZebUnderlyingError, QarError)
};
class QarZebWrongNumberArg : public QarError
{
    QAR_ERROR(QarZebWrongNumberArg, QarError)
};
class QarZebWrongTypesArg : public QarError
{
    QAR_ERROR(QarZebWrongTypesArg, QarError)
};
class QarZebParseStop : public QarError // ends a parse whose error is recorded already
{
    QAR_ERROR(QarZebParseStop, QarError)
};

// Raises that always leave by exception, also in an open error scope. The error tells where: at the place that `Locate`
// named right before, else at that of the call.
class QarZebRaiseExc
{
  public:
    using Place = std::source_location;

    // `source` is a literal.
    static void Locate(const char* source, int line);

    [[noreturn]] static void RaiseInvalidType(Place = Place::current());
    [[noreturn]] static void RaiseConstObject(Place = Place::current());
    [[noreturn]] static void RaiseAssertFailed(Place = Place::current());
    // Kept in the order given, which differs between callers.
    [[noreturn]] static void RaiseBoundError(int, int, int, Place = Place::current());
    [[noreturn]] static void RaiseInvalidArg(const QarUnicodeString& name, Place = Place::current());
    [[noreturn]] static void RaiseNotEvaluable(const QarUnicodeString& name, Place = Place::current());
    [[noreturn]] static void RaiseUnsetParameter(const QarUnicodeString& name, Place = Place::current());
    [[noreturn]] static void RaiseNullPtrAccess(Place = Place::current());
    [[noreturn]] static void RaiseNotYetImplemented(Place = Place::current());
    [[noreturn]] static void RaiseUnderlyingError(Place = Place::current());
    [[noreturn]] static void RaiseWrongNumberArg(Place = Place::current());
    [[noreturn]] static void RaiseWrongTypesArg(Place = Place::current());
    [[noreturn]] static void RaiseParseStop(Place = Place::current());
};
