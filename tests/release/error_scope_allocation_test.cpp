/*
 * Opens and closes two nested error scopes a thousand times without an allocation. Inside them the
 * count of errors is 0, and the one recorded before is counted again once they have closed.
 */
#include "Allocations.h"
#include "QarDuvErrorManager.h"

#include <gtest/gtest.h>

TEST(ErrorScopeAllocation, OpeningAskingAndClosingAllocateNothing)
{
    const QarErrorScope outer(QarErrorScope::Forget);
    QarDuvErrorManager& manager = *QarDuvErrorManager::Instance();
    QarJUXError error("recorded before", " ", QarJUXErrorSeverity::Error);
    manager.ErrorThrow(&error);

    const long before = Allocations();
    for (int i = 0; i < 1000; ++i) {
        const QarErrorScope evaluation(QarErrorScope::HandOn);
        const QarErrorScope node(QarErrorScope::Forget);
        ASSERT_EQ(manager.ErrorCount("QarJUXError"), 0);
    }
    EXPECT_EQ(Allocations(), before);
    EXPECT_EQ(manager.ErrorCount("QarJUXError"), 1);
}
