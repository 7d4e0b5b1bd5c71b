/*
 * Tests two visitors over small feature trees: one follows a path of names, separated by
 * backslashes, to an object or parameter; the other gathers what fits a type and an optional
 * condition. The path tests run Find and then ask the same visitor what it learned: the product it
 * ended in, the name it stopped at, or a corrected path. For the query test, Condition wraps a C++
 * function in an expression procedure, whose evaluator judges the candidates while VisitChildren
 * walks the tree.
 */
#include "ExpressionTree.h"
#include "QarIParmPublisher.h"
#include "QarJuxPathVisitor.h"
#include "QarJuxQueryVisitor.h"
#include "QarZebEvalContextSimple.h"
#include "TestFeature.h"

#include <gtest/gtest.h>

using namespace Tree;

namespace
{
// plate
//   hole: depth, slot "inner"
//   slot "inner": depth
struct Plate {
    // Members are initialised in the order of declaration, so a parent must stand before the
    // features made in it: plate, then hole, then holeSlot.
    QarISpecObject_var plate = MakeFeature("TestShape", "Plate"), hole = MakeFeature("TestHole", "Hole", plate),
                       holeSlot = MakeFeature("TestSlot", "Inner", hole),
                       slot = MakeFeature("TestSlot", "Inner", plate);
    // The limit of 0.015 in IsDeep lies between these two depths, so exactly one of them passes.
    QarIZebParm_var holeDepth = MakeStoredLength("Depth", 0.01, hole),
                    slotDepth = MakeStoredLength("Depth", 0.02, slot);
};

QarIType_var Type(const char* name) { return QarParmDictionary::FindType(name); }
} // namespace

TEST(PathVisitor, FollowsNamesToAnObjectOrValue)
{
    const Plate model;
    // An empty type name accepts whatever the path leads to, and Real accepts a Length. Names must
    // match exactly, so "hole" fails, as do the empty parts left by a trailing or doubled
    // separator. "Slot" fails because it is part of a type here, not a name. "Depth" alone reaches
    // the hole's parameter although the plate has no such child of its own.
    const struct {
        const char *path, *type;
        QarBaseUnknown_var found;
    } cases[] = {
        {"Hole", "", model.hole},
        {"Hole\\Inner", "", model.holeSlot},
        {"Hole\\Inner", "TestSlot", model.holeSlot},
        {"Hole\\Inner", "TestHole", NULL_var},
        {"Inner", "TestShape", model.slot},
        {"hole", "", NULL_var},
        {"Hole\\", "", NULL_var},
        {"Hole\\\\Inner", "", NULL_var},
        {"", "", NULL_var},
        {"Hole\\Depth", "Length", model.holeDepth},
        {"Inner\\Depth", "Real", model.slotDepth},
        {"Depth", "Length", model.holeDepth},
        {"Hole\\Width", "Length", NULL_var},
        {"Slot\\Depth", "Length", NULL_var},
    };
    for (const auto& row : cases) {
        // Starts non-null, so the rows that expect null also prove that a failing Find clears its
        // result.
        QarBaseUnknown_var found = model.plate;
        const HRESULT status = QarJuxPathVisitor(Type(row.type), row.path, model.plate).Find(found);
        EXPECT_TRUE(found == row.found) << row.path << " of type " << row.type;
        EXPECT_EQ(SUCCEEDED(status), !!row.found) << row.path;
    }
    // Without an object to start from, Find must report failure.
    QarBaseUnknown_var found;
    EXPECT_EQ(QarJuxPathVisitor(NULL_var, "Hole", NULL_var).Find(found), E_FAIL);
}

// What a product publishes may lie in a child that bears its name, which the path doesn't repeat.
TEST(PathVisitor, EntersProducts)
{
    // Two products named Engine are nested, but the path names just one. The bore lies in the
    // inner one, so the visitor has to step through both.
    const QarISpecObject_var car = MakeFeature("AssemblyProduct", "Car"),
                             engine = MakeFeature("AssemblyProduct", "Engine", car),
                             inner = MakeFeature("AssemblyProduct", "Engine", engine),
                             hole = MakeFeature("TestHole", "Bore", inner);
    QarJuxPathVisitor visitor(Type("TestHole"), "Engine\\Bore", car);
    QarBaseUnknown_var found;
    EXPECT_EQ(visitor.Find(found), S_OK);
    EXPECT_TRUE(found == hole);
    // The product reported is the innermost one entered, not the outer Engine of the same name.
    EXPECT_TRUE(visitor.GetPrd() == inner);

    QarJuxPathVisitor missing(NULL_var, "Engine\\Gear\\Tooth", car);
    EXPECT_EQ(missing.Find(found), E_FAIL);
    // The name kept is the first one that could not be followed; Tooth was not reached.
    EXPECT_EQ(missing.GetCurrentName(), "Gear");
}

TEST(PathVisitor, AddsOneMissingName)
{
    const Plate model;
    // The full path to the end is Hole\Inner\Groove\End; the rows leave out parts of it.
    const QarISpecObject_var groove = MakeFeature("TestSlot", "Groove", model.holeSlot),
                             end = MakeFeature("TestSlot", "End", groove);
    // The first two rows lack only Inner, which is put back in its place. A path that ends in
    // another name than the target's is not repaired. The last row is complete and comes back
    // unchanged, with success.
    const struct {
        const char* path;
        QarBaseUnknown_var target;
        const char* corrected;
    } cases[] = {
        {"Hole\\Groove\\End", end, "Hole\\Inner\\Groove\\End"},
        {"Hole\\Groove", groove, "Hole\\Inner\\Groove"},
        {"Hole\\Groove", end, "wrong"},
        {"Hole\\End", end, "wrong"}, // two are missing
        {"Hole\\Groove\\Start", end, "wrong"},
        {"Hole\\Inner", model.holeSlot, "Hole\\Inner"},
    };
    for (const auto& row : cases) {
        QarJuxPathVisitor visitor(NULL_var, row.path, model.plate);
        QarBaseUnknown_var found;
        // The status is ignored because a row may leave out a name on purpose; CorrectPath is then
        // asked of the same visitor.
        visitor.Find(found);
        // A marker that must survive a failure: the path may be written only when CorrectPath
        // succeeds.
        QarUnicodeString path = "wrong";
        const HRESULT status = visitor.CorrectPath(path, row.target);
        EXPECT_EQ(path, row.corrected) << row.path << ": " << path.CastToCharPtr();
        EXPECT_EQ(SUCCEEDED(status), !(path == "wrong")) << row.path;
    }
}

namespace
{
// A check as a parser builds it: a function of x.
class Condition
{
  public:
    // Builds two signatures with the same argument x. "check" belongs to the procedure, whose body
    // is a single call of "test", and "test" runs the C++ function. The type must suit what is
    // visited, such as Length for parameters.
    Condition(const char* type, QarZebEvaluationFunction body)
    {
        const QarIZebType_var argument = QarParmDictionary::FindType(type);
        const QarIZebSignature_var check = Signatures().CreateFunction("check", QarParmDictionary::BooleanType);
        check->AddArgument(Signatures().CreateArg("x", argument, QarIZebArg::In));
        procedure_ = Nodes().CreateProcedure(check, QarZebContext::ConstraintType);

        const QarIZebSignature_var function = Signatures().CreateFunction("test", QarParmDictionary::BooleanType);
        function->AddArgument(Signatures().CreateArg("x", argument, QarIZebArg::In));
        QarCast<QarZebSignature>(function)->SetEvaluator(QarMake<QarZebEvaluatorFct>(body, nullptr));
        // Lists count from 1, so this is x, the procedure's one formal variable, handed on to
        // "test".
        procedure_->AddSubExpr(Call(function, {(*procedure_->FormalVars())[1]}));
        evaluator = Nodes().CreateEvaluator(QarCast<QarZebTerm>(procedure_));
    }

    QarIZebEvaluator_var evaluator;

  private:
    // Held beside the evaluator made from it, so the expression tree lasts as long as the
    // Condition.
    QarIZebTerm_var procedure_;
};

// The argument is a parameter that holds the visited object, so the object must first be taken out
// of its value. Parameters count as children too: the plate's slot passes through its Depth alone,
// while the hole's slot has nothing and fails.
void HasChildren(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    const QarIParmPublisher_var object = QarIZebParm_var((*arguments)[1])->Value()->AsObject();
    QarListValQarISpecObject_var children;
    object->GetDirectChildren(nullptr, children);
    result->Valuate(QarZeb::Boolean(children.Size() > 0));
}

void IsDeep(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    result->Valuate(QarZeb::Boolean(Number(arguments, 1) > 0.015));
}
} // namespace

TEST(QueryVisitor, CollectsWhatIsOfTheTypeAndSatisfiesTheCondition)
{
    const Plate model;
    const Condition hasChildren("Feature", &HasChildren), isDeep("Length", &IsDeep);
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    // The plate itself is in no expected list, since the walk starts with its children. "deep"
    // drops the hole's 0.01 and keeps the slot's 0.02. An empty type name collects nothing here,
    // unlike in the path visitor, where it accepts anything.
    const struct {
        const char *name, *type;
        QarIZebEvaluator_var condition;
        QarListValQarBaseUnknown_var found;
    } cases[] = {
        {"all", "TestShape", NULL_var, {model.hole, model.slot, model.holeSlot}},
        {"one kind", "TestSlot", NULL_var, {model.slot, model.holeSlot}},
        {"with children", "TestShape", hasChildren.evaluator, {model.hole, model.slot}},
        {"parameters", "Length", NULL_var, {model.holeDepth, model.slotDepth}},
        {"deep", "Length", isDeep.evaluator, {model.slotDepth}},
        {"nothing", "String", NULL_var, {}},
        {"no type", "", NULL_var, {}},
    };
    for (const auto& row : cases) {
        QarListValQarBaseUnknown_var found;
        QarJuxQueryVisitor visitor(Type(row.type), row.condition, &context, &found);
        QarIParmPublisher_var(model.plate)->VisitChildren(&visitor, 1);
        // The second walk meets the hole's slot and depth once more; the list must not gain them
        // twice.
        QarIParmPublisher_var(model.hole)->VisitChildren(&visitor, 1); // again
        EXPECT_TRUE(found == row.found) << row.name << ": " << found.Size();
    }
    // With neither a type nor a list to fill, Visit must fail even for a valid object.
    EXPECT_EQ(QarJuxQueryVisitor(NULL_var, NULL_var, nullptr, nullptr).Visit(model.hole), E_FAIL);
}
