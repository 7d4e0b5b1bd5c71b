#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <string>

// Some settings are read once in the life of a process, and all tests share one. A test that changes such a setting
// begins with
//
//     if (HasRunInOwnProcess()) return;
//
// The rest of it runs in a new process, which tells what fails there.
inline bool HasRunInOwnProcess()
{
    constexpr const char* mark = "QAR_OWN_PROCESS";
    if (std::getenv(mark)) return false;
    const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
    const std::string program = std::filesystem::read_symlink("/proc/self/exe"),
                      filter = std::string(test.test_suite_name()) + "." + test.name(),
                      command = "env -u GTEST_TOTAL_SHARDS -u GTEST_SHARD_INDEX " + std::string(mark) + "=1 '" +
                                program + "' --gtest_brief=1 --gtest_filter='" + filter + "'";
    EXPECT_EQ(std::system(command.c_str()), 0);
    return true;
}
