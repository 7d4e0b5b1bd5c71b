/*
 * Tests how expressions are stored and restored. The first tests work on the stored texts
 * directly: setters write to a feature, and getters, copies, the change log and the parser version
 * are checked against it. The fixture then runs expressions through a real document, where undo,
 * redo, saving, loading and deletion must keep the parsed form in step with those texts. Handles
 * taken before a load belong to the removed document, so tests look expressions up again by name.
 * The last test fills new expressions from parsed trees rather than from text.
 */
#include "EnvironmentVariable.h"
#include "ExpressionTree.h"
#include "QarContainerLog.h"
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarIZebEvaluator.h"
#include "QarIZebInst.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSpecImpl.h"
#include "QarZebEngine.h"
#include "QarZebExpressionBase.h"
#include "QarZebExpressionFeat.h"
#include "QarZebMajordomeParm.h"
#include "QarZebMethodDictionary.h"
#include "TestDocument.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <string>

namespace
{
// Reaches the stored texts behind a feature, so a test can change them without going through the
// expression's own SetBody, which takes a declaration as well.
QarVar<QarZebExpressionBase> TextsOf(const QarISpecObject_var& feature)
{
    return QarCast<QarZebExpressionBase>(QarIZebSpecImpl_var(feature)->GetImpl(1));
}

// The engine has started with that variable, while this lives.
class StartedWith
{
  public:
    // The variable is a local, so it lasts only for this constructor: Init has to run here, while
    // it is set. The destructor calls Init once more, without it, so that later tests don't
    // inherit the setting.
    StartedWith(const char* name, const char* value)
    {
        const EnvironmentVariable variable(name, value);
        QarZebEngine::Init(NULL_var);
    }
    // A copy would run Init a second time when it is destroyed.
    StartedWith(const StartedWith&) = delete;
    ~StartedWith() { QarZebEngine::Init(NULL_var); }
};
} // namespace

TEST(StoredExpression, KeepsItsTextsOnTheFeature)
{
    const QarISpecObject_var feature = MakeStored("Check", nullptr, "Check.1");
    // A reference to the log's own list, so entries added later show up in it without asking
    // again.
    const auto& changes =
        QarCast<QarContainerLog>(QarIZebMorlanObjectFinder_var(TestContainer())->GetImpl())->Entries();
    // Counted after the feature is made, so that its creation stays out of the sums below.
    const std::size_t before = changes.size();
    const QarVar<QarZebExpressionBase> texts = TextsOf(feature);
    EXPECT_EQ(texts->GetName(), "Check.1");
    texts->SetParam("(x : #In #Real)");
    texts->SetBody("x > 1");
    texts->SetOpened(0x80000001);
    texts->SetName("Thick enough");
    texts->SetComment("why");

    // Copied after all the setters have run, so each value read from the copy must have been
    // carried over from the source feature.
    const QarVar<QarZebExpressionBase> copy = TextsOf(feature->Instanciate("", TestContainer()));
    EXPECT_EQ(copy->GetParam(), "(x : #In #Real)");
    EXPECT_EQ(copy->GetBody(), "x > 1");
    EXPECT_EQ(copy->GetOpened(), 0x80000001);
    EXPECT_EQ(copy->GetComment(), "why");
    EXPECT_EQ(texts->GetName(), "Thick enough");
    EXPECT_TRUE(texts->GetType() == QarZebContext::ConstraintType);

    // Five setters and one copy add just three entries. The last two come from SetName and
    // SetComment, so SetParam, SetBody and SetOpened leave at most one between them, and
    // Instanciate adds none after the comment's.
    ASSERT_EQ(changes.size(), before + 3);
    EXPECT_EQ(changes[before + 1].label, "QarZebNaming::SetNameInternal");
    EXPECT_EQ(changes[before + 2].label, "QarZebExpressionSpec::SetCommentInternal");
    EXPECT_TRUE(changes[before + 2].object == feature);

    // texts outlives the feature here. Its getters then fall back to an empty body and version 1,
    // and the closing SetBody passes if it simply returns.
    feature->Remove(feature);
    EXPECT_EQ(texts->GetBody(), "");
    EXPECT_EQ(texts->GetParserVersion(), 1);
    texts->SetBody("x > 2");
}

TEST(StoredExpression, KnowsTheLanguageOfItsBody)
{
    const QarVar<QarZebExpressionBase> old = TextsOf(MakeStored("Program", nullptr, "")),
                                       current = TextsOf(MakeStored("Program", nullptr, ""));
    // Even an empty body marks the feature with the engine's current version, 4. The other feature
    // never had its body set and therefore reports 1.
    current->SetBody("");
    EXPECT_EQ(old->GetParserVersion(), 1);
    EXPECT_EQ(current->GetParserVersion(), 4);
    {
        const StartedWith version("ZEB_PARSER_VERSION", "2");
        // Setting the body while the engine runs with version 2 marks old with 2. current keeps
        // its 4, since the version is taken when a body is written and not when it is read.
        old->SetBody("");
        EXPECT_EQ(current->GetParserVersion(), 4);
    }
    EXPECT_EQ(old->GetParserVersion(), 2);
    // Forcing works on reading: old is still marked with 2 from above, yet answers 4 without its
    // body being set again.
    const StartedWith forced("ZEB_FORCE_LAST_PARSER_VERSION", "1");
    EXPECT_EQ(old->GetParserVersion(), 4);
}

namespace
{
// Expressions through the life of a document.
class DocumentExpressions : public testing::Test, protected TestFolder
{
  protected:
    // Runs before the TestFolder base is destroyed, so the document is closed while its folder
    // still exists.
    ~DocumentExpressions() override { QarDocumentServices::Remove(document_); }

    QarIZebRelationFactory_var Factory() const { return document_->Containers().front(); }
    // A failed ASSERT_EQ leaves only this function, so the calling test goes on with the unsaved
    // document still in document_. After a successful save, the old document is removed before its
    // file is opened again.
    void SaveAndLoad()
    {
        ASSERT_EQ(QarDocumentServices::SaveAs(document_, Path("part.qar")), S_OK);
        QarDocumentServices::Remove(document_);
        document_ = QarDocumentServices::Open(Path("part.qar"));
    }
    // The name must exist in the document, because front() needs a list that isn't empty.
    QarVar<QarZebExpressionFeat> Find(const char* name) const
    {
        const QarIZebExpression_var expression = document_->Names().Find(name).front();
        return QarCast<QarZebExpressionFeat>(expression);
    }

    QarDocument* document_ = QarDocumentServices::New("QarPart");
};

// Sets the first argument, evaluates, then reads the result. The order matters, as the result
// belongs to the latest evaluation: for "2*x" with x = 3 it gives 6.
double ValueFor(double x, const QarIZebEvaluator_var& formula)
{
    formula->Assign(0, QarZebUsrFactory::Current()->CreateReal("", x));
    formula->Evaluate(nullptr);
    return formula->Result()->Value()->AsReal();
}
} // namespace

TEST_F(DocumentExpressions, FollowTheirTextThroughUndoAndLoading)
{
    const char* declaration = "(x : #In #Real) : #Real";
    Factory()->CreateFunctionalExpression("f", "", declaration, "2*x");
    EXPECT_EQ(ValueFor(3, Find("f")), 6);
    // Undo is enabled after the expression is created, so the step closed below holds the new body
    // but not the creation.
    document_->EnableUndo(1);
    Find("f")->SetBody(declaration, "x + 1");
    EXPECT_EQ(ValueFor(3, Find("f")), 4);
    document_->CloseUndoStep();

    // Kept to show that Undo doesn't just put the text back: the expression must then have a
    // different signature object, made for the restored text. With x = 3, the value tells which
    // body is in force: 6 for "2*x", 4 for "x + 1".
    const QarIZebSignature_var former = Find("f")->Signature();
    document_->Undo();
    EXPECT_FALSE(Find("f")->Signature() == former);
    EXPECT_EQ(ValueFor(3, Find("f")), 6);
    document_->Redo();
    EXPECT_EQ(ValueFor(3, Find("f")), 4);
    SaveAndLoad();
    EXPECT_EQ(ValueFor(3, Find("f")), 4);
}

TEST_F(DocumentExpressions, AreParsedAfterALoadOnlyWhereAFunctionMayBeGone)
{
    const QarIZebSignature_var function = Tree::Signatures().CreateFunction("foreign", QarParmDictionary::RealType);
    function->SetNotation(QarIZebSignature::FunctionMode, nullptr);
    function->SetInformation(QarZebSigInfoExternal);
    // The evaluator does nothing, which is enough because the test parses calls of this function
    // but never evaluates them.
    QarCast<QarZebSignature>(function)->SetEvaluator(QarMake<QarZebEvaluatorFct>(
        [](QarListValQarBaseUnknown_var*, const QarIZebParm_var&, const QarZebEvalContext*) {}, nullptr));
    // Must come before the expressions are created, or the parser couldn't find foreign().
    QarZebMethodDictionary::GetMethodDictionary()->AddMethod(function);

    const struct {
        const char *name, *body, *storedBody; // a stored body that doesn't parse is heard of when it is parsed
        bool canBeEdited, isExternal, isBroken;
        int mistakes;
    } cases[] = {
        {"plain", "1 + 1", "1 +", true, false, false, 0},
        {"wrong", "1 +", "1 +", false, false, true, 0},
        {"external", "foreign() + 1", "foreign() + 1", true, true, false, 0},
        {"gone", "foreign() + 1", "absent() + 1", true, true, true, 1},
    };
    {
        // Creating "wrong" is meant to fail, and its errors are of no interest here.
        const QarErrorScope errors(QarErrorScope::Forget);
        for (const auto& row : cases) {
            Factory()->CreateFunctionalExpression(row.name, "", "() : #Real", row.body);
            // Swaps the stored text behind the expression's back. "plain" was parsed as "1 + 1"
            // but is saved as "1 +", so a parse after loading would give it away by an error.
            TextsOf(Find(row.name))->SetBody(row.storedBody);
        }
    }
    SaveAndLoad();
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        const QarErrorScope errors(QarErrorScope::Forget);
        const auto formula = Find(row.name);
        EXPECT_EQ(formula->CanBeEdited(), row.canBeEdited);
        EXPECT_EQ(formula->UsesExternalFunctions(), row.isExternal);
        EXPECT_EQ(formula->IsBroken(), row.isBroken);
        // Asked last, when the calls above have had their chance to parse. "plain" and "wrong"
        // stay at 0 although "1 +" doesn't parse, so they were not parsed again; "gone" was, and
        // absent() costs it one error.
        EXPECT_EQ(QarDuvErrorManager::Instance()->ErrorCount("QarZebParseException"), row.mistakes);
    }
}

TEST_F(DocumentExpressions, HaveNoTextsOnceTheyAreDeleted)
{
    const QarIZebExpression_var formula = Factory()->CreateFunctionalExpression("f", "", "() : #Real", "1");
    // A second handle to the same object: one removes it, the other shows what an expression
    // answers afterwards.
    const QarISpecObject_var feature = formula;
    feature->Remove(feature);
    // Must neither fail nor bring the text back, as Body() is still empty below.
    formula->SetBody("() : #Real", "2");
    EXPECT_EQ(formula->Name(), "");
    EXPECT_EQ(formula->Body(), "");
}

// What the relation creators do: the text was parsed with the names of the document.
TEST_F(DocumentExpressions, TakeOverWhatWasParsedWithNamesOfTheDocument)
{
    const QarListValQarBaseUnknown_var candidates{QarZebUsrFactory::Current()->CreateLength("Width", 2)};
    // Lets the parser resolve Width, a name that no declaration in the parsed texts introduces.
    QarZebMajordomeParm majordome(&candidates, QarZeb::True, NULL_var);
    const auto& parser = QarZebTermFactory::myFactory_;
    QarIZebTerm_var formula, check, rule, constraint;
    parser.ParseFormula(majordome, QarParmDictionary::LengthType, "Width*2", formula);
    parser.ParseCheck(majordome, "Width > 1mm", check);
    parser.ParseRule(majordome, "Width = 1mm", rule);
    parser.ParseOptConstraint(majordome, "Width <= 1mm", constraint);
    // In the expected texts the document's name has given way to the argument #1_, so the
    // expression no longer depends on Width. The rule assigns to it, which makes the argument
    // #Out; the other three only read it and have #In. Only the formula returns a value, so the
    // others are declared with VoidType.
    const struct {
        QarIZebType_var kind;
        QarIZebTerm_var tree;
        const char *lateType, *declaration, *body;
    } cases[] = {
        {QarZebContext::ValuationType, formula, "Expression", "(#1_ :  #In Length) : Length\n", "#1_*2"},
        {QarZebContext::ConstraintType, check, "Check", "(#1_ :  #In Length) : VoidType\n", "#1_ > 1mm"},
        {QarZebContext::ProgramType, rule, "Program", "(#1_ :  #Out Length) : VoidType\n", "#1_ = 1mm"},
        {QarZebContext::OptConstraintExpType, constraint, "OptimizationConstraintExp",
         "(#1_ :  #In Length) : VoidType\n", "#1_ <= 1mm"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.lateType);
        // The expression starts without a text and gets its declaration and body from the tree
        // alone, through Replace.
        const QarIZebExpression_var made =
            QarISpecObject_var(row.kind)->Instanciate("", document_->Containers().front());
        made->Replace(row.tree);
        EXPECT_EQ(QarISpecObject_var(made)->GetType(), row.lateType);
        EXPECT_EQ(made->Type(), row.kind);
        EXPECT_EQ(made->Body(), row.body);
        EXPECT_EQ(QarCast<QarZebExpressionFeat>(made)->GetParam(), row.declaration);
        EXPECT_TRUE(made->CanBeEvaluated());
        // The copy has to keep kind and body and be ready for evaluation without a Replace of its
        // own.
        const QarIZebExpression_var copy = Factory()->CopyExpression(made);
        EXPECT_EQ(copy->Type(), row.kind);
        EXPECT_EQ(copy->Body(), row.body);
        EXPECT_TRUE(copy->CanBeEvaluated());
    }
}
