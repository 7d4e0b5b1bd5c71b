#pragma once

#include <string>
#include <string_view>

// Users rename all kinds of files to workbooks, and meet renamed ones. Raises a WorkbookError with what the file is and
// the way out, unless it begins and ends like an .xlsx workbook.
void CheckFileFormat(std::string_view bytes);

// `what` the file is instead of an .xlsx workbook.
[[noreturn]] void RefuseFileFormat(const std::string& what);
