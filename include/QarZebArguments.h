#pragma once

#include "QarDuvEvaluationError.h"
#include "QarIType.h"
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// The arguments of a built-in function, counted from 1. One that is missing or not set reads as null, "", 0 or false.
class QarZebArguments
{
  public:
    explicit QarZebArguments(const QarListValQarBaseUnknown_var* arguments) : arguments_(arguments) {}

    QarIZebParm_var Parameter(int i) const
    {
        return arguments_ && i <= arguments_->Size() ? (*arguments_)[i] : QarBaseUnknown_var();
    }
    QarIZebInst_var Value(int i) const
    {
        const QarIZebParm_var parameter = Parameter(i);
        return parameter && parameter->IsSet() ? parameter->Value() : NULL_var;
    }
    QarBaseUnknown_var Object(int i) const
    {
        const QarIZebInst_var value = Value(i);
        return value ? value->AsObject() : NULL_var;
    }
    // A copy of the items of a list, since what runs on them may edit the list. Empty for anything else.
    QarListValQarBaseUnknown_var Items(int i) const;
    QarUnicodeString Text(int i) const
    {
        const QarIZebInst_var value = Value(i);
        return value ? value->AsString() : QarUnicodeString();
    }
    double Real(int i) const
    {
        const QarIZebInst_var value = Value(i);
        return value ? value->AsReal() : 0;
    }
    int Integer(int i) const
    {
        const QarIZebInst_var value = Value(i);
        return value ? value->AsInteger() : 0;
    }
    bool Boolean(int i) const
    {
        const QarIZebInst_var value = Value(i);
        return value && value->AsBoolean();
    }

  private:
    const QarListValQarBaseUnknown_var* arguments_;
};

// Makes the object what the function gives. Null leaves the result as it is.
inline void QarZebReturnObject(const QarBaseUnknown_var& object, const QarIZebParm_var& result,
                               const QarZebEvalContext* context)
{
    if (object && context)
        context->ValuateResult(object);
    else if (object && result)
        result->ValuateObject(object);
}

// Makes a new list of the items what the function gives.
void QarZebReturnList(const QarListValQarBaseUnknown_var& items, const QarIZebParm_var& result);

// Null when there is no such type, with the error of that key, which tells the name.
QarIType_var FindTypeByName(const QarUnicodeString& name, const char* errorKey, const QarZebEvalContext* context,
                            const QarString& catalog = QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName);
// The end of messages about such a name: the type that is meant, where that can be told.
QarUnicodeString QarZebTellMeantType(const QarUnicodeString& name);
