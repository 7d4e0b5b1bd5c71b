/*
 * Runs weighted random changes on a document whose design tables read three files, and keeps
 * beside it a model of what the tables have read. A step picks one change, which acts on the
 * document and on the model, then closes the undo step, takes the present values as text and
 * compares the driven parameters with the cells in the model. Such texts, kept in two lists, also
 * show whether undo, redo and reopening bring back what was there. Faults gather as text, and a
 * step that returns an empty one has passed. A change that moves the document without the model
 * makes later steps report faults.
 */
#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIDesignTable.h"
#include "QarIParmManipulator.h"
#include "QarIParmPublisher.h"
#include "QarISynchronize.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebValueServices.h"
#include "QuietUser.h"
#include "RandomSeries.h"
#include "TestFolder.h"
#include "TestSheet.h"
#include "WorkbookFile.h"
#include "WorkbookProgram.h"

#include <algorithm>
#include <map>
#include <random>
#include <sstream>

// Design tables on files that others change drive parameters, beside formulas and filters, in a document that changes
// at random. What must come out is simple: a parameter has the value that the file gives it in the chosen row.

namespace
{
using Known = QarParmDictionary;

std::string Plain(const QarUnicodeString& text) { return text.CastToCharPtr(); }

// Parameters, and the columns that drive them. Some cells lie outside the ranges of others.
struct Kind {
    // Serves both as the parameter's name and as the title of the column, which is how columns and
    // parameters find each other.
    const char* name;
    QarIZebType_var type;
    // Goes into the title in parentheses and is added to a cell before the cell is read, so "10"
    // under "Width (mm)" means 10mm. Where it is empty, the cells carry their own units.
    std::string unit;
    // "[1;30]<20>" is a range with a value in it, and either end of a range may be open, as in
    // "[5;]". Fits says what such a cell demands of the parameter.
    std::vector<std::string> cells;
};
const std::vector<Kind>& Kinds()
{
    // Static, because File::Column keeps pointers to these elements for as long as the test runs.
    static const std::vector<Kind> kinds = {
        {"Width", Known::LengthType, "mm", {"10", "2.5", "99", "[1;30]<20>", "[5;]", "<7>", ""}},
        {"Height", Known::LengthType, "", {"3mm", "0.2m", "[1mm;5cm]<10mm>", "[;40mm]", ""}},
        {"Load", Known::RealType, "", {"1.5", "-2", "1000", "[0;9]<3>", ""}},
        {"Holes", Known::IntegerType, "", {"0", "1", "2", "7", "[1;5]<2>", ""}},
        {"On", Known::BooleanType, "", {"true", "false", ""}},
        {"Tilt", Known::AngleType, "deg", {"30", "45.5", ""}},
        {"größe a", Known::StringType, "", {"small one", " x ", "=1", "\"q\"", "7", ""}},
    };
    return kinds;
}

// What a file holds, as the test knows it. Cell i of a row belongs to column i, and rows[0] is row
// 2 of the sheet, since the titles take row 1.
struct File {
    struct Column {
        std::string name, unit;
        const Kind* kind; // null: drives nothing
    };
    std::vector<Column> columns;
    std::vector<std::vector<std::string>> rows;

    std::vector<std::string> Names() const
    {
        std::vector<std::string> names;
        for (const Column& column : columns)
            names.push_back(column.name + (column.unit.empty() ? "" : " (" + column.unit + ")"));
        return names;
    }
    // Tabs part the cells, and the last tab of a line becomes its line end: "No" and "Width (mm)"
    // give "No\tWidth (mm)\n". A line without cells would overwrite the end of the line before it,
    // so there must be at least one column; AnyFile sees to that with "No".
    std::string Text() const
    {
        std::string text;
        const auto add = [&](const std::vector<std::string>& cells) {
            for (const std::string& cell : cells) text += cell + "\t";
            text.back() = '\n';
        };
        add(Names());
        std::ranges::for_each(rows, add);
        return text;
    }
};

class RandomTables : RandomChoices
{
  public:
    explicit RandomTables(unsigned seed) : RandomChoices(seed)
    {
        for (const Kind& kind : Kinds()) AddParameter(kind.name, kind.type);
        AddParameter("Double", Known::LengthType);
        AddParameter("Count", Known::IntegerType);
        AddParameter("Rows", Known::IntegerType);
        AddParameter("First cell", Known::StringType);
        // These writes give the files the dates 1000001 to 1000003. The files must exist before
        // the first step, as AddTable may choose any of them.
        for (int i = 0; i < 3; ++i) {
            files_[i] = AnyFile();
            Write(i);
        }
        // Comes last, so that the making of the parameters is no step that Undo could take back,
        // and state_ holds the document as the first step finds it.
        ForgetSteps();
    }

    // Starts the random numbers anew but leaves the document and the files as the constructor made
    // them.
    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    // Empty when all is as it should be.
    std::string Step()
    {
        // The weights add up to 88, of which ChooseRow has 20. Several changes return early when
        // they find no table or a read-only parameter, so a step may well do nothing.
        static const struct {
            int weight;
            void (RandomTables::*change)();
        } changes[] = {
            {20, &RandomTables::ChooseRow}, {8, &RandomTables::ChangeFile}, {8, &RandomTables::Synchronize},
            {4, &RandomTables::AppendRow},  {8, &RandomTables::SetValue},   {4, &RandomTables::AddTable},
            {4, &RandomTables::Switch},     {2, &RandomTables::Delete},     {3, &RandomTables::AddFormula},
            {3, &RandomTables::SetFilter},  {8, &RandomTables::Undo},       {4, &RandomTables::Redo},
            {3, &RandomTables::Reopen},     {3, &RandomTables::AddReader},  {6, &RandomTables::Update},
        };
        const auto& [weight, change] = ChooseByWeight(changes, random_);
        const QarErrorScope refusals(QarErrorScope::Forget);
        fault_.clear();
        try {
            (this->*change)();
            // Stands before EndStep, so that whatever this may change still counts as part of the
            // same step.
            QarZebValueServices::ShowDelayedMessages();
            // Replaces state_, so the text returned below shows the document after the change. If
            // the change raises an error, this is skipped and the text shows the state before it.
            EndStep();
            Check();
        } catch (const QarError::ThrowSmartPtr& error) {
            fault_ += "raised: " + Plain(error->GetNLSMessage()) + "\n";
        }
        return fault_.empty() ? fault_ : fault_ + state_.text;
    }
    const std::string& Steps() const { return steps_; }

  private:
    // What the test knows of one table. An entry outlives the deletion of its table, because an
    // undo can bring the table back.
    struct Table {
        int file;
        // A copy, since the file may change again before the table reads it anew.
        File cells;           // as they were read
        // Compared with dates_ to tell whether the file has been written since.
        int date;             // of the file then
        // False once the table is switched off: others may then set its parameters, and Check no
        // longer compares their values with the cells.
        bool isInStep = true; // with the parameters
        // Set by TakeState. In a kept state, false means that the table wasn't there at that
        // moment.
        bool exists = true;
    };
    // The document at the end of a step: what can be seen of it, and what the model knew of the
    // tables then. TakeBack needs both.
    struct State {
        std::string text;
        std::map<std::string, Table> tables;
    };

    // The list must not be empty. The result refers into the list, so take a copy when the list is
    // a temporary.
    template <class List>
    const auto& Any(const List& list)
    {
        return list[Below(static_cast<int>(std::size(list)))];
    }
    // Gathers the steps of the whole run, in order, so that a failure can be followed from the
    // start.
    void Note(const std::string& step) { steps_ += step + "\n"; }

    // The document

    QarIParmPublisher_var Root() const { return document_.Get().GetLiteralsRoot(); }
    QarIZebRelationFactory_var Factory() const { return document_.Get().Containers().front(); }
    void AddParameter(const char* name, const QarIZebType_var& type)
    {
        const QarIZebParmFactory_var factory = document_.Get().Containers().front();
        Root()->Append(factory->CreateParm(type, name));
    }
    // Null for a table that has been deleted or whose making was undone. Callers also rely on null
    // for the empty name that ReadTable may give.
    QarIDesignTable_var Find(const std::string& name) const
    {
        return QarZebFindChild(Root(), name.c_str(), IID_QarIZebRelation);
    }
    // "" when there is none.
    std::string AnyTable()
    {
        // tables_ also has the names of deleted tables, so each one is looked up in the document
        // first.
        std::vector<std::string> names;
        for (const auto& [name, table] : tables_)
            if (Find(name)) names.push_back(name);
        return names.empty() ? "" : Any(names);
    }
    // Rows count from 1 below the titles; 0 means that none is chosen.
    static int RowOf(const QarIDesignTable_var& table) { return table->ConfigurationRow(); }

    // The files

    std::string PathOf(int file) const
    {
        return Plain(folder_.Path(("sizes" + std::to_string(file) + (file ? ".txt" : ".xlsx")).c_str()));
    }
    std::vector<std::string> AnyRow(const File& file)
    {
        std::vector<std::string> row;
        // The column "No" gets "x" in each row, so that it has no empty cell.
        for (const File::Column& column : file.columns) row.push_back(column.kind ? Any(column.kind->cells) : "x");
        return row;
    }
    File AnyFile()
    {
        File file{{{"No", "", nullptr}}, {}}; // without an empty cell no row ends the table
        // Each kind is in the file with a chance of one half, so tables on different files often
        // compete for the same parameters.
        for (const Kind& kind : Kinds())
            if (Below(2)) file.columns.push_back({kind.name, kind.unit, &kind});
        std::ranges::shuffle(file.columns, random_);
        // Below(6) gives 0 to 5, and the loop also runs for 0, so there are one to six rows.
        for (int i = Below(6); i >= 0; --i) file.rows.push_back(AnyRow(file));
        return file;
    }
    void Write(int number)
    {
        const QarUnicodeString path = PathOf(number).c_str();
        if (number)
            WriteFile(path, files_[number].Text().c_str());
        else
            WriteWorkbook(files_[number]);
        // A date of its own for each write, one second after the last. Two writes within one
        // second of the clock would otherwise look like the same file.
        SetFileDate(path, dates_[number] = ++date_);
    }
    void WriteWorkbook(const File& file)
    {
        WorkbookFile workbook(1);
        const auto write = [&](int row, const std::vector<std::string>& cells) {
            for (int column = 0; column < std::ssize(cells); ++column) {
                const std::string& cell = cells[column];
                char* end = nullptr;
                const double number = std::strtod(cell.c_str(), &end);
                // A cell that strtod reads to its end is stored as a number, others as text: "2.5"
                // becomes a number, while "0.2m" stops at the "m" and stays text. Empty cells are
                // left out, since strtod stops at their end too and they would become 0.
                if (!cell.empty()) workbook.SetValue(1, {row, column + 1}, *end ? any(cell.c_str()) : any(number));
            }
        };
        write(1, file.Names());
        for (int row = 0; row < std::ssize(file.rows); ++row) write(row + 2, file.rows[row]);
        workbook.SaveAs(PathOf(0), false);
    }

    // Steps

    void AddTable()
    {
        // Adds no table while five are there. Deleted ones don't count.
        if (std::ranges::count_if(tables_, [&](const auto& each) { return Find(each.first) != NULL_var; }) > 4) return;
        // Entries are not removed from tables_, so the number grows and a deleted table's name
        // isn't given again. Otherwise an undo could bring back a second table of that name.
        const std::string name = "T" + std::to_string(tables_.size() + 1);
        const int file = Below(3);
        const bool isCopied = Below(2);
        Note("table " + name + " on " + std::to_string(file) + (isCopied ? ", copied" : ""));
        const QarIDesignTable_var table = Factory()->CreateDesignTable(name.c_str(), "", PathOf(file).c_str(), 1, 0);
        if (!table) {
            fault_ += "no table\n";
            return;
        }
        Root()->Append(table);
        table->Sheet()->SetCopyMode(isCopied ? QarZeb::True : QarZeb::False);
        const QarListValQarBaseUnknown_var parameters = document_.Parameters();
        table->AutomaticAssociations(Root(), NULL_var, &parameters);
        // The table has just read the file, so the model takes the content and date of this
        // moment; isInStep and exists keep their defaults.
        tables_[name] = {file, files_[file], dates_[file]};
    }
    void ChooseRow()
    {
        const std::string name = AnyTable();
        if (name.empty()) return;
        const QarIDesignTable_var table = Find(name);
        // From 0, no row, up to the last row that the table has read. The file itself may have
        // more or fewer by now.
        const int row = Below(static_cast<int>(tables_[name].cells.rows.size()) + 1);
        const QarIZebParm_var configuration = table->ConfigurationParameter();
        if (configuration->IsReadOnly()) return;
        Note("row " + std::to_string(row) + " of " + name);
        // Choosing the row that is already chosen sets nothing anew, so it can't bring a table
        // back in step. Nor can a row of a table that is switched off.
        const bool isOther = RowOf(table) != row;
        configuration->Valuate(row);
        if (RowOf(table) != row) fault_ += "the row isn't taken\n";
        if (isOther && QarIZebRelation_var(table)->IsActivated()) tables_[name].isInStep = true;
    }
    void ChangeFile()
    {
        ChangeUnread();
        if (const std::string read = ReadTable(); Find(read)) Synchronize(read); // else whenever its reader runs
    }
    // Changes a file behind the document's back. Reopen uses it alone, to change a file while the
    // document is closed. Of six draws one makes a new file, one inserts a row, one removes a row
    // and three replace one. Without rows the last two leave the content, but the file still gets
    // a new date.
    void ChangeUnread()
    {
        const int number = Below(3);
        File& file = files_[number];
        switch (Below(6)) {
        case 0:
            file = AnyFile();
            break;
        case 1:
            file.rows.insert(file.rows.begin() + Below(static_cast<int>(file.rows.size()) + 1), AnyRow(file));
            break;
        case 2:
            if (!file.rows.empty()) file.rows.erase(file.rows.begin() + Below(static_cast<int>(file.rows.size())));
            break;
        default:
            if (!file.rows.empty()) file.rows[Below(static_cast<int>(file.rows.size()))] = AnyRow(file);
        }
        Note("file " + std::to_string(number) + " becomes\n" + file.Text());
        Write(number);
    }
    // Brings the model to the file as it is now. Call it only where the document's table has read
    // the file too. It also marks a table in step that is switched off, which does no harm as
    // Check passes over those.
    void Follow(const std::string& name)
    {
        Table& table = tables_[name];
        table.cells = files_[table.file];
        table.date = dates_[table.file];
        table.isInStep = true;
    }
    void Synchronize()
    {
        const std::string name = AnyTable();
        if (!name.empty()) Synchronize(name);
    }
    void Synchronize(const std::string& name)
    {
        Note("synchronize " + name);
        if (FAILED(QarISynchronize_var(Find(name))->Synchronize())) fault_ += "it fails\n";
        Follow(name);
    }
    void AppendRow()
    {
        const std::string name = AnyTable();
        // A table without associations has no parameters from which to write a row.
        if (name.empty() || !Find(name)->Associations()->Size()) return;
        Note("append " + name);
        const QarIDesignTable_var table = Find(name);
        // Taken before the row is added, so the cells are compared with what the parameters held
        // then. Those without a value are left out and not compared.
        std::map<std::string, QarUnicodeString> values;
        for (const QarIZebParm_var parameter : document_.Parameters())
            if (parameter->IsSet()) values[Plain(parameter->Name())] = parameter->Content();
        // The column comes by value because ColumnParameter wants a pointer to a string that it
        // may change. With number 0 it goes by the name; CheckAppended gives a number and no name.
        const auto hasValue = [&](QarUnicodeString column) {
            const QarIZebParm_var parameter = table->ColumnParameter(0, &column);
            const auto value = parameter ? values.find(Plain(parameter->Name())) : values.end();
            return value != values.end() && value->second.GetLengthInChar();
        };
        // A refusal is a fault only if some associated parameter has a value that isn't empty.
        if (!table->AddRowWithParmValues(1)) {
            if (std::ranges::any_of(*table->Associations(), hasValue)) // else it would be empty
                fault_ += "no row is added\n";
        } else {
            // Must come before Follow, because it adds the new row to files_, from which Follow
            // copies.
            CheckAppended(table, files_[tables_[name].file], values);
            // The table has written the file itself, so this number stands in the model alone. It
            // has to differ from the earlier ones, so that IsCurrent refuses states from before
            // the row.
            dates_[tables_[name].file] = ++date_;
            for (const auto& [other, known] : tables_)
                if (known.file == tables_[name].file && Find(other)) Follow(other);
        }
        // Also without a new row the table counts as having read the file as it is now.
        Follow(name);
    }
    // The row that it has written holds these values, by their parameters.
    void CheckAppended(const QarIDesignTable_var& table, File& file,
                       const std::map<std::string, QarUnicodeString>& values)
    {
        std::vector<std::string> row;
        // One row for the titles and one because the new row comes after the known ones: with
        // three known rows it is row 5 of the sheet.
        for (int i = 1; i <= std::ssize(file.columns); ++i)
            row.push_back(Plain(table->Sheet()->Cell(static_cast<int>(file.rows.size()) + 2, i)));
        for (int i = 1; i <= std::ssize(file.columns); ++i) {
            const QarIZebParm_var parameter = table->ColumnParameter(i, nullptr);
            if (!parameter) continue;
            // Reads the cell back with the unit of its column, so that values are compared rather
            // than spellings.
            const QarIZebParm_var written = Read(parameter, row[i - 1], file.columns[i - 1].unit);
            const auto value = values.find(Plain(parameter->Name()));
            if (value != values.end() && written->Content() != value->second)
                fault_ += Plain(parameter->Name()) + " is written as " + row[i - 1] + "\n";
        }
        // Keeps what the sheet shows, not what was expected, so the model matches the file even
        // after a fault.
        file.rows.push_back(row);
    }
    void SetValue()
    {
        const Kind& kind = Any(Kinds());
        const QarIZebParm_var parameter = document_.Find(kind.name);
        const std::string& cell = Any(kind.cells);
        // Ranges and proposals such as "<7>" mean something in a table only, not as a value to
        // set.
        if (parameter->IsReadOnly() || cell.empty() || cell.find_first_of("[<") != cell.npos) return;
        Note(std::string("set ") + kind.name + " = " + cell + kind.unit);
        parameter->Valuate((cell + kind.unit).c_str());
    }
    static void RemoveRanges(const QarIZebRelation_var& table)
    {
        for (const QarIZebParm_var parameter : *table->OutParameters())
            parameter->CreateManipulator()->SetRange(0, 0, 0, 0);
    }
    void Switch()
    {
        const std::string name = AnyTable();
        if (name.empty()) return;
        const QarIZebRelation_var table = Find(name);
        Note("switch " + name);
        if (table->IsActivated()) {
            table->Desactivate();
            // Ranges from cells such as "[1;30]" would go on limiting the parameters though the
            // table no longer drives them.
            RemoveRanges(table); // which stay
        } else {
            table->Activate();
        }
        // A table switched on has set its parameters again; one switched off doesn't answer for
        // them. IsCurrent then refuses the state, so an undo from there ends in FollowAll.
        tables_[name].isInStep = table->IsActivated();
    }
    void Delete()
    {
        const std::string name = AnyTable();
        if (name.empty()) return;
        Note("delete " + name);
        // The entry in tables_ stays, for an undo.
        LifeCycleObject_var(Find(name))->remove(0);
    }
    void AddFormula()
    {
        // The pair is copied before the temporary list goes at the end of the statement.
        const auto [output, body] =
            Any(std::vector<std::pair<const char*, const char*>>{{"Double", "2*Width"}, {"Count", "Holes+1"}});
        const QarIZebParm_var parameter = document_.Find(output);
        if (parameter->Relation()) return;
        Note(std::string("formula ") + output);
        document_.AddFormula(parameter, body);
    }
    // The rule's alias is this and the name of its table, as in "reader of T2". ReadTable cuts it
    // off again, and WithoutReader knows the rule's lines by it.
    const std::string readerOf = "reader of ";
    // A rule that reads the sheet, and follows it at the next update. The table follows a changed file before that.
    void AddReader()
    {
        const std::string name = AnyTable();
        // One reader at a time, since "Rows" can have one relation.
        if (name.empty() || document_.Find("Rows")->Relation()) return;
        Synchronize(name);
        Note("read the sheet of " + name);
        // The rule counts rows below the titles, so its CellAsString(1, 1) is Cell(2, 1) of the
        // sheet, with which Update compares it. The backquotes are there for the space in the
        // name.
        const std::string sheet = name + ".Sheet.",
                          body = "Rows = " + sheet + "RowsNb `First cell` = " + sheet + "CellAsString(1, 1)";
        QarListValQarBaseUnknown_var table;
        table.Append(Find(name));
        QarIAlias_var(document_.AddRule(body.c_str(), table))->SetAlias((readerOf + name).c_str());
    }
    // "" when there is none.
    std::string ReadTable()
    {
        const QarIAlias_var reader = document_.Find("Rows")->Relation();
        // The table named here may be deleted by now, so callers look it up before they use it.
        return reader ? Plain(reader->GetAlias()).substr(readerOf.size()) : "";
    }
    void Update()
    {
        const std::string name = ReadTable();
        // Done first, so that the rule reads a sheet whose content the model knows.
        if (Find(name)) Synchronize(name);
        Note("update");
        if (document_.Get().Update() != S_OK) fault_ += "it fails\n";
        const QarIDesignTable_var table = Find(name);
        if (!table) return;
        const QarIZebSheet_var sheet = table->Sheet();
        const std::string rows = std::to_string(sheet->Rows()), cell = Plain(sheet->Cell(2, 1));
        const std::string readRows = Plain(document_.Find("Rows")->Content()),
                          readCell = Plain(document_.Find("First cell")->Content());
        if (readRows != rows) fault_ += "there are " + rows + " rows instead of " + readRows + "\n";
        // "10" fits "10mm". Cells with a range are passed over, because the rule may show them in
        // another form.
        if (!readCell.starts_with(cell) && cell.find_first_of("[<") == cell.npos) // it may add the unit
            fault_ += "the first cell is " + cell + " instead of " + readCell + "\n";
    }
    void SetFilter()
    {
        const std::string name = AnyTable();
        if (name.empty()) return;
        const QarIDesignTable_var table = Find(name);
        const bool isToBeSet = !table->GetConfigurationsFilter();
        Note((isToBeSet ? "filter of " : "no filter of ") + name);
        // Setting the filter makes the table try its rows, which sets parameters for a while. They
        // must be back afterwards, apart from those that the reader rule sets.
        const std::string before = ValuesOf();
        table->SetConfigurationsFilter(isToBeSet ? document_.AddCheck("Width > 5mm and Double < 100mm")
                                                 : QarIZebRelation_var());
        if (WithoutReader(ValuesOf()) != WithoutReader(before))
            fault_ += "trying the rows has changed values from\n" + before;
    }

    // To and fro: both states must come back. With a file that has changed meanwhile, the document follows it.
    void Undo()
    {
        // The document must have a step to undo exactly when undo_ has one. The call is made even
        // with an empty list, to see it refused.
        if (undo_.empty() != !document_.Get().Undo()) fault_ += "undo doesn't know its steps\n";
        if (undo_.empty()) return;
        Note("undo");
        if (!IsCurrent(state_) || !IsCurrent(undo_.back())) return FollowAll();
        // The document is undone at this point while state_ is still the state before the undo.
        // The three comparisons go back, forth and back again, so the document ends undone and
        // TakeBack can move the model after it.
        Compare("undo", undo_.back().text);
        document_.Get().Redo();
        Compare("undo and redo", state_.text);
        document_.Get().Undo();
        Compare("undo, redo and undo", undo_.back().text);
        TakeBack(undo_, redo_);
    }
    void Redo()
    {
        if (redo_.empty() != !document_.Get().Redo()) fault_ += "redo doesn't know its steps\n";
        if (redo_.empty()) return;
        Note("redo");
        if (!IsCurrent(state_) || !IsCurrent(redo_.back())) return FollowAll();
        Compare("redo", redo_.back().text);
        TakeBack(redo_, undo_);
    }
    void TakeBack(std::vector<State>& from, std::vector<State>& to)
    {
        to.push_back(std::move(state_));
        state_ = std::move(from.back());
        from.pop_back();
        // Entries are overwritten one by one instead of replacing the map. Tables that are younger
        // than this state keep their names there, for a redo and for the numbering in AddTable.
        for (const auto& [name, table] : state_.tables) tables_[name] = table;
    }
    // Whether the tables that existed in this state were in step and had read their files as they
    // are now. Otherwise the document may rightly differ from the kept text.
    bool IsCurrent(const State& state) const
    {
        return std::ranges::all_of(state.tables, [&](const auto& each) {
            const Table& table = each.second;
            return !table.exists || (table.isInStep && table.date == dates_[table.file]);
        });
    }
    // After a file has changed, the kept states no longer tell what undo must give. The tables
    // read their files, and the test starts again with empty lists.
    void FollowAll()
    {
        for (const auto& [name, table] : tables_)
            if (const QarISynchronize_var found = Find(name)) {
                found->Synchronize();
                Follow(name);
            }
        ForgetSteps();
    }
    void ForgetSteps()
    {
        // Switching undo off and on drops the document's own steps. They must go together with
        // undo_ and redo_, or Undo and Redo would report a difference.
        document_.Get().EnableUndo(0);
        document_.Get().EnableUndo(1);
        undo_.clear();
        redo_.clear();
        state_ = TakeState();
    }
    void Reopen()
    {
        Note("save and open again");
        const QarUnicodeString path = folder_.Path("box.part");
        const bool isSame = IsCurrent(state_);
        // Taken anew rather than from state_, since the reader rule may have followed its sheet in
        // the meantime.
        const std::string saved = TakeState().text;
        if (QarDocumentServices::SaveAs(&document_.Get(), path) != S_OK) fault_ += "can't be saved\n";
        // In one case of three a file changes between saving and opening. The texts are then not
        // compared, as the tables may show the new content.
        const bool isFileChanged = !Below(3);
        if (isFileChanged) ChangeUnread();
        document_.Reopen(path);
        if (isSame && !isFileChanged) Compare("to save and open", saved);
        for (const auto& [name, table] : tables_)
            if (Find(name)) Follow(name);
        ForgetSteps();
    }
    void EndStep()
    {
        // True when the step has changed the document. The state before it can then be undone, and
        // what was to be redone is lost.
        const bool hasChanged = document_.Get().CloseUndoStep();
        State now = TakeState();
        if (hasChanged) {
            undo_.push_back(state_);
            redo_.clear();
        } else if (WithoutReader(now.text) != WithoutReader(state_.text)) {
            // Ends with "becomes" because Step appends the new state to the faults.
            fault_ += "this can't be undone:\n" + state_.text + "becomes\n";
        }
        state_ = std::move(now);
    }

    // What the user sees

    // The rule that reads a sheet may follow it later. That belongs to the step before.
    std::string WithoutReader(const std::string& state) const
    {
        std::istringstream lines(state);
        std::string rest;
        // Drops lines such as "Rows = 4 by reader of T2".
        for (std::string line; std::getline(lines, line);)
            if (line.find(" by " + readerOf) == line.npos) rest += line + "\n";
        return rest;
    }
    std::string ValuesOf()
    {
        // One line for each parameter, such as "Width = 10mm by T1", or without "by" when nothing
        // drives it.
        std::string values;
        for (const QarIZebParm_var parameter : document_.Parameters()) {
            const QarIZebNaming_var driver = parameter->Relation();
            values += Plain(parameter->Name()) + " = " + Plain(parameter->Content()) +
                      (driver ? " by " + Plain(driver->Name()) : "") + "\n";
        }
        return values;
    }
    State TakeState()
    {
        State state{ValuesOf(), tables_};
        for (const auto& [name, known] : tables_) {
            const QarIDesignTable_var table = Find(name);
            // The document decides whether a table exists; the other entries are copied from the
            // model.
            state.tables[name].exists = table;
            if (!table) continue;
            state.text += name + (QarIZebRelation_var(table)->IsActivated() ? " on" : " off") + ", row " +
                          std::to_string(RowOf(table)) + ":";
            for (const QarUnicodeString& column : *table->Associations()) state.text += " " + Plain(column);
            state.text += "\n";
        }
        return state;
    }
    void Compare(const std::string& what, const std::string& expected)
    {
        const std::string now = TakeState().text;
        // The text is taken first, so this also tells whether merely looking at the values has
        // changed the document.
        if (document_.Get().CloseUndoStep()) {
            fault_ += what + ", and a look, change";
            for (const auto& feature : document_.Get().UndoFeatures()) fault_ += " " + Plain(feature->GetDisplayName());
            fault_ += "\n";
        }
        if (now != expected) fault_ += what + " gives\n" + now + "instead of\n" + expected;
    }

    // What must hold

    static QarIZebParm_var Read(const QarIZebParm_var& parameter, const std::string& text, const std::string& unit)
    {
        // A parameter outside the document, so reading a cell leaves no trace in the undo step.
        const QarIZebParm_var read = Known::GetVolatileFactory()->CreateParm(parameter->Type(), "");
        // Empty text leaves the parameter without a value, which Fits takes as an open end. For
        // strings an empty text is itself a value.
        if (!text.empty() || parameter->Type() == Known::StringType) read->Valuate((text + unit).c_str());
        return read;
    }
    void Check()
    {
        for (const auto& [name, known] : tables_)
            if (const QarIDesignTable_var table = Find(name); table && QarIZebRelation_var(table)->IsActivated())
                Check(name, known, table);
        // Tests output = factor * input + offset where a formula drives the output: seven holes
        // must give a Count of 8.
        const auto check = [&](const char* output, const char* input, double factor, double offset) {
            const QarIZebParm_var computed = document_.Find(output), from = document_.Find(input);
            if (!computed->Relation() || !from->IsSet()) return;
            if (std::abs(computed->Value()->AsReal() - factor * from->Value()->AsReal() - offset) > 1e-9)
                fault_ += std::string(output) + " is old\n";
        };
        check("Double", "Width", 2, 0);
        check("Count", "Holes", 1, 1);
    }
    void Check(const std::string& name, const Table& known, const QarIDesignTable_var& table)
    {
        const int row = RowOf(table);
        for (const QarUnicodeString& column : *table->Associations()) {
            QarUnicodeString bound = column;
            const QarIZebParm_var parameter = table->ColumnParameter(0, &bound);
            // Holds whether or not the table is in step, unlike the comparison of the cells below.
            if (QarIZebRelation_var(parameter->Relation()) != QarIZebRelation_var(table))
                fault_ += name + " doesn't drive " + Plain(parameter->Name()) + "\n";
            const auto place = std::ranges::find(known.cells.columns, Plain(column), &File::Column::name);
            // Values are compared only where the model knows the cell: not without a row, nor with
            // a row beyond the rows last read.
            if (!known.isInStep || !row || row > std::ssize(known.cells.rows)) continue;
            if (place == known.cells.columns.end()) {
                fault_ += name + " has no column " + Plain(column) + "\n";
                continue;
            }
            // Row 1 is rows[0] here and row 2 of the sheet, hence row + 1 in the message.
            const std::string& cell = known.cells.rows[row - 1][place - known.cells.columns.begin()];
            if (!Fits(parameter, cell, place->unit))
                fault_ += name + " says that " + Plain(parameter->Name()) + " = " + cell + "; it has read " +
                          Plain(table->Sheet()->Cell(row + 1, table->ParameterColumn(parameter))) + "\n";
        }
    }
    static bool Fits(const QarIZebParm_var& parameter, const std::string& cell, const std::string& unit)
    {
        constexpr double tolerance = 1e-9;
        if (cell.starts_with('[')) {
            if (!parameter->IsSet()) return true;
            // For "[1;30]<20>" the separator is at 2 and "]" at 5, so low is "1" and high is the
            // two characters "30". In "[5;]" high is empty and sets no limit.
            const std::size_t separator = cell.find(';');
            const QarIZebParm_var low = Read(parameter, cell.substr(1, separator - 1), unit);
            const QarIZebParm_var high =
                Read(parameter, cell.substr(separator + 1, cell.find(']') - separator - 1), unit);
            const double value = parameter->Value()->AsReal();
            return (!low->IsSet() || value >= low->Value()->AsReal() - tolerance) &&
                   (!high->IsSet() || value <= high->Value()->AsReal() + tolerance);
        }
        // A proposal or an empty cell demands nothing of the parameter.
        if (cell.starts_with('<') || cell.empty()) return true;
        return parameter->Content() == Read(parameter, cell, unit)->Content();
    }

    // Members go in reverse order, so the document is closed before the workbook program, the user
    // and the folder with its files are gone.
    const TestFolder folder_;
    const QuietUser user_;
    const QarAutomationServer program_ = QarRegisterWorkbookProgram();
    KnownDocument document_;
    File files_[3];
    // date_ is the last date given out, dates_ the one that each file has in the model.
    int date_ = 1000000, dates_[3] = {};
    std::map<std::string, Table> tables_;
    std::vector<State> undo_, redo_; // the states before and after the present one
    State state_;
    std::string steps_, fault_;
};
} // namespace

TEST(RandomTables, DriveParametersAsTheirFilesSay) { RunRandomSeries<RandomTables>({8, 50}, {200, 300}); }
