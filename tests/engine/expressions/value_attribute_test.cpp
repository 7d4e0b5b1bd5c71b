#include "BuiltinCall.h"
#include "QarErrorScope.h"
#include "QarIAllowUserInfo.h"
#include "QarIList.h"
#include "QarIParmTolerance.h"
#include "QarZebExprServices.h"
#include "QarZebParm.h"
#include "QarZebValueServices.h"
#include "TestRelation.h"

using namespace Tree;

namespace
{
// value.name, resolved as in a text.
QarIZebTerm_var Attribute(const QarIZebParm_var& parameter, const char* name)
{
    return Builtin(QarIZebSignature::AttributeMode, name, {Of(parameter)});
}

QarUnicodeString Read(const QarIZebParm_var& parameter, const char* name)
{
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    const QarIZebTerm_var attribute = Attribute(parameter, name);
    attribute->Eval(&context);
    return attribute->Result()->Value()->Show();
}

// A length with a comment, as documents have it.
class CommentedLength : public QarZebParm, public virtual QarIAllowUserInfo
{
    QAR_CLASS(CommentedLength, QarZebParm, QarIAllowUserInfo)
  public:
    CommentedLength() : QarZebParm(QarParmDictionary::LengthType, "", QarZeb::False, NULL_var, QarZeb::False) {}
    QarUnicodeString GetComment() override { return comment_; }
    void SetComment(const QarUnicodeString& comment) override { comment_ = comment; }
    QarListValQarUnicodeString* GetURLs() override { return nullptr; }
    QarListValQarUnicodeString* GetNameOfURLs() override { return nullptr; }
    QarUnicodeString GetNameOfURL(const QarUnicodeString&) override { return ""; }
    QarUnicodeString GetURL(const QarUnicodeString&) override { return ""; }
    void SetURL(const QarUnicodeString&, const QarUnicodeString&, int) override {}
    void RemoveURL(int&) override {}
    void RemoveURL(const QarUnicodeString&) override {}
    void RemoveURLByName(const QarUnicodeString&) override {}

  private:
    QarUnicodeString comment_;
};

// value.name = given
void Write(const QarIZebParm_var& parameter, const char* name, const QarIZebParm_var& given)
{
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    Assign(Attribute(parameter, name), Of(given))->Eval(&context);
}
} // namespace

TEST(ValueAttribute, IsWrittenAndReadBack)
{
    const QarIZebParm_var length = Values().CreateLength("Width", 0.02), count = Values().CreateInteger("Count", 2),
                          commented = QarMake<CommentedLength>(), comment = Values().CreateString("", "Wall"),
                          no = Values().CreateBoolean("", QarZeb::False),
                          yes = Values().CreateBoolean("", QarZeb::True);
    const struct {
        const char* name;
        QarIZebParm_var owner, value;
        const char *before, *after;
    } cases[] = {
        {"ToleranceMin", length, Values().CreateLength("", 0.0001), "0", "0.0001"},
        {"ToleranceMax", length, Values().CreateLength("", 0.0002), "0", "0.0002"},
        {"InferiorRange", length, Values().CreateLength("", 0.01), "-1e+12", "0.01"},
        {"SuperiorRange", count, Values().CreateInteger("", 3), "-1e+12", "3"},
        {"InferiorRange", count, Values().CreateString("", "1"), "-1e+12", "1"},
        {"Constant", count, yes, "false", "true"},
        {"Show", count, no, "true", "false"},
        {"UserInfoComment", commented, comment, "", "Wall"},
        {"UserInfoComment", count, comment, "", ""},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        EXPECT_EQ(Read(each.owner, each.name), each.before);
        Write(each.owner, each.name, each.value);
        EXPECT_EQ(Read(each.owner, each.name), each.after);
    }
    EXPECT_DOUBLE_EQ(QarIParmTolerance_var(length)->GetMinimumTolerance(), 0.1); // mm
    EXPECT_DOUBLE_EQ(QarIParmTolerance_var(length)->GetMaximumTolerance(), 0.2);
    EXPECT_TRUE(count->IsConst());
    EXPECT_TRUE(count->IsHidden());
}

TEST(ValueAttribute, AuthorizedValuesAreAList)
{
    const QarIZebParm_var length = Values().CreateLength("Width", 0.02), lengths = Values().CreateList("");
    QarIList_var items = lengths;
    QarZebExprServices::FillQarIListWith(items, QarRawColldouble{10, 20}, QarParmDictionary::LengthType);
    Write(length, "AuthorizedValues", lengths);
    const QarIZebTerm_var attribute = Attribute(length, "AuthorizedValues");
    const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
    attribute->Eval(&context);
    const QarIList_var allowed = attribute->Result()->Value()->AsObject();
    ASSERT_EQ(allowed->GetSize(), 2);
    EXPECT_EQ(QarIZebParm_var(QarTake(allowed->GetItem(1)))->Show(), "10mm");
    const QarErrorScope scope(QarErrorScope::Forget);
    length->Valuate(0.03);
    EXPECT_EQ(length->Show(), "20mm");
}

TEST(ValueAttribute, ThatMovesTheValueTellsTheRelation)
{
    const QarIZebParm_var length = Values().CreateLength("Width", 0.02);
    const QarIZebRelation_var relation = QarMake<TestRelation>("Check.7");
    const TestRelationContext context(relation);
    Assign(Attribute(length, "SuperiorRange"), Constant(0.01))->Eval(&context);
    EXPECT_EQ(length->Show(), "10mm");
    ASSERT_FALSE(QarZebValueServices::DelayedMessages().empty());
    EXPECT_EQ(QarZebValueServices::DelayedMessages().back().objectName, "Check.7");
}
