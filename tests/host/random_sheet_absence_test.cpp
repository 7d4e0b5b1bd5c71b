/*
 * Plays random commands and file operations against a document session and keeps a model beside
 * it: sheets_ has what the files hold, state_ what the tables are set to. A step changes the
 * session and the model together, and about every second step ends with Check, which asks for the
 * shown values and compares them with the model. Most steps that change the document begin with
 * Mark, which saves state_ and sets a numbered parameter, so that Undo can tell how far it has to
 * go back. Files stay as they are when commands are undone, so sheets_ isn't part of the saved
 * state. Differences gather in fault_, and steps_ tells how they came about.
 */
#include "DirectSession.h"
#include "OtherProgram.h"
#include "RandomSeries.h"
#include "TestFolder.h"
#include "WorkbookProgram.h"

#include <array>
#include <cstdlib>
#include <sstream>

// Sessions in which the sheets of design tables go away, change and come back, while users and formulas choose rows. As
// long as a sheet is away, its table may show what it likes. Once it is there again, the parameters must have the
// values of the row that is chosen then.

namespace
{
// Cells are written as their parameters are shown.
constexpr std::array<std::string_view, 4> columnNames = {"Width", "Holes", "Name", "Plated"},
                                          types = {"Length", "Integer", "String", "Boolean"};
using Row = std::array<std::string, columnNames.size()>;

// The conversion stops at the unit, so "30mm" gives 30.
int WidthOf(const Row& row) { return std::atoi(row[0].c_str()); }

// How a text finds the row of a table.
struct Search {
    // The condition goes in front of the needed value in the call and brings its own comma, as in
    // CloserConfig("Width", ">", Need1). It is empty for functions that only take the column and
    // the value.
    const char *function, *condition;
    // Says whether a row can be taken at all. isBetter then compares it with the best one so far
    // and is strict, so the first of several rows with equal widths wins.
    bool (*fits)(int width, int need);
    bool (*isBetter)(int width, int than);
};
bool IsLess(int width, int than) { return width < than; }
bool IsMore(int width, int than) { return width > than; }
// The first entry must stay in front: with a need of 0 it finds the narrowest row, and AddTable
// and CheckTable use it for that.
constexpr Search searches[] = {
    {"CloserSupConfig", "", [](int width, int need) { return width >= need; }, IsLess},
    {"CloserInfConfig", "", [](int width, int need) { return width <= need; }, IsMore},
    {"CloserConfig", "\">\", ", IsMore, IsLess},
    {"CloserConfig", "\"==\", ", [](int width, int need) { return width == need; }, IsLess},
};

struct Sheet {
    // The suffix is the number of the table when parameters are bound by their names, since the
    // header must then be "Width2" and not "Width". Otherwise it is empty.
    std::string file, suffix; // of its columns' names
    std::vector<Row> rows = {};
    bool isTransposed = false;
    // Only the file has its columns in this order; rows keep that of columnNames. With {2, 0, 1,
    // 3}, the file begins with Name, while row[0] is still the width.
    std::array<int, columnNames.size()> order = {0, 1, 2, 3}; // of the columns
    bool isThere = true;
    bool isUndone = false; // tables with a copy of its cells have the former ones, until others save new ones

    bool IsText() const { return file.ends_with(".txt"); }
    OtherProgram::Cells Cells() const
    {
        OtherProgram::Cells cells(1);
        for (const int column : order) cells[0].push_back(std::string(columnNames[column]) + suffix);
        for (const Row& row : rows) {
            cells.emplace_back();
            for (const int column : order) cells.back().push_back(row[column]);
        }
        return isTransposed ? Transposed(cells) : cells;
    }
    static OtherProgram::Cells Transposed(const OtherProgram::Cells& cells)
    {
        // Takes the number of new lines from the first line, so there must be one, and no other
        // may be longer. The headers make sure of it.
        OtherProgram::Cells transposed(cells[0].size());
        for (const std::vector<std::string>& line : cells)
            for (std::size_t i = 0; i < line.size(); ++i) transposed[i].push_back(line[i]);
        return transposed;
    }
    // Gives the row as tables count them, from 1, or 0 when none fits. For widths of 50, 20 and 40
    // and a need of 30, the first search takes row 1, passes over row 2 and ends with row 3, as 40
    // is less than 50.
    int Find(const Search& search, int need) const
    {
        int best = 0;
        for (int i = 0; i < std::ssize(rows); ++i)
            if (const int width = WidthOf(rows[i]);
                search.fits(width, need) && (!best || search.isBetter(width, WidthOf(rows[best - 1]))))
                best = i + 1;
        return best;
    }
};

class RandomAbsences : RandomChoices
{
  public:
    explicit RandomAbsences(unsigned seed) : RandomChoices(seed)
    {
        Do("parameter Mark = 0");
        // Save gives text files the date of this one, and the first sheet is saved before
        // BindByScript writes the script, so it must exist by now.
        Shell("touch make.vbs");
        for (int i = 1 + Below(3); i > 0; --i) AddTable();
    }

    // Leaves the tables and the session as they are, so the same start can go on with other steps.
    void ChooseFrom(unsigned seed) { random_.seed(seed); }

    // Empty when all is as it should be.
    std::string Step()
    {
        // Steps return early when they don't apply, such as BringBack for a sheet that is there,
        // so a weight is only an upper limit for how often something happens.
        static const struct {
            int weight;
            void (RandomAbsences::*change)();
        } changes[] = {
            {8, &RandomAbsences::ChooseRow}, {6, &RandomAbsences::ChangeNeed}, {8, &RandomAbsences::SaveOther},
            {8, &RandomAbsences::TakeAway},  {12, &RandomAbsences::BringBack}, {5, &RandomAbsences::Undo},
            {2, &RandomAbsences::Reopen},    {3, &RandomAbsences::Append},     {4, &RandomAbsences::Switch},
            {2, &RandomAbsences::SetByHand}, {2, &RandomAbsences::KeepCopy},   {2, &RandomAbsences::WriteCell},
            {6, &RandomAbsences::Look},      {2, &RandomAbsences::PutBack},    {2, &RandomAbsences::DeleteForAWhile},
        };
        (this->*ChooseByWeight(changes, random_).change)();
        // Without a check, several changes can pile up before the values are asked for.
        if (Below(2)) Check();
        return fault_;
    }
    const std::string& Steps() const { return steps_; }

  private:
    struct Table {
        // An index, because sheets_ can still grow when it is stored. Tables may share the first
        // sheet.
        int sheet;
        bool isCopied; // into the document
        const Search* search = nullptr;
        std::string need = {}, relation = {}; // the parameter that it reads, and the text that has it
        bool isSearching = false;             // else the user chooses
        // Counts from 1, and 0 means no row. It is only kept up to date while no search chooses,
        // so Switch has to read it again when it turns the search on or off.
        int chosen = 0;
        bool isActive = true;
        Row kept = {}; // while it isn't
    };
    // All that an undo takes back. It is copied as a whole by Mark, so it must not hold what lives
    // in files.
    struct State {
        std::vector<Table> tables;
        int mark = 0;
    };

    // Commands

    void Do(const std::string& command)
    {
        // Complaints are only noted here and are no fault, since sheets that are away give reason
        // for them. Check decides when there must be none.
        steps_ += command + "\n";
        session_->Run(command);
        NoteComplaints();
    }
    void NoteComplaints()
    {
        std::istringstream complaints(session_->Complaints());
        for (std::string line; std::getline(complaints, line);) steps_ += "  ! " + line + "\n";
    }
    void Shell(const std::string& command)
    {
        // Runs in the test folder, which is the current one, so the names of files need no path.
        steps_ += "$ " + command + "\n";
        if (std::system(command.c_str()) != 0) fault_ += command + " fails\n";
    }
    std::string Shown(const std::string& name)
    {
        const std::string answer = session_->Run("print " + name);
        // For "Width1 = 30mm" and a line end, the sign is at 6, the value begins at 9, and the 4
        // taken off are the sign and the line end. An answer without a sign is given whole, so a
        // comparison shows it.
        const std::size_t sign = answer.find(" = ");
        return sign == answer.npos ? answer : answer.substr(sign + 3, answer.size() - sign - 4);
    }
    Row ShownRow(int table)
    {
        Row row;
        for (std::size_t i = 0; i < row.size(); ++i) row[i] = Shown(NameOf(table, i));
        return row;
    }
    static std::string NameOf(int table) { return "Design table." + std::to_string(table + 1); }
    static std::string NameOf(int table, std::size_t column)
    {
        return std::string(columnNames[column]) + std::to_string(table + 1);
    }
    static std::string RowOf(int table) { return NameOf(table) + "\\Configuration"; }
    int ShownNumber(const std::string& name) { return std::atoi(Shown(name).c_str()); }
    int AnyTable() { return Below(static_cast<int>(state_.tables.size())); }
    Sheet& AnySheet() { return sheets_[Below(static_cast<int>(sheets_.size()))]; }

    // The start

    void AddTable()
    {
        const int place = static_cast<int>(state_.tables.size());
        const std::string number = std::to_string(place + 1), need = "Need" + number;
        // The parameters must be there before the table is made, as both ways of binding look them
        // up by name.
        for (std::size_t i = 0; i < columnNames.size(); ++i)
            Do("parameter " + NameOf(place, i) + ": " + std::string(types[i]));
        Do("parameter " + need + " = 0mm");

        const bool isCopied = !Below(4), isBoundByNames = !isCopied && Below(2);
        // Only a sheet whose headers have no number can serve a second table, because the script
        // associates plain column names with the parameters of any table.
        const bool isShared = place && !isBoundByNames && sheets_[0].suffix.empty() && Below(2);
        if (!isShared) AddSheet(number, isBoundByNames);
        const Sheet& sheet = isShared ? sheets_[0] : sheets_.back();
        Table table{static_cast<int>(&sheet - sheets_.data()), isCopied};
        // A third of the later tables read the width of the table before, so a change of one sheet
        // can choose rows in several tables.
        table.need = place && !Below(3) ? NameOf(place - 1, 0) : need;
        // Must come before the binding and the formulas, since BindByScript and Call look the
        // table up in state_.
        state_.tables.push_back(table);
        if (isBoundByNames)
            Do("table " + sheet.file);
        else
            BindByScript(place);

        Do("parameter Narrowest" + number + " = 0");
        // This text reads cells without choosing a row, so CheckTable only expects its value after
        // an update.
        Do("formula Narrowest" + number + " = " + Call(place, searches[0], "0mm"));
        if (Below(4)) AddSearch(place);
    }
    void AddSheet(const std::string& number, bool areParametersNamed)
    {
        sheets_.push_back({"sizes" + number + (Below(4) ? ".txt" : ".xlsx"), areParametersNamed ? number : ""});
        // Only the script can create a horizontal table, so sheets that are bound by names always
        // have their headers in the first line.
        sheets_.back().isTransposed = !areParametersNamed && !Below(4);
        SaveNew(sheets_.back());
    }
    void BindByScript(int number)
    {
        const Table& table = state_.tables[number];
        const Sheet& sheet = sheets_[table.sheet];
        const std::string kind = sheet.isTransposed ? "HorizontalDesignTable" : "DesignTable",
                          copies = table.isCopied ? "True" : "False";
        // The script passes through printf in single quotes: printf makes the line ends, and the
        // double quotes reach the script untouched. A single quote or a percent sign in a name
        // would break it.
        std::string script = "Sub main\\nSet d = Qaros.CurrentDocument\\nSet t = d.Relations.Create" + kind +
                             "(\"\", \"\", " + copies + ", \"" + sheet.file + "\")\\n";
        for (std::size_t i = 0; i < columnNames.size(); ++i)
            script += "t.AddColumnAssociation d.Parameters.Item(\"" + NameOf(number, i) + "\"), \"" +
                      std::string(columnNames[i]) + "\"\\n";
        // This also renews the date of make.vbs, which text files may take over when they are
        // saved later.
        Shell("printf '" + script + "End Sub\\n' >make.vbs");
        Do("run make.vbs");
    }
    std::string Call(int table, const Search& search, const std::string& need) const
    {
        return "`" + NameOf(table) + "`.Sheet." + search.function + "(\"Width" +
               sheets_[state_.tables[table].sheet].suffix + "\", " + search.condition + need + ")";
    }
    void AddSearch(int number)
    {
        Table& table = state_.tables[number];
        table.search = &searches[Below(std::size(searches))];
        table.isSearching = true;
        Do((Below(2) ? "formula " + RowOf(number) : "rule `" + RowOf(number) + "`") + " = " +
           Call(number, *table.search, table.need));
        // The answer begins with the name of the relation that gives the row, up to a colon.
        // Switch needs that name to turn the relation off and on.
        const std::string origin = session_->Run("how " + RowOf(number));
        table.relation = origin.substr(0, origin.find(':'));
    }

    // No two have the same width.
    std::vector<Row> AnyRows(bool haveGaps)
    {
        // Gives one to four rows with different widths from 10mm to 90mm. There must be at least
        // one, as WriteCell picks among them.
        std::vector<int> widths(9);
        std::iota(widths.begin(), widths.end(), 1);
        std::ranges::shuffle(widths, random_);
        widths.resize(1 + Below(4));
        std::vector<Row> rows;
        // Gaps only come in Holes and Name. Searches need each width.
        for (const int width : widths)
            rows.push_back({std::to_string(width * 10) + "mm", haveGaps && !Below(5) ? "" : std::to_string(Below(100)),
                            haveGaps && !Below(5) ? "" : Any(std::array{"steel", "brass", "zinc"}),
                            Below(2) ? "true" : "false"});
        return rows;
    }

    // What must be shown

    // Texts that read cells follow others only after an update, but for those that choose the row.
    void Check()
    {
        const bool isUpdated = Below(2);
        Do(isUpdated ? "update" : "print");
        for (int i = 0; i < std::ssize(state_.tables); ++i) CheckTable(i, isUpdated);
        // With a sheet away, or before an update, complaints are in order.
        if (!isUpdated || !std::ranges::all_of(sheets_, &Sheet::isThere)) return;
        Do("print");
        if (!session_->Complaints().empty()) fault_ += "there is nothing to complain about\n";
    }
    void CheckTable(int number, bool isUpdated)
    {
        const Table& table = state_.tables[number];
        // Comes before the question whether the sheet is there, because a table that is switched
        // off must leave its parameters alone in either case.
        if (!table.isActive) Compare(number, table.kept);
        const std::string need = Shown(table.need);
        // The need is unset when it is the width of a table that hasn't given a row yet, and
        // std::stoi would throw on that.
        if (!HasRows(table) || need == "<unset>") return;
        const Sheet& sheet = sheets_[table.sheet];
        const int row = table.isSearching ? sheet.Find(*table.search, std::stoi(need)) : table.chosen;
        if (ShownNumber(RowOf(number)) != row) fault_ += RowOf(number) + " isn't " + std::to_string(row) + "\n";
        // Row 0, or a row behind the end of a sheet that others have shortened, gives no values to
        // compare. A table that is off still has its row number checked above.
        if (table.isActive && row >= 1 && row <= std::ssize(sheet.rows)) Compare(number, sheet.rows[row - 1]);
        if (isUpdated) Compare("Narrowest" + std::to_string(number + 1), std::to_string(sheet.Find(searches[0], 0)));
    }
    // Whether they are those of its sheet.
    bool HasRows(const Table& table) const
    {
        const Sheet& sheet = sheets_[table.sheet];
        return sheet.isThere && !(table.isCopied && sheet.isUndone);
    }
    // An empty cell leaves anything but a text as it is.
    void Compare(int table, const Row& row)
    {
        for (std::size_t i = 0; i < row.size(); ++i)
            if (!row[i].empty() || types[i] == "String") Compare(NameOf(table, i), row[i]);
    }
    void Compare(const std::string& name, const std::string& expected)
    {
        const std::string shown = Shown(name);
        if (shown != expected) fault_ += name + " is " + shown + " instead of " + expected + "\n";
    }

    // Steps of the user

    void Mark()
    {
        // The state is saved before it gets the new number, so it has the one that is shown once
        // this step is undone. Numbers aren't used again: after going back from 5 to 4, the next
        // is 6, or Undo could stop at the wrong place.
        marks_.push_back(state_);
        state_.mark = ++lastMark_;
        Do("set Mark = " + std::to_string(state_.mark));
    }
    void ChooseRow()
    {
        const int number = AnyTable();
        Table& table = state_.tables[number];
        if (table.isSearching) return;
        Mark();
        // Goes from 0, which chooses no row, to the last row that the sheet has in the model, even
        // while the file is away.
        const int row = Below(static_cast<int>(sheets_[table.sheet].rows.size()) + 1);
        Do("set " + RowOf(number) + " = " + std::to_string(row));
        // While the sheet is away, the model can't tell what becomes of the number, so it takes
        // over what is shown. That row must then be chosen when the sheet is back.
        table.chosen = HasRows(table) ? row : ShownNumber(RowOf(number));
    }
    void ChangeNeed()
    {
        Mark();
        // Reaches from 0mm to 100mm, beyond the widths that AnyRows makes, so searches also find
        // nothing. With 100mm and no wider row, CloserSupConfig must give 0.
        Do("set Need" + std::to_string(AnyTable() + 1) + " = " + std::to_string(Below(11) * 10) + "mm");
    }
    void Switch()
    {
        const int number = AnyTable();
        Table& table = state_.tables[number];
        Mark();
        if (table.search && Below(2)) {
            table.isSearching = !table.isSearching;
            Do("set " + table.relation + "\\Activity = " + (table.isSearching ? "true" : "false"));
            // The row that the search found last stays when it is turned off, and the model hasn't
            // followed it, so it is read back.
            table.chosen = ShownNumber(RowOf(number));
            return;
        }
        table.isActive = !table.isActive;
        Do("set " + NameOf(number) + "\\Activity = " + (table.isActive ? "true" : "false"));
        // Read from the document and not from the sheet, which may be away or have empty cells.
        if (!table.isActive) table.kept = ShownRow(number);
    }
    void SetByHand()
    {
        const int number = AnyTable();
        Table& table = state_.tables[number];
        // An active table would set the width again from its row.
        if (table.isActive) return;
        Mark();
        table.kept[0] = std::to_string(Below(100)) + "mm";
        Do("set " + NameOf(number, 0) + " = " + table.kept[0]);
    }
    void Append()
    {
        const int number = AnyTable();
        Sheet& sheet = sheets_[state_.tables[number].sheet];
        if (!sheet.isThere) return;
        Mark();
        const Row row = ShownRow(number);
        // Only the mark remains of such a step, and Undo copes with that.
        if (std::ranges::count(row, "<unset>")) return;
        Do("append " + NameOf(number));
        // Goes into the sheet and not into state_, because an undo leaves the row in the file.
        sheet.rows.push_back(row);
    }
    void WriteCell()
    {
        const int number = AnyTable();
        Sheet& sheet = sheets_[state_.tables[number].sheet];
        if (!sheet.isThere || state_.tables[number].isActive) return;
        Mark();
        const int row = Below(static_cast<int>(sheet.rows.size())), column = Below(2);
        // Widths from 100mm up may occur twice, and then Find takes the first of them.
        const std::string value = std::to_string(100 + Below(100) * 10) + (column ? "" : "mm");
        // Where the column stands in the file now. With an order of {2, 0, 1, 3}, Holes is column
        // 1 and stands at place 2, so SetCell gets 3. Rows get 2 more: one for the header and one
        // because cells count from 1.
        const auto place = std::ranges::find(sheet.order, column) - sheet.order.begin();
        sheet.rows[row][column] = value;
        // Without it, the action wouldn't write into the sheet.
        Do("allow");
        Do("action Write() = `" + NameOf(number) + "`.Sheet.SetCell(" + std::to_string(row + 2) + ", " +
           std::to_string(place + 1) + ", " + value + ")");
        Do("run Write()");
        Do("delete Write");
    }
    // Nothing of it changes what must be shown.
    void Look()
    {
        const int table = AnyTable();
        Do(Any(std::array{"what-if " + state_.tables[table].need, "what-if " + RowOf(table), "how " + NameOf(table, 0),
                          std::string("changes"), std::string("update"), "synchronize " + NameOf(table)}));
    }
    void Reopen()
    {
        Do("save");
        // The files change after the save, so the document can find other cells when it is opened
        // than it had when it was saved.
        for (int i = Below(3); i > 0; --i) ChangeFile();
        session_.reset();
        steps_ += "open\n";
        session_.emplace(folder_.Path("box.qar"));
        NoteComplaints();
        // An opened document has nothing to undo, while state_ still holds, as it was saved.
        marks_.clear();
    }
    void DeleteForAWhile()
    {
        const int number = AnyTable();
        Mark();
        Do("delete " + (Below(2) ? NameOf(number) : NameOf(number, Below(std::size(columnNames)))));
        if (Below(2)) ChangeFile();
        // Takes back the deletion only. The mark before it stays, so state_ is still right.
        Do("undo");
        SetMarkAfterUndo();
    }
    void Undo()
    {
        if (marks_.empty()) return;
        const State latest = state_;
        for (int i = std::min(1 + Below(3), static_cast<int>(marks_.size())); i > 0; --i) {
            state_ = marks_.back();
            marks_.pop_back();
        }
        int undone = 0;
        // A step can consist of several commands, so it undoes until the number of the state is
        // shown. A fault ends the loop, or it would run forever when there is nothing left to
        // undo.
        for (; ShownNumber("Mark") != state_.mark && fault_.empty(); ++undone) {
            Do("undo");
            if (session_->Complaints().find("nothing to undo") != std::string::npos) fault_ += "an undo is missing\n";
        }
        // The files change here while commands can still be redone.
        if (!Below(3)) ChangeFile();
        if (!Below(3)) {
            for (; undone; --undone) Do("redo");
            state_ = latest;
            // The states in between were dropped above, so later undos go back no further than to
            // this point.
            marks_.clear();
        }
        SetMarkAfterUndo();
    }
    // Tables only follow their sheets when there is nothing to redo.
    void SetMarkAfterUndo()
    {
        for (Sheet& sheet : sheets_) sheet.isUndone = true;
        // A new command leaves nothing to redo. No state is saved for it, so the next Undo passes
        // over it along with the step before.
        Do("set Mark = " + std::to_string(state_.mark = ++lastMark_));
        Do("update"); // or what they have followed before, and undo has taken back, stays so
    }

    // Steps of others

    void ChangeFile()
    {
        (this->*Any(std::array{&RandomAbsences::SaveOther, &RandomAbsences::TakeAway, &RandomAbsences::BringBack}))();
    }
    void Save(Sheet& sheet)
    {
        sheet.isThere = true;
        OtherProgram::Cells cells = sheet.Cells();
        const std::string lineEnd = Below(4) ? "\\n" : "\\r\\n";
        std::string text;
        for (const std::vector<std::string>& line : cells)
            for (std::size_t i = 0; i < line.size(); ++i) text += line[i] + (i + 1 < line.size() ? "\\t" : lineEnd);
        if (sheet.IsText()) {
            // Mostly the date doesn't tell that the file has changed. It is written under another
            // name and then moved, so it is replaced in one go.
            const std::string keepDate = Below(3) ? "" : "touch -r make.vbs new; "; // the same for all
            return Shell("printf '" + text + "' >new; " + keepDate + "mv new " + sheet.file);
        }
        for (std::vector<std::string>& line : cells)
            for (std::string& cell : line)
                if (cell.find_first_not_of("0123456789") != cell.npos) cell.insert(0, "\"");
        steps_ += "$ printf '" + text + "' | workbook " + sheet.file + "\n";
        if (!other_) other_.emplace(folder_.folder);
        other_->Write(sheet.file, cells);
    }
    void SaveNew(Sheet& sheet)
    {
        sheet.rows = AnyRows(!sheet.isTransposed); // else an empty cell could end the table
        // Only new rows end this state. Saving the old ones in another order leaves it, and so the
        // values of copied tables remain unchecked.
        sheet.isUndone = false;
        Save(sheet);
    }
    void SaveOther()
    {
        Sheet& sheet = AnySheet();
        if (!sheet.isThere) return;
        // With the rows in another order, the same number stands for other values. With the
        // columns in another order, nothing may change, as they are found by their headers.
        switch (Below(4)) {
        case 0:
            std::ranges::sort(sheet.rows, {}, WidthOf);
            return Save(sheet);
        case 1:
            std::ranges::shuffle(sheet.rows, random_);
            return Save(sheet);
        case 2:
            std::ranges::shuffle(sheet.order, random_);
            return Save(sheet);
        default:
            SaveNew(sheet);
        }
    }
    void TakeAway()
    {
        Sheet& sheet = AnySheet();
        if (!sheet.isThere) return;
        sheet.isThere = false;
        const std::string& file = sheet.file;
        // Keeps the date, so BringBack can restore the very same file. The cut reads this copy
        // too, because the shell empties the file itself before head starts.
        Shell("cp -p " + file + " " + file + ".away");
        const std::string cut = "head -n " + std::to_string(1 + Below(4)) + " " + file + ".away >" + file;
        Shell(Any(std::array{"rm " + file, "ln -sf nowhere " + file, ": >" + file, "rm " + file + "; mkdir " + file,
                             sheet.isTransposed ? ": >" + file : cut}));
    }
    void BringBack()
    {
        Sheet& sheet = AnySheet();
        if (sheet.isThere) return;
        // There may be a folder now, and mv or cp would put the file into it instead of replacing
        // it.
        Shell("rm -rf " + sheet.file);
        if (Below(2)) return SaveNew(sheet);
        Shell("cp -p " + sheet.file + ".away " + sheet.file);
        // The rows in the model still fit, since steps leave those of a sheet alone while it is
        // away.
        sheet.isThere = true;
    }
    void KeepCopy()
    {
        const Sheet& sheet = AnySheet();
        if (!sheet.isThere) return;
        // The number is the place in copies_, by which PutBack finds both the file and its rows.
        Shell("cp -p " + sheet.file + " copy" + std::to_string(copies_.size()));
        copies_.push_back(sheet);
    }
    void PutBack()
    {
        if (copies_.empty()) return;
        const int number = Below(static_cast<int>(copies_.size()));
        const Sheet& copy = copies_[number];
        Sheet& sheet = *std::ranges::find(sheets_, copy.file, &Sheet::file);
        if (!sheet.isThere) return;
        sheet.rows = copy.rows;
        sheet.order = copy.order;
        // Brings back the old date as well, so the file can become older than it was before.
        Shell("cp -p copy" + std::to_string(number) + " " + sheet.file);
    }

    struct CurrentFolder : TestFolder {
        CurrentFolder() { std::filesystem::current_path(folder); }
        // Runs before the destructor of TestFolder, so the folder is no longer the current one by
        // then.
        ~CurrentFolder() { std::filesystem::current_path(folder.parent_path()); }
    };

    // The order of these members matters: the folder must be current before a session or a file is
    // made, and it goes last. The session is closed before program_ goes.
    const CurrentFolder folder_;
    const QarAutomationServer program_ = QarRegisterWorkbookProgram();
    std::optional<OtherProgram> other_; // for workbooks
    std::optional<DirectSession> session_{folder_.Path("box.qar")};
    std::vector<Sheet> sheets_, copies_;
    State state_;
    std::vector<State> marks_; // before each of them
    int lastMark_ = 0;
    std::string steps_, fault_;
};
} // namespace

TEST(RandomAbsences, EndWithTheValuesOfTheChosenRow)
{
    const Engine engine;
    RunRandomSeries<RandomAbsences>({3, 12}, {100, 100});
}
