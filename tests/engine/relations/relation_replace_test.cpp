/*
 * Exercises the exchange of an input or output of a relation for another element: whether it may
 * come, how a viewer pick becomes one, and what the relation computes afterwards. The small
 * classes at the top give the engine the answers a test needs, some through static members that
 * outlive a test. The fixture holds two part documents; its helpers build sums in the first, wrap
 * features in parameters and call QarIReplace. Several tests then change a parameter, so that the
 * output or the count of evaluations shows what the relation listens to.
 */
#include "ExpressionTree.h"
#include "QarCurves.h"
#include "QarDocumentServices.h"
#include "QarFrmEditor.h"
#include "QarIBRepAccess.h"
#include "QarILinkableObject.h"
#include "QarIOrientationFlag.h"
#include "QarIPathAccess.h"
#include "QarIReplace.h"
#include "QarIReplaceUI.h"
#include "QarISpecImportManager.h"
#include "QarIZebExpression.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSignature.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "SumRelation.h"
#include "TestDocument.h"
#include "TestFeature.h"

#include <gtest/gtest.h>

namespace
{
// Picked in the viewer; belongs to a document without being one of its features.
class TestEdge : public virtual QarIBRepAccess, public virtual QarLine, public virtual QarILinkableObject
{
    QAR_CLASS(TestEdge, QarBaseUnknown, QarIBRepAccess, QarLine, QarILinkableObject)
  public:
    explicit TestEdge(QarDocument* document) : document_(document) {}
    int GetDimension() override { return 1; }
    QarDocument* GetDocument() override { return document_; }

  private:
    // A plain pointer, so the document has to outlive the edge. The fixture removes its documents
    // after the test body has dropped its handles.
    QarDocument* document_;
};

class TestImports : public virtual QarISpecImportManager
{
    QAR_CLASS(TestImports, QarBaseUnknown, QarISpecImportManager)
  public:
    // Ignores both paths and answers from the shared flag, so one assignment turns imports on or
    // off for every TestImports at once.
    int Import(QarPathElement*, QarPathElement*) override { return isAllowed; }
    // Static, hence kept from one test to the next: a test that sets 0 has to set 1 again, or
    // later picks from other parts would be refused.
    static inline int isAllowed = 1;
};
QAR_EXTENSION(TestImports, "QarPathElement");

class TestPick : public virtual QarIPathAccess
{
    QAR_CLASS(TestPick, QarBaseUnknown, QarIPathAccess)
  public:
    explicit TestPick(const QarVar<QarPathElement>& path) : path_(path) {}
    // Hands out a fresh clone, so changes to the returned path don't reach the held one. Without a
    // path it returns null, which is how a test plays a pick that selects nothing.
    QarPathElement* GetPath() override { return path_ ? path_->Clone() : nullptr; }

  private:
    QarVar<QarPathElement> path_;
};

// Geometry that stands for another object in one direction.
class TestArrow : public virtual QarIOrientationFlag
{
    QAR_CLASS(TestArrow, QarBaseUnknown, QarIOrientationFlag)
  public:
    // The flag follows the pointer: while oriented is null the arrow stands for nothing but
    // itself, and Replace has to keep the arrow it was given.
    int GetFlag() override { return oriented != nullptr; }
    HRESULT GetOrientedObject(QarBaseUnknown_var& object) override
    {
        object = oriented;
        return S_OK;
    }
    // One pointer for all arrows, and not counted. It has to be null again before the feature it
    // names goes away with its document.
    static inline QarBaseUnknown* oriented = nullptr;
};
QAR_EXTENSION(TestArrow, "TestArrow");

// Its expression takes any object, a length and a shape.
class TestTolerant : public SumRelation, public virtual QarIZebRelationExp
{
    QAR_CLASS(TestTolerant, SumRelation, QarIZebRelationExp)
  public:
    static constexpr const char* lateType = "TestTolerant";

    // The order of the arguments matters, because inputs are matched with them by position. With
    // the inputs a, b and a hole, a falls to Object, b to Length and the hole to TestShape.
    QarIZebSignature_var Signature() override
    {
        const QarIZebSignature_var signature = Tree::Signatures().CreateFunction("", QarParmDictionary::LengthType);
        for (const char* type : {"Object", "Length", "TestShape"})
            signature->AddArgument(Tree::Signatures().CreateArg("", QarParmDictionary::FindType(type), QarIZebArg::In));
        return signature;
    }
    // From here to IsIntegratedToUpdate the answers are fixed, as the check of a replacement is to
    // rest on the signature: there is no expression to read and no text to rewrite.
    QarZeb::Boolean Modify(QarListValQarBaseUnknown_var*, const QarUnicodeString&, const QarIParmPublisher_var&,
                           const QarZeb::Boolean&) override
    {
        return QarZeb::False;
    }
    QarUnicodeString Body(const QarZeb::Boolean&, const QarIParmPublisher_var&) override { return {}; }
    void Update(const QarIZebExpression_var&, QarListValQarBaseUnknown_var*, QarZeb::Boolean) override {}
    QarIZebExpression_var Expression() const override { return NULL_var; }
    QarZeb::Boolean CheckMagnitude() override { return QarZeb::True; }
    HRESULT IntegrateToUpdate(int) override { return E_FAIL; }
    int IsIntegratedToUpdate() override { return 0; }
    // Passes on to SumRelation, as the next method does, so that the setting is kept in one place.
    void CatchEvaluationError(int on) override { SumRelation::CatchEvaluationError(on); }
    int IsEvaluationErrorCatched() override { return SumRelation::IsEvaluationErrorCatched(); }
};
// Registered under the same constant that the test gives to MakeSum as the type, so the two can't
// drift apart.
QAR_EXTENSION(TestTolerant, TestTolerant::lateType);

class RelationReplace : public testing::Test
{
  protected:
    ~RelationReplace() override
    {
        // The switch isn't tied to a document. A Replace that threw and left evaluation off would
        // spoil later tests; checked here, it fails the test that caused it.
        EXPECT_TRUE(QarZebParmServices::IsRelEvaluationEnabled());
        QarDocumentServices::Remove(document_);
        QarDocumentServices::Remove(other_);
    }

    QarIZebParm_var Length(const char* name, double value = 0) { return MakeLength(*document_, name, value); }
    QarIZebRelation_var Sum(std::initializer_list<QarIZebParm_var> inputs, const QarIZebParm_var& output)
    {
        // Active at once, so the output follows its inputs from the start. Tests that call MakeSum
        // directly and need evaluation have to activate the result themselves.
        const QarIZebRelation_var sum = MakeSum(*document_, "Sum", inputs, output);
        sum->Activate();
        return sum;
    }
    static QarIZebParm_var Standing(const QarBaseUnknown_var& feature)
    {
        QarIZebParm_var parameter;
        QarZebRelation::ParameterFromSpec(feature, parameter);
        return parameter;
    }
    static QarISpecObject_var Line(const char* name)
    {
        MakeStored("Line", "TestShape", ""); // tells its type as these do
        return MakeFeature("Line", name);
    }
    // 1 or 0, or -1 for a failure.
    static int IsValid(const QarIReplace_var& relation, const QarBaseUnknown_var& element,
                       const QarBaseUnknown_var& old)
    {
        // Starts at 0, so a call that succeeds without setting it counts as a refusal. A failed
        // call gives -1 whatever it wrote, which keeps a question without sense, such as a null
        // element, apart from a plain no.
        int valid = 0;
        QarUnicodeString message;
        return SUCCEEDED(relation->IsElementValidForReplace("", element, message, valid, old)) ? valid : -1;
    }
    // The element is taken by value: whatever happens to the argument stays in this copy, and the
    // caller's variable can still be compared afterwards.
    static HRESULT Replace(const QarIReplace_var& relation, QarBaseUnknown_var element, const QarBaseUnknown_var& old)
    {
        return relation->Replace("", element, old);
    }
    // Lists count from 1, so this is the first input; the relation must have one.
    static QarIZebParm_var Input(const QarIZebRelation_var& relation) { return (*relation->InParameters())[1]; }

    QarDocument *document_ = QarDocumentServices::New("QarPart"), *other_ = QarDocumentServices::New("QarPart");
};
} // namespace

// Neither shape nor hole is used by the sum, so their types settle it: a hole may come for a
// shape, but not a shape for a hole. b is accepted for a although the same sum computes it, as
// this check is about types and not about loops. A null on either side is a failure, not a
// refusal.
TEST_F(RelationReplace, TheTypeDecidesWhatMayCome)
{
    const QarIZebParm_var a = Length("a"), b = Length("b");
    const QarIZebParm_var text = QarIZebParmFactory_var(document_->Containers().front())->CreateString("text", "");
    const QarISpecObject_var shape = MakeFeature("TestShape", "shape"), hole = MakeFeature("TestHole", "hole");
    const QarIZebRelation_var sum = Sum({a}, b);
    const struct {
        QarBaseUnknown_var element, old;
        int isValid;
    } cases[] = {{a, a, 1},        {b, a, 1},         {text, a, 0},         {hole, shape, 1},
                 {shape, hole, 0}, {NULL_var, a, -1}, {shape, NULL_var, -1}};
    // The pointer difference puts the index of the row into the message of a failure.
    for (const auto& row : cases) EXPECT_EQ(IsValid(sum, row.element, row.old), row.isValid) << &row - cases;
}

TEST_F(RelationReplace, AnExpressionTakesMoreThanTheTypeOfWhatItUses)
{
    const QarISpecObject_var shape = MakeFeature("TestShape", "shape"), hole = MakeFeature("TestHole", "hole"),
                             slot = MakeFeature("TestSlot", "slot");
    const QarIZebParm_var a = Length("a"), b = Length("b");
    // The last argument gives this relation the signature of TestTolerant, so its third input has
    // to be a TestShape and needn't be a TestHole.
    const QarIZebRelation_var relation =
        MakeSum(*document_, "Tolerant", {a, b, Standing(hole)}, Length("c"), TestTolerant::lateType);
    EXPECT_EQ(IsValid(relation, slot, hole), 1);
    EXPECT_EQ(IsValid(relation, Line("line"), hole), 0);
    EXPECT_EQ(QarJuxServices::CheckExpressionForReplace(relation, Standing(shape), a), 1);
    EXPECT_EQ(QarJuxServices::CheckExpressionForReplace(relation, Standing(shape), b), 0);
    EXPECT_EQ(QarJuxServices::CheckExpressionForReplace(relation, Standing(shape), Length("unused")), 0);
}

// The text says what it needs, whatever the type of the feature that it uses now.
TEST_F(RelationReplace, ARuleTakesWhatItsTextAllows)
{
    const QarISpecObject_var shape = MakeFeature("TestShape", "shape"), hole = MakeFeature("TestHole", "hole"),
                             slot = MakeFeature("TestSlot", "slot");
    const QarIZebParm_var a = Length("a", 1), b = Length("b");
    // a1, a2 and a3 in the text mean the first, second and third entry of this list, so the rule
    // copies a to b as long as the feature isn't null.
    QarListValQarBaseUnknown_var parameters{Standing(shape), a, b};
    const QarIZebRelationFactory_var factory = document_->Containers().front();
    const QarIZebRelation_var rule = factory->CreateProgram("", "", "", &parameters, "if a1 <> NULL a3 = a2",
                                                            document_->GetLiteralsRoot(), QarZeb::False);
    // The second pair replaces what the first has brought in, so the pairs can't change places.
    for (const auto& [next, old] : {std::pair(hole, shape), {slot, hole}}) {
        EXPECT_EQ(IsValid(rule, next, old), 1);
        EXPECT_EQ(Replace(rule, next, old), S_OK);
        EXPECT_EQ(QarZebRelation::FeatureBehind(Input(rule)), next);
        // Shows that the rule still runs after the replacement: a goes from 1 to 2 and then to 3,
        // and b has to follow each time.
        a->Valuate(ValueOf(a) + 1);
        EXPECT_EQ(ValueOf(b), ValueOf(a));
    }
    EXPECT_EQ(IsValid(rule, Line("line"), slot), 0);
    // A refused element must leave the rule as it was: the call throws, yet the rule is still
    // active afterwards.
    EXPECT_THROW(Replace(rule, Line("line"), slot), QarError::ThrowSmartPtr);
    EXPECT_TRUE(rule->IsActivated());
}

TEST_F(RelationReplace, PickedGeometryComesFromOtherPartsOnly)
{
    const QarISpecObject_var line = Line("line"), shape = MakeFeature("TestShape", "shape");
    const QarIZebRelation_var sum = Sum({Length("a")}, Length("b"));
    // Both edges are lines of dimension 1; the document is what tells them apart, near being in
    // the part of the sum.
    const auto near = QarMake<TestEdge>(document_), far = QarMake<TestEdge>(other_);
    EXPECT_EQ(IsValid(sum, far, line), 0) << "without editor";
    QarFrmEditor editor;
    // The active path tells the check which relation is being edited. Before this even the far
    // edge is refused.
    editor.SetUIActivePath(QarMake<QarPathElement>(QarBaseUnknown_var(sum)));
    EXPECT_EQ(IsValid(sum, near, line), 0);
    EXPECT_EQ(IsValid(sum, far, line), 1);
    EXPECT_EQ(IsValid(sum, far, shape), 0);

    // Builds a path with an owner on top and the picked object below, then asks the relation what
    // that pick stands for.
    const auto find = [&](const QarBaseUnknown_var& top, const QarBaseUnknown_var& leaf,
                          const QarBaseUnknown_var& old) {
        const auto path = QarMake<QarPathElement>(top);
        path->AddChildElement(leaf);
        QarBaseUnknown_var chosen;
        const auto pick = QarMake<TestPick>(path);
        const HRESULT status = QarIReplaceUI_var(sum)->FindReplacement("", pick, old, chosen);
        // Status and result have to agree: success without an object, or an object left by a
        // failure, would mislead the caller.
        EXPECT_EQ(SUCCEEDED(status), !!chosen);
        return chosen;
    };
    const QarISpecObject_var otherLine = Line("other");
    // In the relation's own part the pick becomes the feature above it in the path. For the far
    // edge the top of the path is passed over and the edge itself comes back.
    EXPECT_EQ(find(otherLine, near, line), otherLine) << "the feature that made it";
    EXPECT_EQ(find(shape, far, line), far) << "imported";
    TestImports::isAllowed = 0;
    EXPECT_FALSE(find(shape, far, line));
    TestImports::isAllowed = 1;
    QarBaseUnknown_var chosen;
    // Two ways of having nothing, a pick whose path is null and no pick at all, must end in the
    // same failure.
    const auto nothing = QarMake<TestPick>(NULL_var);
    EXPECT_EQ(QarIReplaceUI_var(sum)->FindReplacement("", nothing, line, chosen), E_FAIL);
    EXPECT_EQ(QarIReplaceUI_var(sum)->FindReplacement("", nullptr, line, chosen), E_FAIL);
}

TEST_F(RelationReplace, AnotherElementTakesThePlace)
{
    const QarIZebParm_var a = Length("a", 1), b = Length("b", 2), c = Length("c"), d = Length("d");
    const QarIZebRelation_var sum = Sum({a}, c), driver = Sum({b}, d);
    // The replacement evaluates at once: c goes from 1, the value of a, to 2, the value of b,
    // without a Valuate in between.
    EXPECT_EQ(Replace(sum, b, a), S_OK);
    EXPECT_EQ(ValueOf(c), 2);
    // driver already computes d, so the sum can't take it as output. The call reports S_OK and
    // leaves c in place, so S_OK is no proof of a change.
    EXPECT_EQ(Replace(sum, d, c), S_OK) << "another relation drives it";
    EXPECT_EQ((*sum->OutParameters())[1], c);
    const QarIZebParm_var text = QarIZebParmFactory_var(document_->Containers().front())->CreateString("text", "");
    // Has the right type, a length, but comes from the volatile factory instead of the document,
    // and is refused like the text.
    const QarIZebParm_var value = QarParmDictionary::GetVolatileFactory()->CreateLength("value", 1);
    for (const QarIZebParm_var& unfit : {text, value})
        EXPECT_THROW(Replace(sum, unfit, b), QarError::ThrowSmartPtr) << unfit->Name().CastToCharPtr();
    EXPECT_EQ(Input(sum), b);
    EXPECT_TRUE(sum->IsActivated());

    const QarISpecObject_var arrow = MakeFeature("TestArrow", "arrow"), turned = MakeFeature("TestArrow", "turned");
    const QarIZebRelation_var reader = MakeSum(*document_, "Reader", {Standing(arrow)}, Length("e"));
    EXPECT_EQ(Replace(reader, arrow, arrow), S_OK);
    EXPECT_EQ(QarZebRelation::FeatureBehind(Input(reader)), arrow);
    // From here the arrow stands for turned, so asking for the arrow puts turned in its place,
    // although old and new element are the same object.
    TestArrow::oriented = turned;
    EXPECT_EQ(Replace(reader, arrow, arrow), S_OK);
    TestArrow::oriented = nullptr;
    EXPECT_EQ(QarZebRelation::FeatureBehind(Input(reader)), turned);
}

TEST_F(RelationReplace, ParametersOfOtherDocumentsComeAndGoAsTheirProxies)
{
    QarDocument* product = QarDocumentServices::New("QarProduct");
    // far, next and result live in the part, own and driven in the product, where both sums are
    // built. The sums read the part's parameters through proxies.
    const QarIZebParm_var far = Length("far", 1), next = Length("next", 2), result = Length("result"),
                          own = MakeLength(*product, "own", 3), driven = MakeLength(*product, "driven", 0);
    const auto relate = [&](const QarIZebParm_var& input, const QarIZebParm_var& output) {
        const QarIZebRelation_var sum = MakeSum(*product, "Sum", {input}, output);
        sum->Activate();
        return sum;
    };
    const QarIZebRelation_var sum = relate(own, result), other = relate(far, driven);
    const QarIZebParm_var proxy = Input(other);
    // What follows tells the proxy from its original, so the test ends here if they are the same.
    ASSERT_NE(proxy, far);

    // None of these three attempts on the output may change anything: result keeps 3, the value of
    // own. The relation's own Replace takes the old parameter first, and throws where QarIReplace
    // reports S_OK.
    EXPECT_EQ(Replace(sum, driven, result), S_OK) << "another relation drives it";
    EXPECT_THROW(sum->Replace(result, driven), QarError::ThrowSmartPtr);
    EXPECT_EQ(Replace(sum, NULL_var, result), E_FAIL) << "a formula keeps what it computes";
    EXPECT_TRUE(sum->IsActivated());
    EXPECT_EQ(ValueOf(result), 3);

    // A parameter of the part gets in as the same proxy, whether named by that proxy or by itself:
    // the input is proxy, then own, then proxy again.
    for (const QarIZebParm_var& element : {proxy, own, far}) {
        EXPECT_EQ(Replace(sum, element, Input(sum)), S_OK);
        EXPECT_EQ(Input(sum), element == own ? own : proxy);
    }
    // The old input is named by far although the list holds its proxy; it has to be found all the
    // same.
    EXPECT_EQ(Replace(sum, next, far), S_OK);
    EXPECT_EQ(ValueOf(result), 2);
    // This relation reads far too. Left active, it would be evaluated below and spoil the expected
    // count of 0.
    other->Desactivate();
    // Empties the count of what the replacements have caused, so that the next call counts from
    // here.
    SumRelation::TakeEvaluations();
    far->Valuate(5.0);
    EXPECT_EQ(SumRelation::TakeEvaluations(), 0) << "nobody uses it any more";
    // The fixture doesn't know this document, so the test removes it, ahead of the part whose
    // parameters it uses.
    QarDocumentServices::Remove(product);
}

TEST_F(RelationReplace, ParametersOfOtherDocumentsAreTakenOutAsWhateverTheyAreGiven)
{
    QarDocument* product = QarDocumentServices::New("QarProduct");
    const QarIZebParm_var far = Length("far", 1), result = Length("result"), own = MakeLength(*product, "own", 2);
    const QarIZebRelation_var sum = MakeSum(*product, "Sum", {own, far}, result);
    sum->Activate();
    EXPECT_EQ(ValueOf(result), 3);
    for (const bool isProxy : {false, true}) {
        // The first turn names the original, the second its proxy, which stands at 2 behind own.
        // Either way own remains and the result is 2.
        sum->Suppress(isProxy ? QarIZebParm_var((*sum->InParameters())[2]) : far);
        EXPECT_EQ(*sum->InParameters(), QarListValQarBaseUnknown_var{own});
        EXPECT_EQ(ValueOf(result), 2);
        SumRelation::TakeEvaluations();
        far->Valuate(ValueOf(far) + 1);
        EXPECT_EQ(SumRelation::TakeEvaluations(), 0);
        // Puts far back, so that the next turn can take it out by its other name.
        sum->Add(far, QarIZebArg::In);
        sum->Activate();
    }
    sum->Suppress(result);
    EXPECT_EQ(sum->OutParameters()->Size(), 0);
    EXPECT_FALSE(result->Relation()) << "it can be set by hand";
    QarDocumentServices::Remove(product);
}

TEST_F(RelationReplace, APlaceholderStandsForWhatIsDeleted)
{
    const QarUnicodeString prefix = QarGetNlsString("QarMethodName", "DeletedPrefix");
    const QarIZebParm_var a = Length("a", 1), b = Length("b");
    const QarIZebRelation_var sum = Sum({a}, b);
    // Renamed first, to show that the placeholder is named after the current name and not the one
    // given at creation.
    a->Rename("width");
    EXPECT_EQ(Replace(sum, NULL_var, b), E_FAIL) << "a formula keeps what it computes";
    EXPECT_EQ(Replace(sum, NULL_var, a), S_OK);
    // The placeholder is a parameter of its own below the sum and a working input: setting it to 3
    // gives b 3.
    const QarIZebParm_var copy = Input(sum);
    EXPECT_NE(copy, a);
    EXPECT_EQ(copy->Name(), prefix + "width");
    EXPECT_EQ(QarISpecObject_var(copy)->GetFather(), sum);
    copy->Valuate(3.0);
    EXPECT_EQ(ValueOf(b), 3);

    const QarISpecObject_var hole = MakeFeature("TestHole", "hole"), next = MakeFeature("TestHole", "next");
    const QarIZebRelation_var reader = MakeSum(*document_, "Reader", {Standing(hole)}, Length("c"));
    // Null as the new element plays the deletion; the hole itself stays in the document.
    EXPECT_EQ(Replace(reader, NULL_var, hole), S_OK);
    const QarIZebParm_var placeholder = Input(reader);
    EXPECT_EQ(QarISpecObject_var(placeholder)->GetDisplayName(), prefix + "hole");
    // The type of the lost feature is kept, so a later choice can still be measured against it.
    EXPECT_EQ(placeholder->Type(), QarParmDictionary::FindType("TestHole"));
    EXPECT_EQ(Replace(reader, next, placeholder), S_OK) << "the user has chosen another one";
    EXPECT_EQ(QarZebRelation::FeatureBehind(Input(reader)), next);
}
