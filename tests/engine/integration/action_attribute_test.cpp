#include "KnownDocument.h"
#include "QarGlobalFunctions.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarITypeDictionary.h"
#include "QarIValue.h"
#include "QarIZebArg.h"
#include "QarIZebFunction.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"

#include <gtest/gtest.h>

// Actions and reactions that are made by the names of their types, and then only know what their attributes are given.
namespace
{
QarIZebParmFactory_var Values() { return QarParmDictionary::GetVolatileFactory(); }
QarIZebParm_var Text(const char* text) { return Values()->CreateString("", text); }
QarIZebParm_var List(const QarListValQarBaseUnknown_var& items)
{
    const QarIList_var list = Values()->CreateList("");
    for (const QarBaseUnknown_var& item : items) list->SetItem(0, item);
    return list;
}

QarIInstance_var Make(const QarBaseUnknown_var& place, const char* type)
{
    QarIInstance_var made;
    QarGlobalFunctions::GetTypeDictionary()->InstanciateType(place, "", type, made);
    return made;
}

bool Write(const QarIInstance_var& object, const char* name, const QarIZebParm_var& value)
{
    return SUCCEEDED(object->SetValue(name, value));
}
QarIValue_var Read(const QarIInstance_var& object, const char* name) { return QarTake(object->GetValue(name)); }
QarIList_var ReadList(const QarIInstance_var& object, const char* name) { return Read(object, name)->AsObject(); }
std::string ReadText(const QarIInstance_var& object, const char* name)
{
    return Read(object, name)->AsString().CastToCharPtr();
}

class ActionAttribute : public testing::Test
{
  protected:
    QarIInstance_var Argument(const QarIZebParm_var& parameter, int kind)
    {
        const QarIInstance_var argument = Make(document.Get().Root(), "RelationArgument");
        Write(argument, "Parameter", parameter);
        Write(argument, "Kind", Values()->CreateInteger("", kind));
        return argument;
    }

    // An action that the reaction has from then on.
    QarIInstance_var MakeAction(const QarIInstance_var& reaction, const char* body)
    {
        const QarIInstance_var action = Make(reaction, "OrvelAction");
        EXPECT_TRUE(
            Write(action, "Parameters", List({Argument(widest, QarIZebArg::Out), Argument(width, QarIZebArg::In)})));
        EXPECT_TRUE(Write(action, "Body", Text(body)));
        EXPECT_TRUE(Write(action, "Signature", Text("() : #Void")));
        return action;
    }

    KnownDocument document;
    const QarIZebParm_var width = document.AddLength("Width", 0.001), widest = document.AddLength("Widest", 0.001);
};
} // namespace

TEST_F(ActionAttribute, MakeAReactionThatWorks)
{
    const QarIInstance_var reaction = Make(document.Get().Root(), "OrvelReaction"),
                           action = MakeAction(reaction, "a1 = 2*a2");
    EXPECT_TRUE(Read(reaction, "ReactionAction")->AsObject() == action);
    EXPECT_TRUE(Write(reaction, "SourceList", List({width})));
    EXPECT_TRUE(Write(reaction, "EventsToReact", List({Text("ValueChange")})));
    EXPECT_TRUE(Write(reaction, "Activity", Values()->CreateBoolean("", QarZeb::True)));
    width->Valuate(0.002);
    EXPECT_EQ(widest->Show(), "4mm");

    EXPECT_EQ(ReadText(action, "Body"), "a1 = 2*a2");
    EXPECT_EQ(QarIZebParm_var(Read(action, "Body"))->Name(), "Body");
    EXPECT_EQ(QarIValue_var(QarTake(ReadList(reaction, "EventsToReact")->GetItem(1)))->AsString(), "ValueChange");
    const QarIInstance_var source = QarTake(ReadList(reaction, "SourceList")->GetItem(1));
    EXPECT_TRUE(Read(source, "Parameter") == width);
    for (const char* name : {"SourceList", "EventsToReact", "ReactionAction"})
        EXPECT_TRUE(Write(reaction, name, Read(reaction, name))) << "as it was read: " << name;
    width->Valuate(0.003);
    EXPECT_EQ(widest->Show(), "6mm");
    MakeAction(reaction, "a1 = 3*a2");
    width->Valuate(0.004);
    EXPECT_EQ(widest->Show(), "12mm") << "it runs its new action";
    EXPECT_TRUE(Write(reaction, "SourceList", List({})));
    width->Valuate(0.005);
    EXPECT_EQ(widest->Show(), "12mm") << "it goes by its new sources";
}

TEST_F(ActionAttribute, ThatCannotBeTakenChangesNothing)
{
    const QarIInstance_var reaction = Make(document.Get().Root(), "OrvelReaction");
    Write(reaction, "SourceList", List({width}));
    Write(reaction, "EventsToReact", List({Text("ValueChange")}));
    const QarBaseUnknown_var foreign = Make(document.Get().Root(), "ZNANamedURL");
    const struct {
        const char* name;
        QarIZebParm_var value;
    } cases[] = {
        {"SourceList", List({widest, foreign})}, {"SourceList", List({widest, Values()->CreateReal("", 3)})},
        {"SourceList", Text("Widest")},          {"EventsToReact", List({})},
        {"EventsToReact", List({foreign})},      {"ReactionAction", Text("none")},
        {"ReactionType", Text("none")},
    };
    for (const auto& [name, value] : cases) EXPECT_FALSE(Write(reaction, name, value)) << name;
    EXPECT_EQ(ReadList(reaction, "SourceList")->GetSize(), 1);
    EXPECT_EQ(ReadList(reaction, "EventsToReact")->GetSize(), 1);
}

// The text names the arguments, so that one can't be checked without the other.
TEST_F(ActionAttribute, ATextIsTakenWithTheNextSignature)
{
    const QarIInstance_var action = Make(document.Get().Root(), "OrvelAction");
    Write(action, "Parameters", List({Argument(width, QarIZebArg::Out)}));
    Write(action, "Body", Text("a1 = x"));
    EXPECT_FALSE(Write(action, "Signature", Text("(y : #In Length) : #Void")));
    EXPECT_EQ(ReadText(action, "Body"), "");
    EXPECT_TRUE(Write(action, "Signature", Text("(x : #In Length) : #Void")));
    EXPECT_EQ(ReadText(action, "Body"), "a1 = x");
    EXPECT_TRUE(Write(action, "Signature", Text("(z : #In Length, x : #In Length) : #Void")));
    EXPECT_EQ(ReadText(action, "Body"), "a1 = x") << "a signature alone keeps the text";

    QarListValQarBaseUnknown_var values = {Values()->CreateLength("", 0.005), Values()->CreateLength("", 0.007)};
    QarIZebFunction_var(action)->Run(&values, NULL_var, nullptr);
    EXPECT_EQ(width->Show(), "7mm");
}

// An argument may be called as the text calls its parameters.
TEST_F(ActionAttribute, ATextThatWasReadMeansTheSameWhenItIsWritten)
{
    const QarIZebRelationExp_var action = document.AddAction("a1 : #In Length", "Widest = Width + a1");
    EXPECT_TRUE(Write(action, "Body", Read(action, "Body")));
    EXPECT_TRUE(Write(action, "Signature", Read(action, "Signature")));
    EXPECT_EQ(action->Body(QarZeb::True, NULL_var), "Widest = Width + a1");
}
