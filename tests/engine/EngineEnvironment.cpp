#include "QarGlobalFunctions.h"
#include "QarITypeDictionaryInternal.h"
#include "QarZebEngine.h"
#include "QarZebMethodDictionary.h"
#include "TestDocument.h"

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

// After a test, its document is closed, and the functions and constants that it has declared are gone. Its types stay,
// so each type needs a name of its own.
class TidyUp : public testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override { before_ = Count(); }
    void OnTestEnd(const testing::TestInfo&) override
    {
        CloseTestContainer();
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
    testing::UnitTest::GetInstance()->listeners().Append(new TidyUp);
    return true;
}();
} // namespace
