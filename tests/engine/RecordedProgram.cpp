/*
 * Stands in for an automation server with objects that are nothing but a name. Invoke joins the
 * name and the member to a key, writes the call down, and then looks the key up in failing,
 * objects and values, in that order. The objects refer to the program's maps, so it has to outlive
 * them.
 */
#include "RecordedProgram.h"

namespace
{
std::string TextOf(const VARIANT& value)
{
    if (value.vt == VT_NULL) return "-";
    if (value.vt == VT_BOOL) return value.boolVal ? "true" : "false";
    QarUnicodeString text;
    ReadVariant(value, text);
    return text.CastToCharPtr();
}
} // namespace

class RecordedProgram::Object : public virtual QarBaseDispatch
{
    QAR_CLASS(Object, QarBaseUnknown, QarBaseDispatch)
  public:
    Object(RecordedProgram& program, const std::string& name) : program_(program), name_(name) {}

    HRESULT Invoke(DISPID id, int kind, const VARIANT* arguments, int count, VARIANT* result,
                   QarUnicodeString& error) override
    {
        // Member 65535 is written as "65535", but 65536 as "10000".
        const char* format = id > 0xFFFF ? "%x" : "%d";
        const std::string member = std::string(" ") + QarUnicodeString::BuildFromNum(id, format).CastToCharPtr();
        // For "cell 2 3" and member 138, call is "cell 2 3 138" and kindOfCall is "cell 138". A
        // name without a space is its own kind.
        const std::string call = name_ + member, kindOfCall = name_.substr(0, name_.find(' ')) + member;
        std::string texts, names;
        for (int i = 0; i < count; ++i) {
            texts += (i ? "," : "") + TextOf(arguments[i]);
            names += " " + TextOf(arguments[i]);
        }
        program_.calls_ += call + (count ? "(" + texts + ")" : "") + "\n";
        // A failing call is already written down, but it stores no value.
        if (program_.failing.contains(call)) {
            error = "It is broken.";
            return DISP_E_EXCEPTION;
        }
        if (kind == DISPATCH_PROPERTYPUT) program_.values[call] = any(arguments[0]);
        if (const auto found = program_.objects.find(kindOfCall); found != program_.objects.end()) {
            std::string name = found->second;
            // With the arguments 2 and 3, "cell#" becomes "cell 2 3".
            if (name.ends_with('#')) name.replace(name.size() - 1, 1, names);
            *result = any(QarMake<Object>(program_, name)).Detach();
        } else if (program_.values.contains(call) && kind != DISPATCH_PROPERTYPUT) {
            *result = any(program_.values[call]).Detach();
        }
        return S_OK;
    }

  private:
    RecordedProgram& program_;
    const std::string name_;
};

RecordedProgram::RecordedProgram(const char* name, const char* first)
    : server_(name, 16, [this, first]() -> QarBaseDispatch_var { return QarMake<Object>(*this, first); })
{
}
