#include "QarUserHandler.h"
#include "QarZebValueServices.h"

#include <gtest/gtest.h>

// A host shows what relations tell when it is idle. So does this process before each test, and nobody looks.
namespace
{
class Nobody : public QarUserHandler
{
  public:
    Nobody() : former_(Set(this)) {}
    Nobody(const Nobody&) = delete;
    ~Nobody() override { Set(former_); }
    int Show(const QarShown&) override { return No; }

  private:
    QarUserHandler* former_;
};

class IdleBetweenTests : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override
    {
        const Nobody looks;
        QarZebValueServices::ShowDelayedMessages();
    }
};

[[maybe_unused]] const bool listens = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new IdleBetweenTests);
    return true;
}();
} // namespace
