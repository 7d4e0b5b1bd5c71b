/*
 * Checks what a majordome does without the parameters of a document: it scans a text for the
 * parser, remembers its literals and quoted names, and finds arguments, local variables and
 * constants in a fixed order. PreprocessString has to run first, since GetCurrentConstant and
 * names given as placeholders refer to the text scanned last. The final tests take variables as
 * operands and check how these are counted and which type two of them share.
 */
#include "ExpressionTree.h"
#include "QarZebMajordomeArg.h"
#include "QarZebSignatureFromExprTree.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

using namespace Tree;

namespace
{
std::string Read(const QarUnicodeString& text) { return text.CastToCharPtr(); }
} // namespace

TEST(Majordome, TheScannerSeesNothingOfTextsCommentsAndQuotedNames)
{
    const struct {
        const char *text, *scanned;
    } cases[] = {
        {"2*a + 3mm / 4", "2*a + 3mm / 4"},
        {"x + `Part 1\\Length`*2", "x + #______________*2"},
        {R"(a = "say \"no\"" + b)", R"(a = "__________" + b)"},
        {R"("\\"+"")", R"("__"+"")"},
        {"a /* \"b\" `c`\n** */ b", "a /*____________*/ b"},
        {"a /*/ b */ c", "a /*____*/ c"},
        {"\"/*\" `\"` \"`\"", "\"__\" #__ \"_\""},
        {"a\u00A0+\u202F`b\u00A0c`\u2007+\uFEFF\"d\u00A0e\"", "a + #____ + \"___\""},
    };
    QarZebMajordome majordome;
    for (const auto& row : cases) {
        QarUnicodeString scanned;
        EXPECT_FALSE(majordome.PreprocessString(row.text, scanned));
        EXPECT_EQ(Read(scanned), row.scanned);
    }
}

TEST(Majordome, HandsOutTextLiteralsInOrder)
{
    QarZebMajordome majordome;
    QarUnicodeString scanned;
    // A new scan starts again at the first literal, with no cleaning in between.
    for (int parse = 0; parse < 2; ++parse) {
        // The quote between back quotes belongs to a name and opens no literal, so there are
        // three. An escaped quote or backslash loses the backslash before it, but \d keeps its
        // own. The fourth call comes after the last literal and must still be answered.
        majordome.PreprocessString(R"(f("a\"b\\c\d", "", `"`, "é"))", scanned);
        for (const char* expected : {R"(a"b\c\d)", "", "é", ""})
            EXPECT_EQ(Read(majordome.GetCurrentConstant()), expected);
    }
}

TEST(Majordome, TellsWhereSomethingIsNotClosed)
{
    const struct {
        const char* body;
        int line;
        const char* message;
    } cases[] = {
        {"a\n/* b\nc", 2, "comment"},     {"\"a\nb\"\n + \"c d\n}", 3, "begins with: c d"},
        {"a + \"", 1, "begins with: \""}, {"/*\n\n*/ `Part 1\n}", 3, "begins with: `Part 1`"},
        {"\"a\\\"", 1, "begins with: a"},
    };
    for (const auto& row : cases) {
        QarZebMajordome majordome;
        QarUnicodeString scanned;
        const QarUnicodeString header = "#Exp f(x :\n#In #Real) {\n";
        // The error belongs to the caller.
        const std::unique_ptr<QarZebParseException> error(
            majordome.PreprocessString(header + row.body, scanned, header.GetLengthInChar()));
        ASSERT_TRUE(error) << row.body;
        EXPECT_EQ(error->GetParseError()->line, row.line) << row.body;
        EXPECT_NE(Read(error->GetParseError()->text).find(row.message), std::string::npos)
            << Read(error->GetParseError()->text);
    }
}

TEST(Majordome, NamesBetweenBackQuotesStandAlone)
{
    QarZebMajordome majordome;
    QarUnicodeString scanned;
    // The names start at 0, 7 and 15 and have 6, 7 and 13 characters, with the plus signs at 6 and
    // 14. The calls below depend on these numbers.
    majordome.PreprocessString("`my x`+`my x`y+`my x`\\`my x`", scanned);
    majordome.AddLocalParam(Local("my x", QarParmDictionary::RealType));
    const auto placeholder = [&](int first, int count) { return scanned.SubString(first, count); };

    // A placeholder shows only the length of a name, so the position has to lead back to it. The
    // local is declared without back quotes and still matches. With a y or another quoted part
    // attached, it is a different name.
    EXPECT_TRUE(majordome.FindParameter(placeholder(0, 6), 0, 0));
    EXPECT_EQ(Read(majordome.GetRealName(placeholder(0, 6), 0)), "`my x`");
    EXPECT_FALSE(majordome.FindParameter(placeholder(7, 7), 7, 0));
    EXPECT_EQ(Read(majordome.GetRealName(placeholder(7, 7), 7)), "`my x`y");
    EXPECT_FALSE(majordome.FindParameter(placeholder(15, 13), 15, 0));
    // A name that the parser asks for itself isn't in the text.
    EXPECT_TRUE(majordome.FindParameter("my x", 0, 0));
}

TEST(Majordome, LocalVariablesLiveAsLongAsTheirBlock)
{
    QarZebMajordome majordome;
    // An EndBlock without a StartBlock must do no harm. The x that follows is declared outside the
    // blocks and has to outlast them.
    majordome.EndBlock();
    const QarIZebFvar_var x = Local("x", QarParmDictionary::RealType);
    majordome.AddLocalParam(x);
    for (int pass = 0; pass < 2; ++pass) {
        majordome.StartBlock();
        for (int i = 0; i < 20; ++i) {
            const QarUnicodeString name = "y" + QarNumberText(i);
            majordome.AddLocalParam(Local(name.CastToCharPtr(), QarParmDictionary::RealType));
            // Twenty more variables called x join the block, but the one declared first goes on
            // being found.
            majordome.AddLocalParam(Local("x", QarParmDictionary::RealType));
        }
        EXPECT_TRUE(majordome.FindParameter("y0", 0, 0));
        EXPECT_TRUE(majordome.FindParameter("y19", 0, 0));
        EXPECT_EQ(majordome.FindParameter("x", 0, 0), x);
        majordome.EndBlock();
        EXPECT_FALSE(majordome.FindParameter("y0", 0, 0));
        EXPECT_EQ(majordome.FindParameter("x", 0, 0), x);
        // Of 41 variables, the 40 of the block are gone.
        EXPECT_EQ(majordome.LocalParams()->Size(), 1);
    }
}

TEST(MajordomeArg, ArgumentsComeFirstThenLocalsThenConstants)
{
    const auto real = QarParmDictionary::RealType;
    QarZebMajordomeArg majordome;
    const QarIZebFvar_var argument = Local("x", real), quoted = Local("my x", real);
    QarListValQarBaseUnknown_var arguments = {argument, quoted};
    const QarIZebSignature_var signature = Signatures().CreateExpressionSignature("f");
    // There is no signature yet; the mark has to reach the one that is set next.
    majordome.SetInvalid();
    majordome.SetSignature(signature, &arguments);
    EXPECT_TRUE(signature->GetInformation() & QarZebSigInfoInvalid);

    majordome.AddLocalParam(Local("x", real));
    EXPECT_EQ(majordome.FindParameter("x", 0, 0), argument);
    QarUnicodeString scanned;
    majordome.PreprocessString("`my x`", scanned);
    EXPECT_EQ(majordome.FindParameter(scanned, 0, 0), quoted);
    // The constant goes into the method dictionary and not into the majordome, which falls back on
    // it when no argument or local has the name. IsConst then tells it from the local Phi that
    // hides it.
    QarZebMethodDictionary::GetMethodDictionary()->AddConstant(
        Signatures().CreateParm("Phi", Values().Bind(1.618), QarZeb::True));
    ASSERT_TRUE(majordome.FindParameter("Phi", 0, 0));
    EXPECT_TRUE(majordome.FindParameter("Phi", 0, 0)->IsConst());
    majordome.AddLocalParam(Local("Phi", real));
    EXPECT_FALSE(majordome.FindParameter("Phi", 0, 0)->IsConst());
    EXPECT_FALSE(majordome.FindParameter("?x", 0, 0));
    EXPECT_FALSE(majordome.FindRelativeParameter("?x", 0));
}

TEST(SignatureFromExprTree, CountsTheOperandsThatAreThere)
{
    QarZebMajordome majordome;
    const QarIZebFvar_var a = Local("a", QarParmDictionary::RealType), b = Local("b", QarParmDictionary::RealType);
    const QarListValQarBaseUnknown_var others = {b, Sum(a, b)};
    // Operands are the first, the second and then the others, and a missing one takes no number: b
    // is 2 in method, behind a, but 1 in function. Number 3 of method is there but is a sum and no
    // variable, so it gives null.
    QarZebSignatureFromExprTree method(a, NULL_var, &others, &majordome),
        function(NULL_var, NULL_var, &others, nullptr), sign(NULL_var, b, nullptr, nullptr),
        binary(b, a, nullptr, nullptr);
    EXPECT_EQ(method.GetFvar(1), a);
    EXPECT_EQ(method.GetFvar(2), b);
    EXPECT_FALSE(method.GetFvar(3));
    EXPECT_FALSE(method.IsSupporting(3, QarParmDictionary::RealType));
    EXPECT_EQ(function.GetFvar(1), b);
    EXPECT_EQ(sign.GetFvar(1), b);
    EXPECT_EQ(binary.GetFvar(2), a);
}

TEST(SignatureFromExprTree, FindsTheTypeThatBothOperandsShare)
{
    const auto real = QarParmDictionary::RealType, integer = QarParmDictionary::IntegerType,
               text = QarParmDictionary::StringType, length = QarParmDictionary::LengthType;
    // The left operand is the target of an assignment. An integer can be compared with a real but
    // can't receive one, hence the null in the first row; the other way round both work.
    const struct {
        QarIZebType_var left, right;
        QarIZebType_var inComparison, inAssignment;
    } cases[] = {
        {integer, real, real, NULL_var},
        {real, integer, real, real},
        {length, real, real, real},
        {text, real, NULL_var, NULL_var},
    };
    for (const auto& row : cases) {
        QarZebMajordome majordome;
        QarZebSignatureFromExprTree operands(Local("a", row.left), Local("b", row.right), nullptr, &majordome);
        QarIZebType_var common;
        // 1 asks about a comparison, 0 about an assignment. Both calls write to common, so in the
        // first row the second call has to take it from real back to null.
        EXPECT_EQ(operands.CompatibleType(1, common), bool(row.inComparison)) << Read(row.left->Name());
        EXPECT_EQ(common, row.inComparison) << Read(row.left->Name());
        EXPECT_EQ(operands.CompatibleType(0, common), bool(row.inAssignment)) << Read(row.left->Name());
        EXPECT_EQ(common, row.inAssignment) << Read(row.left->Name());
    }
}
