/*
 * Drops a string parameter on a path of elements and checks who learns of it: a listener to the
 * events of the instance, and a script attached to it. The fixture builds the path once, and a
 * test adds the place of the drop at its end when it needs one. Both tests depend on that order,
 * because the path grows and is never shortened. The listener collects what it hears as text,
 * while the script writes its answer into the dropped parameter itself.
 */
#include "KnownDocument.h"
#include "QarBehaviourFactory.h"
#include "QarDropFeature.h"
#include "QarGraphicElementIntersection.h"
#include "QarIInstance.h"
#include "QarIInstanceListener.h"
#include "QarIZebParmFactory.h"
#include "QarIZebSignature.h"
#include "QarZebSetting.h"
#include "QarZebSwitches.h"
#include "ShownBoxes.h"

#include <gtest/gtest.h>

// What others hear of a feature that is dropped.
namespace
{
// Hears the events of the language.
class Listener : public virtual QarIInstanceListener
{
    QAR_CLASS(Listener, QarBaseUnknown, QarIInstanceListener)
  public:
    HRESULT OnDynamicAttributeAdded(const QarIInstance_var&, const QarUnicodeString&) override { return S_OK; }
    HRESULT OnDynamicAttributeRemoved(const QarIInstance_var&, const QarUnicodeString&) override { return S_OK; }
    HRESULT OnDynamicAttributeRenamed(const QarIInstance_var&, const QarUnicodeString&,
                                      const QarUnicodeString&) override
    {
        return S_OK;
    }
    HRESULT OnRemoved(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnAttributeChanged(const QarIInstance_var&, const QarUnicodeString&, const QarIValue_var&) override
    {
        return S_OK;
    }
    HRESULT OnModification(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnTypeChanged(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnOwnerChanged(const QarIInstance_var&) override { return S_OK; }
    // Writes an event as its name, a colon and its arguments. An argument that is a feature gives
    // its display name; otherwise it is taken as a parameter and shown, which is how the place
    // becomes "0mm 0mm 0mm".
    HRESULT OnSpecificEvent(const QarIInstance_var&, const QarIZebSignature_var& event,
                            const QarListValQarBaseUnknown_var& arguments) override
    {
        heard += event->Name() + ":";
        for (const QarBaseUnknown_var& argument : arguments) {
            const QarIZebParm_var parameter = argument;
            const QarISpecObject_var feature = argument;
            heard += " " + (feature ? feature->GetDisplayName() : parameter->Show());
        }
        return S_OK;
    }

    QarUnicodeString heard;
};

class Dropping : public testing::Test
{
  protected:
    Dropping()
    {
        dropped = QarIZebParmFactory_var(document.Get().Containers().front())->CreateString("dropped", "");
        document.Get().GetLiteralsRoot()->Append(dropped);
        // The first child is no feature, so a drop has to pass over it to reach "target". "next"
        // would fit as well and shows that the search ends at the first match.
        path.AddChildElement(QarMake<QarBaseUnknown>());
        path.AddChildElement(document.AddReal("target", 1));
        path.AddChildElement(document.AddReal("next", 2));
    }

    // Stands before the path, whose initializer takes the address of this document; members are
    // made in the order of their declaration.
    KnownDocument document;
    QarIZebParm_var dropped;
    QarPathElement path{&document.Get()};
    const QarBaseUnknown_var place = QarMake<QarGraphicElementIntersection>(QarMathPoint(0.5, 0, -1));
};
} // namespace

TEST_F(Dropping, TellsReactionsOfTheFirstTargetAndThePlace)
{
    const auto listener = QarMake<Listener>();
    QarIInstance_var(dropped)->AddInstanceListener(listener);
    // This path holds the document and no child, so there is nothing to drop on. Like a missing
    // path and a missing feature, it has to stay silent.
    QarPathElement nowhere(&document.Get());
    QarDropFeature::Drop(dropped, &nowhere);
    QarDropFeature::Drop(dropped, nullptr);
    QarDropFeature::Drop(NULL_var, &path);
    EXPECT_EQ(listener->heard, "");
    QarDropFeature::Drop(dropped, &path);
    // The exchange empties the text, so that the next expectation sees the second drop alone.
    // Without a place the event still carries a point, at zero.
    EXPECT_EQ(std::exchange(listener->heard, ""), "DragAndDrop: dropped target 0mm 0mm 0mm");
    path.AddChildElement(place);
    QarDropFeature::Drop(dropped, &path);
    // The place is given in metres and shown in millimetres: 0.5 becomes 500mm and -1 becomes
    // -1000mm.
    EXPECT_EQ(listener->heard, "DragAndDrop: dropped target 500mm 0mm -1000mm");
}

TEST_F(Dropping, GivesAllOfItToScripts)
{
    // "failed" is what the parameter held before the drop: the script broke off before its
    // assignment.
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
    const ShownBoxes user;
    // The pass without a place has to come first, since the place stays in the path once added.
    for (const bool hasPlace : {false, true}) {
        if (hasPlace) path.AddChildElement(place);
        for (const auto& [expression, withPlace, without] : cases) {
            dropped->Valuate(QarUnicodeString("failed"));
            // The script reads one expression and stores it as text in the parameter. For GetX
            // that is "0.5" with a place, while without one the assignment isn't reached.
            const QarISpecObject_var behaviour = QarBehaviourFactory::MakeBehaviour(
                "QarDropFeatureEvent",
                "Set dropped = bhvmyEvent.GetDroppedFeature\ndropped.Value = CStr(bhvmyEvent." +
                    QarUnicodeString(expression) + ")",
                dropped);
            QarDropFeature::Drop(dropped, &path);
            EXPECT_EQ(dropped->Show(), hasPlace ? withPlace : without) << expression;
            // Each case makes its own behaviour; one left over would answer the next drop too and
            // overwrite its result.
            QarDelete(behaviour);
        }
    }
}
