/*
 * Runs rules that call SetCell on a design table's sheet and compares the file's text, the sheet's
 * cells and the messages with what is expected. The fixture writes a tab-separated file, makes a
 * table from it and deactivates the table, because writes to the sheet of an active one are
 * refused. Run hands the sheet to a rule as a parameter and adds the rule to the document. A
 * written cell shows up in the sheet after the evaluation, not at the call itself.
 */
#include "KnownDocument.h"
#include "QarDTEvaluators.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSheet.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebValueServices.h"
#include "TestFolder.h"
#include "TestSheet.h"

#include <filesystem>
#include <gtest/gtest.h>

// Rules that write the sheets of design tables.

namespace
{
class SheetWriting : public testing::Test, protected TestFolder
{
  protected:
    // Names the sheet "Sizes".
    void Run(const char* body)
    {
        QarListValQarBaseUnknown_var candidates = document.Parameters();
        candidates.Append(Value(QarZebContext::DTSheetType, "Sizes", table->Sheet()));
        const QarIZebRelation_var rule =
            factory()->CreateProgram("", "", "", &candidates, body, document.Get().GetLiteralsRoot(), QarZeb::True);
        document.Get().GetLiteralsRoot()->Append(rule);
    }
    // Wraps the object in a parameter, so that a rule's body can address it by name; this is how
    // Sizes comes to stand for the sheet.
    static QarIZebParm_var Value(const QarIZebType_var& type, const char* name, const QarBaseUnknown_var& object)
    {
        const QarIZebParm_var value = QarParmDictionary::GetVolatileFactory()->CreateParm(type, name);
        value->ValuateObject(object);
        return value;
    }
    QarIDesignTable_var AddTable()
    {
        const QarIDesignTable_var added = factory()->CreateDesignTable("", "", path, 1, 0);
        document.Get().GetLiteralsRoot()->Append(added);
        return added;
    }
    QarIZebRelationFactory_var factory() { return document.Get().Containers().front(); }

    std::string Content() const { return ContentOf(path); }
    std::string Cells() { return CellsOf(*table->Sheet()).CastToCharPtr(); }
    static std::string LastMessage()
    {
        const auto messages = QarZebValueServices::DelayedMessages();
        return messages.empty() ? "" : messages.back().text.CastToCharPtr();
    }

    const QarUnicodeString path = Path("sizes.txt");
    KnownDocument document;
    // Lengths are in metres, so 0.03 is the 30mm that the cases below write.
    const QarIZebParm_var width = document.AddLength("Width", 0.03), i = document.AddReal("i", 0);
    QarIDesignTable_var table;

    void SetUp() override
    {
        WriteFile(path, "Width (mm)\tName\n10\tsmall\n20\tlarge\n");
        table = AddTable();
        QarIZebRelation_var(table)->Desactivate();
    }
};
} // namespace

TEST_F(SheetWriting, CellsHaveWhatTheTextSays)
{
    // Each case after the first builds on the cells left by the one before. Under Width (mm) a
    // length becomes a bare number of millimetres: Width + 1cm is 0.04 m and gives 40. Name has no
    // unit, so Width/9 is written with its own, as 3.33333333333333mm. Row 4 and column 3 don't
    // exist at first; writing there adds them, with empty cells for the rest.
    const struct {
        const char *body, *cells;
    } cases[] = {
        {"Sizes.SetCell(2, 2, \"tiny\")", "Width (mm);Name/10;tiny/20;large"},
        {"Sizes.SetCell(2, 1, 12.5)", "Width (mm);Name/12.5;tiny/20;large"},
        {"Sizes.SetCell(2, 1, Width) Sizes.SetCell(3, 1, Width + 1cm)", "Width (mm);Name/30;tiny/40;large"},
        {"Sizes.SetCell(2, 2, Width/9)", "Width (mm);Name/30;3.33333333333333mm/40;large"},
        {"Sizes.SetCell(2, 2, i + 1/3)", "Width (mm);Name/30;0.333333333333333/40;large"},
        {"Sizes.SetCell(2, 2, Width)", "Width (mm);Name/30;30mm/40;large"},
        {"Sizes.SetCell(2, 1, 5) Sizes.SetCell(2, 1, 30)", "Width (mm);Name/30;30mm/40;large"},
        {"let row = 2 for row while row <= 4 { Sizes.SetCell(row, 1, 10*row) }",
         "Width (mm);Name/20;30mm/30;large/40;"},
        {"Sizes.SetCell(1, 3, \"Mass\") Sizes.SetCell(2, 3, 5kg)", "Width (mm);Name;Mass/20;30mm;5kg/30;large;/40;;"},
    };
    for (const auto& [body, cells] : cases) {
        Run(body);
        EXPECT_EQ(Cells(), cells) << body;
    }
    EXPECT_EQ(table->ColumnNames()->Size(), 3);
}

TEST_F(SheetWriting, ACopyThatWouldLoseItsUnitIsToldWithWhatKeepsIt)
{
    WriteFile(path, "Width (mm)\tDepth (mm)\tMass (kg)\tCount\tBend (deg)\n10\t1\t5\t7\t90\n20\t2\t6\t8\t45\n");
    table->ManageSheetModifications(QarZeb::False);
    // SetCell counts the heading as row 1 while CellAsReal starts below it, so row 3 here is row 2
    // there.
    const auto write = [&](int column, const std::string& value) {
        Run(("Sizes.SetCell(3, " + std::to_string(column) + ", " + value + ")").c_str());
        return std::string(table->Sheet()->Cell(3, column).CastToCharPtr());
    };
    // CellAsReal gives 10 mm as the bare number 0.01, which would stand in a column of millimetres
    // as 0.01 mm. Such a copy is refused with the advice to add 0mm; the sum is a length again and
    // is written as 10.
    const struct {
        int column;
        const char *value, *zero, *cell;
    } copies[] = {
        {2, "Sizes.CellAsReal(1, 1)", "0mm", "10"},
        {1, "(Sizes.CellAsReal(2, 1))", "0mm", "20"},
        {5, "Sizes.CellAsReal(1, 5)", "0deg", "90"},
    };
    for (const auto& [column, value, zero, cell] : copies) {
        const std::string before = Content(), withUnit = std::string(zero) + " + " + value;
        write(column, value);
        EXPECT_EQ(Content(), before) << value;
        EXPECT_NE(LastMessage().find(std::string("Write: ") + zero + " + "), std::string::npos) << LastMessage();
        EXPECT_EQ(write(column, withUnit), cell) << value;
    }
    // These are written as they are: a computed number (0.01*1000 is 10), a count without unit, a
    // mass whose kg needs no conversion, and a length put in a column without unit.
    const struct {
        int column;
        const char *value, *cell;
    } others[] = {
        {1, "Sizes.CellAsReal(1, 1)*1000", "10"}, // counts in metres
        {1, "Sizes.CellAsReal(1, 4)", "7"},
        {3, "Sizes.CellAsReal(1, 3)", "5"},
        {4, "Sizes.CellAsReal(1, 1)", "0.01"},
    };
    for (const auto& [column, value, cell] : others) EXPECT_EQ(write(column, value), cell) << value;
}

TEST_F(SheetWriting, ATableGrowsOnlyUpToWhatStandsBelowIt)
{
    const std::string table = "Width (mm)\tName\n10\tsmall\n20\tlarge\n", note = "\nnote\n";
    WriteFile(path, table + "\n\n" + note);
    // Rows 4 to 6 are empty and the note is in row 7. Rows 4 and 5 are filled, but 60 isn't
    // written to row 6, which keeps the table apart from the note. The calls after it still count:
    // 45 replaces 40, and 80 lands below the note.
    Run("let row = 4 for row while row <= 6 { Sizes.SetCell(row, 1, 10*row) } "
        "Sizes.SetCell(4, 1, 45) Sizes.SetCell(8, 1, 80)");
    EXPECT_EQ(Content(), table + "45\n50\n" + note + "80\n");
    WriteFile(path, table + "\n" + note);
    // Row 5 may touch the note here, since the empty row 4 keeps it out of the table.
    Run("Sizes.SetCell(5, 1, 50)");
    EXPECT_EQ(Content(), table + "\n50\nnote\n") << "an empty row is between them";
}

TEST_F(SheetWriting, OtherTablesOnTheFileFollow)
{
    const QarIDesignTable_var other = AddTable();
    ASSERT_EQ(other->AddAssociation("Width", width), QarIDesignTable::DTNoError);
    ASSERT_EQ(other->SetCurrentConfiguration(2), QarIDesignTable::DTNoError);
    EXPECT_EQ(width->Show(), "20mm");
    // Row 3 is configuration 2, as the heading is row 1, so the new cell also drives Width through
    // the other table.
    Run("Sizes.SetCell(3, 1, 25)");
    EXPECT_EQ(width->Show(), "25mm");
    EXPECT_EQ(other->Sheet()->Cell(3, 1), "25");
}

TEST_F(SheetWriting, WhatIsInTheWayIsTold)
{
    const auto expectRefusal = [&](const char* body, const char* message) {
        const std::string before = Content();
        Run(body);
        EXPECT_EQ(Content(), before) << body;
        EXPECT_NE(LastMessage().find(message), std::string::npos) << body << ": " << LastMessage();
    };
    expectRefusal("Sizes.SetCell(0, 1, 5)", "count from 1");
    expectRefusal("Sizes.SetCell(1, 0, 5)", "count from 1");
    expectRefusal("Sizes.SetCell(2, 2, \"a\tb\")", "can't be written");
    QarIZebRelation_var(table)->Activate();
    expectRefusal("Sizes.SetCell(2, 1, 5)", "Deactivate the design table");
    QarIZebRelation_var(table)->Desactivate();
    WriteFile(path, "");
    table->ManageSheetModifications(QarZeb::False);
    expectRefusal("Sizes.SetCell(1, 2147483647, 5)", "can't be written");
    std::filesystem::remove(path.CastToCharPtr());
    // The helper reads the file before and after, so it can't serve once the file is gone; the
    // write must not create it anew.
    Run("Sizes.SetCell(2, 1, 5)");
    EXPECT_NE(LastMessage().find("sizes.txt"), std::string::npos) << LastMessage();
    EXPECT_FALSE(std::filesystem::exists(path.CastToCharPtr()));
}

TEST_F(SheetWriting, ATableThatDrivesNothingAddsNoRow)
{
    const std::string before = Content();
    EXPECT_FALSE(table->AddRowWithParmValues(1));
    EXPECT_EQ(Content(), before);
}

TEST_F(SheetWriting, TheSheetIsReadAlsoAfterAnEvaluationThatFails)
{
    // The division fails after the call, yet the 11 is still written and read back.
    Run("Sizes.SetCell(2, 1, 11) i = 1/0");
    EXPECT_EQ(Cells(), "Width (mm);Name/11;small/20;large");
}

TEST_F(SheetWriting, ARuleMayDeleteTheSheetThatItWrote)
{
    Run("Sizes.SetCell(2, 1, 11) Sizes.Delete()");
    EXPECT_EQ(Content(), "Width (mm)\tName\n11\tsmall\n20\tlarge\n");
    EXPECT_FALSE(table->Sheet());
}

TEST_F(SheetWriting, ARelationThatIsDeletedFirstLeavesTheSheetToOthers)
{
    const QarIZebRelation_var check = document.AddCheck("Width > 1mm");
    QarListValQarBaseUnknown_var arguments = {Value(QarZebContext::DTSheetType, "", table->Sheet())};
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    for (const int number : {2, 1, 11}) arguments.Append(values->CreateInteger("", number));
    {
        // The context ends with this block without the relation having been evaluated, so the 11
        // for row 2, column 1 stays pending.
        const QarZebEvalContextImpl context(check, QarZebEvalContext::SourceExpression);
        SetCellEv(&arguments, NULL_var, &context);
    }
    EXPECT_EQ(Cells(), "Width (mm);Name/10;small/20;large") << "the relation isn't evaluated yet";
    LifeCycleObject_var(check)->remove(0);
    // The removed relation's 11 isn't lost: it appears together with the 21 of this rule.
    Run("Sizes.SetCell(3, 1, 21)");
    EXPECT_EQ(Cells(), "Width (mm);Name/11;small/21;large");
}
