#include "DirectSession.h"
#include "RandomSeries.h"
#include "SheetFile.h"
#include "TestFolder.h"
#include "WorkbookProgram.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>
#include <sstream>

// Sessions that write texts, numbers and quantities into text files and workbooks: rows are appended, relations write
// cells, others save the file between two commands, and the document takes its changes back or is opened again. What
// must come out is simple: each cell holds what was last written there, also for others who read the file, and gives it
// to its parameter when its row is chosen.

namespace
{
using Cells = SheetFile::Cells;

// Many look like something else to a spreadsheet program.
constexpr const char* awkwardTexts[] = {
    "",       "007",   "12E4", "1.50", "=1+1", "'x",  "\"",   "TRUE", " a ",       "größe",    "400638133393100000123",
    "a\"b",   "\"q\"", "a;b",  "1,5",  "3mm",  "+1",  "1/2",  "-",    "12:30",     "50%",      "2024-01-31",
    "<",      "[",     "x`y",  "#N/A", "a\tb", "inf", "0x1F", "\\n",  "1/2\" NPT", "M6, zinc", "\"a, b\"",
    " \"x\"", ",\"",   "\"\""};

std::vector<SheetColumn> MakeColumns()
{
    const std::string longText(300, 'x');
    std::vector<SheetColumn::Value> texts = {{longText, longText}};
    for (const std::string text : awkwardTexts) texts.push_back({"\"" + text + "\"", text});
    const std::string third = "0.333333333333333", most = "2147483647";
    return {
        {"Factor",
         "Real",
         "",
         false,
         {{"1e-05", "1e-05"}, {"3.5", "3.5"}, {"-0.0", "0"}, {third, third}, {"1e21", "1e21"}}},
        {"Holes", "Integer", "", false, {{"0", "0"}, {"4", "4"}, {most, most}, {"-7", "-7"}}},
        {"Width", "Length", "mm", true, {{"12.5mm", "12.5"}, {"1in", "25.4"}, {"0.2m", "200"}, {"1e-05mm", "1e-05"}}},
        {"Load", "Mass", "kg", false, {{"7kg", "7"}, {"2.5g", "0.0025"}, {third + "kg", third}}},
        {"Name", "String", "", false, texts},
        {"größe a", "String", "", false, texts},
    };
}

// It drives nothing.
const SheetColumn note{"Note", "String", "", false, {{"\"x\"", "x"}}};

class RandomSheets : RandomChoices
{
  public:
    explicit RandomSheets(unsigned seed) : RandomChoices(seed)
    {
        for (int i = Below(3); i > 0; --i) rows_.push_back(AnyRow());
        file_.Write(rows_);
        NoteFile();
        state_.rows = rows_;
        CreateTable();
    }

    void ChooseFrom(unsigned seed) { random_.seed(seed); }

    // Empty when all is as it should be.
    std::string Step()
    {
        static const struct {
            int weight;
            void (RandomSheets::*change)();
        } changes[] = {
            {20, &RandomSheets::SetValue},  {8, &RandomSheets::AppendRow}, {8, &RandomSheets::WriteCells},
            {4, &RandomSheets::ChooseRows}, {3, &RandomSheets::RemoveRow}, {5, &RandomSheets::Undo},
            {2, &RandomSheets::Redo},       {2, &RandomSheets::Reopen},    {4, &RandomSheets::Update},
            {4, &RandomSheets::WriteRow},
        };
        (this->*ChooseByWeight(changes, random_).change)();
        CheckValues();
        if (state_.rows == rows_) CheckReader();
        if (Below(2)) Touch();
        return fault_ += file_.Compare(rows_);
    }
    const std::string& Steps() const { return steps_; }

  private:
    // What the document holds.
    struct State {
        std::map<std::string, std::string> values; // without those that aren't set
        Cells rows;                                // of the table
        int chosen = 0;
        std::set<std::string> open; // parameters that the chosen row left to the user
        bool isActive = true;
        int mark = 0;
    };

    template <class List>
    const typename List::value_type& Any(const List& list)
    {
        return list[Below(static_cast<int>(std::size(list)))];
    }
    std::vector<const SheetColumn*> AnyColumns()
    {
        std::vector<const SheetColumn*> columns;
        for (const SheetColumn& column : allColumns_) columns.push_back(&column);
        std::ranges::shuffle(columns, random_);
        columns.resize(1 + Below(static_cast<int>(columns.size())));
        if (Below(2)) columns.insert(columns.begin() + Below(static_cast<int>(columns.size()) + 1), &note);
        return columns;
    }

    std::vector<std::string> AnyRow()
    {
        std::vector<std::string> row;
        for (const SheetColumn* column : file_.Columns()) {
            const std::string& value = Any(column->values).held;
            row.push_back(file_.CanHold(value) ? value : "");
        }
        return row;
    }

    void NoteFile()
    {
        steps_ += file_.Name() + (file_.IsTransposed() ? ", transposed" : "") + ":\n";
        for (const SheetColumn* column : file_.Columns()) steps_ += column->Header() + "\t";
        for (const std::vector<std::string>& row : rows_) {
            steps_ += "\n";
            for (const std::string& value : row) steps_ += value + "\t";
        }
        steps_ += "\n";
    }
    void Do(const std::string& command, bool isToComplain = false)
    {
        steps_ += command + "\n";
        const std::string& complaints = Run(command);
        const bool isRowGone = state_.chosen > std::min(file_.CountRows(rows_), file_.CountRows(state_.rows));
        const bool mayBeReadLater = command == "run Write()"; // which can switch the table on before
        if ((isRowGone || mayBeReadLater) && !isToComplain &&
            complaints.find("no longer in the sheet") != complaints.npos)
            return;
        if (complaints.empty() == isToComplain)
            fault_ += command + (isToComplain ? " goes without complaint\n" : ": " + complaints);
    }
    // Leaves its complaints, but for those that the number of rows waits for an update, that undo leaves a row, and
    // that an opened document follows its file again.
    std::string Ask(const std::string& command)
    {
        const std::string answer = session_.Run(command);
        std::istringstream lines(session_.Complaints());
        complaints_.clear();
        for (std::string line; std::getline(lines, line);) {
            const bool isAboutRows = line.find("\"Rows\" is out of date") != line.npos;
            isReaderTold_ |= isAboutRows;
            const bool isUndone = line.find("the row stays in the file") != line.npos;
            const bool isFollowed = state_.rows != rows_ && line.find(" saved, since ") != line.npos;
            if (!isAboutRows && !isUndone && !isFollowed) complaints_ += line + "\n";
        }
        return answer;
    }
    // Gives the complaints.
    const std::string& Run(const std::string& command)
    {
        Ask(command);
        return complaints_;
    }
    std::string Path(const std::string& name) const { return folder_.folder / name; }

    // The table

    void CreateTable()
    {
        Do("parameter Mark = 0");
        std::ofstream script(Path("make.vbs"));
        script << "Sub main\n  Set Document = Qaros.CurrentDocument\n  Set Table = Document.Relations.Create"
               << (file_.IsTransposed() ? "Horizontal" : "") << "DesignTable(\"\", \"\", "
               << (isCopied_ ? "True" : "False") << ", \"" << file_.Name() << "\")\n";
        for (const SheetColumn* column : file_.Columns()) {
            if (column == &note) continue;
            Do("parameter " + column->name + ": " + column->type + (column->IsText() ? " = \"\"" : ""));
            if (column->IsText()) state_.values[column->name] = "";
            script << "  Table.AddColumnAssociation Document.Parameters.Item(\"" << column->name << "\"), \""
                   << column->name << "\"\n";
        }
        script << "End Sub\n" << std::flush;
        Do("run \"" + Path("make.vbs") + "\"");
        Do("parameter Rows = 0");
        Do("rule Rows = `Design table.1`.Sheet.RowsNb");
        Do("rename Rule.1 = Reader");
    }
    void SetActive(bool isActive)
    {
        if (isActive == state_.isActive) return;
        Do(std::string("set Design table.1\\Activity = ") + (isActive ? "true" : "false"));
        state_.isActive = isActive;
        Follow();
    }
    // An active table has given its row. An empty text is given once and then left to the user.
    void Follow()
    {
        if (!state_.isActive || state_.chosen > file_.CountRows(state_.rows)) return;
        const std::set<std::string> former = std::exchange(state_.open, {});
        if (!state_.chosen) return;
        const std::vector<std::string>& row = state_.rows[state_.chosen - 1];
        for (std::size_t i = 0; i < row.size(); ++i) {
            const SheetColumn& column = *file_.Columns()[i];
            if (&column == &note || (row[i].empty() && !column.IsText())) continue;
            const std::string place = std::to_string(state_.chosen) + column.name;
            if (row[i].empty()) state_.open.insert(place);
            if (!row[i].empty() || !former.contains(place)) state_.values[column.name] = AsSheetsRead(row[i]);
        }
    }
    void Synchronize()
    {
        Do("synchronize Design table.1");
        redone_.reset();
        TableHasRead();
    }
    void TableHasRead()
    {
        isToBeRead_ &= !state_.isActive;
        state_.rows = rows_;
        Follow();
    }
    void CheckValues()
    {
        std::istringstream lines(Ask("print"));
        std::map<std::string, std::string> shown;
        for (std::string line; std::getline(lines, line);) {
            const std::size_t sign = line.find(" = ");
            shown[line.substr(0, sign)] = line.substr(sign + 3);
        }
        for (const SheetColumn* column : file_.Columns()) {
            if (column == &note) continue;
            const auto value = state_.values.find(column->name);
            const bool isSet = value != state_.values.end();
            const std::string& text = shown[column->name];
            if (isSet ? !column->IsShownAs(text, column->unit, value->second) : text != "<unset>")
                fault_ += column->name + " is " + text + " instead of " + (isSet ? value->second : "unset") + "\n";
        }
    }

    void CheckReader()
    {
        const std::string rows = "Rows = " + std::to_string(file_.CountRows(rows_) + 1) + "\n",
                          shown = session_.Run("print Rows");
        if (shown != rows && !isReaderTold_) fault_ += shown + "instead of " + rows;
    }

    // Steps

    void SetValue()
    {
        Mark();
        SetActive(false);
        const SheetColumn& column = *Any(file_.Columns());
        if (&column == &note) return;
        const SheetColumn::Value& value = Any(column.values);
        Do("set " + column.name + " = " + value.typed);
        state_.values[column.name] = value.held;
    }
    void AppendRow()
    {
        constexpr std::size_t most = 12;
        if (rows_.size() > most) return;
        Mark();
        std::vector<std::string> row;
        for (const SheetColumn* column : file_.Columns()) {
            const auto value = state_.values.find(column->name);
            row.push_back(value == state_.values.end() ? "" : value->second);
        }
        const int place = file_.CountRows(rows_);
        const bool isFree = place == std::ssize(rows_) || std::ranges::all_of(rows_[place], &std::string::empty),
                   canStand = file_.CanHold(row) && isFree && file_.EndsBehind(rows_, place);
        Do("append Design table.1", !canStand);
        if (canStand) {
            if (place == std::ssize(rows_)) rows_.emplace_back(row.size());
            for (std::size_t i = 0; i < row.size(); ++i)
                if (file_.Columns()[i] != &note) rows_[place][i] = row[i];
        }
        TableHasRead();
    }
    void WriteCells()
    {
        Mark();
        const bool isSwitchedInside = !Below(4);
        if (!isSwitchedInside) SetActive(false);
        const Cells former = rows_;
        std::string body;
        bool isRefused = false;
        for (int i = Below(3); i >= 0; --i) body += WriteCell(former, isRefused);
        if (isSwitchedInside) {
            body = " `Design table.1`.Activity = false" + body + " `Design table.1`.Activity = true";
            state_.isActive = true;
            state_.rows = former; // what is written now is read at the end
            Follow();
        }
        const bool complains = isRefused || file_.CountRows(rows_) + 1 < file_.CountRows(former);
        if (Below(2) && !isSwitchedInside) {
            Do("rule" + body, complains);
            Do("delete Rule.1");
        } else {
            Do("action Write() =" + body);
            Do("run Write()", complains);
            Do("delete Write");
        }
        TableHasRead();
    }
    // The text that does it. It has the value, or the parameter that holds it. Behind the rows that the table had
    // before, a cell is refused that would lead to others that were there.
    std::string WriteCell(const Cells& former, bool& isRefused)
    {
        const int row = Below(file_.CountRows(rows_) + 1), place = Below(static_cast<int>(file_.Columns().size()));
        const SheetColumn& column = *file_.Columns()[place];
        const auto present = state_.values.find(column.name);
        SheetColumn::Value value = {"\"\"", ""};
        if (present != state_.values.end() && file_.CanHold(present->second) && (column.IsText() || Below(2)))
            value = {"`" + column.name + "`", present->second};
        else if (!column.IsText() || &column == &note)
            value = Any(column.values);
        if (row == std::ssize(rows_)) rows_.emplace_back(file_.Columns().size());
        const bool isTaken = row < std::max(file_.CountRows(former), file_.CountRows(rows_)) || value.held.empty() ||
                             file_.EndsBehind(rows_, row) || WasLast(row, former);
        if (isTaken) rows_[row][place] = value.held;
        isRefused |= !isTaken;
        return " `Design table.1`.Sheet.SetCell(" + std::to_string(row + 2) + ", " + std::to_string(place + 1) + ", " +
               value.typed + ")";
    }
    // Known of tables whose rows are lines of the file.
    bool WasLast(int row, const Cells& former) const
    {
        const auto isEmpty = [](const std::vector<std::string>& cells) {
            return std::ranges::all_of(cells, &std::string::empty);
        };
        return !file_.IsTransposed() && std::ranges::all_of(former | std::views::drop(row + 1), isEmpty);
    }
    void ChooseRows()
    {
        Mark();
        SetActive(true);
        const std::string choose = "set Design table.1\\Configuration = ";
        const int count = file_.CountRows(state_.rows);
        for (int row = 1; row <= count; ++row) {
            Do(choose + std::to_string(row));
            state_.chosen = row;
            Follow();
            CheckValues();
        }
        Do(choose + std::to_string(count + 1), true);
    }

    // Others do it. The next command begins with what comes of it, unless it leads to another step.
    void RemoveRow()
    {
        const int count = std::min(file_.CountRows(rows_) + 1, static_cast<int>(rows_.size()));
        if (!count) return;
        Mark();
        const int row = Below(count);
        rows_.erase(rows_.begin() + row);
        steps_ += "$ remove row " + std::to_string(row + 1) + "\n";
        file_.RemoveRow(row, rows_);
        OthersHaveSaved();
    }
    // In place of another one, or behind the last. It is a new one: a table that got its copy back by an undo keeps it
    // when others save the file without a change.
    void WriteRow()
    {
        Mark();
        const Cells former = rows_;
        const int row = Below(file_.CountRows(rows_) + 1);
        if (row == std::ssize(rows_)) rows_.emplace_back();
        do rows_[row] = AnyRow();
        while (rows_ == former);
        file_.Write(rows_);
        NoteFile();
        OthersHaveSaved();
    }
    void OthersHaveSaved()
    {
        if (Below(2)) {
            Do("undo");
            Do("redo");
        }
        TableHasRead();
    }

    // Others save it as it is. Without that, all is mostly written in the same second.
    void Touch()
    {
        steps_ += "$ touch " + file_.Name() + "\n";
        const auto date = std::filesystem::file_time_type::clock::now() - std::chrono::hours(1);
        std::filesystem::last_write_time(Path(file_.Name()), date + std::chrono::seconds(++touches_));
    }

    // Then the rule has read the sheet, too.
    void Update()
    {
        Mark();
        if (state_.rows != rows_) Synchronize();
        Do("update");
        isReaderTold_ = false;
    }

    // The document

    void Mark()
    {
        marks_.push_back(state_);
        redone_.reset();
        state_.mark = ++lastMark_;
        Do("set Mark = " + std::to_string(state_.mark));
    }
    void Undo()
    {
        if (marks_.empty()) return;
        if (!redone_) redone_ = state_;
        const std::string before = "Mark = " + std::to_string(marks_.back().mark) + "\n";
        do Do("undo");
        while (fault_.empty() && session_.Run("print Mark") != before);
        const State state = marks_.back();
        marks_.pop_back();
        TakeBack(state);
    }
    void Redo()
    {
        if (!redone_) return;
        while (Run("redo").empty())
            ;
        steps_ += "redo all\n";
        const State state = *redone_;
        redone_.reset();
        marks_.clear();
        TakeBack(state);
    }
    // The file keeps what was written, and so does a table whose cells the document doesn't hold.
    void TakeBack(const State& state)
    {
        const Cells rows = state_.rows;
        state_ = state;
        if (isCopied_) return;
        state_.rows = rows;
        const auto values = state_.values;
        Follow();
        if (state_.values != values) Synchronize();
    }
    void Reopen()
    {
        Do("reopen");
        Do("allow"); // or its texts write no sheet
        marks_.clear();
        redone_.reset();
        isToBeRead_ = true;
        if (state_.rows != rows_) Synchronize();
    }

    const std::vector<SheetColumn> allColumns_ = MakeColumns();
    const bool isCopied_ = Below(2);
    const TestFolder folder_;
    const QarAutomationServer program_ = QarRegisterWorkbookProgram();
    SheetFile file_{folder_.folder, !Below(2), !Below(3), AnyColumns()};
    DirectSession session_{folder_.Path("box.qar")};
    Cells rows_; // of the file
    State state_;
    bool isToBeRead_ = false;   // by the table, when it is first used while it is active
    bool isReaderTold_ = false; // to be out of date, since the last update
    std::vector<State> marks_;  // before each of them
    int lastMark_ = 0, touches_ = 0;
    std::optional<State> redone_; // behind all that was taken back
    std::string steps_, complaints_, fault_;
};
} // namespace

TEST(RandomSheets, HoldWhatWasWrittenAndGiveItBack)
{
    const Engine engine;
    RunRandomSeries<RandomSheets>({10, 30}, {100, 200});
}
