/*
 * Checks that the term factory turns texts of the expression language into typed terms, writes
 * them back as text, and refuses unfit ones with a line and a message. Most tests parse against
 * the four parameters of the fixture, turn the returned error into a string, where "" means
 * success, and then look at the term, its signature or the result of a run. Some tests register
 * types, functions or methods in dictionaries reached through global accessors, and the fixture
 * doesn't take them out again. The last test makes the errors directly and compares their
 * messages.
 */
#include "DecimalComma.h"
#include "ExpressionTree.h"
#include "QarGlobalFunctions.h"
#include "QarIParmPublisher.h"
#include "QarITypeDictionary.h"
#include "QarIZebFunction.h"
#include "QarIZebMagnitude.h"
#include "QarJuxVersions.h"
#include "QarZEBExpressionParseContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebLanguageErrors.h"
#include "QarZebMajordomeArg.h"
#include "QarZebMajordomeParm.h"
#include "QarZebProc.h"
#include "QarZebSetting.h"
#include "QarZebSourceText.h"
#include "QarZebStream.h"
#include "TestBox.h"

#include <gtest/gtest.h>

#include <memory>
#include <string>

using namespace Tree;

namespace
{
const QarZebTermFactory& Factory() { return QarZebTermFactory::myFactory_; }

std::string Read(const QarUnicodeString& text) { return text.CastToCharPtr(); }

// Uses one string for both names of the type and returns what the dictionary put into `type`. The
// outcome of CreateType isn't looked at, so a test notices a failure only by what it then does
// with the type.
QarIZebType_var MakeType(const char* name, const QarIType_var& above)
{
    QarIType_var type;
    QarGlobalFunctions::GetTypeDictionary()->CreateType(name, name, above, type, {}, nullptr);
    return type;
}

// "line: text", or nothing. Takes the error over.
std::string Read(QarZebParseError* error)
{
    // The error is deleted when this function ends, after the string has been built from it, so a
    // caller must not touch the pointer again. Null is allowed and gives "", which the tests
    // compare with to say that a parse succeeded.
    const std::unique_ptr<QarZebParseError> owned(error);
    return error ? std::to_string(error->line) + ": " + Read(error->text) : "";
}

// A document with a few parameters.
class TermFactory : public testing::Test
{
  protected:
    // The majordome below gets the address of this list, so the list has to stay declared before
    // it: members are made in this order and destroyed in reverse. Lengths are in metres, so
    // Radius is 10mm.
    const QarListValQarBaseUnknown_var parameters = {
        Values().CreateLength("Radius", 0.01), Values().CreateInteger("Holes", 4),
        Values().CreateBoolean("Visible", QarZeb::True), Values().CreateString("Label", "abc")};
    QarZebMajordomeParm majordome{&parameters, QarZeb::True, NULL_var};
    // Each parse puts its outcome here. After a refused text the tests expect it to be empty, even
    // if an earlier parse had filled it.
    QarIZebTerm_var term;
};
} // namespace

TEST_F(TermFactory, ASignatureRunsTheFormulaThatDeclaresIt)
{
    ASSERT_EQ(
        Read(Factory().ParseFormula("Twice", "", "(x : #In #Real, `a b` : #In #Real) : #Real", "2*x + `a b`", term)),
        "");
    EXPECT_TRUE(term->Type()->IsaKindOf(QarZebContext::ValuationType));
    const QarIZebFunction_var function = term->Signature();
    // The arguments have no names and are matched by position: x is 3 and `a b` is 0.5, so the run
    // gives 2*3 + 0.5 = 6.5. The backquotes in the signature let a name contain a space.
    QarListValQarBaseUnknown_var arguments = {Values().CreateReal("", 3), Values().CreateReal("", 0.5)};
    const QarIZebParm_var result = Values().CreateReal("", 0);
    function->Run(&arguments, result, nullptr);
    EXPECT_EQ(result->Value()->AsReal(), 6.5);
}

TEST_F(TermFactory, SourceHasTheBracketsThatItNeeds)
{
    // The texts are compared as they stand, so a bracket too many fails just as a missing one
    // does. The rows also fix how operators group: "2 ** (Holes ** 3)" keeps its brackets, while
    // "(2 * Holes) ** 2 ** 3" has none around its first power, so ** groups from the left. "(-
    // Holes) ** 2" needs them because ** binds more tightly than the sign.
    const char* texts[] = {"(Holes + 1) * 2 + 3 * Holes",
                           "Holes - (2 - 3) - 4",
                           "2 / (3 * Holes) / 4",
                           "(2 * Holes) ** 2 ** 3",
                           "2 ** (Holes ** 3)",
                           "- Holes * 2",
                           "(- Holes) ** 2",
                           "(-3mm) ** 2 * -3mm",
                           "- (Holes + 1)",
                           "2 * - Holes * 3",
                           "2 / - (Holes + 1)",
                           "2 / (- Holes * 3)",
                           "2 ** (- Holes ** 3)",
                           "2 - - Holes * 3",
                           "(Holes > 2) == Visible",
                           "(Visible or Holes > 2) and Holes < 2 * 3"};
    for (const char* text : texts) {
        QarIZebType_var type;
        // This has to be an ASSERT, since the next line dereferences the term, which a refused
        // text leaves empty.
        ASSERT_EQ(Read(Factory().FormulaType(majordome, text, type, term)), "") << text;
        EXPECT_EQ(Read(QarZebSourceOf(*term, nullptr)), text);
    }
}

TEST_F(TermFactory, LocalVariablesBeginAnewInEachRun)
{
    // In each run `sum` has to begin at 0 and `seen` at NULL, which gives 0 + 1 = 1. A sum kept
    // from the first run would make the second one give 2.
    const char* body = "let sum (Real) let seen (Wheel) if seen == NULL { sum = sum + 1 } result = sum";
    const QarIType_var feature = QarParmDictionary::FeatureType;
    QarIType_var wheel;
    // The body declares a variable of the type Wheel, so the type is created before the text is
    // parsed.
    QarGlobalFunctions::GetTypeDictionary()->CreateType("Wheel", "Wheel", feature, wheel, {}, nullptr);
    ASSERT_EQ(Read(Factory().ParseRule("Count", "", "(result : #Out #Real) : #Void", body, term)), "");
    const QarIZebFunction_var rule = term->Signature();
    for (int run = 0; run < 2; ++run) {
        // A new parameter for each run, so that the 1 of the first run can't pass for the result
        // of the second.
        const QarIZebParm_var result = Values().CreateReal("", 0);
        QarListValQarBaseUnknown_var arguments = {result};
        rule->Run(&arguments, NULL_var, nullptr);
        EXPECT_EQ(result->Value()->AsReal(), 1);
    }
}

TEST_F(TermFactory, EachTextGivesADefinitionOfItsKind)
{
    using Parse = QarZebParseError* (QarZebTermFactory::*)(const QarUnicodeString&, const QarUnicodeString&,
                                                           const QarUnicodeString&, const QarUnicodeString&,
                                                           QarIZebTerm_var&) const;
    // The type of `parse` picks, among the overloads of each method, the one that takes a name, a
    // signature and a body instead of a majordome. The last row says that a rule may have an empty
    // body.
    const struct {
        Parse parse;
        const char* body;
        QarIZebType_var kind;
    } cases[] = {
        {&QarZebTermFactory::ParseFormula, "x", QarZebContext::ValuationType},
        {&QarZebTermFactory::ParseCheck, "x > 1 => x < 5", QarZebContext::ConstraintType},
        {&QarZebTermFactory::ParseOptConstraint, "x > 1", QarZebContext::OptConstraintExpType},
        {&QarZebTermFactory::ParseRule, "let y = 1 if y > x { Trace(1, \"\") }", QarZebContext::ProgramType},
        {&QarZebTermFactory::ParseRule, "", QarZebContext::ProgramType},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(Read((Factory().*row.parse)("d", "", "(x : #In #Real) : #Real", row.body, term)), "");
        EXPECT_TRUE(term && term->Type() == row.kind) << row.body;
        // One text holds one definition.
        const QarUnicodeString second = QarUnicodeString(row.body) + "\n}\n#Sig f() : #Real\n{";
        // The added text closes a bracket and opens a definition of f. It has to be refused as a
        // whole, and the term that the parse before has left in `term` must be gone afterwards.
        EXPECT_NE(Read((Factory().*row.parse)("d", "", "(x : #In #Real) : #Real", second, term)), "");
        EXPECT_FALSE(term);
    }
    EXPECT_EQ(Read(Factory().ParseFormula("f", "", "() : #Real", "1 +\n\"a\"", term)).substr(0, 3), "1: ");
    EXPECT_EQ(Read(Factory().ParseFormula("f", "", "() : #String", "\n1", term)),
              "2: The text gives a value of type Integer, which doesn't fit the type String.");
}

TEST_F(TermFactory, ABodyFindsItsParametersAndKeepsItsText)
{
    // Without a written signature, the arguments are made from the parameters that the text uses,
    // numbered as they appear in it. Holes becomes #1_ and Radius #2_, although Radius comes first
    // in the document. The stored text holds these numbers in place of the names.
    ASSERT_EQ(Read(Factory().ParseFormula(majordome, QarParmDictionary::LengthType, "Holes * Radius", term)), "");
    EXPECT_EQ(Read(term->Signature()->Show()), " (#1_: Integer, #2_: Length): Length");
    EXPECT_EQ(Read(QarCast<QarZebProc>(term)->GetText()), "#1_ * #2_");

    EXPECT_EQ(Read(Factory().ParseFormula(majordome, QarParmDictionary::LengthType, "Label", term)),
              "0: This gives a value of type String, but Length is expected.");
    EXPECT_FALSE(term);
}

TEST_F(TermFactory, ACheckIsAConditionNotACall)
{
    // A lone Boolean parameter, a comparison, an implication and a conjunction can each be a whole
    // check.
    for (const char* body : {"Visible", "Holes > 3", "Holes > 3 => Visible", "Holes > 3 and Visible"}) {
        EXPECT_EQ(Read(Factory().ParseCheck(majordome, body, term)), "");
        EXPECT_TRUE(term) << body;
    }
    EXPECT_EQ(Read(Factory().ParseCheck(majordome, "\nnot(Visible)", term)),
              "2: This expression can't be used here. Write \"== true\" behind it.");
    EXPECT_FALSE(term);
}

TEST_F(TermFactory, AnOptimizationConstraintComparesWithANumber)
{
    // The left side may be an expression, but the right side is a single number, with or without a
    // unit, and the text ends after it. So "Radius > 2*Holes" is refused at "*": by then the 2 is
    // already the complete number.
    EXPECT_EQ(Read(Factory().ParseOptConstraint(majordome, "2*Radius < 5mm", term)), "");
    const struct {
        const char *body, *expected;
    } cases[] = {
        {"Radius", "A comparison such as \"> 5mm\" is expected here, not the end of the text."},
        {"Radius > 2*Holes", "The text has to end here, before \"*\"."},
        {"Radius > Holes", "A number such as 5mm is expected here, not \"Holes\"."},
        {"Radius == \"big\"", "Only a number such as 5mm can stand here, not \"big\"."},
        {"Radius > 5mm and Visible", "The text has to end here, before \"and\"."},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Read(Factory().ParseOptConstraint(majordome, c.body, term)),
                  std::string("1: This text can't be understood. ") + c.expected);
}

TEST_F(TermFactory, TracesTellWhyATextIsRefused)
{
    QarUnicodeString trace;
    const auto refuse = [&](const char* body) {
        // Emptied first, so that each call returns only its own trace. The error is held just to
        // be deleted; what counts here is the trace.
        trace = "";
        const std::unique_ptr<QarZebParseError> error(Factory().ParseCheck(majordome, body, term));
        return Read(trace);
    };
    // The stream now writes to a local string, so it has to be set back to nullptr before `trace`
    // goes out of scope. Capture and trace are both switched off before the first EXPECT, and no
    // ASSERT stands in between that could leave the test early.
    QarZebOStream::Capture(&trace);
    QarZebExprFactory::ExprFactory->ParseTrace(QarZeb::True);
    const std::string open = refuse("Holes > /* 3"), attribute = refuse("Radius.Weight > 3");
    QarZebExprFactory::ExprFactory->ParseTrace(QarZeb::False);
    QarZebOStream::Capture(nullptr);
    EXPECT_TRUE(open.ends_with("\n> prepro ERROR  Line 1: A comment isn't closed: \"*/\" is missing.\n")) << open;
    // An open comment is found before the parser proper starts, so the trace ends with the prepro
    // error and contains no parse error.
    EXPECT_EQ(open.find("> Parse ERROR"), open.npos) << open;
    EXPECT_NE(attribute.find("\n> Parser tried to find following operator:  Length->Weight: Object\n"
                             "> Parse ERROR  Line 1: There is no attribute named \"Weight\".\n"),
              attribute.npos)
        << attribute;
}

TEST_F(TermFactory, EquationsStandBetweenSemicolons)
{
    QarZEBExpressionParseContext context(Factory(), majordome);
    // The first entry declares the type of Holes, and the last one goes without a semicolon.
    const char* equations = "Holes : #Integer;\nRadius == 2mm * Holes; Holes > 3";
    ASSERT_EQ(Read(Factory().ParseSetOfEquations(majordome, equations, &context, term)), "");
    EXPECT_EQ(term->Type(), QarZebContext::SetOfEquationType);
    EXPECT_EQ(Read(term->Signature()->Show()), " (#1_: Integer, #2_: Length): VoidType");
    // The = on the second line is refused, where == would state an equation. The error has to name
    // that line, and the term of the successful parse above has to be gone.
    EXPECT_EQ(Read(Factory().ParseSetOfEquations(majordome, "Holes > 3;\nRadius = 2mm", &context, term)).substr(0, 3),
              "2: ");
    EXPECT_FALSE(term);

    // This definition declares x in its own signature, so its context stands on a majordome
    // without the parameters of the document.
    QarZebMajordomeArg arguments;
    QarZEBExpressionParseContext declared(Factory(), arguments);
    EXPECT_EQ(Read(Factory().ParseSetOfEquations("s", "", "(x : #In #Real) : #Void", "x == 3", &declared, term)), "");
    EXPECT_EQ(term->Type(), QarZebContext::SetOfEquationType);
}

TEST_F(TermFactory, KnowsWhatAFormulaGives)
{
    // The result's type follows the units: a length times a length is an Area, its third power a
    // Volume, and a length divided by a length a plain Real. A length divided by a time comes out
    // as Real, too.
    const struct {
        const char *body, *type;
    } cases[] = {
        {"Radius", "Length"},     {"10mm", "Length"},       {"Radius * 2mm", "Area"},    {"Radius**3", "Volume"},
        {"Radius / 1s", "Real"},  {"Holes + 1", "Integer"}, {"Radius > 1mm", "Boolean"}, {"Label", "String"},
        {"Radius / 1mm", "Real"}, {"atan(1)", "Angle"},
    };
    for (const auto& row : cases) {
        QarIZebType_var type;
        EXPECT_EQ(Read(Factory().FormulaType(majordome, row.body, type, term)), "");
        EXPECT_EQ(Read(type->Name()), row.type) << row.body;
    }
}

TEST_F(TermFactory, ReadsQuantitiesOutOfDataAndRunsNothingElse)
{
    // An empty value stands for a null result. A number without a unit counts in millimetres and
    // is shown in metres without a unit: "3" gives 0.003, and max(1, sqrt(4)) gives 2 and so
    // 0.002. A plain quantity such as 3mm keeps its unit, but a computed one comes out in metres
    // again: 3.6mm is rounded to 4mm and shown as 0.004.
    const struct {
        const char *text, *value;
    } cases[] = {
        {"3", "0.003"},
        {"-3.5", "-0.0035"},
        {"3mm", "3mm"},
        {"2*PI*1mm", "0.00628318531"},
        {"max(1, sqrt(4))", "0.002"},
        {"round(3.6mm, \"mm\", 0)", "0.004"},
        {"3kg", ""},
        {"atan(1)", ""},
        {"log(0)", ""},
        {"1mm + 1kg", ""},
        {"3 > 2", ""},
        {"\"3mm\"", ""},
        {"NULL", ""},
        {"Radius", ""},
        {"Rand()", ""},
        {"\"a\".Length()", ""},
        {"GetEnv(\"HOME\")", ""},
        {"", ""},
        {"3mm; 4mm", ""},
        {"1mm\n}", ""},
    };
    const QarIZebMagnitude_var length = QarParmDictionary::LengthType;
    for (const auto& row : cases) {
        // Null is expected for quantities of another kind, such as 3kg or the angle from atan(1),
        // for log(0), comparisons and strings, for names of parameters, for calls such as Rand()
        // or GetEnv(), and for texts that hold nothing or more than one value.
        const QarIZebInst_var value = Factory().ParseAndEval(row.text, length);
        EXPECT_EQ(value ? Read(value->Show()) : "", row.value) << row.text;
    }
    // No magnitude is asked for, so the unit in the text decides. The sign belongs to the number
    // before the offset is added: -40 + 273.15 = 233.15. Converting 40degC first and negating it
    // then would give -313.15K.
    EXPECT_EQ(Read(Factory().ParseAndEval("-40degC", NULL_var)->Show()), "233.15K");
}

TEST_F(TermFactory, ReadsQuantitiesWithADecimalCommaWhereUsersWriteThem)
{
    const QarIZebMagnitude_var length = QarParmDictionary::LengthType;
    // This has to come before `comma` is made: as long as no decimal comma is in force, 3,5mm is
    // refused.
    EXPECT_FALSE(Factory().ParseAndEval("3,5mm + 1,25mm", length));
    const DecimalComma comma;
    if (!comma.IsUsed()) GTEST_SKIP() << "no locale with a comma can be made here";
    // The sums give 3.5 + 1.25 = 4.75mm, which is 0.00475 in metres. A point still works beside
    // the comma, and 4,75 without a unit counts in millimetres again.
    for (const char* text : {"3,5mm + 1,25mm", "3.5mm + 1.25mm", "4,75"}) {
        const QarIZebInst_var value = Factory().ParseAndEval(text, length);
        ASSERT_TRUE(value) << text;
        EXPECT_DOUBLE_EQ(value->AsReal(), 0.00475) << text;
    }
}

// They could assign what didn't fit.
TEST_F(TermFactory, OldDefinitionsAreReadLoosely)
{
    // The text assigns a string to a Real, and the answer is true if that is accepted. The
    // language version is set by a local object that lives until the parse is over.
    const auto reads = [&](int version) {
        const QarZebSetting written(QarZebExprServices::LanguageVersion, version);
        return Read(Factory().ParseRule("r", "", "(x : #Out #Real) : #Void", "x = \"a\"", term)) == "";
    };
    EXPECT_TRUE(reads(1));
    EXPECT_TRUE(reads(2));
    EXPECT_FALSE(reads(3));
    // An old version alone doesn't make every parse loose. This text is parsed against the
    // majordome, without a signature of its own, and is refused under version 2.
    const QarZebSetting written(QarZebExprServices::LanguageVersion, 2);
    EXPECT_NE(Read(Factory().ParseRule(majordome, "Holes = \"a\"", term)), "") << "no definition";
    // With this mode on, version 2 is read as strictly as version 3. The mode is set through a
    // static function, so it has to go back to 0 at the end; the check in between is an EXPECT,
    // which lets the test get there even if it fails.
    QarJuxVersions::SetCleanerMode(1);
    EXPECT_FALSE(reads(2));
    QarJuxVersions::SetCleanerMode(0);
}

TEST_F(TermFactory, AMethodMayTakeAnyNumberOfArguments)
{
    // Gives the number of arguments that arrive. The object before the point is one of them, so
    // "x".Count() gives 1.
    const auto count = [](QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                          const QarZebEvalContext*) { result->Valuate(arguments->Size()); };
    const QarIZebType_var &integer = QarParmDictionary::IntegerType, &text = QarParmDictionary::StringType;
    const QarIZebSignature_var method = Signatures().CreateMethod("Count", integer, text);
    // One argument is declared, and with the variable number it stands for however many are given:
    // none or three will do. Its type String holds for the later ones, too, as the last check
    // shows.
    method->AddArgument(Signatures().CreateArg(text, QarIZebArg::In));
    method->SetVariableArgNb(QarZeb::True);
    QarCast<QarZebSignature>(method)->SetEvaluator(QarMake<QarZebEvaluatorFct>(count, nullptr));
    QarZebMethodDictionary::GetMethodDictionary()->AddMethod(method);
    const struct {
        const char* body;
        int arguments; // with the object
    } cases[] = {{"\"x\".Count()", 1}, {"\"x\".Count(\"a\")", 2}, {"\"x\".Count(\"a\", \"b\", \"c\")", 4}};
    for (const auto& row : cases) {
        ASSERT_EQ(Read(Factory().ParseFormula(majordome, integer, row.body, term)), "");
        term->Eval(nullptr);
        // The term is the whole definition, and its first sub-expression holds the value of the
        // body once Eval has run.
        EXPECT_EQ(term->GetSubExpr(0)->Result()->Value()->AsInteger(), row.arguments) << row.body;
    }
    // The message counts only what stands in the brackets, not the object, so the 2 behind "a" is
    // argument 2.
    EXPECT_EQ(
        Read(Factory().ParseFormula(majordome, integer, "\"x\".Count(\"a\", 2)", term)),
        "1: Argument 2 of the method \"Count\" has the wrong type: Integer instead of String. ToString() converts it.");
}

TEST_F(TermFactory, ReadsTheDeclarationsThatItWrites)
{
    // This is spelled just as ComputeInternalSignature writes it, down to the double spaces and
    // the final line break, because the two are compared as they stand. The backquotes are needed:
    // `a b` contains a space, and `let` is a word of the language.
    const QarUnicodeString declaration = "(a :  #In Real,`a b` :  #InOut Length,`let` :  #Out Feature) : Boolean\n";
    QarIZebSignature_var signature;
    ASSERT_EQ(Read(Factory().ParseSignature("f", declaration, signature)), "");
    EXPECT_EQ(Read(signature->Name()), "f");
    EXPECT_EQ(Factory().ComputeInternalSignature(signature), declaration);

    // The argument has a direction but no type. The signature of the parse before must not survive
    // the refusal.
    EXPECT_NE(Read(Factory().ParseSignature("f", "(a : #In) : #Real", signature)), "");
    EXPECT_FALSE(signature);
}

namespace
{
// Registers a function without arguments that gives a Real and carries the given information bits.
// The texts that call it are only parsed and not run, so what its evaluator computes doesn't
// matter.
void Declare(const char* name, unsigned int information)
{
    const QarIZebSignature_var function = Signatures().CreateFunction(name, QarParmDictionary::RealType);
    function->SetInformation(information);
    QarCast<QarZebSignature>(function)->SetEvaluator(QarMake<QarZebEvaluatorFct>(&Add, nullptr));
    QarZebMethodDictionary::GetMethodDictionary()->AddMethod(function);
}
} // namespace

TEST_F(TermFactory, ASignatureTellsWhatKindOfFunctionsItsTextCalls)
{
    Declare("foreign", QarZebSigInfoExternal);
    Declare("slow", QarZebSigInfoConsuming);
    // The bits of the called functions add up, so foreign() and slow() together give both. A call
    // inside a condition counts as well, and a text that calls neither is internal.
    const struct {
        const char* text;
        unsigned int information;
    } cases[] = {
        {"if foreign() > 1 { Holes = 1 }", QarZebSigInfoExternal},
        {"Holes = 3", QarZebSigInfoInternal},
        {"foreign() slow()", QarZebSigInfoExternal | QarZebSigInfoConsuming},
    };
    for (const auto& row : cases) {
        ASSERT_EQ(Read(Factory().ParseRule(majordome, row.text, term)), "");
        EXPECT_EQ(term->Signature()->GetInformation(), row.information) << row.text;
    }

    QarIZebSignature_var signature;
    // A signature that names the type Nothing is still read without an error. Only the information
    // Invalid tells of it, so a caller has to look at both. The next parse into the same variable
    // must come out as internal again.
    for (const char* declaration : {"(x : #In Nothing) : #Real", "() : Nothing"}) {
        EXPECT_EQ(Read(Factory().ParseSignature("f", declaration, signature)), "");
        EXPECT_EQ(signature->GetInformation(), QarZebSigInfoInvalid) << declaration;
    }
    EXPECT_EQ(Read(Factory().ParseSignature("f", "(x : #In #Real) : #Real", signature)), "");
    EXPECT_EQ(signature->GetInformation(), QarZebSigInfoInternal);
}

TEST_F(TermFactory, VariablesThatHoldAnObjectGetTheTypeThatTheirPlaceExpects)
{
    // The types form a chain, in which Gear is a Wheel and Wheel is a Feature. Each one is made
    // after the one above it, which it needs.
    const QarIZebType_var feature = QarParmDictionary::FeatureType, wheel = MakeType("Wheel", feature),
                          gear = MakeType("Gear", wheel), parts = MakeType("Parts", QarParmDictionary::ListType);
    // The parameter itself is declared as a Feature, and just the object in it has the narrower
    // type. The parser can therefore learn of Wheel or Gear only from the current value.
    const auto holding = [&](const char* name, const QarIType_var& type) {
        const QarIZebParm_var parameter = Values().CreateParm(feature, name);
        parameter->ValuateObject(QarMake<TestBox>(type));
        return parameter;
    };
    const QarListValQarBaseUnknown_var objects = {holding("w", wheel), holding("g", gear), holding("p", parts)};
    QarZebMajordomeParm names(&objects, QarZeb::True, NULL_var);
    // The place of a variable decides its type, not the object alone. In "w = g" both become
    // Wheel, although g holds a Gear, while "set w = g" leaves both at Feature, and p counts as a
    // List, although it holds Parts. The right side is numbered first, so g is #1_ and w is #2_,
    // even where w is listed first.
    const struct {
        const char *rule, *signature;
    } cases[] = {
        {"set w = g", " (#2_: out Feature, #1_: Feature): VoidType"},
        {"w = g", " (#2_: out Wheel, #1_: Wheel): VoidType"},
        {"if g == w { Trace(1, \"\") }", " (#1_: Wheel, #2_: Wheel): VoidType"},
        {"let each (Gear) for each inside p { Trace(1, \"\") }", " (#1_: List): VoidType"},
    };
    for (const auto& row : cases) {
        ASSERT_EQ(Read(Factory().ParseRule(names, row.rule, term)), "");
        EXPECT_EQ(Read(term->Signature()->Show()), row.signature) << row.rule;
    }
    ASSERT_EQ(Read(Factory().ParseFormula(names, wheel, "g", term)), "");
    EXPECT_EQ(Read(term->Signature()->Show()), " (#1_: Wheel): Wheel");

    // For an Out argument the check goes the other way: what the function writes has to fit what
    // the variable holds. A Gear is a Wheel, so GiveGear(w) is accepted, but a Feature need not be
    // one.
    for (const auto& [name, output] : {std::pair("GiveGear", gear), {"GiveAny", feature}}) {
        const QarIZebSignature_var function = Signatures().CreateFunction(name, QarParmDictionary::VoidType);
        function->AddArgument(Signatures().CreateArg(output, QarIZebArg::Out));
        QarCast<QarZebSignature>(function)->SetEvaluator(QarMake<QarZebEvaluatorFct>(&Add, nullptr));
        QarZebMethodDictionary::GetMethodDictionary()->AddMethod(function);
    }
    EXPECT_EQ(Read(Factory().ParseRule(names, "GiveGear(w)", term)), "");
    EXPECT_NE(Read(Factory().ParseRule(names, "GiveAny(w)", term)), "") << "it may be no wheel";
}

TEST_F(TermFactory, ADictionaryGivesWhatStandsBeforeItsError)
{
    QarListValQarBaseUnknown_var signatures;
    auto* list = &signatures;
    EXPECT_EQ(Read(Factory().ParseDictionary("f(x : #In #Real) : #Real;\n->m() : #Void;\n*e() : #Void;", list)), "");
    EXPECT_EQ(Read(Factory().ParseDictionary("g() : #Real;\nh();", list)).substr(0, 3), "2: ");
    std::string found;
    for (const QarIZebSignature_var signature : signatures)
        found += Read(signature->Name()) + std::to_string(signature->Notation()) + " ";
    // The digit behind each name is its notation: 1 for a plain name, 2 for one after "->" and 6
    // for one after "*".
    EXPECT_EQ(found, "f1 m2 e6 g1 ");
}

TEST_F(TermFactory, AFunctionThatFindsObjectsIsToldTheirType)
{
    const QarIZebType_var &text = QarParmDictionary::StringType, &feature = QarParmDictionary::FeatureType;
    // The function is declared to give a Feature, but a call of it takes the type that its second
    // argument names.
    const QarIZebSignature_var find = Signatures().CreateFunction("FindObjectInFile", feature);
    for (int i = 0; i < 2; ++i) find->AddArgument(Signatures().CreateArg(text, QarIZebArg::In));
    QarCast<QarZebSignature>(find)->SetEvaluator(QarMake<QarZebEvaluatorFct>(&Add, nullptr));
    QarZebMethodDictionary::GetMethodDictionary()->AddMethod(find);

    QarIZebType_var type;
    EXPECT_EQ(Read(Factory().FormulaType(majordome, "FindObjectInFile(\"a\", \"List\")", type, term)), "");
    EXPECT_EQ(Read(type->Name()), "List");
    // The narrower type belongs to that one call. The signature in the dictionary must keep
    // Feature, or later calls would be affected.
    EXPECT_EQ(find->ReturnedArg()->Type(), feature);
    EXPECT_EQ(Read(Factory().FormulaType(majordome, "FindObjectInFile(\"a\", \"Lisp\")", type, term)),
              "1: The function \"FindObjectInFile\" needs the name of a type, and \"Lisp\" is none.");
    // Label holds a string, but a parameter isn't enough here: the name has to be written out in
    // the text.
    EXPECT_EQ(Read(Factory().FormulaType(majordome, "FindObjectInFile(\"a\", Label)", type, term)),
              "1: The function \"FindObjectInFile\" needs the name of a type as its second argument.");
}

TEST_F(TermFactory, LongTextsNeedNoStack)
{
    QarUnicodeString sum = "1";
    // Adds 99999 times "+1" to the first 1, so the value is 100000. The sum nests about as deeply
    // as it has terms, so a parser or an evaluation that called itself once for each level could
    // exhaust the stack.
    for (int i = 1; i < 100000; ++i) sum += "+1";
    ASSERT_EQ(Read(Factory().ParseFormula(majordome, QarParmDictionary::IntegerType, sum, term)), "");
    term->Eval(nullptr);
    EXPECT_EQ(term->GetSubExpr(0)->Result()->Value()->AsInteger(), 100000);
}

// Each text names what the error got, in its place.
TEST(LanguageErrors, TellWhatIsWrong)
{
    // The order of the arguments picks the constructor and with it the kind of message: the line
    // first for a comparison, last for an assignment, second for an operator. The last row gets no
    // line, so its message has no "Line" in front.
    const struct {
        QarVar<QarZebParseException> error;
        const char* message;
    } cases[] = {
        {QarMake<QarZebBadKindOfArg>("function", "f", 2, "Real", "String", 3),
         "Line 3: Argument 2 of the function \"f\" has the wrong type: Real instead of String. ToString() converts "
         "it."},
        {QarMake<QarZebBadKindOfArg>(3, "Real", "String"),
         "Line 3: Values of the types Real and String can't be compared."},
        {QarMake<QarZebBadKindOfArg>("Real", "String", 3),
         "Line 3: A value of type String can't be assigned to the type Real. a.ToReal() converts it."},
        {QarMake<QarZebBadKindOfArg>("-", 3, "String", ""),
         "Line 3: The operator \"-\" doesn't take a value of type String."},
        {QarMake<QarZebBadNbArg>("method", "m", 1, 2, 3),
         "Line 3: The method \"m\" got the wrong number of arguments: 1 instead of 2."},
        {QarMake<QarZebNonExistingMethod>("method", "m", 3, "Real", "String"),
         "Line 3: The method \"m\" is for objects of type String, not for Real."},
        {QarMake<QarZebNonExistingType>("T", 3, 1), "Line 3: No variable can have the type T."},
        {QarMake<QarZebLawBadFormalName>("x"),
         "The formal parameter \"x\" has the name of a parameter that the law uses."},
    };
    for (const auto& row : cases) {
        EXPECT_EQ(Read(row.error->ToString()), row.message);
        // The copy is held by its base type, so its message and class name have to come from the
        // class that was cloned. A Clone that copied only the base part would fail here.
        const QarVar<QarJUXError> copy = QarTake(row.error->Clone());
        EXPECT_EQ(Read(copy->ToString()), row.message);
        EXPECT_STREQ(copy->IsA(), row.error->IsA());
    }
}
