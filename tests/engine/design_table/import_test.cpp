/*
 * Imports rows of name, value and optional formula into a document and checks the parameters and
 * formulas that result. The fixture writes the rows to a tab-separated file and hands it to one
 * importer, with the document's literals root as the place to work in. The importer keeps the
 * outcome, such as created features, relations to remove and the last error, and the tests ask for
 * it after the call. Parameters that existed before keep their values until ApplyAllModifications,
 * while RemoveAllCreatedFeatures takes an import back.
 */
#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIContainer.h"
#include "QarIDesignTable.h"
#include "QarIParmManipulator.h"
#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarIZebInst.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarStartUps.h"
#include "QarZebImportServices.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarosProduct.h"
#include "TestFolder.h"
#include "TestSheet.h"

#include <sstream>

// Parameters and formulas that come from a sheet.

namespace
{
class Import : public testing::Test, protected TestFolder
{
  protected:
    bool Read(const QarUnicodeString& file)
    {
        QarListValQarBaseUnknown_var roots = {document.Get().GetLiteralsRoot()};
        return import.CreateParmAndFormulasFromFile(file, &roots, QarIZebParm::ParmUser);
    }
    bool ReadRows(const std::string& rows)
    {
        WriteFile(Path("rows.txt"), rows.c_str());
        return Read(Path("rows.txt"));
    }
    // With the relation set, which stays.
    int CountFeatures() const
    {
        // Done before each count, so that the set is already in the first number. Otherwise an
        // import that brings the set into being would seem to leave a feature behind.
        QarJuxServices::AddToCurrentRelationSet(NULL_var, document.Get().GetLiteralsRoot());
        QarListValQarBaseUnknown_var features;
        document.Get().Containers().front()->ListMembers(QarISpecObject::ClassName(), features);
        return features.Size();
    }

    KnownDocument document;
    QarZebImportServices import;
};

// What the parameter can take, as "1; 2".
std::string Authorized(const QarIZebParm_var& parameter)
{
    QarRawColldouble numbers;
    QarListValQarUnicodeString texts;
    const QarIParmManipulator_var limits = parameter->CreateManipulator();
    // Both kinds are asked for, as the caller doesn't say whether the choices are numbers or
    // texts. Numbers come without a unit: 1mm;2mm gives "1; 2".
    limits->GetAuthorizedValues(numbers);
    limits->GetAuthorizedValues(texts);
    std::ostringstream all;
    const char* separator = "";
    // std::exchange returns the old separator, so the first value gets the empty one and later
    // values get "; ".
    const auto add = [&](const auto& value) { all << std::exchange(separator, "; ") << value; };
    for (const double number : numbers) add(number);
    for (const QarUnicodeString& text : texts) add(text.CastToCharPtr());
    return all.str();
}
} // namespace

TEST_F(Import, ACellGivesTypeAndValueAndWhatTheParameterCanTake)
{
    // Semicolons part the choices, and the value is the one in angle brackets or else the first.
    // Repeated choices are dropped. Integers beside reals give Real, and a bare number beside a
    // length takes its unit, so 1;20mm starts at 1mm; kinds that don't go together turn the whole
    // cell into texts. Brackets count only around a whole choice, and quotes keep a semicolon or a
    // number as text, while the inch sign in 1/2" is an ordinary character.
    const struct {
        const char *cell, *type, *value, *authorized;
    } cases[] = {
        {"10mm", "Length", "10mm", ""},
        {"2.5", "Real", "2.5", ""},
        {"42", "Integer", "42", ""},
        {"007", "Real", "7", ""},
        {"steel", "String", "steel", ""},
        {"1mm;2mm;3mm", "Length", "1mm", "1; 2; 3"},
        {"1mm; <2mm>; 3mm", "Length", "2mm", "1; 2; 3"},
        {"1;1;2", "Integer", "1", "1; 2"},
        {"1;2.5", "Real", "1", "1; 2.5"},
        {"1;20mm", "Length", "1mm", "1; 20"},
        {"1;steel", "String", "1", "1; steel"},
        {"1mm;90deg", "String", "1mm", "1mm; 90deg"},
        {"red; <green>; blue", "String", "green", "red; green; blue"},
        {"a>b<c", "String", "a>b<c", ""},
        {"<2mm>", "Length", "2mm", ""},
        {"drill <M6> holes", "String", "drill <M6> holes", ""},
        {"M6; M8 <coarse>", "String", "M6", "M6; M8 <coarse>"},
        {"true", "Boolean", "true", ""},
        {"false; <true>", "Boolean", "true", "false; true"},
        {"true;3", "String", "true", "true; 3"},
        {"\"007\"", "String", "007", ""},
        {"\"a;b\"", "String", "a;b", ""},
        {"\"a;b\";\"c\"", "String", "a;b", "a;b; c"},
        {"c; <\"a;b\">", "String", "a;b", "c; a;b"},
        {"1/2\" NPT; 3/4\" NPT", "String", "1/2\" NPT", "1/2\" NPT; 3/4\" NPT"},
        {"007; <\"008\">", "String", "008", "007; 008"},
        {";", "String", ";", ""},
        {"1m2;2m2", "Area", "1m2", "1; 2"},
    };
    std::string rows;
    for (int i = 0; const auto& row : cases) rows += "p" + std::to_string(++i) + "\t" + row.cell + "\n";
    ASSERT_TRUE(ReadRows(rows)) << import.GetLastError().CastToCharPtr();
    // Stops here on a wrong count, as the loop below would otherwise index past the end of the
    // list.
    ASSERT_EQ(import.CreatedParametersNb(), std::ssize(cases));
    for (int i = 0; const auto& row : cases) {
        // The list counts from 1, hence the increment before the access.
        const QarIZebParm_var parameter = (*import.CreatedParameters())[++i];
        EXPECT_EQ(parameter->Type()->Name(), row.type) << row.cell;
        EXPECT_EQ(parameter->Show(), row.value) << row.cell;
        EXPECT_EQ(Authorized(parameter), row.authorized) << row.cell;
    }
}

TEST_F(Import, WhatIsThereChangesOnlyWhenItIsApplied)
{
    const QarIZebParm_var width = document.AddLength("Width", 0.001), height = document.AddLength("Height", 0.001),
                          depth = document.AddLength("Depth", 0.001), gap = document.AddLength("Gap", 0.001);
    // The import matches parameters with user access. Without it, these rows would create new
    // parameters beside the old ones.
    for (const QarIZebParm_var& parameter : {width, height, depth, gap})
        parameter->SetUserAccess(QarIZebParm::ParmUser);
    const QarIZebRelation_var formula = document.AddFormula(width, "3*3mm"),
                              rule = document.AddRule("Height = 5mm Depth = 5mm Gap = 5mm");
    const QarUnicodeString nameOfRule = rule->Name();
    // Width's formula uses Load, which comes three rows later, so a formula can't be resolved
    // while its own row is being read.
    ASSERT_TRUE(ReadRows("Width\t1mm\tLoad*2\nHeight\t7mm\nDepth\t8mm\nLoad\t2mm\n"));
    EXPECT_EQ(*import.FormulasToRemove(), QarListValQarBaseUnknown_var({formula, rule}));
    EXPECT_EQ(*import.FormulasToActivate(), *import.CreatedFormulas());
    // The old relations still rule: 3*3mm gives 9mm, and the rule holds Height at 5mm.
    EXPECT_EQ(width->Show(), "9mm");
    EXPECT_EQ(height->Show(), "5mm");
    import.ApplyAllModifications();
    EXPECT_EQ(width->Show(), "4mm") << "its formula decides, not the value beside it";
    EXPECT_EQ(height->Show(), "7mm");
    EXPECT_EQ(depth->Show(), "8mm");
    // Only the rule counts as lost, since Width gets a new formula in place of its old one. Height
    // and Depth lose the rule but have values from the sheet; Gap has no row and is left with
    // nothing to drive it.
    EXPECT_EQ(import.LostRelations(), QarListValQarUnicodeString({nameOfRule})) << "a formula took that of the other";
    EXPECT_EQ(import.FixedParameters(), QarListValQarBaseUnknown_var({height, depth}));
    EXPECT_EQ(import.OrphanedParameters(), QarListValQarBaseUnknown_var({gap}));
}

TEST_F(Import, WhatWasMadeCanGoAgain)
{
    const int before = CountFeatures();
    ASSERT_TRUE(ReadRows("Height\t1mm\tDepth*2\nDepth\t2mm\n"));
    EXPECT_EQ(import.CreatedFormulasNb(), 1);
    // The two parameters alone would add exactly 2, so the formula must have added something as
    // well.
    EXPECT_GT(CountFeatures(), before + 2);
    import.RemoveAllCreatedFeatures();
    EXPECT_EQ(CountFeatures(), before);
}

// A product below the root is somebody else's part, as it gives itself and not the one that it stands for.
class ImportedProduct : public virtual QarosProduct
{
    QAR_CLASS(ImportedProduct, QarBaseUnknown, QarosProduct)
  public:
    // The name and the parent both answer with E_FAIL, so the result of the import can't rest on
    // either.
    HRESULT get_Name(BSTR&) override { return E_FAIL; }
    HRESULT get_Parent(QarBaseDispatch*&) override { return E_FAIL; }
    HRESULT get_ReferenceProduct(QarosProduct*& product) override
    {
        product = QarGive(QarosProduct_var(GetImpl(0)));
        return S_OK;
    }
};
// This name has to match the late type that the test below passes to add.
QAR_EXTENSION(ImportedProduct, "ImportedProduct");

TEST_F(Import, FindsWhatTheUserMadeAtAnyDepthButNothingOfOthers)
{
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    // Puts a new set of the given late type below the root, with one user parameter in it.
    const auto add = [&](const char* lateType, const char* name) {
        const QarIParmPublisher_var publisher =
            QarStartUps::Declare(lateType, "ParameterSet")->Instanciate("", document.Get().Containers().front());
        root->Append(publisher);
        const QarIZebParm_var parameter = document.AddLength(name, 0.001);
        parameter->SetUserAccess(QarIZebParm::ParmUser);
        publisher->Append(parameter);
        return parameter;
    };
    const QarIZebParm_var copy = document.AddLength("Width", 0.001); // from another document
    copy->SetUserAccess(QarIZebParm::ParmUser);
    // Has the same name as the parameter in the set, so the import must pass over this one and
    // still find the other.
    QarJuxServices::AddToCurrentExternalParameterSet(copy, root);
    const QarIZebParm_var inSet = add("ImportedSet", "Width"), inProduct = add("ImportedProduct", "Height");
    document.AddLength("Depth", 0.001); // by a program
    // The row Severity must create a parameter of its own, whatever the check brings along.
    document.AddCheck("1 < 2");
    ASSERT_TRUE(ReadRows("Width\t2mm\nHeight\t2mm\nDepth\t2mm\nSeverity\t2mm\n"));
    EXPECT_EQ(*import.ModifiedParameters(), QarListValQarBaseUnknown_var({inSet}));
    // Height, Depth and Severity: the product's parameter and the one without user access aren't
    // touched, so their rows make new ones.
    EXPECT_EQ(import.CreatedParametersNb(), 3);
}

TEST_F(Import, ASplitCellIsFoundInTheSheetOfAReopenedDocument)
{
    // The quotes make one cell that runs over two lines of the file. The sound Width row doesn't
    // save the import: the sheet is refused as a whole.
    WriteFile(Path("rows.txt"), "Note\t\"a\nb\"\nWidth\t1mm\n");
    const QarIZebRelationFactory_var factory = document.Get().Containers().front();
    document.Get().GetLiteralsRoot()->Append(factory->CreateDesignTable("", "Rows", Path("rows.txt"), 1, 0));
    QarDocumentServices::SaveAs(&document.Get(), Path("box.part"));
    document.Reopen(Path("box.part"));
    // Fetched after reopening, as is the root below, so that both belong to the document now open.
    const QarIDesignTable_var table = document.Relations()[1];
    QarListValQarBaseUnknown_var roots = {document.Get().GetLiteralsRoot()};
    EXPECT_FALSE(import.CreateParmAndFormulasFromSheet(table->Sheet(), &roots, QarIZebParm::ParmUser));
    EXPECT_EQ(import.GetLastError(), "The sheet can't be read.");
}

TEST_F(Import, AFailureLeavesNothing)
{
    document.AddLength("Width", 0.001)->SetUserAccess(QarIZebParm::ParmUser);
    const int before = CountFeatures();
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        // The first row is sound and the second has an unfinished formula, so the failure comes
        // when there may already be something to take back.
        EXPECT_FALSE(ReadRows("a\t1mm\tWidth\nWidth\t2mm\tWidth +\n"));
        EXPECT_EQ(import.GetLastError(), "The formula in row 2 is wrong. Nothing was imported.");
    }
    EXPECT_EQ(CountFeatures(), before);
    // This flag belongs to the class and not to one import, so a failed import must leave it on
    // for whoever comes next.
    EXPECT_TRUE(QarZebRelationFeatureFactory::_pathEncadres);
    EXPECT_FALSE(Read(Path("missing.txt")));
    EXPECT_EQ(import.GetLastError(), "The file can't be found.");
    // Looking for a missing file must not create it.
    EXPECT_FALSE(std::filesystem::exists(folder / "missing.txt"));
}
