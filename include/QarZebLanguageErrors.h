#pragma once

#include "QarZebParseException.h"

// Errors of texts that can be read, but make no sense. `kind` is the word for what the text calls: "function",
// "operator" and so on. Types are given with the names that users see.

// With a message out of a catalog.
class QarZebCatalogParseError : public QarZebParseException
{
    QAR_ERROR(QarZebCatalogParseError, QarZebParseException)
  public:
    QarZebCatalogParseError(const QarString& catalog, const QarString& key,
                            std::initializer_list<QarUnicodeString> parameters, int line);

  protected:
    // Adds the function that makes one type out of the other, if there is one.
    void TellConversion(const QarUnicodeString& givenType, const QarUnicodeString& expectedType);
};

class QarZebBadKindOfArg : public QarZebCatalogParseError
{
    QAR_ERROR(QarZebBadKindOfArg, QarZebCatalogParseError)
  public:
    // An argument.
    QarZebBadKindOfArg(const QarUnicodeString& kind, const QarUnicodeString& name, int position,
                       const QarUnicodeString& given, const QarUnicodeString& expected, int line);
    QarZebBadKindOfArg(const QarUnicodeString& first, const QarUnicodeString& second, int position,
                       const QarUnicodeString& last, int line);
    // The operands of a comparison.
    QarZebBadKindOfArg(int line, const QarUnicodeString& left, const QarUnicodeString& right);
    // An assignment.
    QarZebBadKindOfArg(const QarUnicodeString& target, const QarUnicodeString& value, int line);
    // The operands of an operator; `right` is empty when it has one.
    QarZebBadKindOfArg(const QarUnicodeString& name, int line, const QarUnicodeString& left,
                       const QarUnicodeString& right);
};

class QarZebBadNbArg : public QarZebCatalogParseError
{
    QAR_ERROR(QarZebBadNbArg, QarZebCatalogParseError)
  public:
    QarZebBadNbArg(const QarUnicodeString& kind, const QarUnicodeString& name, int given, int expected, int line);
    QarZebBadNbArg(const QarUnicodeString& kind, const QarUnicodeString& name, int line);
};

class QarZebInvalidExpression : public QarZebCatalogParseError
{
    QAR_ERROR(QarZebInvalidExpression, QarZebCatalogParseError)
  public:
    QarZebInvalidExpression(const QarUnicodeString& givenType, const QarUnicodeString& expectedType, int line);
    QarZebInvalidExpression(const QarUnicodeString& reason, int line);
};

class QarZebNonExistingMethod : public QarZebCatalogParseError
{
    QAR_ERROR(QarZebNonExistingMethod, QarZebCatalogParseError)
  public:
    QarZebNonExistingMethod(const QarUnicodeString& kind, const QarUnicodeString& name, int line);
    // There is one, but for other objects.
    QarZebNonExistingMethod(const QarUnicodeString& kind, const QarUnicodeString& name, int line,
                            const QarUnicodeString& given, const QarUnicodeString& expected);
};

class QarZebNonExistingType : public QarZebCatalogParseError
{
    QAR_ERROR(QarZebNonExistingType, QarZebCatalogParseError)
  public:
    // forbidden not 0: it exists, but no variable can have it.
    QarZebNonExistingType(const QarUnicodeString& name, int line, int forbidden);
};

// A function that finds objects needs the name of their type. `type` is empty when it got none.
class QarZebTypeNeeded : public QarZebCatalogParseError
{
    QAR_ERROR(QarZebTypeNeeded, QarZebCatalogParseError)
  public:
    QarZebTypeNeeded(const QarUnicodeString& function, const QarUnicodeString& type, int line);
};

// Laws

class QarZebBadLawNbFormal : public QarZebCatalogParseError
{
    QAR_ERROR(QarZebBadLawNbFormal, QarZebCatalogParseError)
  public:
    QarZebBadLawNbFormal();
};

class QarZebLawBadFormalName : public QarZebCatalogParseError
{
    QAR_ERROR(QarZebLawBadFormalName, QarZebCatalogParseError)
  public:
    explicit QarZebLawBadFormalName(const QarUnicodeString& name);
};

class QarZebNotFormalLawOutput : public QarZebCatalogParseError
{
    QAR_ERROR(QarZebNotFormalLawOutput, QarZebCatalogParseError)
  public:
    QarZebNotFormalLawOutput();
};
