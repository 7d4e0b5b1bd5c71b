/*
 * Checks how a feature finds the editor for the type selected on it, and when a design table is
 * shown for editing links. The first test goes through selecting, clearing and changing the type
 * on one feature and compares the editors it gets, so its steps depend on their order. The second
 * changes the access to a table between two calls.
 */
#include "KnownTable.h"
#include "QarExtIJuxInstanceWithSpecificEdit.h"
#include "QarGiveDTProperties.h"
#include "QarIType.h"
#include "QarIZebNaming.h"
#include "QarParmDictionary.h"
#include "TestFeature.h"

#include <gtest/gtest.h>

// Editor windows of other libraries for the types of their objects.
namespace
{
// The only editor defined here, and it is for TestHole. The slot has none, so it refuses both an
// editor and the choice of a type.
class EditWnd_TestHole : public virtual QarIJuxSpecificTypeEditor
{
    QAR_CLASS(EditWnd_TestHole, QarBaseUnknown, QarIJuxSpecificTypeEditor)
};
QAR_EXTENSION(QarExtIJuxInstanceWithSpecificEdit, "TestHole", "TestSlot");
} // namespace

TEST(SpecificEditor, IsThatOfTheSelectedType)
{
    const QarIJuxInstanceWithSpecificEdit_var hole = MakeFeature("TestHole", "hole"),
                                              slot = MakeFeature("TestSlot", "slot");
    const QarIType_var holeType = QarParmDictionary::FindType("TestHole"),
                       shapeType = QarParmDictionary::FindType("TestShape");
    QarIJuxSpecificTypeEditor_var editor, again;
    QarIType_var type;
    EXPECT_EQ(slot->GetSpecificEditor(editor), E_FAIL) << "no library has one";
    EXPECT_EQ(slot->SelectTypeForEdition(holeType), E_FAIL);

    EXPECT_EQ(hole->RetrieveTypeForEdition(type), S_OK);
    EXPECT_EQ(type, holeType);
    EXPECT_EQ(hole->GetSpecificEditor(editor), S_OK);
    // Asked twice, the feature hands out the same editor and makes no second one.
    EXPECT_EQ(hole->GetSpecificEditor(again), S_OK);
    EXPECT_EQ(editor, again);

    EXPECT_EQ(hole->SelectTypeForEdition(NULL_var), S_OK);
    EXPECT_EQ(hole->GetSpecificEditor(editor), E_FAIL);
    EXPECT_EQ(hole->RetrieveTypeForEdition(type), E_FAIL);
    // Selecting a type answers S_OK the first time and S_FALSE when it is already selected.
    EXPECT_EQ(hole->SelectTypeForEdition(shapeType), S_OK);
    EXPECT_EQ(hole->SelectTypeForEdition(shapeType), S_FALSE);
    EXPECT_EQ(hole->GetSpecificEditor(editor), S_OK) << "the one that is there";
    // The variables kept the editor alive, and the feature handed it out even for TestShape. With
    // both cleared it is gone, and TestShape has none of its own.
    editor = again = NULL_var;
    EXPECT_EQ(hole->GetSpecificEditor(editor), E_FAIL);
}

TEST(DesignTableProperties, ShowTablesThatTheUserMayChange)
{
    KnownDocument document;
    const KnownTable table(document, {{"x"}, {"1"}});
    const auto properties = QarMake<QarGiveDTProperties>();
    EXPECT_EQ(properties->ViewDTInEditLinks(table), S_OK);
    // Read access on the relation behind the table is enough to leave it out.
    QarIZebNaming_var(table.Relation())->SetUserAccess(QarIZebNaming::AccessRead);
    EXPECT_EQ(properties->ViewDTInEditLinks(table), E_FAIL);
    EXPECT_EQ(properties->ViewDTInEditLinks(NULL_var), E_FAIL);
}
