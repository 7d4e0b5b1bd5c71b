#include "QarGlobalFunctions.h"
#include "QarITypeDictionaryInternal.h"
#include "QarZebEngine.h"
#include "QarZebMethodDictionary.h"

#include <gtest/gtest.h>

#include <utility>

namespace
{
// All tests of the engine run while it is started.
class Engine : public testing::Environment
{
    void SetUp() override { QarZebEngine::Init(NULL_var); }
    void TearDown() override { QarZebEngine::End(); }
};

// The functions that a test declares are gone after it. Its types stay, so each type needs a name of its own.
class Vocabulary : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override { before_ = Count(); }
    void OnTestEnd(const testing::TestInfo&) override
    {
        if (Count() != before_) QarZebMethodDictionary::GetMethodDictionary()->Init(NULL_var);
    }

    static std::pair<int, int> Count()
    {
        const int methods = QarZebMethodDictionary::GetMethodDictionary()->Methods()->Size();
        return {methods, QarITypeDictionaryInternal_var(QarGlobalFunctions::GetTypeDictionary())->IndexChanges()};
    }

    std::pair<int, int> before_;
};

[[maybe_unused]] const bool areThere = [] {
    testing::AddGlobalTestEnvironment(new Engine);
    testing::UnitTest::GetInstance()->listeners().Append(new Vocabulary);
    return true;
}();
} // namespace
