#include "TestSheet.h"

#include "QarFiles.h"
#include "QarStartUps.h"

#include <chrono>
#include <fstream>
#include <sstream>

QAR_EXTENSION(TestSheet, "TestSheet");

QarUnicodeString CellsOf(QarIZebSheet& sheet)
{
    QarUnicodeString texts;
    for (int row = 1; row <= sheet.Rows(); ++row) {
        if (row > 1) texts += "/";
        for (int column = 1; column <= sheet.Columns(); ++column)
            texts += (column > 1 ? ";" : "") + sheet.Cell(row, column);
    }
    return texts;
}

QarVar<TestSheet> TestSheet::Make(const QarDocument& document, const QarUnicodeString& path)
{
    const QarISpecObject_var feature =
        QarStartUps::Declare("TestSheet", "DTSheet")->Instanciate("", document.Containers().front());
    const QarVar<TestSheet> sheet = QarCast<TestSheet>(QarIZebSheet_var(feature)->GetImpl());
    sheet->SetSourceFilePath(path);
    return sheet;
}

QarZeb::Boolean TestSheet::InitSource(unsigned char)
{
    std::ifstream file(sourcePath_.CastToCharPtr());
    if (!file || (locked_ && locked_--)) return QarZeb::False;
    ++readings_;
    for (std::string line; std::getline(file, line);) {
        std::istringstream text(line);
        lines_.emplace_back();
        for (std::string cell; std::getline(text, cell, ';');) lines_.back().push_back(cell);
    }
    return QarZeb::True;
}

QarUnicodeString TestSheet::SourceCell(int line, int cell)
{
    if (line > static_cast<int>(lines_.size()) || cell > static_cast<int>(lines_[line - 1].size())) return {};
    return lines_[line - 1][cell - 1].c_str();
}

void WriteFile(const QarUnicodeString& path, std::string_view content)
{
    std::ofstream(path.CastToCharPtr()) << content;
}

std::string ContentOf(const QarUnicodeString& path)
{
    std::string content;
    EXPECT_EQ(QarReadFile(path, content), 0);
    return content;
}

void SetFileDate(const QarUnicodeString& path, std::int64_t seconds)
{
    using namespace std::chrono;
    const auto date = file_clock::from_sys(sys_seconds(std::chrono::seconds(seconds)));
    std::filesystem::last_write_time(path.CastToCharPtr(), date);
}
