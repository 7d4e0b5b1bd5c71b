/*
 * Checks methods that users write in a document: how their declarations are read, how formulas and
 * rules call them, which errors come out, and what undo, saving and script settings do to them.
 * Make creates a method in the document, Publish enters its signature in the type dictionary so
 * that texts can name it, and Compute evaluates a formula and gives its value or its first error.
 * A method has to be published before a text that calls it is set, and that includes its own body
 * if it calls itself.
 */
#include "KnownDocument.h"
#include "LifeCycleObject.h"
#include "QarDuvErrorManager.h"
#include "QarGlobalFunctions.h"
#include "QarIJuxInteractiveFunction.h"
#include "QarIJuxInteractiveFunctionFactory.h"
#include "QarITypeDictionary.h"
#include "QarIZebArg.h"
#include "QarIZebExpression.h"
#include "QarIZebFunction.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSignature.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarParmDictionary.h"
#include "QarZebMethodFactory.h"
#include "QarZebRelationFactory.h"
#include "QarZebTypeDictionary.h"
#include "ScriptSetting.h"

#include <gtest/gtest.h>

// Methods that users write, and texts that call them.
namespace
{
class InteractiveMethod : public testing::Test
{
  protected:
    // With flag 0 the method is called as a function, Twice(x). With flag 1 its first argument
    // stands before the dot, as in Width.Grown(5mm), so it needs at least one argument besides
    // ReturnParm.
    QarIJuxInteractiveFunction_var Make(const char* name, const char* declaration, const char* body, int flag = 0)
    {
        const QarIJuxInteractiveFunctionFactory_var factory = document.Get().Containers().front();
        const QarIZebExpression_var expression = factory->CreateInteractiveFunction(name);
        document.Get().GetLiteralsRoot()->Append(expression);
        expression->SetBody(declaration, body);
        // The same object through another interface: the body belongs to the expression, the name
        // and the flag to the interactive function.
        const QarIJuxInteractiveFunction_var method = expression;
        method->WriteMethodName(name);
        method->WriteMethodFlag(flag);
        return method;
    }
    // Makes it known to all texts, as the suite's method editor does.
    static void Publish(const QarIJuxInteractiveFunction_var& method)
    {
        const QarITypeDictionary_var types = QarGlobalFunctions::GetTypeDictionary();
        types->CreatePackage("TestMethods", {});
        const QarZebTypeDictionary::LibraryRun run; // it goes with the test
        // The dictionary gets the signature as it is now. A later SetBody with other arguments
        // doesn't reach it, and callers are still checked against this one.
        types->AddSignatureToPackage(method->BuildMethodSignature(), "TestMethods");
    }
    // What a formula computes, or the error.
    std::string Compute(const char* body)
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        const QarIZebParm_var output = document.AddLength("", 0);
        // An unset output shows as an empty text. A method that forgets to set its result thus
        // gives "" and not the 0 from above.
        output->Unset();
        // Adds the complaints about units that don't fit to the errors read below.
        QarIZebRelationExp_var(document.AddFormula(output, body))->CheckMagnitude();
        // Read while the error scope is still open. Where there are several errors, the first one
        // is what the test sees.
        const auto failures = QarDuvErrorManager::Instance()->ErrorList("QarJUXError");
        return (failures.empty() ? output->Show() : failures.front()->ToString()).CastToCharPtr();
    }

    KnownDocument document;
};
} // namespace

// The method editor writes the first form, the engine the second one.
TEST_F(InteractiveMethod, ReadsItsDeclaration)
{
    // ReturnParm gives the result and doesn't appear among the arguments. Blanks around the colon
    // are accepted, and backquotes keep a name with a comma, `a, b`, in one piece. An empty
    // signature means that the declaration is refused: no colon before the type, a mode other than
    // In or Out, an unknown type, or no text.
    const struct {
        const char *declaration, *signature;
    } cases[] = {
        {"(ReturnParm:#Out Length,x:#In Real,y:#Out Length) : Length", "m (x: Real, y: out Length): Length"},
        {"(ReturnParm :  #Out Length,`a, b` :  #In Real) : Length\n", "m (a, b: Real): Length"},
        {"(ReturnParm:#Out Length) : Length", "m (): Length"},
        {"(x:#In Real) : VoidType", "m (x: Real): VoidType"},
        {"(ReturnParm:#Out Length,x Real) : Length", ""},
        {"(ReturnParm:#Out Length,x:#InOut Real) : Length", ""},
        {"(ReturnParm:#Out Length,x:#In Missing) : Length", ""},
        {"(ReturnParm:#Out Length,x:#In Real) : Missing", ""},
        {"", ""},
    };
    for (const auto& row : cases) {
        const QarIZebSignature_var signature = Make("m", row.declaration, "")->BuildMethodSignature();
        EXPECT_STREQ(signature ? signature->Show().CastToCharPtr() : "", row.signature) << row.declaration;
    }
    EXPECT_FALSE(Make("m", "(ReturnParm:#Out Length) : Length", "", 1)->BuildMethodSignature()) << "called on nothing";
}

TEST_F(InteractiveMethod, IsCalledAsAFunctionOrAsAMethod)
{
    document.AddLength("Width", 0.02);
    Publish(Make("Twice", "(ReturnParm:#Out Length,x:#In Length) : Length", "ReturnParm = 2*x"));
    Publish(Make("Grown", "(ReturnParm:#Out Length,x:#In Length,by:#In Length) : Length", "ReturnParm = x + by", 1));
    // Lengths are kept in metres, so Width is 20mm. Twice(Width) gives 40mm, Twice of that 80mm,
    // and the sum is 120mm.
    EXPECT_EQ(Compute("Twice(Width) + Twice(Twice(Width))"), "120mm");
    EXPECT_EQ(Compute("Width.Grown(5mm)"), "25mm");
    EXPECT_EQ(Compute("Twice(2*Width)"), "80mm");
    // Here the argument has the wrong unit and the message ends with the method's name. Below, the
    // argument fits but the whole formula is an area put into a length, so no method is named.
    EXPECT_EQ(Compute("Twice(Width*Width)"),
              "Line 1: The units don't fit: Length and Area. The text is used all the same, as if 5m were 5m2. Twice");
    EXPECT_EQ(Compute("Twice(Width)*Width"),
              "Line 1: The units don't fit: Area and Length. The text is used all the same, as if 5m2 were 5m.");
}

TEST_F(InteractiveMethod, WritesItsOutArguments)
{
    const QarIZebParm_var width = document.AddLength("Width", 0.02), half = document.AddLength("Half", 0);
    // The result leaves through y, so the declaration does without ReturnParm. A ReturnParm of
    // type VoidType, as in "Third" below, is accepted as well.
    Publish(Make("Halve", "(x:#In Length,y:#Out Length) : VoidType", "y = x/2"));
    document.AddRule("Halve(Width, Half)");
    EXPECT_EQ(half->Show(), "10mm");
    // The rule runs again by itself when its input changes: 30mm / 2 gives 15mm.
    width->Valuate(0.03);
    EXPECT_EQ(half->Show(), "15mm");

    Publish(Make("Third", "(ReturnParm:#Out VoidType,x:#In Length,y:#Out Length) : VoidType", "y = x/3"));
    const QarIZebParm_var third = document.AddLength("Part", 0);
    document.AddRule("Third(Width, Part)");
    EXPECT_STREQ(third->Show().CastToCharPtr(), "10mm");
}

TEST_F(InteractiveMethod, MayCallItself)
{
    // Made and published with an empty body first, because the real body calls "Fibonacci" and the
    // name has to be known by then.
    const auto method = Make("Fibonacci", "(ReturnParm:#Out Length,n:#In Real) : Length", "");
    Publish(method);
    QarIZebExpression_var(method)->SetBody(
        "(ReturnParm:#Out Length,n:#In Real) : Length",
        "if n < 2 { ReturnParm = 1mm } else { ReturnParm = Fibonacci(n - 1) + Fibonacci(n - 2) }");
    // The values for 0 and 1 are 1mm. From there the sums go 2, 3, 5, 8, 13, 21, 34, 55 and, for n
    // = 10, 89mm.
    EXPECT_EQ(Compute("Fibonacci(10)"), "89mm");

    // Without the condition the calls have no end. This must come back as an error and not exhaust
    // the stack. Each Compute adds a formula to the document, so the second one is called
    // "Formula.2".
    QarIZebExpression_var(method)->SetBody("(ReturnParm:#Out Length,n:#In Real) : Length",
                                           "ReturnParm = Fibonacci(n - 1) + Fibonacci(n - 2)");
    EXPECT_EQ(Compute("Fibonacci(10)"), "Line 1: The formula \"Formula.2\" failed.\n"
                                        "Line 1 of the method \"Fibonacci\": The text runs itself again and again.");

    const char* declaration = "(ReturnParm:#Out Length) : Length";
    // Both are published before either gets its body, since each body names the other method.
    const auto there = Make("There", declaration, ""), back = Make("Back", declaration, "");
    for (const auto& each : {there, back}) Publish(each);
    // The empty lines put the calls on different lines, 3 in "There" and 2 in "Back", so the
    // message shows which of the two calls was stopped.
    QarIZebExpression_var(there)->SetBody(declaration, "\n\nReturnParm = Back()");
    QarIZebExpression_var(back)->SetBody(declaration, "\nReturnParm = There()");
    EXPECT_EQ(Compute("There()"), "Line 1: The formula \"Formula.3\" failed.\n"
                                  "Line 2 of the method \"Back\": The text runs itself again and again.");
}

TEST_F(InteractiveMethod, IsNamedByItsErrors)
{
    const char* declaration = "(ReturnParm:#Out Length,x:#In Length,by:#In Real) : Length";
    document.AddLength("Width", 0.02);
    // "Divided" fails on its second line, after the declaration of a variable. "Forgotten" runs
    // without an error but leaves ReturnParm unset. "Broken" has a body that can't be read, which
    // comes to light when it is called. Its formula has number 3 because the one for "Forgotten"
    // counts too.
    const struct {
        const char *name, *body, *error;
    } cases[] = {
        {"Divided", "let a (Real)\nReturnParm = x/by",
         "Line 1: The formula \"Formula.1\" failed.\nLine 2 of the method \"Divided\": Division by zero."},
        {"Forgotten", "let a (Real)", ""},
        {"Broken", "ReturnParm = = x",
         "Line 1: The formula \"Formula.3\" failed.\n"
         "It comes from: Broken(Width,0). The cause: \"Broken\" can't be evaluated."},
    };
    for (const auto& row : cases) {
        Publish(Make(row.name, declaration, row.body));
        EXPECT_EQ(Compute((row.name + std::string("(Width, 0)")).c_str()), row.error);
    }
}

TEST_F(InteractiveMethod, ComesBackToThoseWhoCallIt)
{
    document.AddLength("Width", 0.02);
    const QarISpecObject_var method = Make("Same", "(ReturnParm:#Out Length,x:#In Length) : Length", "ReturnParm = x");
    Publish(method);
    // Keeps the making of the method out of the step that Undo takes back below.
    document.Get().CloseUndoStep();
    QarDelete(method);
    // The dictionary still knows the name, so the formula can be read. It fails when it runs,
    // because there is no method left to call.
    EXPECT_EQ(Compute("Same(Width)"), "Line 1: The formula \"Formula.1\" failed.\n"
                                      "It comes from: Same(Width). The cause: \"Same\" can't be evaluated.");
    document.Get().CloseUndoStep();
    document.Get().Undo();
    EXPECT_EQ(Compute("Same(Width)"), "20mm");
    document.SaveAndReopen();
    // After loading, the call has to find the method that came from the file, since the earlier
    // object went with the closed document.
    EXPECT_EQ(Compute("Same(Width)"), "20mm");
}

// Texts know the signature that it had first.
TEST_F(InteractiveMethod, RefusesCallsWithoutTheArgumentsThatItHasNow)
{
    document.AddLength("Width", 0.02);
    const auto method = Make("Grown", "(ReturnParm:#Out Length,x:#In Length) : Length", "ReturnParm = 2*x");
    Publish(method);
    QarIZebExpression_var(method)->SetBody("(ReturnParm:#Out Length,x:#In Length,by:#In Length) : Length",
                                           "ReturnParm = x + by");
    // One argument still fits the published signature, so the text is accepted. The mismatch is
    // noticed when the method runs and wants two.
    EXPECT_EQ(Compute("Grown(Width)"), "Line 1: The formula \"Formula.1\" failed.\n"
                                       "It comes from: Grown(Width). The cause: The number of arguments is wrong.");
}

// What the suite's other libraries do with a method.
TEST_F(InteractiveMethod, RunsForOthers)
{
    const QarIZebFunction_var method =
        Make("Twice", "(ReturnParm:#Out Length,x:#In Length) : Length", "ReturnParm = 2*x");
    const QarIZebParm_var x = document.AddLength("x", 0.01), result = document.AddLength("result", 0);
    QarListValQarBaseUnknown_var arguments = {x};
    method->Run(&arguments, result, nullptr);
    EXPECT_EQ(result->Show(), "20mm");
    // The run must hand the caller's list back as it was. Such lists count from 1, so the first
    // argument is arguments[1].
    EXPECT_EQ(arguments.Size(), 1);
    EXPECT_EQ(arguments[1], x);

    const QarIZebExpression_var expression = method;
    const QarIZebRelation_var relation = method;
    EXPECT_EQ(expression->Type(), QarZebContext::ProgramType);
    EXPECT_EQ(relation->Type(), QarZebContext::ProgramType);
    EXPECT_EQ(expression->Show(), "(ReturnParm:#Out Length,x:#In Length) : Length");

    const QarErrorScope errors(QarErrorScope::Forget);
    // The first line would give 10mm, then the second fails. The result keeps the 20mm of the
    // earlier run, so a failed run hands over no half-finished value.
    expression->SetBody(expression->Show(), "ReturnParm = x\nReturnParm = x/0");
    method->Run(&arguments, result, nullptr);
    EXPECT_EQ(result->Show(), "20mm") << "after an error";
}

// The factory makes it as it makes actions.
TEST_F(InteractiveMethod, MadeAsARelationUsesParametersOfItsDocument)
{
    document.AddLength("Total", 0.01);
    const QarIZebSignature_var signature =
        QarZebMethodFactory::myFactory_.CreateFunction("", QarParmDictionary::VoidType);
    signature->AddArgument(
        QarZebMethodFactory::myFactory_.CreateArg("x", QarParmDictionary::LengthType, QarIZebArg::In));
    // The body names Total, which is no argument. It is found among these candidates.
    QarListValQarBaseUnknown_var candidates = document.Parameters();
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    // CreateMethod is called on the class behind the factory interface, hence the cast.
    const QarIZebRelation_var relation = QarCast<QarZebRelationFactory>(factory)->CreateMethod(
        "", "", "", signature, &candidates, "Total = Total + x", document.Get().GetLiteralsRoot(), QarZeb::True);
    document.Get().GetLiteralsRoot()->Append(relation);
    const QarIJuxInteractiveFunction_var method = relation;
    method->WriteMethodName("Add");
    Publish(method);
    QarListValQarBaseUnknown_var values = {document.AddLength("Width", 0.02)};
    // Total starts at 10mm and grows by the 20mm of Width with each run. There is no result to
    // receive, so none is passed.
    for (const char* total : {"30mm", "50mm"}) {
        QarIZebFunction_var(method)->Run(&values, NULL_var, nullptr);
        EXPECT_STREQ(document.Find("Total")->Show().CastToCharPtr(), total);
    }
    document.SaveAndReopen();
    KnownDocument caller;
    caller.AddLength("Height", 0.005);
    // The rule stands in another document, yet it changes Total in the method's own one. The 50mm
    // survived saving, and 2 * 5mm makes it 60mm.
    caller.AddRule("Add(2*Height)");
    EXPECT_STREQ(document.Find("Total")->Show().CastToCharPtr(), "60mm");
}

TEST_F(InteractiveMethod, OfALoadedDocumentStartsNoScriptUnasked)
{
    // Gives 1 if the script ran and 0 if it didn't. Each call uses a new document, so Count starts
    // from 0 again.
    const auto countScripts = [](const char* call) {
        KnownDocument caller;
        const QarErrorScope errors(QarErrorScope::Forget);
        const QarIZebParm_var count = caller.AddReal("Count", 0);
        caller.AddRule(call);
        return count->Value()->AsReal();
    };
    // The script knows y under the name p. Setting p to 1 therefore reaches Count through the
    // method's out argument.
    Publish(
        Make("Start", "(y:#Out Real) : VoidType", "let b (Boolean) b = CallJUXVB(\"p = 1\nEnd Sub\", \"\", y, \"p\")"));
    EXPECT_EQ(countScripts("Start(Count)"), 1);
    // Set before the document is opened again, so that it already holds when the method is loaded.
    const ScriptSetting refuse(3);
    document.SaveAndReopen();
    // The calling document is new and wasn't loaded, as in the first call. What makes the
    // difference is the method, which now comes from a loaded document.
    EXPECT_EQ(countScripts("Start(Count)"), 0);
    QarListValQarBaseUnknown_var records;
    QarJuxScriptSecurityManager::GetObjectW()->GetUnsafeFeatures(records);
    EXPECT_EQ(records.Size(), 1) << "the user sees it before it tries";
}
