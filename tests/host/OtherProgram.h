#pragma once

#include <cstdio>
#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

// Reads and changes a workbook as others do. It starts once, since that takes longer than the work.
class OtherProgram
{
  public:
    using Cells = std::vector<std::vector<std::string>>;

    explicit OtherProgram(const std::filesystem::path& folder);
    OtherProgram(const OtherProgram&) = delete;
    ~OtherProgram() { pclose(requests_); }

    // All cells of the first sheet. Texts have a quote in front, which tells them from numbers.
    Cells Read(const std::string& workbook) { return Ask({"read", workbook}); }
    void Write(const std::string& workbook, const Cells& cells) { Ask({"write", workbook}, cells); }
    // Counts from 1.
    void RemoveLine(const std::string& workbook, int line) { Ask({"remove", workbook, "line", std::to_string(line)}); }
    void RemoveColumn(const std::string& workbook, int column)
    {
        Ask({"remove", workbook, "column", std::to_string(column)});
    }

  private:
    Cells Ask(const std::vector<std::string>& request, const Cells& cells = {});

    std::FILE* requests_;
    std::ifstream answers_;
};
