/*
 * Parses formulas, programs and definitions, and compares what the parser makes of them with plain
 * text. Sketch overrides the actions that the parser calls for each construct: each answers with a
 * variable named after the text of its parts, so that the names grow from the leaves up to the
 * whole tree. Parse runs such a sketch and returns its text or the error with its line. Further
 * tests call the formula parser of the factory itself, and use Names to look up what the names in
 * a text refer to.
 */
#include "ExpressionTree.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebMajordomeParm.h"
#include "TestFeature.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

using namespace Tree;

namespace
{
// Answers each action with a variable that has its text as name.
class Sketch : public QarZEBExpressionParseContext
{
  public:
    explicit Sketch(QarZebMajordome& majordome) : QarZEBExpressionParseContext(QarZebTermFactory::myFactory_, majordome)
    {
    }

    // Collects the output in the order of the calls: typed declarations first, each ending in ";
    // ", then the body when the parse is complete.
    QarUnicodeString drawn;

    QarIZebTerm_var MakeExprVariable(const QarZebParseTool& name, QarZeb::Boolean relative) override
    {
        return Draw(relative ? "relative " + name.name : name.name);
    }
    // The real numbers in expected trees go through this format, so 1.5 stays "1.5" without
    // trailing zeros.
    QarIZebTerm_var MakeExprReal(double value) override { return Draw(QarUnicodeString::BuildFromNum(value, "%lg")); }
    QarIZebTerm_var MakeExprBoolean(int value) override { return Draw(value ? "yes" : "no"); }
    QarIZebTerm_var MakeExprString(const QarUnicodeString& text) override { return Draw("'" + text + "'"); }
    QarIZebTerm_var MakeExprDim(double value, const QarUnicodeString& unit) override
    {
        return Draw(QarUnicodeString::BuildFromNum(value, "%lg") + unit);
    }
    QarIZebTerm_var MakeExprAttribute(const QarIZebTerm_var& object, const QarUnicodeString& name) override
    {
        // Name reads back the text that an earlier action stored, which is how the sketch of a
        // part gets into that of the whole.
        return Draw(Name(object) + "." + name);
    }
    QarIZebTerm_var MakeExprComparator(const QarIZebTerm_var& left, const QarUnicodeString& name,
                                       const QarIZebTerm_var& right) override
    {
        return Infix(left, name, right);
    }
    QarIZebTerm_var MakeExprComparison(const QarIZebTerm_var& left, const QarIZebTerm_var& right,
                                       QarZeb::Boolean equal) override
    {
        return Infix(left, equal ? "==" : "<>", right);
    }
    QarIZebTerm_var MakeExprPredicateOperation(const QarIZebTerm_var& left, const QarUnicodeString& name,
                                               const QarIZebTerm_var& right) override
    {
        return Infix(left, name, right);
    }
    QarIZebTerm_var MakeExprOperation(const QarIZebTerm_var& left, const QarUnicodeString& name,
                                      const QarIZebTerm_var& right) override
    {
        // A null left operand marks a sign in front of a value. "-1.5" therefore arrives as a
        // minus applied to 1.5 and is drawn as "(-1.5)".
        return left ? Infix(left, name, right) : Draw("(" + name + Name(right) + ")");
    }
    QarIZebTerm_var MakeExprFunction(const QarUnicodeString& name) override { return Draw(name + Arguments()); }
    QarIZebTerm_var MakeExprMethod(const QarIZebTerm_var& object, const QarUnicodeString& name) override
    {
        return Draw(Name(object) + "." + name + Arguments());
    }
    QarIZebTerm_var MakeExprAffectation(const QarIZebTerm_var& target, const QarIZebTerm_var& value) override
    {
        return Infix(target, "=", value);
    }
    QarIZebTerm_var MakeExprSet(const QarIZebTerm_var& target, const QarIZebTerm_var& value, QarZeb::Boolean) override
    {
        return Infix(target, ":=", value);
    }
    QarIZebTerm_var MakeExprIfThenElse(QarZebMethodDictionary::IfThenElseNode node, const QarIZebTerm_var& condition,
                                       const QarIZebTerm_var& thenPart, const QarIZebTerm_var& elsePart) override
    {
        // The node kind is drawn as its number, since it tells the forms of the statement apart,
        // and absent parts are left out. An "else if" is the else part of the statement before it:
        // "if4 a block((b = 1)) if2 c ..." holds the second one whole as its last part.
        QarUnicodeString text = QarNumberText(static_cast<int>(node));
        for (const QarIZebTerm_var& part : {condition, thenPart, elsePart})
            if (part) text += " " + Name(part);
        return Draw("if" + text);
    }
    QarIZebTerm_var MakeExprIfThenDeclarative(const QarIZebTerm_var& condition, const QarIZebTerm_var& then) override
    {
        return Infix(condition, "=>", then);
    }
    QarIZebTerm_var MakeExprFor(const QarIZebTerm_var& variable, const QarIZebTerm_var& second,
                                const QarIZebTerm_var& body, int condition) override
    {
        // The same action serves both loops; the condition flag decides whether the second term is
        // a list or a test.
        return Draw("for " + Name(variable) + (condition ? " while " : " in ") + Name(second) + " " + Name(body));
    }
    // The statements of a block come the same way as the arguments of a call, through
    // GetParameters.
    QarIZebTerm_var MakeBloc(int isBody) override { return Draw((isBody ? "body" : "block") + Arguments()); }
    QarIZebTerm_var AddParamLocal(const QarUnicodeString& name, const QarZebParseTool& type) override
    {
        // A declaration with a type isn't a statement of the body, so it's written to drawn at
        // once. The overload with a value returns its text instead, and that does appear among the
        // statements: "body(let n = 3, ...".
        drawn += "let " + name + " " + type.name + "; ";
        return Draw(name);
    }
    QarIZebTerm_var AddParamLocal(const QarUnicodeString& name, const QarIZebTerm_var& value) override
    {
        return Draw("let " + name + " = " + Name(value));
    }
    void ClearParamExs() override {}
    // Whichever of these three ends the parse, the body lands behind the declarations already
    // drawn.
    void MakeFormulaEdit(const QarIZebTerm_var& body) override { drawn += Name(body); }
    void MakeRuleEdit(const QarIZebTerm_var& body) override { drawn += Name(body); }
    void MakeCheckEdit(const QarIZebTerm_var& body) override { drawn += Name(body); }

  private:
    // The cast relies on each term having come from Draw, which makes only variables. Callers must
    // check for null first, as the actions with optional parts do.
    static QarUnicodeString Name(const QarIZebTerm_var& term) { return QarIZebFvar_var(term)->Name(); }
    static QarIZebTerm_var Draw(const QarUnicodeString& text)
    {
        return Local(text.CastToCharPtr(), QarParmDictionary::RealType);
    }
    static QarIZebTerm_var Infix(const QarIZebTerm_var& left, const QarUnicodeString& name,
                                 const QarIZebTerm_var& right)
    {
        return Draw("(" + Name(left) + " " + name + " " + Name(right) + ")");
    }
    QarUnicodeString Arguments()
    {
        QarUnicodeString text = "(";
        // As long as the text is only the opening bracket, no argument has been added and no comma
        // is needed. A call without arguments gives "()".
        for (const QarIZebTerm_var term : GetParameters()) text += (text == "(" ? "" : ", ") + Name(term);
        return text + ")";
    }
};

// The tree, or "line: error".
std::string Parse(const char* mode, const char* text)
{
    QarZebMajordome majordome;
    Sketch sketch(majordome);
    // ParseEdit needs a place for its result, but the tests read the tree from drawn.
    QarIZebTerm_var term;
    if (sketch.ParseEdit(mode, text, term)) return sketch.drawn.CastToCharPtr();
    // Only reached after a failed parse, so the context holds an error to read.
    const QarZebParseError& error = *sketch.GetParseError();
    return std::to_string(error.line) + ": " + error.text.CastToCharPtr();
}

struct Case {
    const char* text;
    const char* tree;
};
} // namespace

TEST(ParseContext, BindsOperatorsInTheirOrder)
{
    // Operators of the same rank group from the left, the power too: c ** d ** e is ((c ** d) **
    // e). A leading minus takes the whole product, so -a * b + c negates a * b but not c. Reading
    // an element with brackets turns into a call of GetItem.
    const Case cases[] = {
        {"a - b - c", "((a - b) - c)"},
        {"a + b * c ** d ** e", "(a + (b * ((c ** d) ** e)))"},
        {"-a * b + c", "((-(a * b)) + c)"},
        {"a or b and c > -1.5", "(a or (b and (c > (-1.5))))"},
        {"(a + b) / f(c, g(), d * 2mm)", "((a + b) / f(c, g(), (d * 2mm)))"},
        {"a.b.m(1).c + \"x\\\"y\" + l[i + 1]", "((a.b.m(1).c + 'x\"y') + l.GetItem((i + 1)))"},
        {"Item.1.\"my size\" + ..\\d", "(Item.1.my size + relative ..\\d)"},
        {"10% <> true", "(10% <> yes)"},
    };
    for (const Case& c : cases) EXPECT_EQ(Parse("#ExpEd", c.text), c.tree) << c.text;
}

TEST(ParseContext, ReadsStatements)
{
    // Setting an element turns into SetItem with the value before the index: l[2] = 5 gives
    // l.SetItem(5, 2). A single statement after a condition or a loop is wrapped in a block just
    // like one in braces, and an empty text is a valid program.
    const Case cases[] = {
        {"", "body()"},
        {"a = 1 set b = 2 l[2] = 5 f()", "body((a = 1), (b := 2), l.SetItem(5, 2), f())"},
        {"if a { b = 1 } else if c d = 1 else { e = 1 }",
         "body(if4 a block((b = 1)) if2 c block((d = 1)) if0 block((e = 1)))"},
        {"let x, `my y`(Real) let n = 3 for i inside l { x = i } for i while i < n x = i",
         "let x Real; let my y Real; body(let n = 3, for i in l block((x = i)), for i while (i < n) block((x = i)))"},
    };
    for (const Case& c : cases) EXPECT_EQ(Parse("#ProgEd", c.text), c.tree) << c.text;
}

TEST(ParseContext, TellsTheLineAndTheWordOfASyntaxError)
{
    const std::string error = "This text can't be understood. ";
    const struct {
        const char *mode, *text;
        std::string error;
    } cases[] = {
        {"#ExpEd", "a < b < c", "1: " + error + "Instead of \"a < b < c\", write: a < b and b < c"},
        {"#ExpEd", "a +\n\n`b\nc` 'x", "4: " + error + "Instead of \"'x\", write: /* x */"},
        {"#ExpEd", "a +\n/* \n */ \"\n\" `b c`",
         "4: " + error + "An operator such as \"+\" or \"and\" is expected here, not \"`b c`\"."},
        {"#ExpEd", "a\n+\n\n", "2: " + error + "A value is expected here, not the end of the text."},
        {"#ExpEd", "", "1: " + error + "A value is expected here, not the end of the text."},
        {"#ExpEd", "a\n#ExpEd b",
         "2: " + error + "An operator such as \"+\" or \"and\" is expected here, not \"#ExpEd\"."},
        {"#ProgEd", "a = 1 }", "1: " + error + "This \"}\" closes nothing."},
    };
    for (const auto& c : cases) EXPECT_EQ(Parse(c.mode, c.text), c.error) << c.text;
}

TEST(ParseContext, EndsDeeplyNestedTextsWithAnError)
{
    // Far deeper than the parser goes: it must stop with a message rather than run out of stack.
    const std::string brackets(100000, '(');
    EXPECT_NE(Parse("#ExpEd", brackets.c_str()).find("level of nesting"), std::string::npos);

    // A long sum nests its tree just as deep on the left but has no brackets in the text, so it
    // must not hit that limit.
    std::string sum = "a";
    for (int i = 0; i < 1000; ++i) sum += "+a";
    // A tree starts with its brackets, an error with its line number. Finding "((" at position 0
    // thus proves that the parse succeeded.
    EXPECT_EQ(Parse("#ExpEd", sum.c_str()).find("(("), 0);
}

namespace
{
// The line and the text of the error in a formula of x.
std::string ErrorOf(const char* name, const char* body)
{
    QarIZebTerm_var formula;
    // The caller owns the returned error, and null means success. The parameter list contains line
    // breaks on purpose: the expected lines count from the start of the body, so those mustn't be
    // added.
    const std::unique_ptr<QarZebParseError> error(
        QarZebTermFactory::myFactory_.ParseFormula(name, "", "(x :\n#In #Real)\n : #Real", body, formula));
    return error ? std::to_string(error->line) + ": " + error->text.CastToCharPtr() : "";
}
} // namespace

TEST(ParseContext, OneTextHoldsOneDefinition)
{
    const std::string error = "This text can't be understood. ", brace = error + "This \"}\" closes nothing.";
    const struct {
        const char *name, *body;
        std::string error;
    } cases[] = {
        {"f", "x", ""},
        {"`my f`", "x /* } */", ""},
        {"f", "x\n+\n", "2: " + error + "A value is expected here, not the end of the text."},
        {"f", "\nx }", "2: " + brace},
        {"f", "x } #Exp g(y : #In #Real) : #Real { y", "1: " + brace},
        {"f.1", "x", "0: " + error + "There is a syntax error here: \"f.1\""},
    };
    for (const auto& c : cases) EXPECT_EQ(ErrorOf(c.name, c.body), c.error) << c.name << c.body;
}

namespace
{
// Asks what each name of the text means, as a context of another library does.
class Names : public QarZEBExpressionParseContext
{
  public:
    explicit Names(QarZebMajordome& majordome) : QarZEBExpressionParseContext(QarZebTermFactory::myFactory_, majordome)
    {
    }

    std::string found;

    QarIZebTerm_var MakeExprVariable(const QarZebParseTool& name, QarZeb::Boolean relative) override
    {
        QarUnicodeString decoded;
        // Decoding reports whether the name was quoted and writes it without its quotes. A local
        // variable is noted apart, since FindParameter finds those as well.
        const bool isQuoted = DecodeParameterName(name, decoded), isLocal = !!FindLocalParameter(name);
        const QarIZebFvar_var variable = FindParameter(name, relative);
        found += std::string(isQuoted ? "quoted " : "") + (isLocal ? "local " : "") + decoded.CastToCharPtr() +
                 (variable ? "; " : " is unknown");
        // The base class deals with an unknown name, and the parse fails.
        if (!variable) return QarZEBExpressionParseContext::MakeExprVariable(name, relative);
        return variable;
    }
};
} // namespace

TEST(ParseContext, TellsDerivedOnesWhatANameMeans)
{
    const QarISpecObject_var plate = MakeFeature("TestShape", "Plate");
    MakeStoredLength("Depth", 1, plate);
    // The two names come from different places: My width from this list of candidates, Depth from
    // the feature.
    QarListValQarBaseUnknown_var candidates = {Values().CreateReal("My width", 1)};
    QarZebMajordomeParm majordome(&candidates, QarZeb::True, plate);
    Names names(majordome);
    QarIZebTerm_var body;
    EXPECT_TRUE(names.ParseEdit("#ProgEd", "let k = 1.5 k = `My width` + ?Depth + PI", body));
    // The assigned k comes last although it's written first, because the target is looked up after
    // its value. Its declaration leaves no entry. PI is found like a local variable.
    EXPECT_EQ(names.found, "quoted My width; ?Depth; local PI; local k; ");
    // Parameters are replaced by numbered placeholders in the order of their use; local names and
    // PI stay as typed.
    EXPECT_EQ(majordome.TextRenamed(), "let k = 1.5 k = #1_ + #2_ + PI");

    // The context is used again for a second text, and found would otherwise still hold the first
    // names.
    names.found.clear();
    EXPECT_FALSE(names.ParseEdit("#ExpEd", "Height", body));
    EXPECT_EQ(names.found, "Height is unknown");
}
