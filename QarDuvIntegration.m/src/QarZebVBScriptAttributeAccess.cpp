/*
 * Offers the script text, the entry point and the arguments of a script as attributes to be read
 * and written. One pair of templates serves all three, each time with another getter and setter of
 * QarIJuxVBScript.
 */
#include "QarIJuxVBScript.h"
#include "QarZebAttributeAccess.h"

// The texts of a script.
class QarZebVBScriptAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebVBScriptAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

// The getter is a template argument, so each instance is an ordinary function whose address can
// stand in the constexpr table.
template <HRESULT (QarIJuxVBScript::*get)(QarUnicodeString&)>
static QarIZebParm_var Read(const QarIInstance_var& object)
{
    const QarIJuxVBScript_var script = object;
    QarUnicodeString text;
    // A getter that fails gives null, not an empty text.
    return script && SUCCEEDED(((*script).*get)(text)) ? QarAttributeValue(text) : NULL_var;
}

template <HRESULT (QarIJuxVBScript::*set)(const QarUnicodeString&)>
static HRESULT Write(const QarIInstance_var& object, const QarIValue_var& value)
{
    const QarIJuxVBScript_var script = object;
    QarUnicodeString text;
    // A value that can't be read as a string gives E_FAIL before the setter is called; otherwise
    // the status is the setter's own.
    return script && SUCCEEDED(value->AsString(text)) ? ((*script).*set)(text) : E_FAIL;
}

QarZebAttributeAccess::Attributes QarZebVBScriptAttributeAccess::GetAttributes() const
{
    using Script = QarIJuxVBScript;
    static constexpr Attribute attributes[] = {
        {"ScriptText", Read<&Script::GetScriptText>, Write<&Script::SetScriptText>, true},
        {"EntryPoint", Read<&Script::GetEntryPoint>, Write<&Script::SetEntryPoint>, true},
        {"Arguments", Read<&Script::GetArgumentsString>, Write<&Script::SetArgumentsString>, true},
    };
    return attributes;
}
