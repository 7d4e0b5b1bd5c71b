/*
 * Drops a string parameter along a path and checks what reactions and scripts learn about the
 * drop. The fixture's path holds an object that is no parameter, then the parameters "target" and
 * "next"; tests append a place with coordinates when they need one. Listeners write what they were
 * told into the dropped parameter itself, so its value is the result that the tests compare.
 */
#include "KnownDocument.h"
#include "QarBehaviourFactory.h"
#include "QarDropFeature.h"
#include "QarGraphicElementIntersection.h"
#include "QarIJuxReaction.h"
#include "QarIParmRestore.h"
#include "QarIZebFunction.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarZebSetting.h"
#include "QarZebSwitches.h"
#include "ShownBoxes.h"

#include <gtest/gtest.h>

// What others hear of a feature that is dropped.
namespace
{
class Dropping : public testing::Test
{
  protected:
    Dropping()
    {
        dropped = QarIZebParmFactory_var(document.Get().Containers().front())->CreateString("dropped", "");
        document.Get().GetLiteralsRoot()->Append(dropped);
        // Stands before "target" so that a plain look at the first child would find the wrong
        // object.
        path.AddChildElement(QarMake<QarBaseUnknown>());
        path.AddChildElement(document.AddReal("target", 1));
        path.AddChildElement(document.AddReal("next", 2));
    }

    KnownDocument document;
    QarIZebParm_var dropped;
    QarPathElement path{&document.Get()};
    // Three different coordinates, so that mixed-up axes would show in the result.
    const QarBaseUnknown_var place = QarMake<QarGraphicElementIntersection>(QarMathPoint(0.5, 0, -1));
};
} // namespace

TEST_F(Dropping, StartsReactionsWithTheFirstTargetAndThePlace)
{
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    const QarIJuxReaction_var reaction = factory->CreateReaction();
    document.Get().GetLiteralsRoot()->Append(reaction);
    reaction->SetSourceList({dropped});
    reaction->SetEventToReact(
        "DragAndDrop (DroppedFeature: Feature, Target: Feature, X: Length, Y: Length, Z: Length): VoidType");
    // The macro's names take the event's five arguments by position. It writes them as one text,
    // for example "target 0.5 0 -1".
    reaction->SetAction(factory->CreateJuxMacro(
        "feature, target, x, y, z", "feature.Value = target.Name & \" \" & x & \" \" & y & \" \" & z\nEnd Sub"));
    QarIParmRestore_var(reaction)->Restore();

    QarPathElement nowhere(&document.Get());
    // A path without a target, no path and no feature: the reaction must not run for these three,
    // or the text would no longer be empty.
    QarDropFeature::Drop(dropped, &nowhere);
    QarDropFeature::Drop(dropped, nullptr);
    QarDropFeature::Drop(NULL_var, &path);
    EXPECT_EQ(dropped->Show(), "");
    QarDropFeature::Drop(dropped, &path);
    // Without a place on the path the reaction still runs, and the coordinates arrive as 0.
    // Scripts can tell the two cases apart, as the next test shows with HasCoordinates.
    EXPECT_EQ(dropped->Show(), "target 0 0 0");
    path.AddChildElement(place);
    QarDropFeature::Drop(dropped, &path);
    EXPECT_EQ(dropped->Show(), "target 0.5 0 -1");
}

TEST_F(Dropping, GivesAllOfItToScripts)
{
    const struct {
        const char *expression, *withPlace, *without;
    } cases[] = {
        {"GetDroppedFeature.Name", "dropped", "dropped"},
        {"GetTargetOfType(\"QarIZebParm\").Name", "target", "target"},
        {"GetTargetOfType(\"QarIZebRelation\").Name", "failed", "failed"},
        {"GetTargetOfType(\"\").Name", "failed", "failed"},
        {"HasCoordinates", "True", "False"},
        {"GetX", "0.5", "failed"},
        {"GetY", "0", "failed"},
        {"GetZ", "-1", "failed"},
        {"Name", "Event", "Event"},
        {"Application", "failed", "failed"},
    };
    const QarZebSetting asNotification(QarZebVersion8, 0);
    // Must exist before the drops, because the failing rows make scripts show a warning.
    const ShownBoxes user;
    // The round without a place has to come first, since the place stays on the path once it is
    // added.
    for (const bool hasPlace : {false, true}) {
        if (hasPlace) path.AddChildElement(place);
        for (const auto& [expression, withPlace, without] : cases) {
            // Where the expression can't be evaluated, Show isn't called and this text stays. That
            // is how the table expects an error.
            dropped->Valuate(QarUnicodeString("failed"));
            // The first End Sub closes the procedure that the statements stand in, so that Show
            // can follow as a second one. CStr turns numbers and truth values into text, such as
            // -1 into "-1".
            const QarISpecObject_var behaviour = QarBehaviourFactory::MakeBehaviour(
                "QarDropFeatureEvent",
                "Show bhvmyEvent.GetDroppedFeature, bhvmyEvent." + QarUnicodeString(expression) +
                    "\nEnd Sub\nSub Show(dropped, text)\ndropped.Value = CStr(text)\nEnd Sub",
                dropped);
            QarDropFeature::Drop(dropped, &path);
            EXPECT_EQ(dropped->Show(), hasPlace ? withPlace : without) << expression;
            // Otherwise the script of this row would run again with the drop of the next row and
            // could overwrite its result.
            QarDelete(behaviour);
        }
    }
}
