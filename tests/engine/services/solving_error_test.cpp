/*
 * Throws two kinds of solving errors and checks what QarDuvErrorManager has recorded for each:
 * text, key, summary, severity and source.
 */
#include "QarDuvErrorManager.h"
#include "QarDuvGenerativeError.h"
#include "QarDuvOptimizationError.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

TEST(SolvingError, IsRecordedWithItsSourceAndKey)
{
    const QarISpecObject_var script = MakeStored("TestScript", nullptr, "Script");
    // Must be in place before the first error. Throw() returns here, so the second error is
    // reached as well.
    const QarErrorScope scope(QarErrorScope::Forget);
    QarDuvGenerativeError("not shown", script, "Unreadable").Throw();
    QarDuvOptimizationError("No solution.", script, QarJUXErrorSeverity::Warning, "Unsolved", "Optimization").Throw();
    // The first error drops the text it was given for a fixed one and has a single space as its
    // summary. The second keeps its own text and summary, and its Warning is severity 1.
    const struct {
        const char *className, *text, *key, *summary;
        int severity;
    } cases[] = {
        {"QarDuvGenerativeError", "The script contains an error.", "Unreadable", " ", 2},
        {"QarDuvOptimizationError", "No solution.", "Unsolved", "Optimization", 1},
    };
    for (const auto& row : cases) {
        const auto errors = QarDuvErrorManager::Instance()->ErrorList(row.className);
        ASSERT_EQ(errors.size(), 1) << row.className;
        EXPECT_EQ(errors[0]->ToString(), row.text);
        EXPECT_EQ(QarCast<QarDuvError>(errors[0])->GetKey(), row.key);
        EXPECT_EQ(errors[0]->GetSummary(), row.summary);
        EXPECT_EQ(errors[0]->GetSeverity(), row.severity);
        EXPECT_TRUE(errors[0]->GetSource() == script);
    }
}
