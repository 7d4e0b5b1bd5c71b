/*
 * Checks that a formula and a check which read an attribute of a relation, such as
 * Formula.1.Activity, keep up when that attribute is written from elsewhere. The relation reaches
 * its reader as an object reference among the candidates. One test has reader and relation in two
 * documents and calls Update; the other has both in one document and relies on the end of the undo
 * step.
 */
#include "KnownDocument.h"
#include "QarIAlias.h"
#include "QarIInstance.h"
#include "QarIValue.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarosKnowledgeObject.h"

#include <gtest/gtest.h>

// What is written in one document is followed by the next update of the other.
TEST(ObjectReader, FollowsAnObjectOfAnotherDocument)
{
    const QarIZebParmFactory_var values = QarParmDictionary::GetVolatileFactory();
    KnownDocument source, reader;
    const QarIZebRelation_var object = source.AddFormula(source.AddLength("width", 1), "3mm");
    const QarIParmPublisher_var root = reader.Get().GetLiteralsRoot();
    const QarIZebParm_var isActive = QarIZebParmFactory_var(root->GetContainer())->CreateBoolean("isActive", false);
    root->Append(isActive);
    QarListValQarBaseUnknown_var candidates = {values->CreateObjectReference(object)};
    const QarIZebRelationFactory_var factory = root->GetContainer();
    const QarIZebRelation_var formula =
        factory->CreateFormula("", "", "", isActive, &candidates, "Formula.1.Activity", root, QarZeb::True);
    ASSERT_TRUE(formula);
    root->Append(formula);
    EXPECT_EQ(formula->IntegrateToUpdateProcess(1), S_OK);

    // The stages update the reader's document and leave the source alone, so a new value has to be
    // noticed across documents by the reader itself.
    const auto expect = [&](bool expected, const char* when) {
        EXPECT_EQ(reader.Get().Update(), S_OK);
        EXPECT_EQ(isActive->Value()->AsBoolean(), expected) << when;
        EXPECT_TRUE(QarISpecObject_var(formula)->IsUpToDate()) << when;
    };
    expect(true, "made");
    // Ends the step that made the formula, so that the Undo below takes back just the write to
    // Activity.
    source.Get().CloseUndoStep();
    EXPECT_EQ(QarIInstance_var(object)->SetValue("Activity", values->CreateBoolean("", QarZeb::False)), S_OK);
    expect(false, "written");
    source.Get().CloseUndoStep();
    EXPECT_TRUE(source.Get().Undo());
    expect(true, "undone");
}

TEST(ObjectReader, FollowsWhatScriptsWriteWhenTheStepEnds)
{
    KnownDocument document;
    const QarIZebRelation_var object = document.AddCheck("1 < 2");
    const QarosKnowledgeObject_var script = object;
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    QarListValQarBaseUnknown_var candidates = {QarParmDictionary::GetVolatileFactory()->CreateObjectReference(object)};
    const QarIZebRelationFactory_var factory = root->GetContainer();
    const QarIZebCheck_var reader =
        factory->CreateCheck("", "", "", &candidates, "Check.1.Hidden == true", root, QarZeb::True);
    ASSERT_TRUE(reader);
    const auto isHiddenForReader = [&] { return reader->GetResultParameter()->Value()->AsBoolean() != 0; };
    EXPECT_FALSE(isHiddenForReader());
    EXPECT_EQ(script->put_Hidden(VARIANT_TRUE), S_OK);
    // No update is asked for here: closing the step is what brings the check up to date.
    document.Get().CloseUndoStep();
    EXPECT_TRUE(isHiddenForReader());
    EXPECT_EQ(script->put_Hidden(VARIANT_FALSE), S_OK);
    // With the step still open, the check is updated by hand and must already read the new value.
    QarISpecObject_var(reader)->Update(); // before it ends
    EXPECT_FALSE(isHiddenForReader());
    EXPECT_TRUE(QarISpecObject_var(reader)->IsUpToDate());
}
