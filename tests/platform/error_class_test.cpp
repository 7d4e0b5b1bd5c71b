/*
 * Checks that errors carry their parameters, line and source position unharmed to whoever handles
 * them. Tables run through the classes: one holds ready-made errors whose texts must contain their
 * parameters, the other functions that must each raise a given class. The remaining tests look at
 * copies that outlive their original and at the place an error reports.
 */
#include "QarErrorScope.h"
#include "QarJUXDuvValueError.h"
#include "QarJuxMethodNotLoadableFromIndex.h"
#include "QarZebParseErrors.h"
#include "QarZebRaiseExc.h"
#include "QarZebUnitErrors.h"
#include "QarZebUsrFactory.h"

#include <gtest/gtest.h>

TEST(ParseError, CopiesKeepTextAndLine)
{
    QarVar<QarZebParseException> copy;
    {
        // Lives only in this block, so the clone must have its own text and line when it is
        // examined below.
        const QarZebNonExistingVariable error("Width", 3);
        copy = QarTake(QarCast<QarZebParseException>(error.Clone()));
    }
    EXPECT_TRUE(copy->IsAKindOf("QarZebNonExistingVariable"));
    EXPECT_EQ(copy->GetParseError()->line, 3);
    // The message is composed from the record by errmsg, which adds the line to the plain text.
    EXPECT_EQ(copy->ToString(), QarZebParseException::errmsg(*copy->GetParseError()));
    EXPECT_NE(copy->ToString(), copy->GetParseError()->text) << "the message tells the line";

    // The caller owns the cloned record. It is used after the error itself is released, so it
    // can't share data with it.
    const std::unique_ptr<QarZebParseError> record(copy->GetParseError()->Clone());
    copy = NULL_var;
    EXPECT_GE(record->text.SearchSubString("Width"), 0);
    // Zero stands for no line, and the message is then just the text.
    record->line = 0;
    EXPECT_EQ(QarZebParseException::errmsg(*record), record->text);
}

TEST(KernelError, EachTellsItsParametersInItsOwnText)
{
    const QarIZebParm_var width = QarZebUsrFactory::Current()->CreateLength("Width", 0.05);
    // Each entry pairs an error with the strings its text must contain. An empty list only asks
    // for some text at all.
    struct {
        QarVar<QarJUXError> error;
        std::vector<const char*> parameters;
    } const cases[] = {
        {QarMake<QarZebCommentNotFinished>("", 0), {}},
        {QarMake<QarZebNameNotFinished>("Wid", 0), {"Wid"}},
        {QarMake<QarZebStringNotFinished>("Wid", 0), {"Wid"}},
        {QarMake<QarZebLexOverflow>("too long"), {"too long"}},
        {QarMake<QarZebMeasureInProduct>("", 0), {}},
        {QarMake<QarZebNonExistingAttribute>("Width", 0), {"Width"}},
        {QarMake<QarZebNonExistingUnit>("apples", 0), {"apples"}},
        {QarMake<QarZebNonExistingVariable>("Width", 0), {"Width"}},
        {QarMake<QarZebNotParsable>("syntax error", 0), {"syntax error"}},
        {QarMake<QarZebTypeConflict>("String", "Length", 0), {"String", "Length"}},
        {QarMake<QarZebAssignMKS>("Length", "Angle", "sin"), {"Length", "Angle"}},
        {QarMake<QarZebCompareMKS>("Length", "+", "Angle"), {"Length", "+", "Angle"}},
        {QarMake<QarJUXDuvValueError>(width, "-5mm"), {"Width", "-5mm"}},
        {QarMake<QarJuxMethodNotLoadableFromIndex>("sin"), {"sin"}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.error->IsA());
        const QarUnicodeString text = test.error->ToString();
        EXPECT_GT(text.GetLengthInChar(), 0);
        // The search gives a position, and 0 is a hit at the very start, so finding means at least
        // 0.
        for (const char* parameter : test.parameters) EXPECT_GE(text.SearchSubString(parameter), 0) << parameter;
    }
}

TEST(RaiseExc, EachRaisesItsClassWithAText)
{
    // The lambdas capture nothing and so convert to plain function pointers, each naming the class
    // it must raise.
    const std::pair<const char*, void (*)()> cases[] = {
        {"QarZebInvalidType", [] { QarZebRaiseExc::RaiseInvalidType(); }},
        {"QarZebConstObject", [] { QarZebRaiseExc::RaiseConstObject(); }},
        {"QarZebAssertFailed", [] { QarZebRaiseExc::RaiseAssertFailed(); }},
        {"QarZebBoundError", [] { QarZebRaiseExc::RaiseBoundError(0, 1, 5); }},
        {"QarZebInvalidArg", [] { QarZebRaiseExc::RaiseInvalidArg("Width"); }},
        {"QarZebNotEvaluable", [] { QarZebRaiseExc::RaiseNotEvaluable("Width"); }},
        {"QarZebUnsetParameter", [] { QarZebRaiseExc::RaiseUnsetParameter("Width"); }},
        {"QarZebNullPtrAccess", [] { QarZebRaiseExc::RaiseNullPtrAccess(); }},
        {"QarZebNotYetImplemented", [] { QarZebRaiseExc::RaiseNotYetImplemented(); }},
        {"QarZebUnderlyingError", [] { QarZebRaiseExc::RaiseUnderlyingError(); }},
        {"QarZebWrongNumberArg", [] { QarZebRaiseExc::RaiseWrongNumberArg(); }},
        {"QarZebWrongTypesArg", [] { QarZebRaiseExc::RaiseWrongTypesArg(); }},
        {"QarZebParseStop", [] { QarZebRaiseExc::RaiseParseStop(); }},
    };
    // The text of the base class serves as the measure: a class that had no message of its own
    // would give the same.
    const QarUnicodeString withoutText = QarError().GetNLSMessage();
    for (const auto& [className, raise] : cases) {
        SCOPED_TRACE(className);
        try {
            raise();
            // Reached only if the function returns instead of raising.
            FAIL();
        } catch (const QarError::ThrowSmartPtr& error) {
            // The handler catches by the base class, so the exact class has to be checked by name.
            EXPECT_STREQ(error->IsA(), className);
            EXPECT_NE(error->GetNLSMessage(), withoutText);
        }
    }
}

TEST(RaiseExc, LeavesEvenInAScopeAndTellsWhere)
{
    // An open scope normally records errors and lets the code go on, but errors raised through
    // these functions must leave all the same.
    const QarErrorScope scope(QarErrorScope::Forget);
    try {
        // Sets the place for the raise that follows. It must not stick: the errors raised further
        // down report their own place again.
        QarZebRaiseExc::Locate("Model/src/Term", 42);
        QarZebRaiseExc::RaiseUnsetParameter("Width");
    } catch (const QarZebUnsetParameter::ThrowSmartPtr& error) {
        EXPECT_STREQ(error->GetSourceFile(), "Model/src/Term");
        EXPECT_EQ(error->GetSourceLine(), 42);
        EXPECT_GE(error->GetNLSMessage().SearchSubString("Width"), 0);
    }
    // Has to stand directly above the loop header, and both lambdas must stay on that one line, as
    // the expected place is counted from here. The unary plus turns them into pointers of one
    // type, which the list needs.
    constexpr int here = __LINE__ + 1;
    for (void (*raise)() : {+[] { QarZebRaiseExc::RaiseConstObject(); }, +[] { QarError::Throw(new QarError); }}) {
        try {
            raise();
        } catch (const QarError::ThrowSmartPtr& error) {
            EXPECT_STREQ(error->GetSourceFile(), __FILE__);
            EXPECT_EQ(error->GetSourceLine(), here);
        }
    }
}
