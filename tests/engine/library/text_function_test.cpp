/*
 * Evaluates the text builtins as nodes of an expression tree and compares what comes out with
 * fixed results. Text turns a constant into an operand, Call builds the node and evaluates it, and
 * Pieces joins a list of texts into one string. Where an operand has no value, the error manager
 * is asked instead of the result.
 */
#include "BuiltinCall.h"
#include "EnvironmentVariable.h"
#include "QarDuvErrorManager.h"
#include "QarIList.h"

#include <cstdlib>

using namespace Tree;

namespace
{
QarIZebTerm_var Text(const char* text) { return Of(Values().CreateString("", text)); }

QarIZebParm_var Call(const char* name, std::initializer_list<QarIZebTerm_var> operands)
{
    return Evaluate(Builtin(QarIZebSignature::FunctionMode, name, operands));
}

// "a;b c;"
std::string Pieces(const char* text, const char* separator)
{
    // Items count from 1, and an empty list gives "". A semicolon ends each piece, so an empty
    // piece would show as a lone one.
    const QarIList_var list = Call("SplitString", {Text(text), Text(separator)})->Value()->AsObject();
    std::string pieces;
    for (int i = 1; i <= list->GetSize(); ++i) {
        const QarIZebParm_var piece = QarTake(list->GetItem(i));
        EXPECT_EQ(piece->Name(), piece->Show());
        pieces += std::string(piece->Show().CastToCharPtr()) + ";";
    }
    return pieces;
}
} // namespace

TEST(TextFunction, ReplacesTheFirstOccurrence)
{
    const struct {
        const char *text, *old, *by, *result;
    } cases[] = {{"a-b-c", "-", "+", "a+b-c"}, {"abc", "x", "y", "abc"}, {"abc", "", "y", "abc"}, {"", "a", "b", ""}};
    for (const auto& [text, old, by, result] : cases)
        EXPECT_EQ(Call("ReplaceSubText", {Text(text), Text(old), Text(by)})->Show(), result) << text;
}

TEST(TextFunction, ChangesCase)
{
    // One letter may become two: ß turns into SS, so the result can be longer than the text.
    EXPECT_EQ(Call("ToUpper", {Text("Größe 1é")})->Show(), "GRÖSSE 1É");
    EXPECT_EQ(Call("ToLower", {Text("ÉTÉ 1A")})->Show(), "été 1a");
}

TEST(TextFunction, SplitsIntoThePiecesThatHoldSomething)
{
    // Cut at the commas: "M6 ", " M 8", "", "M10", " " and "". Blanks at the ends go, those inside
    // stay, and what is then empty is dropped.
    EXPECT_EQ(Pieces("M6 , M 8,,M10, ,", ","), "M6;M 8;M10;");
    EXPECT_EQ(Pieces("a--b-c", "--"), "a;b-c;");
    EXPECT_EQ(Pieces("abc", ""), "abc;");
    EXPECT_EQ(Pieces("", ","), "");
}

TEST(TextFunction, BuildsMessagesOfCatalogs)
{
    const QarIZebTerm_var catalog = Text("QarJuxEvaluationErrors"), length = Of(Values().CreateLength("", 0.04));
    const QarIZebTerm_var key = Text("ArgumentNULL"); // "Argument {1} of \"{2}\" isn't set."
    const struct {
        std::initializer_list<QarIZebTerm_var> arguments;
        const char* message;
    } cases[] = {
        {{catalog, key, length, Text("f"), Text("surplus")}, "Argument 40mm of \"f\" isn't set."},
        {{catalog, key, Binary("*", length, length)}, "Argument 0.0016m2 of \"???\" isn't set."},
        {{catalog, key, length}, "Argument 40mm of \"???\" isn't set."},
        {{catalog, Text("NoSuchKey"), length}, ""},
        {{Text("../resources/QarJuxEvaluationErrors"), key, length}, ""},
    };
    for (const auto& [arguments, message] : cases) EXPECT_EQ(Call("BuildMessageNLS", arguments)->Show(), message);
}

TEST(TextFunction, ReadsTheEnvironment)
{
    const EnvironmentVariable variable("QAR_TEXT_TEST", "some value");
    EXPECT_EQ(Call("GetEnvVariableValue", {Text("QAR_TEXT_TEST")})->Show(), "some value");
    EXPECT_EQ(Call("GetEnvVariableValue", {Text("QAR_NO_SUCH_VARIABLE")})->Content(), "");
}

TEST(TextFunction, TellsOfUnsetTexts)
{
    const QarIZebTerm_var unset = Of(Values().CreateParm(QarParmDictionary::StringType, "Label")), a = Text("a");
    const struct {
        const char* name;
        std::initializer_list<QarIZebTerm_var> arguments;
    } calls[] = {
        {"ReplaceSubText", {a, a, unset}}, {"SplitString", {a, unset}}, {"ToUpper", {unset}}, {"ToLower", {unset}}};
    for (const auto& [name, arguments] : calls) {
        // One scope for each call, as the list has to hold the error of this call alone. ASSERT
        // leaves the test before errors[0] is read from an empty list.
        const QarErrorScope scope(QarErrorScope::Forget);
        Call(name, arguments);
        const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
        ASSERT_EQ(errors.size(), 1) << name;
        EXPECT_GE(errors[0]->ToString().SearchSubString("\"Label\" has no value."), 0);
    }
}
