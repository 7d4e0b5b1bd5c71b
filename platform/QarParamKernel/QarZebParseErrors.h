#pragma once

#include "QarZebParseException.h"

// The parse errors whose texts are the kernel's: the catalog "QarParamKernel" has one for each class.
class QarZebKernelParseError : public QarZebParseException
{
    QAR_ERROR(QarZebKernelParseError, QarZebParseException)
  public:
    explicit QarZebKernelParseError(int line);

    // Builds the message of the class.
    void SetMsg(const QarUnicodeString& first, const QarUnicodeString& second = "");
};

// With the text so far; as the next two.
class QarZebCommentNotFinished : public QarZebKernelParseError
{
    QAR_ERROR(QarZebCommentNotFinished, QarZebKernelParseError)
  public:
    QarZebCommentNotFinished(const QarUnicodeString& text, int line) : QarZebKernelParseError(line) { SetMsg(text); }
};

class QarZebNameNotFinished : public QarZebKernelParseError
{
    QAR_ERROR(QarZebNameNotFinished, QarZebKernelParseError)
  public:
    QarZebNameNotFinished(const QarUnicodeString& name, int line) : QarZebKernelParseError(line) { SetMsg(name); }
};

class QarZebStringNotFinished : public QarZebKernelParseError
{
    QAR_ERROR(QarZebStringNotFinished, QarZebKernelParseError)
  public:
    QarZebStringNotFinished(const QarUnicodeString& text, int line) : QarZebKernelParseError(line) { SetMsg(text); }
};

// With the scanner's message.
class QarZebLexOverflow : public QarZebKernelParseError
{
    QAR_ERROR(QarZebLexOverflow, QarZebKernelParseError)
  public:
    explicit QarZebLexOverflow(const QarUnicodeString& text) : QarZebKernelParseError(0) { SetMsg(text); }
};

// The relation uses objects of several parts of a product.
class QarZebMeasureInProduct : public QarZebKernelParseError
{
    QAR_ERROR(QarZebMeasureInProduct, QarZebKernelParseError)
  public:
    QarZebMeasureInProduct(const QarUnicodeString& text, int line) : QarZebKernelParseError(line) { SetMsg(text); }
};

class QarZebNonExistingAttribute : public QarZebKernelParseError
{
    QAR_ERROR(QarZebNonExistingAttribute, QarZebKernelParseError)
  public:
    QarZebNonExistingAttribute(const QarUnicodeString& name, int line) : QarZebKernelParseError(line) { SetMsg(name); }
};

class QarZebNonExistingUnit : public QarZebKernelParseError
{
    QAR_ERROR(QarZebNonExistingUnit, QarZebKernelParseError)
  public:
    QarZebNonExistingUnit(const QarUnicodeString& name, int line) : QarZebKernelParseError(line) { SetMsg(name); }
};

class QarZebNonExistingVariable : public QarZebKernelParseError
{
    QAR_ERROR(QarZebNonExistingVariable, QarZebKernelParseError)
  public:
    QarZebNonExistingVariable(const QarUnicodeString& name, int line) : QarZebKernelParseError(line) { SetMsg(name); }
};

// With the syntax error; an empty text when there is nothing to tell.
class QarZebNotParsable : public QarZebKernelParseError
{
    QAR_ERROR(QarZebNotParsable, QarZebKernelParseError)
  public:
    QarZebNotParsable(const QarUnicodeString& text, int line) : QarZebKernelParseError(line) { SetMsg(text); }
};

// The type of a formula's body doesn't fit the formula's.
class QarZebTypeConflict : public QarZebKernelParseError
{
    QAR_ERROR(QarZebTypeConflict, QarZebKernelParseError)
  public:
    QarZebTypeConflict(const QarUnicodeString& body, const QarUnicodeString& formula, int line)
        : QarZebKernelParseError(line)
    {
        SetMsg(body, formula);
    }
};
