/*
 * Keeps one Python process with openpyxl running and lets it do all the work on workbooks.
 * Requests go down a pipe to its standard input, and answers come back through a named pipe in the
 * folder. A request is one line and so is its answer, so texts can't hold line breaks, and Ask
 * returns only when the work is done.
 */
#include "OtherProgram.h"

#include <algorithm>
#include <sstream>
#include <sys/stat.h>

// Cells end with one control character, lines of cells with another one.
constexpr char cellEnd = '\x1f', lineEnd = '\x1e';

// The shell gets this between single quotes, so it can't contain any. Without the flush after each
// answer, Ask would go on waiting.
static constexpr const char* program = R"~(
import openpyxl, sys

def read(name):
    def text(cell):
        if cell.value is None: return ""
        return ("\"" if cell.data_type == "s" else "") + str(cell.value)
    return "".join("".join(text(cell) + "\x1f" for cell in line) + "\x1e" for line in openpyxl.load_workbook(name).active)

def write(name, lines):
    book = openpyxl.Workbook()
    for row, line in enumerate(lines, 1):
        for column, text in enumerate(line, 1):
            cell = book.active.cell(row, column)
            if text.startswith("\""): cell.value, cell.data_type = text[1:], "s"
            elif text: cell.value = float(text)
    book.save(name)

def remove(name, kind, number):
    book = openpyxl.load_workbook(name)
    {"line": book.active.delete_rows, "column": book.active.delete_cols}[kind](int(number))
    book.save(name)

for request in sys.stdin:
    (action, name, *rest), *lines = [line.split("\x1f")[:-1] for line in request.split("\x1e")[:-1]]
    answer = ""
    if action == "read": answer = read(name)
    elif action == "write": write(name, lines)
    else: remove(name, *rest)
    print(answer, flush=True)
)~";

OtherProgram::OtherProgram(const std::filesystem::path& folder)
{
    const std::string answers = folder / "answers";
    // Must exist before the shell redirects to it, which would otherwise make a plain file.
    // Opening either end waits for the other, so the process is started before answers_ opens.
    mkfifo(answers.c_str(), 0600);
    requests_ = popen(
        ("cd '" + folder.string() + "' && PYTHONUTF8=1 exec /usr/bin/python3 -c '" + program + "' >answers").c_str(),
        "w");
    answers_.open(answers);
}

OtherProgram::Cells OtherProgram::Ask(const std::vector<std::string>& request, const Cells& cells)
{
    const auto send = [&](const std::vector<std::string>& line) {
        for (const std::string& cell : line) std::fputs((cell + cellEnd).c_str(), requests_);
        std::fputc(lineEnd, requests_);
    };
    send(request);
    std::ranges::for_each(cells, send);
    std::fputc('\n', requests_);
    std::fflush(requests_);

    Cells answer;
    std::string text;
    std::getline(answers_, text);
    std::istringstream lines(text);
    // The control characters end pieces rather than separate them: "a", cellEnd, cellEnd gives two
    // cells, the second one empty.
    for (std::string line; std::getline(lines, line, lineEnd);) {
        std::istringstream rest(line);
        answer.emplace_back();
        for (std::string cell; std::getline(rest, cell, cellEnd);) answer.back().push_back(cell);
    }
    return answer;
}
