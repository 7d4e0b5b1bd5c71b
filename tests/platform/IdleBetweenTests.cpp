#include "QarZebValueServices.h"
#include "QuietUser.h"

#include <gtest/gtest.h>

// A host shows what relations tell when it is idle. So does this process before each test, and nobody looks.
namespace
{
class IdleBetweenTests : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override
    {
        const QuietUser nobody;
        QarZebValueServices::ShowDelayedMessages();
    }
};

[[maybe_unused]] const bool listens = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new IdleBetweenTests);
    return true;
}();
} // namespace
