/*
 * Checks that ShowEv hides and shows an object through its visual properties and tells its views
 * about it. Show packs the object and the wanted state into the argument list that ShowEv takes.
 * TestLooks stores the properties that are written to it, and TestShown adds the events and notes
 * them as words, so that a test can compare both the state and what was told.
 */
#include "QarIGraphicProperties.h"
#include "QarIVisProperties.h"
#include "QarIZebParmFactory.h"
#include "QarMacroFunctions.h"
#include "QarParmDictionary.h"
#include "ShownBoxes.h"

#include <gtest/gtest.h>

#include <string>

// Other libraries let their texts show and hide features.
namespace
{
class TestLooks : public virtual QarIVisProperties
{
    QAR_CLASS(TestLooks, QarBaseUnknown, QarIVisProperties)
  public:
    int IsDefined(int) override { return 0; }
    HRESULT ReadProperties(QarVisPropertiesValues& values, int propertyKind, int geometryKind) override
    {
        EXPECT_EQ(propertyKind, 7);
        EXPECT_EQ(geometryKind, 0);
        values = looks;
        return S_OK;
    }
    HRESULT WriteProperties(const QarVisPropertiesValues& values, int propertyKind, int geometryKind) override
    {
        EXPECT_EQ(propertyKind, 7);
        EXPECT_EQ(geometryKind, 0);
        // Kept for the next ReadProperties, so that a later call sees the state that an earlier
        // one left.
        looks = values;
        return S_OK;
    }

    QarVisPropertiesValues looks;
};

// Notes what its views are told.
class TestShown : public TestLooks, public virtual QarIModelEvents
{
    QAR_CLASS(TestShown, TestLooks, QarIModelEvents)
  public:
    void Dispatch(const QarNotification& notification) override
    {
        const auto* change = QarCast<QarModifyShowAttribut>(&notification);
        ASSERT_TRUE(change && change->GetObject() == this);
        // The flag counts the other way round from the argument of Show: nonzero means hidden.
        told += change->GetShow() ? "hidden " : "shown ";
    }

    std::string told;
};

void Show(const QarBaseUnknown_var& object, QarZeb::Boolean isToBeShown)
{
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    QarListValQarBaseUnknown_var arguments = {values->CreateObjectReference(object),
                                              values->CreateBoolean("", isToBeShown)};
    ShowEv(&arguments, NULL_var, nullptr);
}
} // namespace

TEST(ShowFunction, ChangesAndTellsOnlyWhatIsNotSoYet)
{
    const QarVar<TestShown> object = QarMake<TestShown>();
    // The object starts out shown, so the first step tells nothing, the second hides it, the third
    // repeats that silently and the fourth shows it again.
    for (const auto& [isToBeShown, told] :
         {std::pair(QarZeb::True, ""), {QarZeb::False, "hidden "}, {QarZeb::False, ""}, {QarZeb::True, "shown "}}) {
        Show(object, isToBeShown);
        // Empties the note as it reads it, so that each step sees its own events.
        EXPECT_EQ(std::exchange(object->told, ""), told);
        EXPECT_EQ(object->looks.GetShow(), isToBeShown ? 0 : 1);
    }
}

TEST(ShowFunction, TellsWhatTheObjectLacks)
{
    const QarVar<TestLooks> looks = QarMake<TestLooks>();
    // Each object gets one step further than the one before: none at all, one without visual
    // properties, and one that has these but no events.
    const std::pair<QarBaseUnknown_var, const char*> objects[] = {
        {NULL_var, "Error|Erreur|Pas de feature derriere le param-tre"},
        {QarParmDictionary::GetVolatileFactory(), "Error|Erreur|Pas d'adh-sion - QarIVisuProperties"},
        {looks, "Error|Erreur|Pas d'adh-sion - QarIModelEvents"},
    };
    for (const auto& [object, told] : objects) {
        const ShownBoxes user;
        Show(object, QarZeb::False);
        EXPECT_EQ(user.text, told);
    }
    // The missing events are noticed before anything is written, so the object stays shown.
    EXPECT_EQ(looks->looks.GetShow(), 0);
}
