#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarIParmPublisher.h"
#include "QarISpecAttribute.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarSolversMediator.h"
#include "QarZebParmFunctions.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

namespace
{
using Objects = QarListValQarBaseUnknown_var;

// The result of a check has the name of the check.
std::string NameOf(const QarIZebParm_var& parameter)
{
    const QarISpecObject_var feature = parameter, father = feature->GetFather();
    return (QarIZebCheck_var(father) ? father : feature)->GetDisplayName().CastToCharPtr();
}

std::string NamesOf(const Objects& parameters)
{
    std::string names;
    for (const QarIZebParm_var parameter : parameters) names += (names.empty() ? "" : " ") + NameOf(parameter);
    return names;
}

// What the mediator answers, in its order.
std::string How(QarSolversMediator& mediator, const QarIZebParm_var& parameter)
{
    Objects inputs;
    mediator.PrepareHowOnly();
    mediator.How(parameter);
    mediator.GetHowResults(&inputs);
    return NamesOf(inputs);
}
std::string WhatIf(QarSolversMediator& mediator, const QarIZebParm_var& parameter)
{
    Objects reached;
    mediator.WhatIf(parameter);
    mediator.GetWhatIfResults(&reached);
    return NamesOf(reached);
}

struct SolversMediator : testing::Test {
    QarVar<QarSolversMediator> Inspect()
    {
        return QarMake<QarSolversMediator>(&document.Get(), QarISpecObject_var(document.Get().Root()));
    }

    KnownDocument document;
    const QarIZebParm_var a = document.AddReal("a", 1), b = document.AddReal("b", 2), c = document.AddReal("c", 3),
                          d = document.AddReal("d", 4);
};
} // namespace

TEST_F(SolversMediator, FollowsRelationsInTheOrderOfTheirParameters)
{
    document.AddFormula(b, "2*d");
    document.AddFormula(a, "b + c");
    document.AddCheck("a > b");
    const auto mediator = Inspect();
    EXPECT_EQ(How(*mediator, a), "d c");
    EXPECT_EQ(How(*mediator, c), "c");

    EXPECT_EQ(WhatIf(*mediator, d), "") << "not prepared";
    mediator->PrepareWhatIfOnly();
    EXPECT_EQ(WhatIf(*mediator, d), "d b a Check.1");
    QarIZebRelation_var(b->Relation())->Desactivate();
    mediator->PrepareWhatIfOnly();
    EXPECT_EQ(WhatIf(*mediator, d), "d");
}

TEST_F(SolversMediator, FindsTheInputsOfAnObject)
{
    const QarISpecObject_var sketch = MakeStored("Sketch", nullptr, "Sketch"),
                             hole = MakeStored("Hole", nullptr, "Hole");
    constexpr int neutral = 0, input = 1;
    const auto connect = [](const QarISpecObject_var& from, const char* name, int kind, int quality,
                            const QarISpecObject_var& to) {
        const QarISpecAttribute_var attribute = from->AddAttribute(name, kind, TCReference, quality);
        QarISpecAttrAccess_var(from)->SetSpecObject(attribute->GetKey(), to);
    };
    connect(hole, "depth", TCReference, input, a);
    connect(hole, "sketch", TCReference, input, sketch);
    connect(hole, "note", TCReference, neutral, d);
    connect(sketch, "sizes", TCList, input, b);
    connect(sketch, "sizes", TCList, input, c);
    document.AddFormula(c, "2*d");
    const auto mediator = Inspect();
    mediator->PrepareHowOnly();
    const QarIZebParm_var reference = QarParmDictionary::GetVolatileFactory()->CreateObjectReference(hole);
    mediator->How(reference);
    Objects inputs;
    mediator->GetHowResults(&inputs);
    EXPECT_EQ(inputs, (Objects{reference, a, b, d}));
}

TEST_F(SolversMediator, PassesEachParameterOnceWhereBranchesJoin)
{
    constexpr int layers = 50; // with two parameters each, and so 2^50 ways

    QarIZebParm_var left = a, right = b;
    for (int i = 1; i <= layers; ++i) {
        const std::string number = std::to_string(i);
        const QarIZebParm_var nextLeft = document.AddReal(("l" + number).c_str(), 0),
                              nextRight = document.AddReal(("r" + number).c_str(), 0);
        const std::string sum = NameOf(left) + " + " + NameOf(right);
        document.AddFormula(nextLeft, sum.c_str());
        document.AddFormula(nextRight, sum.c_str());
        left = nextLeft;
        right = nextRight;
    }
    const auto mediator = Inspect();
    EXPECT_EQ(How(*mediator, right), "a b");
    mediator->PrepareWhatIfOnly();
    mediator->WhatIf(a);
    Objects reached;
    EXPECT_EQ(mediator->GetWhatIfResults(&reached), 1 + 2 * layers);
}

TEST_F(SolversMediator, TellsWhatHasChangedTheNewestFirstAndTheOldValues)
{
    document.AddFormula(b, "2*a");
    document.AddRule("if a > 5 { c = 30 } else { c = 3 }");
    document.AddCheck("b < 10");
    document.Get().CloseUndoStep();
    const auto mediator = Inspect();
    const auto old = [&](const QarIZebParm_var& parameter, int time) {
        const QarIZebInst_var value = mediator->GetOldValue(parameter, time);
        return value ? value->AsReal() : -1;
    };
    mediator->PrepareWhatIfOnly();
    d->Valuate(40.);
    a->Valuate(10.);
    document.Get().CloseUndoStep();
    EXPECT_EQ(WhatIf(*mediator, a), "c Check.1 b a d");
    EXPECT_EQ(old(b, 1), 2);
    EXPECT_EQ(old(b, 2), 20);
    EXPECT_EQ(old(b, 3), -1);
    EXPECT_EQ(WhatIf(*mediator, a), "a b Check.1 c") << "the new value is known now";
    EXPECT_EQ(old(d, 3), 40) << "that of the time before";

    mediator->PrepareWhatIfOnly();
    document.Get().Undo();
    EXPECT_EQ(WhatIf(*mediator, a), "");
}

TEST_F(SolversMediator, HearsOnlyOfTheParametersThatItIsToWatch)
{
    document.AddFormula(b, "2*a");
    const Objects watched = {a, d}, *const nothing = nullptr;
    const auto some = QarMake<QarSolversMediator>(&document.Get(), &watched),
               none = QarMake<QarSolversMediator>(&document.Get(), nothing);
    EXPECT_EQ(WhatIf(*none, a), "a b") << "from the relations";
    some->PrepareWhatIfOnly();
    for (const QarIZebParm_var& parameter : {c, d, a}) parameter->Valuate(9.);
    EXPECT_EQ(WhatIf(*some, a), "a d");
    EXPECT_EQ(WhatIf(*none, a), "");

    QarJUXInspectorWhatIfAgent first(&document.Get(), &watched), second(first), third;
    first.KeepResult(c);
    EXPECT_FALSE(third == first);
    third = first;
    EXPECT_TRUE(third == first && second == first);
    first.PurgeAllParms();
    a->Valuate(10.);
    const auto changedFor = [](QarJUXInspectorWhatIfAgent& agent) {
        Objects changed;
        agent.GetResults(&changed);
        return NamesOf(changed);
    };
    EXPECT_EQ(changedFor(first), "c");
    EXPECT_EQ(changedFor(second), "a");
    EXPECT_EQ(changedFor(third), "a c");
}

TEST_F(SolversMediator, ListsWhatLiesInAnObject)
{
    document.AddFormula(b, "2*a");
    const QarIZebRelation_var rule = document.AddRule("if a > 5 c = d");
    const auto mediator = Inspect();
    const auto listedFor = [&](const QarISpecObject_var& object) {
        mediator->ApplyFilter(object);
        std::string names;
        for (const QarIZebParm_var parameter : std::as_const(*mediator->GetParmList())) {
            const QarISpecObject_var knowledge =
                QarZeb_IsVolatile(parameter) ? parameter->Value()->AsObject() : QarBaseUnknown_var(parameter);
            names += knowledge->GetDisplayName().CastToCharPtr() + std::string(" ");
        }
        return names;
    };
    EXPECT_EQ(listedFor(document.Get().Root()), "a b c d Activity Activity Formula.1 Rule.1 ");
    EXPECT_EQ(listedFor(rule), "Activity a d ");
    EXPECT_EQ(listedFor(a), "");
}

// A formula keeps a list in the place of the deleted one, and that follows the same items.
TEST_F(SolversMediator, FollowsItemsOfADeletedList)
{
    const QarIZebParmFactory_var factory = document.Get().Containers().front();
    const QarIList_var list = factory->CreateList("Items");
    document.Get().GetLiteralsRoot()->Append(list);
    list->SetItem(0, a);
    document.AddFormula(b, "Items.Sum()");
    document.AddFormula(c, "Items.Size()");
    const auto mediator = Inspect();
    mediator->PrepareWhatIfOnly();
    EXPECT_EQ(WhatIf(*mediator, a), "a Items b c");
    document.Get().Root()->Remove(QarISpecObject_var(list));
    EXPECT_EQ(WhatIf(*mediator, a), "a DeletedInput_Items b DeletedInput_Items.2 c");
}

TEST_F(SolversMediator, LeavesOutWhatIsDeletedUntilItComesBack)
{
    document.AddFormula(b, "2*a");
    document.AddFormula(c, "3*a");
    document.Get().CloseUndoStep();
    const auto mediator = Inspect();
    mediator->PrepareWhatIfOnly();
    a->Valuate(10.);
    document.Get().CloseUndoStep();
    document.Get().Root()->Remove(QarISpecObject_var(b));
    document.Get().CloseUndoStep();
    EXPECT_EQ(WhatIf(*mediator, a), "c a");
    EXPECT_EQ(WhatIf(*mediator, b), "");
    EXPECT_EQ(How(*mediator, b), "");

    document.Get().Undo();
    mediator->PrepareWhatIfOnly();
    a->Valuate(11.);
    EXPECT_EQ(WhatIf(*mediator, a), "c b a");
}

TEST_F(SolversMediator, FollowsRelationsOfOtherDocuments)
{
    QarDocument* product = QarDocumentServices::New("QarProduct");
    const QarIZebParm_var total = MakeLength(*product, "total", 0),
                          shown = QarJuxServices::CreateProxyFromParameter(product->Root(), a);
    MakeSum(*product, "Sum", {shown}, total)->Activate();
    document.AddFormula(a, "b + c");
    const auto mediator = Inspect();
    mediator->PrepareWhatIfOnly();
    EXPECT_EQ(WhatIf(*mediator, b), "b a total");
    EXPECT_EQ(How(*mediator, total), "b c");
    mediator->PrepareWhatIfOnly();
    QarDocumentServices::Remove(product);
    EXPECT_EQ(WhatIf(*mediator, b), "b a");
}

TEST_F(SolversMediator, HasNoAnswersOnceTheDocumentIsClosed)
{
    QarDocument* closed = QarDocumentServices::New("QarPart");
    const QarIZebParm_var length = MakeLength(*closed, "length", 1);
    const auto mediator = QarMake<QarSolversMediator>(closed, QarISpecObject_var(closed->Root()));
    mediator->PrepareWhatIfOnly();
    length->Valuate(2.);
    QarDocumentServices::Remove(closed);
    EXPECT_EQ(WhatIf(*mediator, length), "");
    EXPECT_EQ(How(*mediator, length), "");
    mediator->SetStartingState();
    mediator->PrepareWhatIfOnly();
    EXPECT_EQ(WhatIf(*mediator, length), "");
    Objects remembered;
    mediator->GetFilteredParamList(NULL_var, &remembered);
    EXPECT_EQ(remembered.Size(), 0);
}

TEST_F(SolversMediator, StartsAgainWithWhatThereIsNow)
{
    document.AddFormula(b, "a + d");
    const auto mediator = Inspect();
    const auto passed = [&](int filter) {
        const Objects all = document.Parameters();
        Objects found;
        mediator->FilterList(&all, &found, filter);
        return NamesOf(found);
    };
    EXPECT_EQ(passed(QarSolversMediator::ModifiableInputs), "a d");
    EXPECT_EQ(passed(QarSolversMediator::ComputedParameters), "b");
    EXPECT_EQ(passed(0), "a b c d");
    document.Get().Root()->Remove(QarISpecObject_var(d));
    document.AddFormula(c, "a");
    mediator->SetStartingState();
    EXPECT_EQ(passed(QarSolversMediator::ModifiableInputs), "a");
    EXPECT_EQ(mediator->GetOldValueListIndex(), 1);
    Objects remembered;
    mediator->GetOldObjects(&remembered, 1);
    EXPECT_EQ(remembered.Locate(d), 0);
    EXPECT_NE(remembered.Locate(c), 0);
}
