#pragma once

#include "TestFolder.h"

// A test whose folder is the present one.
struct WorkFolder : testing::Test, TestFolder {
    WorkFolder() { std::filesystem::current_path(folder); }
    ~WorkFolder() override { std::filesystem::current_path(folder.parent_path()); }
};
