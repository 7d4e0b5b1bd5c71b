/*
 * Takes a relation that keeps several parameters at one shared value through creation, saving,
 * undo, deletion and copying. A test makes the relation, gives it a type, adds lengths as outputs
 * and activates it. From then on it writes to the relation's single input and reads the outputs.
 * Counts of all features show whether the relation's own children come and go with it.
 */
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIEquivalentDimensions.h"
#include "QarIParmManipulator.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "SumRelation.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

namespace
{
// Owns the document through a plain pointer. A test that closes the document must put another one
// in its place, because the destructor removes whatever the pointer holds then.
class EquivalentDimensions : public testing::Test, protected TestFolder
{
  protected:
    ~EquivalentDimensions() override { QarDocumentServices::Remove(document_); }

    // Makes the relation from its start-up in the first container, hangs it below the literals
    // root and restores it. It has no type and no outputs yet; the tests add these before they
    // activate it.
    QarIZebRelation_var Make()
    {
        const QarISpecObject_var feature =
            QarStartUps::Find("EquivalentDimensions")->Instanciate("", document_->Containers().front());
        document_->GetLiteralsRoot()->Append(feature);
        QarIParmRestore_var(feature)->Restore();
        return feature;
    }
    static void SetType(const QarIZebRelation_var& relation, const QarIZebType_var& type)
    {
        EXPECT_EQ(QarIEquivalentDimensions_var(relation)->SetEqDimType(type), S_OK);
    }
    static QarIZebType_var TypeOf(const QarIZebRelation_var& relation)
    {
        QarIZebType_var type;
        EXPECT_EQ(QarIEquivalentDimensions_var(relation)->GetEqDimType(type), S_OK);
        return type;
    }
    // Takes the first object of that name, so the name must exist in the document.
    QarIZebParm_var Find(const char* name) const { return document_->Names().Find(name).front(); }
    // Counts the features of the first container, children of relations included, so that anything
    // left behind by a removal shows up.
    int CountFeatures() const
    {
        QarListValQarBaseUnknown_var features;
        document_->Containers().front()->ListMembers("QarISpecObject", features);
        return features.Size();
    }
    // What Width and Height are, which is the same.
    double Value() const
    {
        EXPECT_EQ(ValueOf(Find("Width")), ValueOf(Find("Height")));
        return ValueOf(Find("Width"));
    }

    QarDocument* document_ = QarDocumentServices::New("QarPart");
};
} // namespace

TEST_F(EquivalentDimensions, FollowTheirValueThroughTheLifeOfADocument)
{
    QarIZebRelation_var relation = Make();
    SetType(relation, QarParmDictionary::LengthType);
    // As outputs the lengths are written by the relation. Both start at 1, so a later 2 can only
    // have come through it.
    for (const char* name : {"Width", "Height"}) relation->Add(MakeLength(*document_, name, 1), QarIZebArg::Out);
    relation->Activate();
    // Lists count from 1, so this is the first input. It is looked up at each call, because the
    // relation is replaced after the document is reopened and after an undo.
    const auto setValue = [&](double value) { QarIZebParm_var((*relation->InParameters())[1])->Valuate(value); };
    setValue(2);
    EXPECT_EQ(Value(), 2);

    ASSERT_EQ(QarDocumentServices::SaveAs(document_, Path("part.qar")), S_OK);
    // The relation held so far belongs to the document that is closed here. It is found again
    // through Width, which proves that the link was saved.
    QarDocumentServices::Remove(document_);
    document_ = QarDocumentServices::Open(Path("part.qar"));
    relation = Find("Width")->Relation();
    ASSERT_TRUE(relation);
    EXPECT_EQ(TypeOf(relation), QarParmDictionary::LengthType);
    setValue(3);
    EXPECT_EQ(Value(), 3);

    document_->EnableUndo(1);
    setValue(4);
    // Ends the step that holds the change from 3 to 4, so that undo leads back to 3 and redo to 4.
    document_->CloseUndoStep();
    document_->Undo();
    EXPECT_EQ(Value(), 3);
    document_->Redo();
    EXPECT_EQ(Value(), 4);
    // Undo and redo restore values; a new value shows that the relation still passes them on.
    setValue(5);
    EXPECT_EQ(Value(), 5);

    // Puts the 5 into a step of its own, so that the undo below takes back the removal alone.
    document_->CloseUndoStep();
    const int all = CountFeatures();
    QarISpecObject_var(relation)->Remove(relation);
    EXPECT_EQ(CountFeatures(), all - 3) << "the relation, its value and its activity";
    // The outputs outlive their relation and are merely released from it.
    EXPECT_FALSE(Find("Width")->Relation());
    document_->Undo();
    EXPECT_EQ(CountFeatures(), all);
    relation = Find("Width")->Relation();
    ASSERT_TRUE(relation);
    setValue(6);
    EXPECT_EQ(Value(), 6);
}

TEST_F(EquivalentDimensions, StayEqualWhenOneIsDeleted)
{
    const QarISpecObject_var relation = Make();
    SetType(relation, QarParmDictionary::LengthType);
    for (const char* name : {"Width", "Height", "Depth"})
        QarIZebRelation_var(relation)->Add(MakeLength(*document_, name, 1), QarIZebArg::Out);
    QarIZebRelation_var(relation)->Activate();
    const QarIZebParm_var value = (*QarIZebRelation_var(relation)->InParameters())[1];
    document_->EnableUndo(1);
    // Held beyond the deletion, so that the same object can be read again after the undo.
    const QarISpecObject_var depth = Find("Depth");
    depth->Remove(depth);
    EXPECT_EQ(QarIZebRelation_var(relation)->OutParameters()->Size(), 2);
    value->Valuate(2.0);
    EXPECT_EQ(Value(), 2);
    // Brings Depth back as an output: the 3 written next reaches it without its being added again.
    document_->Undo();
    value->Valuate(3.0);
    EXPECT_EQ(Value(), 3);
    EXPECT_EQ(ValueOf(depth), 3);
}

TEST_F(EquivalentDimensions, TryAgainWithTheNextUpdateWhenOneHasRefusedTheirValue)
{
    const QarIZebRelation_var relation = Make();
    SetType(relation, QarParmDictionary::LengthType);
    for (const char* name : {"Width", "Height"}) relation->Add(MakeLength(*document_, name, 1), QarIZebArg::Out);
    relation->Activate();
    const QarErrorScope refusals(QarErrorScope::Forget);
    // The range is in millimetres, the value in metres: 4 is 4000mm and exceeds 3000, so Width
    // refuses it.
    Find("Width")->CreateManipulator()->SetRange(0, 1, 3000, 1);
    QarIZebParm_var((*relation->InParameters())[1])->Valuate(4.0);
    EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarJUXDuvValueError"), 1);
    // One refusal doesn't keep the value from the other outputs.
    EXPECT_EQ(ValueOf(Find("Height")), 4);
    // Staying out of date is what makes the next update run the relation again. With the limit at
    // 5000 the same 4 then fits, and nobody has to write it anew.
    EXPECT_FALSE(relation->IsUpdated());
    Find("Width")->CreateManipulator()->SetRange(0, 1, 5000, 1);
    document_->Update();
    EXPECT_EQ(Value(), 4);
    EXPECT_TRUE(relation->IsUpdated());
}

TEST_F(EquivalentDimensions, ShareTheirValueWithACopy)
{
    const QarISpecObject_var relation = Make();
    SetType(relation, QarParmDictionary::LengthType);
    const int all = CountFeatures();
    const QarISpecObject_var copies[] = {relation->Instanciate("", relation->GetFeatContainer()),
                                         relation->Instanciate("", relation->GetFeatContainer())};
    // The original and the second copy still use the value, so removing one copy must not take it
    // away.
    copies[0]->Remove(copies[0]);
    // Another type needs another value. The copy has to get its own here, or the original would
    // turn into an angle.
    SetType(copies[1], QarParmDictionary::AngleType);
    EXPECT_EQ(TypeOf(relation), QarParmDictionary::LengthType);
    EXPECT_EQ(QarIZebRelation_var(relation)->InParameters()->Size(), 1);
    copies[1]->Remove(copies[1]);
    // With both copies gone the count is back where it started, so neither a copied value nor a
    // child of a copy remains.
    EXPECT_EQ(CountFeatures(), all);
}

TEST_F(EquivalentDimensions, HaveOneValueOfTheirType)
{
    const QarIZebRelation_var relation = Make();
    EXPECT_EQ(TypeOf(relation), QarParmDictionary::VoidType);
    const QarIZebType_var types[] = {QarParmDictionary::LengthType, QarParmDictionary::AngleType,
                                     QarParmDictionary::RealType};
    for (const QarIZebType_var& type : types) {
        SetType(relation, type);
        EXPECT_EQ(TypeOf(relation), type);
        QarListValQarISpecObject_var children;
        QarIDescendants_var(relation)->GetDirectChildren("QarIZebParm", children);
        // A real gets no value of its own. It comes last in the list, so this also checks that the
        // value of the former type is taken away.
        const int values = type == QarParmDictionary::RealType ? 0 : 1;
        EXPECT_EQ(relation->InParameters()->Size(), values);
        ASSERT_EQ(children.Size(), 1 + values) << "its activity, too";
        if (values) {
            EXPECT_EQ(QarIZebParm_var(children[1])->Name(), "Value");
            EXPECT_EQ(QarIZebParm_var(children[1])->Type(), type);
        }
        QarListValQarISpecObject_var found;
        // The root must find the same children in the same order, with nothing left from an
        // earlier type.
        document_->GetLiteralsRoot()->GetAllChildren("QarIZebParm", found);
        EXPECT_EQ(found, children) << "from above";
    }
}
