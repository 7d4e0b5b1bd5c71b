/*
 * Checks how texts and objects become the arguments that a script gets. BuildVariantArgumentsList
 * picks the type of a variant from its text, QarJuxVBScript keeps its arguments from one run to
 * the next, and ExtractArguments splits the string of their names. ArgumentFrom sends one text and
 * one object through the first of these. The test of the kept arguments changes one parameter over
 * several runs, so its steps depend on their order.
 */
#include "KnownDocument.h"
#include "QarIBaseAccess.h"
#include "QarIZebInst.h"
#include "QarJuxScriptServices.h"
#include "QarJuxVBScript.h"

#include <gtest/gtest.h>

namespace
{
// As what scripts get that text; an empty one with the object.
any ArgumentFrom(const char* text, const QarBaseUnknown_var& object = NULL_var)
{
    VARIANT* values = BuildVariantArgumentsList(1, {object}, {text});
    // Copied before the list is cleaned, since the caller reads the argument after the list is
    // gone.
    const any argument(values[0]);
    CleanVariants(values, 1);
    return argument;
}

// An object that names another one as the one that scripts see.
class Named : public virtual QarIBaseAccess
{
    QAR_CLASS(Named, QarBaseUnknown, QarIBaseAccess)
  public:
    explicit Named(const QarBaseDispatch_var& object) : object_(object) {}
    HRESULT GetAutomationObject(QarBaseDispatch*& object) override { return object = QarGive(object_), S_OK; }

  private:
    QarBaseDispatch_var object_;
};
} // namespace

TEST(ScriptArguments, AreWhatTheirTextsSay)
{
    // The type follows from the text alone: -2147483648 still fits VT_I4, while 3000000000 exceeds
    // 2147483647 and becomes a VT_R8. Quotes don't keep "false" from being a boolean, and a pair
    // of quotes with nothing between them is an empty string, not an object.
    const struct {
        const char* text;
        VARTYPE type;
        const char* value;
    } cases[] = {
        {"7", VT_I4, "7"},
        {"-2147483648", VT_I4, "-2147483648"},
        {"3000000000", VT_R8, "3000000000"}, // too large for an integer
        {"2.5", VT_R8, "2.5"},
        {"0.0000001", VT_R8, "1e-07"},
        {"TRUE", VT_BOOL, "True"},
        {"\"false\"", VT_BOOL, "False"},
        {"3mm", VT_BSTR, "3mm"},
        {"say \"Yes\"", VT_BSTR, "say Yes"},
        {"\"\"", VT_BSTR, ""},
    };
    for (const auto& [text, type, value] : cases) {
        const any argument = ArgumentFrom(text);
        EXPECT_EQ(argument->vt, type) << text;
        QarUnicodeString shown;
        // VARIANT_ALPHABOOL makes booleans read as True and False instead of numbers.
        EXPECT_EQ(ReadVariant(*argument, shown, VARIANT_ALPHABOOL), S_OK);
        EXPECT_EQ(shown, value) << text;
    }
}

TEST(ScriptArguments, AreObjectsWhereTheTextIsEmpty)
{
    KnownDocument document;
    const QarBaseUnknown_var check = document.AddCheck("1 < 2");
    const auto objectFor = [](const QarBaseUnknown_var& object) {
        const any argument = ArgumentFrom("", object);
        EXPECT_EQ(argument->vt, VT_DISPATCH);
        return QarBaseUnknown_var(argument->pdispVal);
    };
    EXPECT_EQ(objectFor(check), check);
    // The script gets what GetAutomationObject hands out, not the wrapper.
    EXPECT_EQ(objectFor(QarMake<Named>(check)), check);
    // Without an object the type is still VT_DISPATCH, with a null pointer in it.
    EXPECT_FALSE(objectFor(NULL_var));
    EXPECT_FALSE(objectFor(document.Get().Containers().front())) << "scripts can't see it";
}

TEST(ScriptArguments, StayWithTheScriptUntilItGetsOthers)
{
    KnownDocument document;
    const QarIZebParm_var load = document.AddReal("Load", 2);
    const auto script = QarMake<QarJuxVBScript>();
    script->SetScriptText("load.Value = load.Value * factor\nEnd Sub");
    script->SetEntryPoint("Change");
    script->SetArgumentsString("load, factor");
    const auto countArguments = [&] {
        VARIANT* values = nullptr;
        int count = -1;
        EXPECT_EQ(script->GetParameters(values, count), S_OK);
        EXPECT_EQ(values != nullptr, count > 0);
        CleanVariants(values, count);
        return count;
    };
    EXPECT_EQ(countArguments(), 0);
    const auto give = [&](int count, const char* factor) {
        QarListValQarUnicodeString texts = {"", factor};
        QarListValQarBaseUnknown_var objects = {load, NULL_var};
        FillArguments(script, count, &texts, &objects);
    };
    give(2, "2.5");
    EXPECT_EQ(script->Run(0), S_OK);
    // A count of 0 leaves the earlier arguments in place, so this run multiplies by 2.5 again: 2 *
    // 2.5 = 5, then 5 * 2.5 = 12.5.
    give(0, "");
    EXPECT_EQ(script->Run(0), S_OK);
    EXPECT_EQ(ValueOf(load), 12.5);
    EXPECT_EQ(countArguments(), 2);
    give(2, "4");
    EXPECT_EQ(script->Run(0), S_OK);
    EXPECT_EQ(ValueOf(load), 50);
    // A null array takes the arguments away, even with a count of 2. The next run then fails and
    // load keeps its 50.
    EXPECT_EQ(script->SetParameters(nullptr, 2), S_OK);
    EXPECT_EQ(countArguments(), 0);
    EXPECT_LT(script->Run(0), 0) << "it needs some";
    EXPECT_EQ(ValueOf(load), 50);
}

TEST(ScriptArguments, HaveTheNamesBetweenTheCommas)
{
    using Names = QarListValQarUnicodeString;
    const struct {
        const char* text;
        int isGood;
        Names names;
    } cases[] = {
        {"", 1, {}},   {" first , second ", 1, {"first", "second"}}, {"a,b,", 1, {"a", "b"}}, {"a,,b", 0, {"a"}},
        {",a", 0, {}},
    };
    for (const auto& [text, isGood, expected] : cases) {
        // The old entry must be gone afterwards, also on failure. A comma at the end adds no name,
        // but an empty name before a comma gives 0 and keeps the names read so far.
        Names names = {"old"};
        EXPECT_EQ(ExtractArguments(text, names), isGood) << text;
        EXPECT_EQ(names, expected) << text;
    }
}
