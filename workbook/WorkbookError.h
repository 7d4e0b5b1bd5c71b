#pragma once

#include <stdexcept>

// Tells a user why a workbook can't be read or written, in at most 255 characters.
class WorkbookError : public std::runtime_error
{
  public:
    using std::runtime_error::runtime_error;
};
