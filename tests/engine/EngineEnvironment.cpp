#include "QarZebEngine.h"

#include <gtest/gtest.h>

// All tests of the engine run while it is started.
namespace
{
class Engine : public testing::Environment
{
    void SetUp() override { QarZebEngine::Init(NULL_var); }
    void TearDown() override { QarZebEngine::End(); }
};

[[maybe_unused]] const testing::Environment* const engine = testing::AddGlobalTestEnvironment(new Engine);
} // namespace
