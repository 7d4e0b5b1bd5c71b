#pragma once

#include "QarBaseDispatch.h"
#include "QarUserHandler.h"
#include "any.h"

#include <filesystem>
#include <string>
#include <vector>

// A line of a file *.cases; script_test.cpp tells what they look like.
struct ScriptCase {
    std::string location; // file:line
    std::string statements, expected, shown;
};

std::vector<std::filesystem::path> ScriptCaseFiles();
std::vector<ScriptCase> ReadScriptCases(const std::filesystem::path& path);

// The argument of each case: an object with a settable default member.
class Result : public QarBaseDispatch
{
    QAR_CLASS(Result, QarBaseUnknown, QarBaseDispatch)
  public:
    HRESULT InvokeByName(const QarUnicodeString& name, int kind, const VARIANT* arguments, int count,
                         VARIANT* result) override
    {
        QarUnicodeString member = name;
        member.ToLower();
        if (member != "value") return DISP_E_MEMBERNOTFOUND;
        const bool isPut = kind & DISPATCH_PROPERTYPUT;
        if (count != (isPut ? 1 : 0)) return DISP_E_BADPARAMCOUNT;
        if (isPut && arguments[0].vt == VT_DISPATCH) return DISP_E_TYPEMISMATCH; // perhaps this very object
        if (isPut)
            value = any(arguments[0]);
        else if (result)
            ConvertAnyToVariant(value, *result);
        return S_OK;
    }

    any value;
};

// Notes what the user would see.
class Shown : public QarUserHandler
{
  public:
    Shown() : former_(QarUserHandler::Set(this)) {}
    Shown(const Shown&) = delete;
    ~Shown() override { QarUserHandler::Set(former_); }

    int Show(const QarShown& shown) override
    {
        text += std::string(text.empty() ? "" : "\n") + shown.text.CastToCharPtr();
        return Yes;
    }

    std::string text;

  private:
    QarUserHandler* former_;
};
