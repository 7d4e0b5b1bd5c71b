/*
 * Checks which events a feature sends when it is copied or gets a father, and when it sends them.
 * The fixture makes three features in a new document and subscribes Note to gear alone; Note turns
 * each notification into a short text, and Heard hands that text to the test. The document must be
 * declared before the features, as Make needs its container.
 */
#include "QarCallbackManager.h"
#include "QarDocumentServices.h"
#include "QarISpecAttribute.h"
#include "QarSpecNotification.h"
#include "QarStartUps.h"

#include <gtest/gtest.h>

// What a feature tells of its copies and fathers.
namespace
{
class FeatureEvent : public testing::Test
{
  protected:
    FeatureEvent()
    {
        // There is no subscriber object, only a static function, so the text it collects is static
        // too.
        for (const char* event : {QarCreationNotification::ClassName(), QarSetFatherNotification::ClassName()})
            AddCallback(nullptr, gear, event, &Note);
        document->EnableUndo(1);
    }
    ~FeatureEvent() override { QarDocumentServices::Remove(document); }

    static void Note(const char* event, void* publisher, QarNotification* notification, void*, int)
    {
        const QarISpecObject_var from = static_cast<QarBaseUnknown*>(publisher),
                                 about = QarCast<QarSpecNotification>(notification)->GetObject();
        const QarISpecObject_var father = about->GetFather();
        heard += (event == std::string("QarCreationNotification") ? "made " : "moved ") + about->GetName() +
                 (father ? " in " + father->GetName() : QarUnicodeString()) + "; ";
        // The publisher is the feature copied or moved, even when the notification is about the
        // copy.
        EXPECT_EQ(from->GetName(), "gear");
    }
    // Empties the text as well, so that a check covers only what happened since the one before.
    std::string Heard() { return std::exchange(heard, "").CastToCharPtr(); }

    QarISpecObject_var Make(const char* name)
    {
        const QarISpecObject_var feature =
            QarStartUps::Find("UdfFeature")->Instanciate(name, document->Containers().front());
        feature->AddAttribute("parts", TCList, TCComponent);
        feature->AddAttribute("part", TCComponent);
        return feature;
    }
    static void Store(const QarISpecObject_var& father, const char* attribute, const QarISpecObject_var& child)
    {
        const QarISpecAttrAccess_var access = father;
        access->SetSpecObject(access->GetKey(attribute), child);
    }

    static inline QarUnicodeString heard;
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarISpecObject_var gear = Make("gear"), first = Make("first"), second = Make("second");
};
} // namespace

TEST_F(FeatureEvent, TellsOfEachNewFatherOnce)
{
    Store(first, "parts", gear);
    EXPECT_EQ(Heard(), "moved gear in first; ");
    Store(first, "parts", gear);
    Store(second, "part", gear);
    EXPECT_EQ(Heard(), "") << "which is only moved in the list, and only referred to";
    Store(second, "parts", gear);
    EXPECT_EQ(Heard(), "moved gear in second; ");
    // The last argument keeps gear alive without a father. Storing it in "part" can then make
    // first its father, whereas above the same kind of store only referred to it.
    QarISpecAttrAccess_var(second)->RemoveSpecObject(QarISpecAttrAccess_var(second)->GetKey("parts"), gear, 1);
    Store(first, "part", gear);
    EXPECT_EQ(Heard(), "moved gear in first; ");
    // Both change the father again, yet nothing may be told.
    document->Undo();
    document->Redo();
    EXPECT_EQ(Heard(), "");
}

TEST_F(FeatureEvent, TellsOfCopiesWhenTheyAreComplete)
{
    gear->Instanciate("copy", document->Containers().front());
    EXPECT_EQ(Heard(), "made copy; ");
    Store(first, "parts", gear);
    Heard();
    // Only gear is listened to, so nothing is heard of the new "other" itself.
    first->Instanciate("other", document->Containers().front());
    EXPECT_EQ(Heard(), "made gear in other; ") << "of its component, once the whole copy is there";
}
