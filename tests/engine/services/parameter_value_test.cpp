#include "ExpressionTree.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIEnumere.h"
#include "QarIZebParmFactory.h"
#include "QarIZebUnit.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebMethodDictionary.h"
#include "TestFeature.h"

#include <gtest/gtest.h>

namespace
{
QarIZebParmFactory_var Values() { return QarParmDictionary::GetVolatileFactory(); }
QarIZebUnit_var Unit(const char* symbol) { return QarZebGlobalFunctions::GetParmDictionary()->FindUnit(symbol); }
} // namespace

TEST(ParameterValue, IsLocatedAmongTexts)
{
    const QarIZebParm_var length = Values()->CreateLength("20mm", 0.02), none = Values()->CreateLength("0mm", 0),
                          angle = Values()->CreateAngle("0.02rad", 0.02), real = Values()->CreateReal("0.02", 0.02),
                          zero = Values()->CreateInteger("0", 0), empty = Values()->CreateString("empty", ""),
                          text = Values()->CreateString("20mm as text", "20mm"),
                          no = Values()->CreateBoolean("false", QarZeb::False),
                          warning = Values()->CreateEnumeration("Warning", QarZebContext::SeverityType, 3),
                          unset = Values()->CreateParm(QarParmDictionary::LengthType, "unset"),
                          list = Values()->CreateList("list");
    const struct {
        QarIZebParm_var parameter;
        QarListValQarUnicodeString texts;
        const char* unit;
        int position;
    } cases[] = {
        {length, {"10", "20", "30"}, "mm", 2},
        {length, {"10mm", "", "2cm", "20"}, "", 3},
        {none, {"", "wide", "1kg", "0"}, "", 4}, // what doesn't read is no zero
        {angle, {"20", "0.02rad"}, "mm", 0},
        {real, {"20mm", "0.02"}, "", 2},
        {real, {"0.02", "20"}, "mm", 2},
        {zero, {"", "none", "0.4", "0"}, "", 4},
        {zero, {"5", "0"}, "mm", 2},
        {empty, {"text", ""}, "mm", 2},
        {text, {"10", "20"}, "mm", 2},
        {no, {"", "no", "0", "false"}, "", 4},
        {warning, {"Silent", "3rd", "Warning"}, "", 3},
        {unset, {"", "0"}, "", 0},
        {list, {"", "List"}, "", 0},
        {NULL_var, {""}, "", 0},
    };
    const QarErrorScope scope(QarErrorScope::Forget);
    for (const auto& [parameter, texts, unit, position] : cases)
        EXPECT_EQ(QarJuxServices::LocateByValue(&texts, parameter, unit), position)
            << (parameter ? parameter->Name().CastToCharPtr() : "null") << " in " << unit;
    EXPECT_EQ(QarJuxServices::LocateByValue(nullptr, length, ""), 0);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXError"), 0)
        << "nobody is told of texts that don't read";
}

TEST(ParameterValue, IsShownInUnitsOfItsMagnitude)
{
    const QarIZebParm_var length = Values()->CreateLength("", 0.0254), real = Values()->CreateReal("", 1),
                          unset = Values()->CreateParm(QarParmDictionary::LengthType, "");
    const struct {
        QarIZebParm_var parameter;
        QarIZebUnit_var unit;
        int consistent;
        const char* text;
    } cases[] = {
        {length, Unit("in"), 1, "1in"}, {length, Unit("cm"), 1, "2.54cm"}, {length, Unit("deg"), 0, ""},
        {length, NULL_var, 0, ""},      {unset, Unit("mm"), 1, ""},        {real, Unit("mm"), 0, ""},
        {NULL_var, Unit("mm"), 0, ""},
    };
    for (const auto& [parameter, unit, consistent, text] : cases) {
        QarUnicodeString shown = "before";
        EXPECT_EQ(QarJuxServices::IsUnitConsistentWithParm(parameter, unit), consistent) << text;
        EXPECT_EQ(QarJuxServices::ShowParameterWithGivenUnit(parameter, unit, shown), *text ? S_OK : E_FAIL);
        EXPECT_EQ(shown, text);
    }
}

TEST(ParameterValue, IsOfTheTypeOfItsObject)
{
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods(); // makes the pointer types
    const QarISpecObject_var hole = MakeFeature("TestHole", "Hole"), slot = MakeFeature("TestSlot", "Slot");
    const QarIZebParm_var reference = Values()->CreateObjectReference(hole), length = Values()->CreateLength("", 1),
                          pointer = Tree::Nodes().CreatePointer(hole, "");
    const struct {
        QarIZebParm_var parameter;
        QarIZebType_var type;
        bool expected;
    } cases[] = {
        {reference, QarParmDictionary::FindType("TestHole"), true},
        {reference, QarParmDictionary::FindType("TestShape"), true},
        {reference, QarParmDictionary::FindType("TestSlot"), false},
        {reference, QarZebExprServices::PointerType, false},
        {pointer, QarZebExprServices::PointerType, true},
        {pointer, QarParmDictionary::FindType("TestHole"), true},
        {length, QarParmDictionary::RealType, true},
        {length, QarParmDictionary::AngleType, false},
        {length, NULL_var, false},
        {NULL_var, QarParmDictionary::RealType, false},
    };
    for (const auto& [parameter, type, expected] : cases)
        EXPECT_EQ(QarJuxServices::IsaKindOf(parameter, type) != 0, expected)
            << (type ? type->Name().CastToCharPtr() : "null");
}

TEST(Measures, WaitForWhoUsesThem)
{
    EXPECT_FALSE(QarJuxServices::GetAngleMeasureParm());
    const QarIZebParm_var angle = Values()->CreateAngle("", 1),
                          length = MakeStoredLength("", 1, MakeFeature("TestHole", ""));
    QarJuxServices::SetAngleMeasureParm(angle);
    QarJuxServices::SetLengthMeasureParm(length);
    QarJuxServices::SetMeasureToEdit(length);
    QarJuxServices::SetAngleMeasureResult("57deg");
    EXPECT_TRUE(QarJuxServices::GetAngleMeasureParm() == angle);
    EXPECT_TRUE(QarJuxServices::GetLengthMeasureParm() == length);
    EXPECT_TRUE(QarJuxServices::GetMeasureToEdit() == length);
    EXPECT_EQ(QarJuxServices::GetAngleMeasureResult(), "57deg");
    EXPECT_EQ(QarJuxServices::GetLengthMeasureResult(), "");
    // They are still held when the library is unloaded.
}

TEST(Measures, AreThereAgainAfterTheirDeletionIsUndone)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    document->EnableUndo(1);
    const QarISpecObject_var length = QarIZebParmFactory_var(document->Containers().front())->CreateLength("", 1);
    document->CloseUndoStep();
    QarJuxServices::SetLengthMeasureParm(length);
    length->Remove(length);
    EXPECT_FALSE(QarJuxServices::GetLengthMeasureParm());
    document->Undo();
    ASSERT_TRUE(QarJuxServices::GetLengthMeasureParm());
    QarJuxServices::GetLengthMeasureParm()->Valuate(2.0);
    EXPECT_EQ(QarIZebParm_var(length)->Show(), "2000mm");
    QarDocumentServices::Remove(document);
}
