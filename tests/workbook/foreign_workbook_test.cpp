/*
 * Edits a workbook that one Python script made with another library and lets a second script
 * compare the file before and after. The test matches that whole report, so a change to a part or
 * cell that should have stayed untouched makes it fail.
 */
#include "KnownWorkbook.h"

#include <array>
#include <cstdio>

// Workbooks of another library, which also judges what became of them.
using ForeignWorkbook = KnownWorkbook;

namespace
{
// What a script of this folder prints.
std::string RunScript(const std::string& script, const std::vector<std::string>& arguments)
{
    // The system's own: its packages belong to it.
    std::string command = "/usr/bin/python3 '" SCRIPTS "/" + script + "'";
    for (const std::string& argument : arguments) command += " '" + argument + "'";
    // Standard error joins the output, so a script that warns or fails shows its message in the
    // compared text.
    FILE* output = popen((command + " 2>&1").c_str(), "r");
    std::string text;
    std::array<char, 4096> buffer;
    while (const std::size_t length = std::fread(buffer.data(), 1, buffer.size(), output))
        text.append(buffer.data(), length);
    EXPECT_EQ(pclose(output), 0) << text;
    return text;
}
} // namespace

TEST_F(ForeignWorkbook, KeepsAllButTheWrittenCells)
{
    ASSERT_EQ(RunScript("make_workbook.py", {path}), "");
    const std::string before = folder / "before.xlsx";
    std::filesystem::copy_file(path, before);
    EXPECT_EQ(Read("A1") + "|" + Read("B2") + "|" + Read("D2"), "Width (mm)|11|42");

    WorkbookFile workbook(path, false);
    workbook.Enter(1, {2, 1}, "25");
    workbook.SetTextFormat(1, {7, 3});
    workbook.Enter(1, {7, 3}, "new");
    workbook.Save();
    // The two results of 42 become None because a stale result is dropped, not computed anew.
    EXPECT_EQ(RunScript("compare_workbooks.py", {before, path}), R"(part xl/styles.xml
part xl/workbook.xml
part xl/worksheets/sheet1.xml
part xl/worksheets/sheet2.xml
Sizes!A2: 20 -> 25
Sizes!A2 result: 20 -> 25
Sizes!C7: None -> new
Sizes!C7 format: General -> @
Sizes!C7 result: None -> new
Sizes!D2 result: 42 -> None
Sums & more!A1 result: 42 -> None
)");
}
