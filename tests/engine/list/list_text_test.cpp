/*
 * Checks the list methods that evaluate a text for each item, when that text edits the list or
 * deletes items under way. The texts call Touch, a function declared here that runs whatever a
 * test has stored in a shared hook. A table gives the four methods the same form, so that each
 * test can run through them. The last test compares the trace that such a method writes.
 */
#include "BuiltinCall.h"
#include "LifeCycleObject.h"
#include "QarDuvErrorManager.h"
#include "QarIZebFunctionFactory.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebList.h"
#include "QarZebStream.h"
#include "TestFeature.h"

#include <functional>
#include <sstream>

using namespace Tree;

namespace
{
// Must be set before a text calls Touch, since calling an empty function throws. The tests store
// lambdas that refer to their local variables, so each test has to set its own.
std::function<void()> whenTouched;

// Declares "Touch(x)", which is 1 and does that.
void DeclareTouch()
{
    const QarIZebFunctionFactory_var factory = QarZebGlobalFunctions::GetFunctionFactory();
    const auto body = [](QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*) {
        whenTouched();
        result->Valuate(1.0);
    };
    // The argument is an Object, so that Touch accepts the reals of one test and the features of
    // the other.
    factory->CreateFunction("Touch", QarParmDictionary::RealType, body, nullptr, QarIZebSignature::FunctionMode)
        ->AddArgument(factory->CreateArg("x", "Object", QarIZebArg::In));
}

QarIZebTerm_var Text(const char* text) { return Of(Values().CreateString("", text)); }

QarIList_var ListOf(const QarListValQarBaseUnknown_var& items)
{
    QarIList_var list = QarMake<QarZebList>();
    QarZebList::ConvertCollectionToList(items, list);
    return list;
}

// The list methods that run a text, with one that touches the items.
struct Method {
    const char* name;
    // A plain function pointer suffices because the lambdas below capture nothing, and it lets the
    // table be constexpr.
    QarIZebParm_var (*call)(const QarIZebTerm_var& list, const QarIZebTerm_var& type);
};
QarIZebParm_var Call(const char* method, std::initializer_list<QarIZebTerm_var> operands)
{
    return Evaluate(Builtin(QarIZebSignature::MethodMode, method, operands));
}
constexpr Method methods[] = {
    {"Compute",
     [](const QarIZebTerm_var& list, const QarIZebTerm_var& type) {
         // Compute writes its result into the last operand, so the total is created here and
         // returned in place of what the call gives.
         const QarIZebParm_var total = Values().CreateReal("", 0);
         Call("Compute", {list, Text("+"), type, Text("Touch(x)"), Of(total)});
         return total;
     }},
    {"Apply",
     [](const QarIZebTerm_var& list, const QarIZebTerm_var& type) {
         // Touch gives 1, so the condition is false and the block doesn't run. The condition alone
         // does the touching.
         return Call("Apply", {list, type, Text("if Touch(x) > 1 { let a = 1 }")});
     }},
    {"Extract",
     [](const QarIZebTerm_var& list, const QarIZebTerm_var& type) {
         return Call("Extract", {list, type, Text("Real"), Text("y = Touch(x)")});
     }},
    {"Sort",
     [](const QarIZebTerm_var& list, const QarIZebTerm_var& type) {
         return Call("Sort", {list, Text("<"), type, Text("Real"), Text("y = Touch(x)")});
     }},
};
} // namespace

TEST(ListText, MayEditTheList)
{
    DeclareTouch();
    for (const Method& method : methods) {
        const QarIZebParm_var one = Values().CreateReal("", 1), two = Values().CreateReal("", 2);
        const QarIList_var list = QarMake<QarZebList>();
        // One edit takes away the items still to come, the other adds one with each touch. The
        // count must be 2 in both cases, so a method has to work on the items that it began with;
        // following the growing list would never end.
        const std::function<void()> edits[] = {[&] { list->RemoveAll(); }, [&] { list->SetItem(0, one); }};
        for (const auto& edit : edits) {
            // The previous edit left the list empty or longer, so it is filled again.
            list->RemoveAll();
            for (const QarIZebParm_var& item : {one, two}) list->SetItem(0, item);
            int touched = 0;
            whenTouched = [&] {
                ++touched;
                edit();
            };
            method.call(Of(list), Text("Real"));
            EXPECT_EQ(touched, 2) << method.name;
        }
    }
}

TEST(ListText, MayDeleteItems)
{
    DeclareTouch();
    for (const Method& method : methods) {
        const QarISpecObject_var first = MakeFeature("TestHole", "First"), second = MakeFeature("TestHole", "Second");
        // The touch for the first item deletes the second feature. The method then finds nothing
        // at position 2 and must report that once instead of using a deleted object.
        whenTouched = [&] { LifeCycleObject_var(second)->remove(0); };
        // Made anew for each method, so that an error of one isn't counted for the next.
        const QarErrorScope scope(QarErrorScope::Forget);
        method.call(Of(ListOf({first, second})), Text("TestHole"));
        const auto errors = QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError");
        ASSERT_EQ(errors.size(), 1) << method.name;
        EXPECT_GE(errors[0]->ToString().SearchSubString("There is no object at position 2"), 0) << method.name;
    }
}

TEST(ListText, IsTracedForEachItem)
{
    const QarIList_var list = ListOf({Values().CreateReal("", 4), Values().CreateReal("", 5)});
    QarUnicodeString trace;
    QarZebOStream::Capture(&trace);
    QarZebExprFactory::ExprFactory->EvaluationTrace(1);
    Call("Extract", {Of(list), Text("Real"), Text("Real"), Text("y = 2*x")});
    // Tracing and capturing end before the local text does, since the stream holds its address.
    QarZebExprFactory::ExprFactory->EvaluationTrace(0);
    QarZebOStream::Capture(nullptr);
    std::istringstream lines(trace.CastToCharPtr());
    std::string found;
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with(">> ")) found += line + "\n";
    EXPECT_EQ(found, ">> Execution of Extract on the 1 nth element of the list 4\n"
                     ">> Result of Extract on the 1 nth element of the list 4 : 8\n"
                     ">> Execution of Extract on the 2 nth element of the list 5\n"
                     ">> Result of Extract on the 2 nth element of the list 5 : 10\n");
}
