#pragma once

#include "QarClass.h"
#include "QarICallTrac2.h"
#include "QarIScriptMethodCall.h"
#include "QarUnicodeString.h"
#include "any.h"

#include <map>
#include <string>
#include <variant>

// An object of a call, and how scripts found it when it was noted down: the call may rename or remove it.
struct QarJournalObject {
    QarJournalObject() = default;
    QarJournalObject(const QarBaseUnknown_var& noted);

    // The argument with which the collection's Item finds the object.
    any Index() const { return position ? any(position) : any(name); }

    QarBaseUnknown_var object;
    QarUnicodeString name;
    const char* collection = nullptr; // that of the document in which it is; else null
    int position = 0;                 // there, if another one has the name, too
};

// A call as the journal keeps it. Arguments stay typed: whoever writes script text from them quotes texts.
class QarJournalItem : public virtual QarICallTrac2, public virtual QarIScriptMethodCall
{
    QAR_CLASS(QarJournalItem, QarBaseUnknown, QarICallTrac2, QarIScriptMethodCall)
  public:
    // A text, an object, or a number or truth value.
    using Argument = std::variant<QarUnicodeString, QarJournalObject, any>;

    void SetMethod(const char* name, int returned) override
    {
        method = name;
        returnedNumber = returned;
    }
    void SetTarget(const char* name, const QarBaseUnknown_var& object) override
    {
        interfaceName = name;
        target = object;
    }
    void SetArgument(int n, BSTR text) override { arguments[n] = QarUnicodeString(QarUnitsOf(text)); }
    void SetArgument(int n, const QarBaseUnknown_var& object) override { arguments[n] = QarJournalObject(object); }
    void SetArgument(int n, const VARIANT& value) override
    {
        if (value.vt == VT_BSTR)
            SetArgument(n, value.bstrVal);
        else if (value.vt == VT_DISPATCH)
            SetArgument(n, QarBaseUnknown_var(value.pdispVal));
        else
            arguments[n] = any(value);
    }
    // What was created has its name as first argument, and gets the same again: the one given may have been empty or
    // taken.
    void SetReturned(int n, const QarBaseUnknown_var& object) override;

    // The same as a line of a script. The returned object has the number behind those of the arguments.

    void SetMethodName(const char* name) override { method = name; }
    void SetTarget(const QarBaseUnknown_var& object) override { target = object; }
    void AddText(const QarUnicodeString& text) override { arguments[Next()] = text; }
    void AddObject(const QarBaseUnknown_var& object, int isReturned, int) override
    {
        if (!isReturned) {
            arguments[Next()] = QarJournalObject(object);
        } else {
            returnedNumber = Next();
            SetReturned(returnedNumber, object);
        }
    }

    void AddBoolean(int value, int, int) override { arguments[Next()] = any(value != 0); }

    std::string method, interfaceName;
    int returnedNumber = 0;
    QarJournalObject target;
    std::map<int, Argument> arguments;
    std::map<int, QarJournalObject> returnedObjects;

  private:
    int Next() const { return static_cast<int>(arguments.size()) + 1; }
};
