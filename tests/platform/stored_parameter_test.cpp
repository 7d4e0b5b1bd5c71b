#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarIParmEvents.h"
#include "QarIParmManipulator.h"
#include "QarIParmTolerance.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebParmFunctions.h"

#include <gtest/gtest.h>

#include <functional>

namespace
{
class StoredParameter : public testing::Test
{
  protected:
    ~StoredParameter() override { QarDocumentServices::Remove(document); }

    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarIContainer_var container = document->Containers().front();
    const QarIZebParmFactory_var factory = container;
};

// All that a parameter keeps.
std::string Description(const QarIZebParm_var& parameter)
{
    QarUnicodeString text = parameter->Name() + " " + parameter->InternalRole() + " " + parameter->Type()->Name() +
                            " " + parameter->Content() + " " + parameter->Family();
    const auto add = [&](double number) { text += " " + QarUnicodeString::BuildFromNum(number, "%g"); };
    add(parameter->UserAccess());
    add(parameter->IsConst());
    add(parameter->IsHidden());
    add(parameter->Visibility());
    const QarIParmTolerance_var tolerance = parameter;
    add(tolerance->Exist());
    add(tolerance->GetMinimumTolerance());
    add(tolerance->GetMaximumTolerance());
    const QarIParmManipulator_var limits = parameter->CreateManipulator();
    double low, high;
    int hasLow, hasHigh;
    limits->GetRange(low, hasLow, high, hasHigh);
    for (const double number : {low, double(hasLow), high, double(hasHigh), double(limits->GetFirstNumber()),
                                double(limits->GetSecondNumber())})
        add(number);
    QarRawColldouble numbers;
    QarListValQarUnicodeString texts;
    limits->GetAuthorizedValues(numbers);
    limits->GetAuthorizedValues(texts);
    for (const QarRawColldouble& list : {numbers, *limits->GetFirstValues(), *limits->GetSecondValues()}) {
        add(list.Size());
        for (const double number : list) add(number);
    }
    for (const QarUnicodeString& authorized : texts) text += " " + authorized;
    return text.CastToCharPtr();
}
} // namespace

TEST_F(StoredParameter, UndoTakesBackAllThatCanBeSet)
{
    const QarIZebParm_var real = factory->CreateReal("Speed", 30), text = factory->CreateString("Material", "steel");
    const QarIParmTolerance_var tolerance = real;
    const QarIParmManipulator_var limits = real->CreateManipulator(), texts = text->CreateManipulator();
    const std::function<void()> changes[] = {
        [&] { real->Valuate(2.5); },
        [&] { text->Valuate(QarUnicodeString("")); },
        [&] { text->Unset(); },
        [&] { real->Rename("v"); },
        [&] { real->SetInternalRole("Velocity"); },
        [&] { real->Rename("Velocity"); },
        [&] { real->SetUserAccess(QarIZebParm::ParmRead); },
        [&] { real->SetConst(QarZeb::True); },
        [&] { real->SetHidden(QarZeb::True); },
        [&] { real->SetVisibility(3); },
        [&] { real->SetFamily("Constants"); },
        [&] { QarIZebMKS_var(real)->SetMKS(QarParmDictionary::FindMagnitude("Speed")->MKS()); },
        [&] { tolerance->SetMinimumTolerance(0); },
        [&] { tolerance->SetMaximumTolerance(0.1); },
        [&] { limits->SetRange(1, 1, 0, 0); },
        [&] { limits->SetFirstNumber(0); },
        [&] { limits->SetSecondNumber(7); },
        [&] { limits->AddFirstValue(1); },
        [&] { limits->AddSecondValue(2); },
        [&] {
            limits->SetAuthorizedValues(QarRawColldouble{2.5, 3});
        },
        [&] {
            texts->SetAuthorizedValues(QarListValQarUnicodeString{"steel", "wood"});
        },
        [&] { limits->ResetAuthorizedValues(); },
    };
    const auto describe = [&] { return Description(real) + "\n" + Description(text); };
    std::vector<std::string> states{describe()};
    document->EnableUndo(1);
    for (const auto& change : changes) {
        change();
        document->CloseUndoStep();
        states.push_back(describe());
        EXPECT_NE(states.back(), states[states.size() - 2]);
    }
    for (std::size_t i = states.size() - 1; i-- > 0;) {
        EXPECT_TRUE(document->Undo());
        EXPECT_EQ(describe(), states[i]);
    }
    EXPECT_FALSE(document->Undo());
    for (std::size_t i = 1; i < states.size(); ++i) {
        EXPECT_TRUE(document->Redo());
        EXPECT_EQ(describe(), states[i]);
    }
}
