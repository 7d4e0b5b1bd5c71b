#pragma once

#include "QarClass.h"
#include "QarICallTrac2.h"
#include "QarUnicodeString.h"

#include <map>
#include <string>
#include <variant>

// A call as the journal keeps it. Arguments stay typed: whoever writes script text from them quotes texts.
class QarJournalItem : public virtual QarICallTrac2
{
    QAR_CLASS(QarJournalItem, QarBaseUnknown, QarICallTrac2)
  public:
    using Argument = std::variant<QarUnicodeString, QarBaseUnknown_var>;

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
    void SetArgument(int n, BSTR text) override { arguments[n] = QarUnicodeString({text, SysStringLen(text)}); }
    void SetArgument(int n, const QarBaseUnknown_var& object) override { arguments[n] = object; }
    void SetReturned(int n, const QarBaseUnknown_var& object) override { returnedObjects[n] = object; }

    std::string method, interfaceName;
    int returnedNumber = 0;
    QarBaseUnknown_var target;
    std::map<int, Argument> arguments;
    std::map<int, QarBaseUnknown_var> returnedObjects;
};
