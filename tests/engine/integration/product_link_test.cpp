/*
 * Checks that relations of one part can read and drive parameters of another part through the
 * publications of a product. The fixture holds two part documents and a product; the published
 * span of the wing is offered to formulas, checks and design tables of the hull under its path,
 * Plane\Wing\Span. The tests change, rename, delete, undo, close or reload one side and look at
 * the other, counting the links with InverseLinks. Undo works on one document at a time, so a
 * value in the hull can go back while its input in the wing stays new.
 */
#include "KnownTable.h"
#include "ProductStructure.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIInstance.h"
#include "QarIInstanceBridge.h"
#include "QarIParmManipulator.h"
#include "QarIPrtPart.h"
#include "QarIPublicationImpacts.h"
#include "QarITechnoLinkableJuxRelToProd.h"
#include "QarITechnoLinkableKnowledge.h"
#include "QarIValue.h"
#include "QarIZebCheck.h"
#include "QarIZebFeature.h"
#include "QarIZebInst.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarPrdTLObject.h"
#include "QarStartUps.h"
#include "QarZebParmFunctions.h"
#include "QarosPublication.h"
#include "QarosRelation.h"
#include "TestFolder.h"
#include "any.h"

#include <gtest/gtest.h>
#include <memory>

namespace
{
// Stands in for the link from a part to its product. The product is static, so a test can set it
// without having the extension object at hand.
class Part : public virtual QarIPrtPart
{
    QAR_CLASS(Part, QarBaseUnknown, QarIPrtPart)
  public:
    QarosProduct_var GetProduct() override { return product; }
    static inline QarosProduct_var product;
};
QAR_EXTENSION(Part, "MechanicalPart");
// The interface is offered only while a product is set, so until a test assigns one, parts seem to
// belong to no product.
QAR_CONDITION(Part, QarIPrtPart, [](const QarBaseUnknown_var&) { return int(bool(Part::product)); });

// A plane with two parts: the wing publishes its span, and the hull uses it.
class ProductLink : public testing::Test
{
  protected:
    // The static product outlives the fixture; left set, it would leak into the next test.
    ~ProductLink() override { Part::product = NULL_var; }

    // Gathers the publications as parameters, anew on each call. The list counts from 1, so with
    // the fixture alone [1] is the span, and a Depth published later on the wing is [2].
    QarListValQarBaseUnknown_var Published() const
    {
        QarListValQarBaseUnknown_var list;
        QarJuxServices::AddPublications(plane.Root(), plane.Root(), &list);
        return list;
    }
    // Offers the part's own parameters together with the published ones, so a body may mix both,
    // as in Plane\Wing\Span + Own. The output may be a published parameter too, and then the
    // formula drives another part.
    QarIZebRelation_var AddFormula(KnownDocument& part, const QarIZebParm_var& output, const char* body) const
    {
        QarListValQarBaseUnknown_var candidates = part.Parameters();
        for (const QarBaseUnknown_var& parameter : Published()) candidates.Append(parameter);
        const QarIZebRelationFactory_var factory = part.Get().Containers().front();
        const QarIParmPublisher_var root = part.Get().GetLiteralsRoot();
        const QarIZebRelation_var formula =
            factory->CreateFormula("", "", "", output, &candidates, body, root, QarZeb::True);
        root->Append(formula);
        return formula;
    }
    // Here the candidates are the published parameters alone, so the body can't name parameters of
    // the part itself.
    QarIZebCheck_var AddCheck(KnownDocument& part, const char* body) const
    {
        QarListValQarBaseUnknown_var candidates = Published();
        const QarIZebRelationFactory_var factory = part.Get().Containers().front();
        const QarIParmPublisher_var root = part.Get().GetLiteralsRoot();
        const QarIZebRelation_var check = factory->CreateCheck("", "", "", &candidates, body, root, QarZeb::True);
        root->Append(check);
        return check;
    }
    // The text comes back without the backquotes that were put around a path when the formula was
    // made.
    static std::string TextOf(const QarIZebRelation_var& formula)
    {
        return QarIZebRelationExp_var(formula)->Body(QarZeb::True, NULL_var).CastToCharPtr();
    }
    // Opens the documents in the reverse order of saving, so the hull is back before the product
    // and the wing to which its links lead. Tests look their features up with Find afterwards,
    // since span, width and the others were taken from the documents before the reload.
    void SaveAndReopen()
    {
        const TestFolder folder;
        const QarUnicodeString files[] = {folder.Path("a.part"), folder.Path("b.product"), folder.Path("c.part")};
        QarDocumentServices::SaveAs(&wing.Get(), files[0]);
        QarDocumentServices::SaveAs(&plane.Get(), files[1]);
        QarDocumentServices::SaveAs(&hull.Get(), files[2]);
        hull.Reopen(files[2]);
        plane.Reopen(files[1]);
        wing.Reopen(files[0]);
    }

    KnownDocument wing, hull;
    ProductStructure plane{"Plane"};
    // These members are made from the documents above and from each other, so the order of
    // declaration matters. Lengths are given in metres and shown in millimetres: 0.01 reads as
    // 10mm.
    const QarIZebParm_var span = wing.AddLength("Span", 0.01), width = hull.AddLength("Width", 0);
    const QarISpecObject_var wingProduct = plane.AddProduct(plane.Root(), "Wing"),
                             publication = plane.Publish(wingProduct, "Span", span);
};
} // namespace

// Formulas

TEST_F(ProductLink, LetsAFormulaFollowAParameterOfAnotherPart)
{
    const QarIZebRelation_var formula = AddFormula(hull, width, "`Plane\\Wing\\Span` * 2");
    EXPECT_EQ(width->Show(), "20mm");
    // No update follows: the valuation in the wing must reach the formula in the hull by itself,
    // giving 30 * 2 = 60mm.
    span->Valuate(0.03);
    EXPECT_EQ(width->Show(), "60mm");
    EXPECT_EQ(TextOf(formula), "Plane\\Wing\\Span * 2");
}

TEST_F(ProductLink, LetsAFormulaFollowTheBoundsOfAParameter)
{
    AddFormula(hull, width, "`Plane\\Wing\\Span`.SuperiorRange");
    // Keeps the new range in a step of its own, so that the undo takes back the range and not the
    // making of the span.
    wing.Get().CloseUndoStep();
    span->CreateManipulator()->SetRange(0, 1, 50, 1);
    wing.Get().CloseUndoStep();
    EXPECT_EQ(width->Show(), "50mm");
    wing.Get().Undo();
    // The hull is never updated by hand here; the width is looked at after the wing's step has
    // closed, as it was after the range was set.
    wing.Get().CloseUndoStep();
    EXPECT_EQ(width->Show(), "-1e+15mm");
}

TEST_F(ProductLink, IsKnownToTextsThatScriptsGive)
{
    const QarIParmPublisher_var root = plane.Root();
    const QarIZebParm_var total = MakeLength(plane.Get(), "Total", 0);
    const QarIZebRelationFactory_var factory = plane.Get().Containers().front();
    // The formula gets no candidates, so the path in the text given to Modify has to be found
    // without any being handed in.
    const QarIZebRelation_var formula = factory->CreateFormula("", "", "", total, nullptr, "1mm", root, QarZeb::True);
    root->Append(formula);
    const any text("`Plane\\Wing\\Span` * 2");
    const QarosRelation_var seen = formula;
    EXPECT_EQ(seen->Modify(text->bstrVal), S_OK);
    EXPECT_EQ(total->Show(), "20mm");
    QarosBase* context = nullptr;
    EXPECT_EQ(seen->get_Context(context), S_OK);
    EXPECT_TRUE(QarTake(context) == plane.Root());
}

TEST_F(ProductLink, LeadsFromTheRelationsToTheProductAndFromThoseOfAPartToItsDocument)
{
    // Relations placed at the wing lead to the root product and not to the wing, while those of a
    // part lead to its document.
    const struct {
        QarIParmPublisher_var place;
        QarBaseUnknown_var parent;
    } cases[] = {{plane.Root(), plane.Root()},
                 {wingProduct, plane.Root()},
                 {hull.Get().GetLiteralsRoot(), QarBaseUnknown_var(&hull.Get())}};
    for (const auto& [place, parent] : cases) {
        QarBaseDispatch* found = nullptr;
        EXPECT_EQ(QarJuxServices::GetRelationsCollection(place, 1)->get_Parent(found), S_OK);
        EXPECT_TRUE(QarTake(found) == parent);
    }
}

TEST_F(ProductLink, SurvivesOtherNamesSavingAndLoading)
{
    plane.Publish(wingProduct, "Depth", wing.AddLength("Depth", 0.001));
    // With a span of 30mm and a depth of 1mm this gives 30 * 2 + 1 = 61mm, after the reload 40 * 2
    // + 1 = 81mm, and at the end 50 * 2 + 1 = 101mm.
    AddFormula(hull, width, "`Plane\\Wing\\Span` * 2 + `Plane\\Wing\\Depth`");
    // The text was written with the old names. The link holds on to the publication and not to its
    // name, so both the values and the text must follow.
    ProductStructure::Rename(publication, "Length");
    ProductStructure::Rename(wingProduct, "Left");
    span->Valuate(0.03);
    EXPECT_EQ(width->Show(), "61mm");

    SaveAndReopen();
    const QarIZebRelation_var formula = hull.Relations()[1];
    EXPECT_EQ(TextOf(formula), "Plane\\Left\\Length * 2 + Plane\\Left\\Depth");
    wing.Find("Span")->Valuate(0.04);
    EXPECT_EQ(hull.Find("Width")->Show(), "81mm");
    // Renames once more after loading, which shows that the text is still made from the live link
    // and not from what was saved.
    ProductStructure::Rename(plane.Find("Length"), "Span");
    wing.Find("Span")->Valuate(0.05);
    EXPECT_EQ(hull.Find("Width")->Show(), "101mm");
    EXPECT_EQ(TextOf(formula), "Plane\\Left\\Span * 2 + Plane\\Left\\Depth");
}

TEST_F(ProductLink, KeepsTheLastValueWhenThePublicationGoes)
{
    const QarISpecObject_var depth = plane.Publish(wingProduct, "Depth", wing.AddLength("Depth", 0.001));
    const QarIZebParm_var other = hull.AddLength("Other", 0);
    const QarIZebRelation_var formula = AddFormula(hull, width, "`Plane\\Wing\\Span` + `Plane\\Wing\\Depth`");
    AddFormula(hull, other, "`Plane\\Wing\\Span`");
    // One link is counted for each pair of formula and published parameter: two for the first
    // formula and one for the second.
    ASSERT_EQ(QarPrdTLObject::InverseLinks().size(), 3u);

    ProductStructure::Delete(depth);
    EXPECT_FALSE(formula->CanBeEvaluated());
    EXPECT_EQ(QarPrdTLObject::InverseLinks().size(), 2u);
    // The parameter itself still exists and changes to 5mm, but the formula has lost its way to it
    // and stays at 10 + 1 = 11mm.
    wing.Find("Depth")->Valuate(0.005);
    EXPECT_EQ(width->Show(), "11mm");
    // Renames the publication that is still linked while the other is gone, so Reconnect has to
    // leave a link alone whose name no longer matches the text first written.
    ProductStructure::Rename(publication, "Length");

    plane.Publish(wingProduct, "Depth", wing.Find("Depth"));
    // The new publication is a different object with the old name. Reconnect picks it up and
    // evaluates at once: 10 + 5 = 15mm.
    QarIPublicationImpacts_var(formula)->Reconnect();
    EXPECT_EQ(width->Show(), "15mm");
    span->Valuate(0.02);
    EXPECT_EQ(width->Show(), "25mm");
    EXPECT_EQ(other->Show(), "20mm");
}

TEST_F(ProductLink, IsFollowedAgainWhenAnUndoBringsTheParameterBack)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarIZebParm_var own = hull.AddLength("Own", 0.001);
    // Ends the step here so that the Undo in the wing takes Depth away and nothing older. The
    // publication lies in the product and stays behind without its parameter.
    wing.Get().CloseUndoStep();
    plane.Publish(wingProduct, "Depth", wing.AddLength("Depth", 0.01));
    const QarIZebRelation_var formula = AddFormula(hull, width, "`Plane\\Wing\\Depth` + Own");
    hull.Get().CloseUndoStep();
    // Updates the hull before the value changes, so that the link is whole again when the new
    // value comes. Closing the wing's step afterwards lets the next undo take back just the
    // removal that follows.
    const auto expectFollowed = [&](double value, const char* expected) {
        hull.Get().Update();
        wing.Find("Depth")->Valuate(value);
        EXPECT_EQ(width->Show(), expected);
        wing.Get().CloseUndoStep();
    };
    wing.Get().Undo();
    EXPECT_FALSE(formula->CanBeEvaluated());
    // The formula can't be evaluated but still holds its output, so it can go on when the
    // parameter returns.
    EXPECT_TRUE(width->Relation() == formula) << "as when the publication goes";
    wing.Get().Redo();
    expectFollowed(0.02, "21mm");

    const QarISpecObject_var depth = wing.Find("Depth");
    depth->Remove(depth);
    EXPECT_FALSE(formula->CanBeEvaluated());
    wing.Get().Undo();
    expectFollowed(0.03, "31mm");

    depth->Remove(depth);
    // The candidates are the hull's own parameters, so the new text frees the formula from the
    // missing input. It is activated explicitly afterwards, and 2 * 2 gives 4mm.
    QarListValQarBaseUnknown_var parameters = hull.Parameters();
    const QarIParmPublisher_var root = hull.Get().GetLiteralsRoot();
    EXPECT_TRUE(QarIZebRelationExp_var(formula)->Modify(&parameters, "Own * 2", root, QarZeb::True));
    formula->Activate();
    own->Valuate(0.002);
    EXPECT_EQ(width->Show(), "4mm");
}

TEST_F(ProductLink, IsFollowedAgainWhenAnUndoBringsAnOlderResultBack)
{
    const QarIZebParm_var own = hull.AddLength("Own", 0.001);
    // The two formulas would drive width and Own from each other. Each is switched off as soon as
    // it is made, which leaves width free for the third formula.
    AddFormula(hull, width, "Own")->Desactivate();
    AddFormula(hull, own, "Width")->Desactivate();
    AddFormula(hull, width, "`Plane\\Wing\\Span` + Own");
    hull.Get().Update();
    hull.Get().CloseUndoStep();
    // Changes the wing, so the undos in the hull leave the span at 20mm.
    span->Valuate(0.02);
    hull.Get().CloseUndoStep();
    own->Valuate(0.002);
    hull.Get().Undo();
    hull.Get().Update();
    // Brings back the width of 11mm that came from a span of 10mm. The update has to notice that
    // the span is 20mm by now and give 20 + 1 = 21mm.
    hull.Get().Undo();
    hull.Get().Update();
    EXPECT_EQ(width->Show(), "21mm");
}

// Neither change shows in the result by itself.
TEST_F(ProductLink, IsFollowedAgainWhenAnUndoBringsAnOlderInputBack)
{
    const QarIZebParm_var own = hull.AddLength("Own", 0), other = hull.AddLength("Other", 0);
    QarListValQarBaseUnknown_var candidates = Published();
    // Adds the span itself beside its publication, so that one formula reaches it through the
    // product and the other directly.
    for (const QarIZebParm_var& parameter : {span, own}) candidates.Append(parameter);
    const QarIZebRelationFactory_var factory = hull.Get().Containers().front();
    const QarIParmPublisher_var root = hull.Get().GetLiteralsRoot();
    const auto add = [&](const QarIZebParm_var& output, const char* text) {
        root->Append(factory->CreateFormula("", "", "", output, &candidates, text, root, QarZeb::True));
    };
    own->Valuate(0.001);
    span->Valuate(0.007);
    // At first min(7, 11 - 1) is 7. With Own at 4mm and the span at 9mm, min(9, 11 - 4) is 7
    // again. The undo takes Own back to 1mm but leaves the span, so the result must become min(9,
    // 10) = 9mm.
    add(width, "min(`Plane\\Wing\\Span`, 11mm - Own)");
    add(other, "min(Span, 11mm - Own)");
    hull.Get().CloseUndoStep();
    own->Valuate(0.004);
    span->Valuate(0.009);
    EXPECT_EQ(width->Show(), "7mm");
    hull.Get().Undo();
    hull.Get().Update();
    EXPECT_EQ(width->Show(), "9mm");
    EXPECT_EQ(other->Show(), "9mm");
}

TEST_F(ProductLink, IsFollowedByACheckThroughRenamingAndUndo)
{
    const QarIZebCheck_var check = AddCheck(hull, "`Plane\\Wing\\Span` < 15mm");
    const auto holds = [&] { return check->GetResultParameter()->Value()->AsBoolean(); };
    EXPECT_TRUE(holds());
    ProductStructure::Rename(publication, "Length");
    ProductStructure::Rename(wingProduct, "Left");
    EXPECT_EQ(TextOf(check), "Plane\\Left\\Length < 15mm");
    hull.Get().CloseUndoStep();
    // Gives the hull a change of its own, so that its undo has something to take back after the
    // check has turned false.
    width->Valuate(0.03);
    span->Valuate(0.02);
    EXPECT_FALSE(holds());
    hull.Get().Undo();
    // The undo may not leave the check with its older result: 20mm is not below 15mm, whatever
    // held when the step began.
    hull.Get().Update();
    EXPECT_FALSE(holds()) << "the span is still 20mm";
}

TEST_F(ProductLink, IsWrittenAgainAfterAnUndoInItsPart)
{
    width->Valuate(0.03);
    wing.Get().CloseUndoStep();
    // The output is the published span, so a formula in the hull writes into the wing: 30 * 2 =
    // 60mm.
    AddFormula(hull, Published()[1], "Width * 2");
    EXPECT_EQ(span->Show(), "60mm");
    // Undoes the value in the wing while the formula in the hull stays, so the hull's update has
    // to write the 60mm again.
    wing.Get().Undo();
    hull.Get().Update();
    EXPECT_EQ(span->Show(), "60mm");
}

TEST_F(ProductLink, StaysTheOutputOfAChangedFormula)
{
    const QarIZebRelationExp_var formula = AddFormula(hull, Published()[1], "Width * 2");
    QarListValQarBaseUnknown_var parameters = hull.Parameters();
    // The hull's parameters don't include the span, yet the formula must keep its output when the
    // input side is rewritten.
    EXPECT_TRUE(formula->Modify(&parameters, "Width * 3", hull.Get().GetLiteralsRoot(), QarZeb::True));
    // The path as its name shows that the output is still the published parameter and not the bare
    // one of the wing.
    const QarIZebParm_var output = (*formula->OutParametersAndPubs())[1];
    EXPECT_EQ(output->Name(), "Plane\\Wing\\Span");
}

TEST_F(ProductLink, ClosesNoLoopWhenAnUndoSwitchesAFormulaOn)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    plane.Publish(plane.AddProduct(plane.Root(), "Hull"), "Width", width);
    const QarIZebRelation_var formula = AddFormula(hull, width, "`Plane\\Wing\\Span` * 2");
    hull.Get().CloseUndoStep();
    formula->Desactivate();
    hull.Get().CloseUndoStep();
    // Allowed because the first formula is off. Width rests at 20mm, so the span becomes 20 + 1 =
    // 21mm.
    const QarIZebRelation_var other = AddFormula(wing, span, "`Plane\\Hull\\Width` + 1mm");
    // Taking back the switching off would make each formula feed the other, so the first one has
    // to stay off.
    hull.Get().Undo();
    EXPECT_FALSE(formula->IsActivated());
    EXPECT_TRUE(other->IsActivated());
    wing.Get().Update();
    EXPECT_EQ(span->Show(), "21mm");
}

TEST_F(ProductLink, ComesBackToAnInactiveFormulaWithoutDrivingItsOutput)
{
    const QarIZebRelation_var formula = AddFormula(hull, width, "`Plane\\Wing\\Span`");
    formula->Desactivate();
    // Reconnecting restores the inputs of an inactive formula but may not make it the driver of
    // width.
    QarIPublicationImpacts_var(formula)->Reconnect();
    EXPECT_FALSE(width->Relation());
}

TEST_F(ProductLink, LeavesTheParameterThatItNoLongerPublishesToOthers)
{
    const QarIZebRelation_var formula = AddFormula(hull, Published()[1], "Width * 2");
    EXPECT_TRUE(span->Relation() == formula);
    // The formula reached the span through the publication alone, so without it the span must be
    // free for other relations.
    ProductStructure::Delete(publication);
    EXPECT_FALSE(span->Relation());
}

TEST_F(ProductLink, ClosesNoLoopWhenThePublicationComesBack)
{
    const QarIZebRelation_var formula = AddFormula(hull, width, "`Plane\\Wing\\Span` * 2");
    ProductStructure::Delete(publication);
    // Publishes the formula's own output under the old name. Reconnecting would make width depend
    // on itself, so the formula is switched off and width keeps 10 * 2 = 20mm.
    plane.Publish(wingProduct, "Span", width);
    QarIPublicationImpacts_var(formula)->Reconnect();
    EXPECT_FALSE(formula->IsActivated());
    EXPECT_EQ(width->Show(), "20mm");
}

TEST_F(ProductLink, KeepsTheLastValueWhileThePartIsClosed)
{
    // A third part, held as a plain document because the test closes and opens it midway and has
    // to remove it itself.
    QarDocument* tail = QarDocumentServices::New("QarPart");
    plane.Publish(plane.Root(), "Height", MakeLength(*tail, "Height", 0.01));
    const QarIZebParm_var own = hull.AddLength("Own", 0.001);
    const QarIZebRelation_var formula = AddFormula(hull, width, "`Plane\\Height` + Own");
    const TestFolder folder;
    const QarUnicodeString file = folder.Path("tail.part");
    QarDocumentServices::SaveAs(tail, file);
    QarDocumentServices::Remove(tail);
    EXPECT_FALSE(formula->CanBeEvaluated());
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        // Height can't be read while its part is closed, so the new value of Own waits and width
        // stays at 10 + 1 = 11mm.
        own->Valuate(0.002);
    }
    EXPECT_EQ(width->Show(), "11mm");
    // Opening the file is enough to catch up: without an update, width becomes 10 + 2 = 12mm.
    tail = QarDocumentServices::Open(file);
    EXPECT_EQ(width->Show(), "12mm");
    // Looks the parameter up in the newly opened document, since the one made at the start went
    // with the closed one.
    QarIZebParm_var(QarZebFindChild(tail->Root(), "Height", IID_QarIZebParm))->Valuate(0.02);
    EXPECT_EQ(width->Show(), "22mm");
    QarDocumentServices::Remove(tail);
}

TEST_F(ProductLink, IsForgottenWithItsRelation)
{
    const QarIZebRelation_var formula = AddFormula(hull, width, "`Plane\\Wing\\Span`");
    // Names the bare parameter, though the formula knows it through the publication; the input and
    // its link must both go.
    formula->Suppress(span);
    EXPECT_TRUE(QarPrdTLObject::InverseLinks().empty());
    EXPECT_EQ(formula->InParameters()->Size(), 0);
    const QarIZebParm_var other = hull.AddLength("Other", 0);
    const QarIZebRelationExp_var second = AddFormula(hull, other, "`Plane\\Wing\\Span`");
    // Puts the change of the text in a step of its own, so that undo and redo switch between one
    // link and none.
    hull.Get().CloseUndoStep();
    QarListValQarBaseUnknown_var own = hull.Parameters();
    EXPECT_TRUE(second->Modify(&own, "Width", hull.Get().GetLiteralsRoot(), QarZeb::True));
    EXPECT_TRUE(QarPrdTLObject::InverseLinks().empty());
    hull.Get().Undo();
    EXPECT_EQ(QarPrdTLObject::InverseLinks().size(), 1u);
    hull.Get().Redo();
    EXPECT_TRUE(QarPrdTLObject::InverseLinks().empty());
    hull.Get().Undo();
    // Removes the formula while its link exists, as the undo has just brought it back.
    QarISpecObject_var(second)->Remove(second);
    EXPECT_TRUE(QarPrdTLObject::InverseLinks().empty());
}

TEST_F(ProductLink, TakesThePlaceOfAnInput)
{
    const QarIZebParm_var own = hull.AddLength("Own", 0.001);
    // Made from the hull's own parameters, so the formula has no link until Replace puts the
    // published span in the place of Own.
    const QarIZebRelation_var formula = hull.AddFormula(width, "Own * 2");
    formula->Replace(own, Published()[1]);
    EXPECT_EQ(QarPrdTLObject::InverseLinks().size(), 1u);
    span->Valuate(0.03);
    EXPECT_EQ(width->Show(), "60mm");
    EXPECT_EQ(TextOf(formula), "Plane\\Wing\\Span * 2");
    // The published parameter comes from a list gathered anew and must still be recognised as the
    // input. Going back to Own gives 1 * 2 = 2mm and drops the link.
    formula->Replace(Published()[1], own);
    EXPECT_EQ(width->Show(), "2mm");
    EXPECT_TRUE(QarPrdTLObject::InverseLinks().empty());
}

TEST_F(ProductLink, MayStandTwiceAndGoes)
{
    const QarIZebParm_var own = hull.AddLength("Own", 0.001);
    const QarIZebRelation_var formula = AddFormula(hull, width, "`Plane\\Wing\\Span` - Own");
    // Now both operands are the published span, so 10 - 10 gives 0mm. When the span is removed,
    // both places must be cleared.
    formula->Replace(own, Published()[1]);
    EXPECT_EQ(width->Show(), "0mm");
    const QarISpecObject_var shown = span;
    shown->Remove(shown);
    EXPECT_EQ(formula->InParameters()->Size(), 0);
}

TEST_F(ProductLink, StaysALinkWhenTheArgumentsAreWrittenBack)
{
    const QarIZebRelation_var formula = AddFormula(hull, width, "`Plane\\Wing\\Span` * 2");
    const QarIInstance_var object = formula;
    // Any success code will do, S_FALSE included. What matters is that the list read from the
    // formula still carries the link when it is written back.
    EXPECT_GE(object->SetValue("Parameters", QarTake(object->GetValue("Parameters"))), 0);
    EXPECT_TRUE(formula->HasTechnoInside());
    span->Valuate(0.03);
    EXPECT_EQ(width->Show(), "60mm");
}

TEST_F(ProductLink, ClosesNoLoop)
{
    plane.Publish(plane.AddProduct(plane.Root(), "Hull"), "Width", width);
    AddFormula(hull, width, "`Plane\\Wing\\Span` * 2");
    // Width already depends on the span, so a span that depends on width would close a loop across
    // the two parts. The formula is made but stays inactive, and width keeps its 20mm.
    const QarIZebRelation_var loop = AddFormula(wing, span, "`Plane\\Hull\\Width` + 1mm");
    EXPECT_FALSE(loop->IsActivated());
    EXPECT_EQ(width->Show(), "20mm");
}

// Design tables

TEST_F(ProductLink, LetsADesignTableDriveAParameterOfAnotherPart)
{
    const KnownTable table(hull, {{"Size (mm)", "Width (mm)"}, {"20", "1"}, {"35", "2"}});
    const QarIZebParm_var published = Published()[1];
    EXPECT_EQ(table->AddAssociation("Size", published), QarIDesignTable::DTNoError);
    // One parameter can't follow two columns, so the second binding is refused and the first
    // stays.
    EXPECT_EQ(table->AddAssociation("Width", published), QarIDesignTable::DTParameterBound);
    EXPECT_EQ(table->ParameterColumn(published), 1);
    // The table knows the column both by the published parameter and by the span behind it.
    EXPECT_EQ(table->ParameterColumn(span), 1);
    // Picks the second row, whose size of 35 goes to the span in the other part; the row with 20
    // follows after the reload.
    table->ConfigurationParameter()->Valuate(2);
    EXPECT_EQ(span->Show(), "35mm");
    EXPECT_TRUE(span->Relation() == table.Relation());

    ProductStructure::Rename(publication, "Length");
    SaveAndReopen();
    const QarIDesignTable_var reopened = hull.Relations()[1];
    EXPECT_EQ(reopened->ParameterColumn(wing.Find("Span")), 1);
    reopened->ConfigurationParameter()->Valuate(1);
    EXPECT_EQ(wing.Find("Span")->Show(), "20mm");
    EXPECT_TRUE(reopened->RemoveAssociation("Size"));
    EXPECT_FALSE(wing.Find("Span")->Relation());
}

TEST_F(ProductLink, TakesTheRangeOfADesignTableAlong)
{
    // The cell gives the span a range from 10mm to 30mm along with its value.
    const KnownTable table(hull, {{"Size (mm)"}, {"[10;30]<20>"}});
    EXPECT_EQ(table->AddAssociation("Size", Published()[1]), QarIDesignTable::DTNoError);
    table->ConfigurationParameter()->Valuate(1);
    // Ends both steps first, so that closing them again tells whether deleting the publication has
    // left changes in the parts.
    wing.Get().CloseUndoStep();
    hull.Get().CloseUndoStep();
    ProductStructure::Delete(publication);
    EXPECT_FALSE(wing.Get().CloseUndoStep() || hull.Get().CloseUndoStep()) << "the user has changed nothing there";
    // Lies above the range of the cell and is accepted, since the range has gone with the
    // publication. Once reconnected, the table holds the span to 30mm again.
    span->Valuate(0.04);
    EXPECT_EQ(span->Show(), "40mm");
    plane.Publish(wingProduct, "Span", span);
    QarIPublicationImpacts_var(table.Relation())->Reconnect();
    EXPECT_EQ(span->Show(), "30mm");
}

TEST_F(ProductLink, LeavesADesignTableWithoutTheColumnsThatNoLongerFit)
{
    const QarISpecObject_var depth = plane.Publish(wingProduct, "Depth", wing.AddLength("Depth", 0.001));
    // The last column holds text and is never bound, while the heading of Depth carries a range of
    // its own.
    const KnownTable table(
        hull, {{"Size (mm)", "Width (mm)", "Depth (mm)[0;9]", "Length"}, {"20", "1", "3", "x"}, {"35", "2", "4", "y"}});
    QarListValQarBaseUnknown_var published = Published();
    const auto bind = [&](const char* column, const QarIZebParm_var& parameter) {
        EXPECT_EQ(table->AddAssociation(column, parameter), QarIDesignTable::DTNoError) << column;
    };
    bind("Size", published[1]), bind("Depth", published[2]), bind("Width", width);
    table->ConfigurationParameter()->Valuate(1);
    EXPECT_EQ(wing.Find("Depth")->Show(), "3mm");

    ProductStructure::Delete(publication);
    ProductStructure::Delete(depth);
    // These are plain numbers and don't fit columns in millimetres. Published under the old names,
    // they are found by Reconnect, which must drop both columns and keep Width.
    const QarIZebParm_var load = wing.AddReal("Load", 7), ratio = wing.AddReal("Ratio", 8);
    plane.Publish(wingProduct, "Span", load);
    plane.Publish(wingProduct, "Depth", ratio);
    QarIPublicationImpacts_var(table.Relation())->Reconnect();
    std::string bound;
    for (const QarUnicodeString& column : *table->Associations()) bound += column.CastToCharPtr() + std::string(" ");
    EXPECT_EQ(bound, "Width ");
    // The second row now reaches width alone: it becomes 2mm, while the two numbers keep 7 and 8.
    table->ConfigurationParameter()->Valuate(2);
    EXPECT_EQ(width->Show() + " " + load->Show() + " " + ratio->Show(), "2mm 7 8");
    EXPECT_FALSE(load->Relation());
    // 20mm lies outside the [0;9] of the heading, so the old range no longer binds the parameter
    // either.
    wing.Find("Depth")->Valuate(0.02);
    EXPECT_EQ(wing.Find("Depth")->Show(), "20mm");
}

// Paths

TEST_F(ProductLink, LeadsBackWhereItsPathWasMade)
{
    const QarITechnoLinkableJuxRelToProd_var way = hull.AddFormula(width, "1mm");
    const QarITechnoLinkable_var plain = plane.Root(), child = wingProduct;
    // The products are given from the outermost inwards, and the path is written in that order,
    // one typed step for each product and then the publication.
    const QarListPtrQarITechnoLinkable products{plain, child};
    wchar_t* given = nullptr;
    ASSERT_EQ(way->GetPathName(products, publication, given), S_OK);
    // The caller has to free the text. path does so, while given still points to it for the
    // lookups below.
    const std::unique_ptr<wchar_t[]> path(given);
    EXPECT_EQ(QarUnicodeString(given), "Product:Plane!Product:Wing!Publication:Span");
    // The result is cast straight from a void pointer, so id must be that of QarISpecObject; the
    // parameter is fetched separately below.
    const auto find = [&](const wchar_t* text, const IID& id) {
        void* found = nullptr;
        const HRESULT status = way->GetObject(text, id, &found);
        EXPECT_EQ(SUCCEEDED(status), found != nullptr);
        return QarTake(static_cast<QarISpecObject*>(found));
    };
    EXPECT_TRUE(find(given, IID_QarISpecObject) == publication);
    // None of these leads to a publication: nothing at all, a product alone, no product, a
    // publication that the root lacks, an unknown product, a step too many, and a step without its
    // kind.
    for (const wchar_t* text :
         {L"", L"Product:Plane", L"Publication:Span", L"Product:Plane!Publication:Span",
          L"Product:Plane!Product:Tail!Publication:Span", L"Product:Plane!Product:Wing!Publication:Span!Product:Wing",
          L"Product:Plane!Wing!Publication:Span"})
        EXPECT_FALSE(find(text, IID_QarISpecObject)) << QarUnicodeString(text).CastToCharPtr();
    void* parameter = nullptr;
    // The same path gives the parameter behind the publication when that interface is asked for.
    ASSERT_EQ(way->GetObject(given, IID_QarIZebParm, &parameter), S_OK);
    EXPECT_TRUE(QarTake(static_cast<QarIZebParm*>(parameter)) == span);

    // The exclamation mark separates the steps of a path, so a product with one in its name can't
    // be written into it.
    wingProduct->SetName("A!B");
    EXPECT_EQ(way->GetPathName(products, publication, given), E_FAIL) << "it would be cut there";
    EXPECT_EQ(way->GetPathName({}, publication, given), E_FAIL);
}

TEST_F(ProductLink, BeginsAtTheProductOfTheRelation)
{
    const QarISpecObject_var inPart = hull.AddFormula(width, "1mm"),
                             inProduct =
                                 QarStartUps::Find("RelationExpFct")->Instanciate("", wingProduct->GetFeatContainer());
    // Lying under the wing is what makes the wing the start for this relation, where the one in
    // the part starts at the root product.
    QarIParmPublisher_var(wingProduct)->Append(inProduct);
    const struct {
        const char* what;
        QarISpecObject_var user, product;
    } cases[] = {{"the one that is open", inPart, plane.Root()},
                 {"the one in which it lies", inProduct, wingProduct},
                 {"itself", wingProduct, wingProduct}};
    for (const auto& [what, user, product] : cases) {
        SCOPED_TRACE(what);
        const QarITechnoLinkableJuxRelToProd_var way = user;
        QarListValQarBaseUnknown_var objects;
        EXPECT_EQ(way->ListLinkableObjects(&objects), S_OK);
        // One starting product is offered, under the fixed name Product and not its own, so asking
        // for Wing fails below.
        ASSERT_EQ(objects.Size(), 1);
        EXPECT_TRUE(objects[1] == product);
        wchar_t* name = nullptr;
        EXPECT_EQ(way->GetObjectName(product, name), S_OK);
        EXPECT_EQ(QarUnicodeString(std::unique_ptr<wchar_t[]>(name).get()), "Product");
        EXPECT_EQ(way->GetObjectName(publication, name), E_FAIL);
        EXPECT_EQ(way->GetObjectName(nullptr, name), E_POINTER);
        void* found = nullptr;
        EXPECT_EQ(way->GetNamedObject(L"Wing", IID_QarosProduct, &found), E_FAIL);
    }
    // Generic because the same relation is asked through two interfaces, each of which has its own
    // protocol.
    const auto protocolOf = [](const auto& link) {
        wchar_t* protocol = nullptr;
        link->GetProtocol(protocol);
        return QarUnicodeString(std::unique_ptr<wchar_t[]>(protocol).get());
    };
    EXPECT_EQ(protocolOf(QarITechnoLinkableJuxRelToProd_var(inPart)), "JuxRelToProd");
    EXPECT_EQ(protocolOf(QarITechnoLinkableKnowledge_var(inPart)), "Knowledge");
}

// Publications

TEST_F(ProductLink, IsOfferedForEveryPublicationBelowAProduct)
{
    const QarISpecObject_var flap = plane.AddProduct(wingProduct, "Flap"),
                             tail = plane.AddProduct(plane.Root(), "Tail");
    plane.Publish(tail, "Height", width);
    plane.Publish(flap, "Angle", width);
    plane.Publish(wingProduct, "Shape", wing.Get().Root()); // no parameter
    plane.Publish(plane.Root(), "Mass", width);
    const auto namesFor = [](const QarISpecObject_var& user, const QarISpecObject_var& root) {
        QarListValQarBaseUnknown_var list;
        QarJuxServices::AddPublications(user, root, &list);
        std::string names;
        for (const QarIZebParm_var parameter : list) names += parameter->Name().CastToCharPtr() + std::string(" ");
        return names;
    };
    // A product's own publications come before those of its children, and each child is finished
    // before the next. Mass was published last and still comes first, while Shape is left out.
    EXPECT_EQ(namesFor(plane.Root(), plane.Root()),
              "Plane\\Mass Plane\\Wing\\Span Plane\\Wing\\Flap\\Angle Plane\\Tail\\Height ");
    // The path begins at the product of the user, so from the wing the names start with Wing, and
    // Mass and Height are missing.
    EXPECT_EQ(namesFor(wingProduct, plane.Root()), "Wing\\Span Wing\\Flap\\Angle ") << "no way leads up";
    EXPECT_EQ(namesFor(plane.Root(), hull.Get().Root()), "") << "no product";
}

TEST_F(ProductLink, TellsWhichParametersAPartPublishes)
{
    QarBaseUnknown_var found;
    EXPECT_EQ(QarJuxServices::IsParameterPublished(span, found), E_FAIL) << "the part belongs to no product";
    // From here on the part belongs to the wing product, whose publications can now be searched
    // for the parameter.
    Part::product = wingProduct;
    EXPECT_EQ(QarJuxServices::IsParameterPublished(span, found), S_OK);
    EXPECT_TRUE(found == publication);
    // found still holds the publication from the call before, so a failed search has to clear it.
    EXPECT_EQ(QarJuxServices::IsParameterPublished(wing.AddLength("Depth", 1), found), E_FAIL);
    EXPECT_FALSE(found);
    EXPECT_EQ(QarJuxServices::IsParameterPublished(NULL_var, found), E_INVALIDARG);
}

TEST_F(ProductLink, KnowsPartsAndProductsAsFeatures)
{
    for (const QarISpecObject_var& object : {QarISpecObject_var(wing.Get().Root()), plane.Root()})
        EXPECT_TRUE(QarIZebFeature_var(object)->GetType() == QarParmDictionary::FeatureType);
    const QarISpecObject_var set = QarStartUps::Find("ParameterSet")->Instanciate("", wing.Get().Containers().front());
    // Being made in the part's container is not enough: the set leads to the part only after it
    // has been appended below its root.
    EXPECT_FALSE(QarIInstanceBridge_var(set)->GetBridgedInstance());
    wing.Get().GetLiteralsRoot()->Append(set);
    EXPECT_TRUE(QarIInstanceBridge_var(set)->GetBridgedInstance() == wing.Get().Root());
}
