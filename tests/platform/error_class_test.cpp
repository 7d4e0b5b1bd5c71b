#include "QarErrorScope.h"
#include "QarZebParseErrors.h"
#include "QarZebRaiseExc.h"

#include <gtest/gtest.h>

TEST(ParseError, CopiesKeepTextAndLine)
{
    QarVar<QarZebParseException> copy;
    {
        const QarZebNonExistingVariable error("Width", 3);
        copy = QarTake(QarCast<QarZebParseException>(error.Clone()));
    }
    EXPECT_TRUE(copy->IsAKindOf("QarZebNonExistingVariable"));
    EXPECT_EQ(copy->GetParseError()->line, 3);
    EXPECT_EQ(copy->ToString(), QarZebParseException::errmsg(*copy->GetParseError()));
    EXPECT_NE(copy->ToString(), copy->GetParseError()->text) << "the message tells the line";

    const std::unique_ptr<QarZebParseError> record(copy->GetParseError()->Clone());
    copy = NULL_var;
    EXPECT_GE(record->text.SearchSubString("Width"), 0);
    record->line = 0;
    EXPECT_EQ(QarZebParseException::errmsg(*record), record->text);
}

TEST(RaiseExc, LeavesEvenInAScopeAndTellsWhere)
{
    const QarErrorScope scope(QarErrorScope::Forget);
    try {
        QarZebRaiseExc::Locate("Model/src/Term", 42);
        QarZebRaiseExc::RaiseUnsetParameter("Width");
    } catch (const QarZebUnsetParameter::ThrowSmartPtr& error) {
        EXPECT_STREQ(error->GetSourceFile(), "Model/src/Term");
        EXPECT_EQ(error->GetSourceLine(), 42);
        EXPECT_GE(error->GetNLSMessage().SearchSubString("Width"), 0);
    }
    EXPECT_THROW(QarZebRaiseExc::RaiseParseStop(), QarZebParseStop::ThrowSmartPtr);
    EXPECT_THROW(QarZebRaiseExc::RaiseBoundError(0, 1, 5), QarError::ThrowSmartPtr);
}
