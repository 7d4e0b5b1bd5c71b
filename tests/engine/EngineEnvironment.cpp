#include "QarGlobalFunctions.h"
#include "QarITypeDictionaryInternal.h"
#include "QarZebEngine.h"
#include "QarZebMethodDictionary.h"

#include <gtest/gtest.h>

#include <array>

namespace
{
// All tests of the engine run while it is started.
class Engine : public testing::Environment
{
    void SetUp() override { QarZebEngine::Init(NULL_var); }
    void TearDown() override { QarZebEngine::End(); }
};

// The functions and constants that a test declares are gone after it. Its types stay, so each type needs a name of its
// own.
class Vocabulary : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override { before_ = Count(); }
    void OnTestEnd(const testing::TestInfo&) override
    {
        if (Count() != before_) QarZebMethodDictionary::GetMethodDictionary()->Init(NULL_var);
    }

    static std::array<int, 3> Count()
    {
        QarZebMethodDictionary& dictionary = *QarZebMethodDictionary::GetMethodDictionary();
        const QarITypeDictionaryInternal_var packages = QarGlobalFunctions::GetTypeDictionary();
        return {dictionary.Methods()->Size(), dictionary.Constants()->Size(), packages->IndexChanges()};
    }

    std::array<int, 3> before_{};
};

[[maybe_unused]] const bool areThere = [] {
    testing::AddGlobalTestEnvironment(new Engine);
    testing::UnitTest::GetInstance()->listeners().Append(new Vocabulary);
    return true;
}();
} // namespace
