#pragma once

#include "QarDuvError.h"
#include "QarIZebNaming.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"
#include "QarZebEvalContext.h"

// A failure of an evaluation. Its message names the relation, the line and the cause:
//
//     Line 3: The formula "Volume" failed.
//     Division by zero.
//
// Throw hands it to the error manager; while a scope is open that returns, and the raiser goes on.
class QarDuvEvaluationError : public QarDuvError
{
    QAR_ERROR(QarDuvEvaluationError, QarDuvError)
  public:
    static const QarString QarDuvEvaluationErrors_CatalogName, QarDuvEvaluationErrorsVelora_CatalogName,
        QarJuxEvaluationErrors_CatalogName, KeyBadTypeError, KeyUnknownError;

    // Relation and line of the context, which may be null. Without it the error has no message until SetRelation.
    QarDuvEvaluationError(const QarZebEvalContext* context, const QarUnicodeString& text);
    // Tells the line when the relation is being evaluated right now; for null, when anything is.
    QarDuvEvaluationError(const QarIZebNaming_var& relation, const QarUnicodeString& text);

    bool IsOfEvaluation() const override { return true; }
    virtual QarIZebNaming_var GetRelation() const { return relation_; }
    // These compose the message again. E_FAIL for null.
    HRESULT SetRelation(const QarIZebNaming_var& relation);
    void SetLine(int line);
    // The error arose in a method that the text calls in that line. Of nested methods, the message names the innermost.
    void SetCall(const QarUnicodeString& method, int line);

    // Cause: a value of one type came where another is declared.
    static QarUnicodeString BadTypeText(const QarIZebType_var& given, const QarIZebType_var& declared);
    // Raised for the relation and the line of the context, which may be null.
    static void RaiseInContext(const QarUnicodeString& text, const QarZebEvalContext* context);
    // With a text of a catalog.
    static void RaiseInContext(const QarString& catalog, const QarString& key,
                               std::initializer_list<QarUnicodeString> parameters, const QarZebEvalContext* context);
    // The same for an array of parameters.
    static void RaiseEvaluationError(const QarString& catalog, const QarString& key, const QarUnicodeString* parameters,
                                     const QarZebEvalContext* context);
    // A text has run itself too often (QarZebTextNesting).
    static void RaiseEndlessText(const QarZebEvalContext* context);
    static void RaiseMethodOnNullObject(const QarUnicodeString& method, const QarIZebParm_var& object,
                                        const QarZebEvalContext* context);
    static void RaiseAttributeOfNullObject(const QarUnicodeString& attribute, QarZebEvalContext::AttributeAccess access,
                                           const QarZebEvalContext* context);
    // An object refused the value: the attribute is read-only, only other objects have it, or the value doesn't suit.
    static void RaiseRefusedAttribute(const QarUnicodeString& attribute, const QarBaseUnknown_var& object,
                                      const QarUnicodeString& objectName, const QarZebEvalContext* context);
    // Raises when argument `number`, from 1, isn't set. `shift` not 0: the first one is the object of a method and
    // doesn't count in the message. Always False.
    static QarZeb::Boolean TestAndRaiseArgumentUnsetError(int number, int shift,
                                                          QarListValQarBaseUnknown_var* arguments,
                                                          const QarUnicodeString& function,
                                                          const QarZebEvalContext* context);

  protected:
    const QarUnicodeString& Text() const { return text_; }
    // "Line 2 of the method "Half": ", or nothing outside methods.
    const QarUnicodeString& PlaceInMethod() const { return placeInMethod_; }
    // "Line 3: ", or nothing when the line is unknown.
    QarUnicodeString LineText() const;
    // Builds the message, also again for a new relation.
    virtual void Compose();

  private:
    void RecordStep() const;

    int line_ = -1; // unknown
    QarIZebNaming_var relation_;
    QarUnicodeString text_; // the cause
    QarUnicodeString placeInMethod_;
};

// 1 when the environment has "QarNewKD3Advanced". For the suite's other libraries.
extern const int QarNewKD3Advanced;

// A value that is needed isn't set. Without a text, the message says just that.
class QarDuvEvalUnsetError : public QarDuvEvaluationError
{
    QAR_ERROR(QarDuvEvalUnsetError, QarDuvEvaluationError)
  public:
    explicit QarDuvEvalUnsetError(const QarZebEvalContext* context, const QarUnicodeString& text = "");
    explicit QarDuvEvalUnsetError(const QarIZebNaming_var& relation);

    // Whether an argument isn't set, which raises an error that names it. Functions ask this before they compute.
    // Without context nothing counts as unset.
    static QarZeb::Boolean Generate(QarListValQarBaseUnknown_var* arguments, const QarZebEvalContext* context,
                                    const QarUnicodeString& operation);

  protected:
    void Compose() override;
};

// An object could not be updated.
class QarDuvEvalUpdateError : public QarDuvEvaluationError
{
    QAR_ERROR(QarDuvEvalUpdateError, QarDuvEvaluationError)
  public:
    // For errors that have nothing to tell.
    static const QarUnicodeString _Empty;

    QarDuvEvalUpdateError(const QarZebEvalContext* context, const QarUnicodeString& text);
    QarDuvEvalUpdateError(const QarIZebNaming_var& relation, const QarUnicodeString& text);

  protected:
    void Compose() override;

  private:
    QarUnicodeString reason_; // may be empty
};

// A link to a parameter of another document can't be made.
class QarDuvSLCreationError : public QarDuvEvaluationError
{
    QAR_ERROR(QarDuvSLCreationError, QarDuvEvaluationError)
  public:
    using QarDuvEvaluationError::QarDuvEvaluationError;
};
