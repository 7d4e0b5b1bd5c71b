/*
 * Tests the built-in methods that describe, update, delete or extend an object. The small classes
 * at the top play objects and types that react in a set way, such as one that reports a removal
 * that never happens. Each method is called through a term built from its operands; Call gives the
 * result, while ErrorsOf gives the causes of what went wrong. Operands are kept in variables where
 * a test has to see what the call did to them.
 */
#include "BuiltinCall.h"
#include "LifeCycleObject.h"
#include "QarDuvErrorManager.h"
#include "QarIAlias.h"
#include "QarIInstance.h"
#include "QarIInstanciation.h"
#include "QarIParmPublisher.h"
#include "QarIZebSolve.h"
#include "QarInstanciationContextImpl.h"
#include "QarMetaClass.h"
#include "QarZebAttributesTypeImpl.h"
#include "QarZebEngine.h"
#include "QarZebEquationContext.h"
#include "QarZebSetting.h"
#include "TestBox.h"
#include "TestFeature.h"

using namespace Tree;

// A table whose name tells whether it can be solved.
class TestTable : public virtual QarIZebSolve
{
    QAR_CLASS(TestTable, QarBaseUnknown, QarIZebSolve)
  public:
    // S_FALSE counts as success for the usual HRESULT macros, yet Update has to report it as a
    // failure, so a plain test for success wouldn't do.
    HRESULT Solve() override { return QarISpecObject_var(this)->GetName() == "Good" ? S_OK : S_FALSE; }
};
QAR_EXTENSION(TestTable, "TestTable");

// Claims to be deleted.
class TestRoot : public virtual LifeCycleObject
{
    QAR_CLASS(TestRoot, QarBaseUnknown, LifeCycleObject)
  public:
    // Reports success and removes nothing, so Delete can't go by the returned code alone and has
    // to find out whether the object is really gone.
    HRESULT remove(int) override { return S_OK; }
};
QAR_EXTENSION(TestRoot, "TestRoot");

// Adds boxes to everything but boxes.
class TestExtensionType : public QarZebAttributesTypeImpl, public virtual QarIInstanciation
{
    QAR_CLASS(TestExtensionType, QarZebAttributesTypeImpl, QarIInstanciation)
  public:
    TestExtensionType()
        : QarZebAttributesTypeImpl("TestExtension", "TestExtension", QarZeb::False, QarParmDictionary::FeatureType)
    {
    }
    HRESULT Instanciate(const QarIInstance_var& destination, const QarUnicodeString&, QarIInstance_var& instance,
                        const QarInstanciationContextImpl&) override
    {
        // Refusing boxes gives the tests a destination that fails although the type exists and can
        // make extensions.
        if (QarCast<TestBox>(destination)) return E_FAIL;
        // The new box carries this type, by which the test recognises it.
        instance = QarMake<TestBox>(QarIType_var(this));
        return S_OK;
    }
};

namespace
{
QarIZebTerm_var Text(const char* text) { return Of(Values().CreateString("", text)); }
QarIZebTerm_var Object(const QarBaseUnknown_var& object) { return Of(Values().CreateObjectReference(object)); }

QarIZebParm_var Call(const char* method, std::initializer_list<QarIZebTerm_var> operands)
{
    return Evaluate(Builtin(QarIZebSignature::MethodMode, method, operands));
}

// The causes that the call reports, each a line; empty when all went well.
QarUnicodeString ErrorsOf(const char* method, std::initializer_list<QarIZebTerm_var> operands)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    Call(method, operands);
    QarUnicodeString causes;
    for (const QarJUXError* error : QarDuvErrorManager::Instance()->ErrorList("QarDuvEvaluationError")) {
        const QarUnicodeString text = error->ToString();
        // Cuts off the first line of an error and keeps the rest. For "first\nsecond" the line
        // break is at 5, so the part from 6 on, "second", is added.
        causes += text.SubString(text.SearchSubString("\n") + 1, -1);
    }
    return causes;
}
} // namespace

TEST(ObjectFunction, TellsNameAndKind)
{
    const QarISpecObject_var hole = MakeFeature("TestHole", "Hole");
    // The alias goes before the name "Hole" in the result of Name.
    QarIAlias_var(hole)->SetAlias("Bore");
    EXPECT_EQ(Call("Name", {Object(hole)})->Show(), "Bore");
    EXPECT_EQ(Call("Name", {Object(QarMake<TestBox>())})->Show(), "");

    // A hole counts as its own type and as each type above it. A type that doesn't exist, such as
    // "Bolt", gives false just like one that doesn't match.
    const struct {
        const char *type, *isOfType;
    } cases[] = {
        {"TestHole", "true"}, {"TestShape", "true"}, {"Feature", "true"}, {"List", "false"}, {"Bolt", "false"}};
    for (const auto& [type, isOfType] : cases) {
        EXPECT_EQ(Call("IsSupporting", {Object(hole), Text(type)})->Show(), isOfType) << type;
        EXPECT_EQ(Call("IsASortOf", {Object(hole), Text(type)})->Show(), isOfType) << type;
    }
}

TEST(ObjectFunction, TellsThePlaceInTheDocument)
{
    const QarISpecObject_var plate = MakeFeature("TestShape", "Plate"), hole = MakeFeature("TestHole", "Hole", plate),
                             thread = MakeFeature("TestSlot", "Thread", hole);
    QarIAlias_var(thread)->SetAlias("M8");
    // Id and AbsoluteId keep to the stored name and pass over the alias "M8", unlike Name.
    EXPECT_EQ(Call("Id", {Object(thread)})->Show(), "Thread");
    EXPECT_EQ(Call("AbsoluteId", {Object(thread)})->Show(), "\\Plate\\Hole\\Thread") << "the file has no name yet";
    // Ownership reaches over several levels, from thread through hole to plate. No object owns
    // itself, and an owner isn't owned by its part.
    const struct {
        QarISpecObject_var object, owner;
        const char* isOwned;
    } cases[] = {{thread, hole, "true"}, {thread, plate, "true"}, {thread, thread, "false"}, {plate, thread, "false"}};
    for (const auto& [object, owner, isOwned] : cases)
        EXPECT_EQ(Call("IsOwnedBy", {Object(object), Object(owner)})->Show(), isOwned)
            << object->GetName().CastToCharPtr();
}

TEST(ObjectFunction, UpdatesWhatCanBeSolved)
{
    const QarIZebTerm_var shape = Object(MakeFeature("TestShape", "Plate"));
    EXPECT_EQ(ErrorsOf("Update", {Object(MakeFeature("TestTable", "Good"))}), "");
    EXPECT_EQ(ErrorsOf("Update", {Object(MakeFeature("TestTable", "Bad"))}), "The object Bad could not be updated.");
    EXPECT_EQ(ErrorsOf("Update", {shape}), "The object Plate is of a kind that a relation can't update.");
    // While this setting is in force, the same call on the same shape passes without an error.
    const QarZebSetting current(QarJuxVersion17, 1);
    EXPECT_EQ(ErrorsOf("Update", {shape}), "");
}

TEST(ObjectFunction, DeletesAnObjectAndForgetsIt)
{
    const QarISpecObject_var plate = MakeFeature("TestShape", "Plate"), hole = MakeFeature("TestHole", "Hole", plate);
    // Two separate references to one object. Delete sees only the first and unsets it; the second
    // was no operand of the call and still has to show "NULL" instead of leading to a deleted
    // object.
    const QarIZebTerm_var argument = Object(hole), other = Object(hole);
    EXPECT_EQ(ErrorsOf("Delete", {argument}), "");
    EXPECT_TRUE(hole->IsNull());
    EXPECT_FALSE(argument->Result()->IsSet());
    EXPECT_EQ(other->Result()->Show(), "NULL");
    EXPECT_FALSE(other->Result()->IsSet());
    QarListValQarISpecObject_var children;
    // The parent must have let go of the hole too, so its list of children is checked.
    QarIParmPublisher_var(plate)->GetDirectChildren(nullptr, children);
    EXPECT_EQ(children.Size(), 0);

    // One object claims to be removed and stays, the other is a plain box. In both cases the call
    // must report an error and leave the object in its operand.
    for (const QarBaseUnknown_var& lasting :
         {QarBaseUnknown_var(MakeFeature("TestRoot", "Root")), QarBaseUnknown_var(QarMake<TestBox>())}) {
        const QarIZebTerm_var kept = Object(lasting);
        EXPECT_GE(ErrorsOf("Delete", {kept}).SearchSubString("can't be deleted."), 0);
        EXPECT_TRUE(kept->Result()->Value()->AsObject() == lasting);
    }
}

TEST(ObjectFunction, AddsAnExtension)
{
    // The type has to be in the dictionary before the call, which finds it by its name.
    QarZebEquationContext::GetDictionary()->AddType(QarMake<TestExtensionType>());
    const QarIZebTerm_var hole = Object(MakeFeature("TestHole", "Hole")), box = Object(QarMake<TestBox>());
    const QarIInstance_var added = Call("AddExtension", {hole, Text("TestExtension")})->Value()->AsObject();
    EXPECT_EQ(QarTake(added->Type())->Name(), "TestExtension");

    // Three ways to fail: a name without a type, a type that can't make extensions, and a type
    // whose Instanciate refuses the destination. The box has no name, which leaves two blanks in a
    // row in the last text.
    const struct {
        QarIZebTerm_var object;
        const char *type, *error;
    } cases[] = {
        {hole, "Bolt", "The type \"Bolt\" can't be added to an object: there is no such type."},
        {hole, "TestHole", "The type \"TestHole\" can't be added to an object: it makes no extensions."},
        {box, "TestExtension", "The object  doesn't take the type \"TestExtension\"."},
    };
    for (const auto& [object, type, error] : cases)
        EXPECT_EQ(ErrorsOf("AddExtension", {object, Text(type)}), error) << type;
}
