/*
 * Tests how an action takes a newly typed text. Validate changes the body if the text can be read
 * with the current arguments, and otherwise leaves the action as it was. Arguments set with
 * SetSignature are tried together with the next text that is validated.
 */
#include "KnownDocument.h"
#include "QarErrorScope.h"
#include "QarIJuxAction.h"
#include "QarIZebFunction.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebParserAction.h"

#include <gtest/gtest.h>

// What becomes of the texts that a user types for an action.
namespace
{
class ActionEditor : public testing::Test, protected KnownDocument
{
  protected:
    std::string Text() const { return relation->Body(QarZeb::True, NULL_var).CastToCharPtr(); }
    std::string Arguments() const
    {
        const QarIZebSignature_var signature = QarIZebFunction_var(relation)->GetDescription();
        return signature ? signature->Show().CastToCharPtr() : "";
    }
    bool Edit(QarZebParserAction& editor, const char* text)
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        QarListValQarBaseUnknown_var candidates = Parameters();
        return editor.Validate(text, &candidates);
    }

    const QarIZebParm_var x = AddReal("x", 1), y = AddReal("y", 0);
    const QarIZebRelationExp_var relation = AddAction("by : #In Real", "y = x*by");
};
} // namespace

TEST_F(ActionEditor, KeepsTheArgumentsUnlessTheyAreChanged)
{
    QarZebParserAction editor(relation, Get().GetLiteralsRoot());
    EXPECT_TRUE(editor.IsValid());
    EXPECT_EQ(editor.Body(), "y = x*by");
    // x and y are in the list; `by` is an argument and doesn't count.
    EXPECT_EQ(editor.BeginningList()->Size(), 2);
    EXPECT_TRUE(Edit(editor, "y = x + by"));
    EXPECT_EQ(Text(), "y = x + by");
    EXPECT_EQ(Arguments(), "SignatureName (by: Real): VoidType");

    editor.SetSignature("(factor : #In Real) : #Void");
    EXPECT_FALSE(Edit(editor, "y = x + by")) << "by is unknown now";
    EXPECT_FALSE(editor.IsValid());
    EXPECT_EQ(Text(), "y = x + by");
    EXPECT_TRUE(Edit(editor, "y = x + factor"));
    EXPECT_EQ(Text(), "y = x + factor");
    EXPECT_EQ(Arguments(), "SignatureName (factor: Real): VoidType");

    editor.SetSignature("(x : #In Real) : #Void");
    EXPECT_TRUE(Edit(editor, "y = x"));
    // The editor outlives the action here, and Validate has to notice that and refuse.
    QarDelete(relation);
    EXPECT_FALSE(Edit(editor, "y = 1"));
}

TEST_F(ActionEditor, ShowsATextWithOtherNamesForItsParameters)
{
    // The names replace the parameters in the order of the text: y becomes a1 and x becomes a2.
    // The argument `by` keeps its name.
    EXPECT_EQ(QarJuxServices::ViewActionBodyForPDM(relation, {"a1", "a2"}), "a1 = a2*by");
}
