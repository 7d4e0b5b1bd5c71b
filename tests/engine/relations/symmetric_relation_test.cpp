/*
 * Exercises a relation that keeps one parameter equal to coefficient times another plus offset.
 * The fixture holds a document, and its helpers put parameters and relations in that document's
 * literals root. The tests then change, delete, undo or reopen things and read the output to see
 * whether the relation still drives it. Tests that reopen the document must assign the new one to
 * document_, and handles from before are looked up again by name.
 */
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIParmManipulator.h"
#include "QarIZebParmFactory.h"
#include "QarJUXDuvLoopDetected.h"
#include "QarParmDictionary.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParseException.h"
#include "QarZebRelationSym.h"
#include "QarZebTermFactory.h"
#include "SumRelation.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

namespace
{
class SymmetricRelation : public testing::Test, protected TestFolder
{
  protected:
    // Removes whichever document the test left in document_. This body runs before the TestFolder
    // base is destroyed, so the document is gone before its folder.
    ~SymmetricRelation() override { QarDocumentServices::Remove(document_); }

    QarIContainer_var Container() const { return document_->Containers().front(); }
    QarIZebParm_var Make(const QarIZebType_var& type, const char* name)
    {
        const QarIZebParm_var parameter = QarIZebParmFactory_var(Container())->CreateParm(type, name);
        document_->GetLiteralsRoot()->Append(parameter);
        return parameter;
    }
    // The relation stays in no one's list until the test has it in the document's root.
    QarIZebRelation_var Tie(const QarIZebParm_var& input, const QarIZebParm_var& output, double coefficient,
                            double offset)
    {
        const QarIZebRelation_var relation =
            QarZebRelationSym::Create("tie", "why", "", input, output, coefficient, offset, Container());
        document_->GetLiteralsRoot()->Append(relation);
        return relation;
    }
    // The name must exist: the first match is taken without a check for an empty result.
    QarIZebParm_var Find(const char* name) const { return document_->Names().Find(name).front(); }
    void Undo()
    {
        // Ends the open step first, so that the changes made since the last closed one are what
        // Undo() takes back.
        document_->CloseUndoStep();
        EXPECT_TRUE(document_->Undo());
    }

    QarDocument* document_ = QarDocumentServices::New("QarPart");
};
} // namespace

TEST_F(SymmetricRelation, FollowsItsInputThroughTheLifeOfADocument)
{
    // 2 * 1 + 0.5 gives the 2.5 expected below, without any call to Update() or Evaluate().
    const QarIZebRelation_var relation =
        Tie(MakeLength(*document_, "Width", 1), MakeLength(*document_, "Height", 0), 2, 0.5);
    EXPECT_EQ(relation->Name(), "tie");
    EXPECT_EQ(relation->Comment(), "why");
    EXPECT_EQ(ValueOf(Find("Height")), 2.5) << "computed when it is made";

    ASSERT_EQ(QarDocumentServices::SaveAs(document_, Path("part.qar")), S_OK);
    QarDocumentServices::Remove(document_);
    document_ = QarDocumentServices::Open(Path("part.qar"));
    // Enabled again on the reopened document, since the steps below need undo there.
    document_->EnableUndo(1);
    const QarIZebParm_var width = Find("Width"), height = Find("Height");
    EXPECT_EQ(ValueOf(height), 2.5);
    // 2 * 2 + 0.5 = 4.5. Undo then restores the input, and the output has to return to 2.5 with
    // it.
    width->Valuate(2.0);
    EXPECT_EQ(ValueOf(height), 4.5);
    Undo();
    EXPECT_EQ(ValueOf(height), 2.5);
    document_->Redo();
    EXPECT_EQ(ValueOf(height), 4.5);

    // Deleting the input frees the output from its relation, but the last computed value, 4.5,
    // stays.
    QarISpecObject_var(width)->Remove(width);
    EXPECT_FALSE(height->Relation()) << "it can be set by hand";
    EXPECT_EQ(ValueOf(height), 4.5);
    Undo();
    ASSERT_TRUE(height->Relation());
    // The input is fetched by name after the undo. 2 * 3 + 0.5 = 6.5 shows that the restored
    // relation computes again and isn't merely attached.
    Find("Width")->Valuate(3.0);
    EXPECT_EQ(ValueOf(height), 6.5);
}

TEST_F(SymmetricRelation, LeavesItsOutputToTheUserOnceItsInputIsDeleted)
{
    const QarIZebParm_var width = MakeLength(*document_, "Width", 1), height = MakeLength(*document_, "Height", 0);
    Tie(width, height, 1, 0);
    document_->EnableUndo(1);
    QarISpecObject_var(width)->Remove(width);
    Undo();
    EXPECT_TRUE(height->Relation());
    // Deletes the input a second time through redo, so the file saved next must hold the output
    // without a relation.
    document_->Redo();
    EXPECT_FALSE(height->Relation());
    ASSERT_EQ(QarDocumentServices::SaveAs(document_, Path("part.qar")), S_OK);
    QarDocumentServices::Remove(document_);
    document_ = QarDocumentServices::Open(Path("part.qar"));
    EXPECT_FALSE(Find("Height")->Relation());
}

TEST_F(SymmetricRelation, ForgetsEachParameterThatIsDeleted)
{
    const QarIZebParm_var width = MakeLength(*document_, "Width", 1), height = MakeLength(*document_, "Height", 0);
    // The handle is kept because the relation is questioned after both of its parameters have left
    // the document.
    const QarIZebRelation_var relation = Tie(width, height, 1, 0);
    EXPECT_EQ(relation->Parameters()->Size(), 2);
    QarISpecObject_var(width)->Remove(width);
    EXPECT_EQ(relation->Parameters()->Size(), 1);
    QarISpecObject_var(height)->Remove(height);
    EXPECT_EQ(relation->Parameters()->Size(), 0);
}

TEST_F(SymmetricRelation, FollowsAnUndoInAnotherDocumentWithTheNextUpdate)
{
    QarDocument* other = QarDocumentServices::New("QarPart");
    // The input lives in the other document, while the relation and its output live in document_.
    const QarIZebParm_var width = MakeLength(*other, "Width", 1), height = MakeLength(*document_, "Height", 0);
    other->EnableUndo(1);
    Tie(width, height, 1, 0);
    width->Valuate(2.0);
    // The fixture's Undo() would act on document_, so the other document is called directly.
    other->Undo();
    // The output is checked only after this update, which has to bring it from 2 back to 1.
    document_->Update();
    EXPECT_EQ(ValueOf(height), 1);
    // The fixture's destructor removes document_ alone, so this document is removed here.
    QarDocumentServices::Remove(other);
}

TEST_F(SymmetricRelation, ComesAndGoesWithUndo)
{
    const QarIZebParm_var width = MakeLength(*document_, "Width", 1), height = MakeLength(*document_, "Height", 0);
    // Comes before Tie(), so that making the relation is itself a step to undo. The undo must also
    // give the output its former 0 in place of the computed 3.
    document_->EnableUndo(1);
    const QarISpecObject_var relation = Tie(width, height, 3, 0);
    Undo();
    EXPECT_EQ(ValueOf(height), 0);
    EXPECT_FALSE(height->Relation());
    document_->Redo();
    EXPECT_EQ(ValueOf(height), 3);
    width->Valuate(2.0);
    EXPECT_EQ(ValueOf(height), 6);

    // Ends the step that holds the input's change to 2, so the next undo takes back only the
    // deletion and what follows it.
    document_->CloseUndoStep();
    relation->Remove(relation);
    // With the relation deleted, the output keeps 3 * 2 = 6 instead of becoming 9.
    width->Valuate(3.0);
    EXPECT_EQ(ValueOf(height), 6);
    Undo();
    width->Valuate(4.0);
    EXPECT_EQ(ValueOf(height), 12);
}

TEST_F(SymmetricRelation, StaysInactiveWhenItsOutputIsTakenOrItsInputDependsOnIt)
{
    const QarIZebParm_var width = MakeLength(*document_, "Width", 1), height = MakeLength(*document_, "Height", 0);
    const QarIZebRelation_var first = Tie(width, height, 2, 0);
    const QarErrorScope refusals(QarErrorScope::Forget);
    // Both relations are made, in this order, before the loop body runs. The first wants an output
    // that already has a relation, the second would make the input depend on its own output. Each
    // counts as one loop error.
    for (const QarIZebRelation_var& relation :
         {Tie(MakeLength(*document_, "Depth", 5), height, 1, 0), Tie(height, width, 1, 0)})
        EXPECT_FALSE(relation->IsActivated());
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXDuvLoopDetected"), 2);
    // Neither refused relation has written: otherwise the width would be 2 and the height 5.
    EXPECT_EQ(ValueOf(width), 1);
    EXPECT_EQ(ValueOf(height), 2);
    EXPECT_TRUE(height->Relation() == first);
}

TEST_F(SymmetricRelation, NeverKeepsWhatCameFromAnEarlierInput)
{
    const QarIZebParm_var width = MakeLength(*document_, "Width", 1), height = MakeLength(*document_, "Height", 0);
    Tie(width, height, 1, 0);
    // An input without a value leaves the output without one too, rather than with the old 1.
    width->Unset();
    EXPECT_FALSE(height->IsSet());
    width->Valuate(2.0);
    EXPECT_EQ(ValueOf(height), 2);

    // The range accepts 3 and refuses 4, which the two changes below rely on.
    height->CreateManipulator()->SetRange(0, 1, 3000, 1);
    const QarErrorScope refusal(QarErrorScope::Forget);
    width->Valuate(4.0);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXDuvValueError"), 1);
    // The refused 4 must not leave the earlier 2 behind, since that would look like a valid
    // result. The next accepted input fills the output again.
    EXPECT_FALSE(height->IsSet());
    width->Valuate(3.0);
    EXPECT_EQ(ValueOf(height), 3);
}

TEST_F(SymmetricRelation, ComputesNothingWhenItsParametersAreNotTwo)
{
    const QarIZebParm_var width = MakeLength(*document_, "Width", 1), height = MakeLength(*document_, "Height", 0);
    const QarIZebRelation_var relation = Tie(width, height, 1, 0);
    // A third parameter makes the relation uncomputable. Evaluate() still reports success, and the
    // output stays at 1 although the input is now 2.
    relation->Add(MakeLength(*document_, "Depth", 7), QarIZebArg::In);
    relation->Activate();
    width->Valuate(2.0);
    EXPECT_TRUE(relation->Evaluate());
    EXPECT_EQ(ValueOf(height), 1);
    // Leaves two parameters again, but both are inputs. The count alone must not make the relation
    // write 3 into the second one.
    relation->Suppress(height);
    relation->Activate();
    width->Valuate(3.0);
    EXPECT_EQ(ValueOf(Find("Depth")), 7) << "an input is no output";
}

// As it reads in a formula, too.
TEST_F(SymmetricRelation, ShowsATextThatCanBeTypedAgain)
{
    // The rows cover a coefficient of 1 that disappears, -1 that becomes a bare sign, a zero
    // offset that is left out, a negative offset that follows the plus, and a name with a space
    // that needs backquotes. Length offsets are given in metres and shown in millimetres: 0.003
    // reads 3mm.
    const QarIZebType_var real = QarParmDictionary::RealType, length = QarParmDictionary::LengthType;
    const struct {
        QarIZebType_var type;
        const char* input;
        double coefficient, offset;
        const char* text;
    } cases[] = {
        {real, "x", 1, 0, "x"},
        {real, "y", -1, 0, "-y"},
        {real, "z", 2.5, -3, "2.5*z+-3"},
        {length, "Width", 2, 0.003, "2*Width+3mm"},
        {length, "Inner width", 1e-7, -0.001, "1e-07*`Inner width`+-1mm"},
    };
    for (const auto& row : cases) {
        const QarIZebParm_var input = Make(row.type, row.input);
        const QarIZebRelation_var relation = Tie(input, Make(row.type, ""), row.coefficient, row.offset);
        EXPECT_EQ(relation->Show(), row.text);

        // Only the input is offered to the parser, as the text doesn't mention the output.
        QarListValQarBaseUnknown_var candidates = {input};
        QarZebMajordomeParm names(&candidates, QarZeb::True, document_->GetLiteralsRoot());
        QarIZebType_var type;
        QarIZebTerm_var term;
        // A null error means that the text was parsed. The type found must also match the row, so
        // 2*Width+3mm has to come out as a length.
        const std::unique_ptr<QarZebParseError> error(
            QarZebTermFactory::myFactory_.FormulaType(names, relation->Show(), type, term));
        EXPECT_FALSE(error) << row.text;
        EXPECT_TRUE(type == row.type) << row.text;
    }
}
