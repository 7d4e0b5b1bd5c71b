#pragma once

#include "QarUnicodeString.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <string>
#include <unistd.h>

// An empty folder that goes with its owner: a test, or the fixture that derives from it. Its name has a blank, a letter
// beyond ASCII and a byte that is no UTF-8.
struct TestFolder {
    TestFolder()
    {
        std::filesystem::remove_all(folder); // of a killed process
        std::filesystem::create_directory(folder);
    }
    TestFolder(const TestFolder&) = delete;
    TestFolder& operator=(const TestFolder&) = delete;
    ~TestFolder() { std::filesystem::remove_all(folder); }

    QarUnicodeString Path(const char* name) const { return (folder / name).c_str(); }

    const std::filesystem::path folder =
        std::filesystem::canonical(testing::TempDir()) / ("test \xC3\xA9\xFF" + std::to_string(getpid()));
};
