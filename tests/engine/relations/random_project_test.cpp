/*
 * Runs random changes on documents, sheets and folders in a temporary tree and repeats each in the
 * model project_. open_ ties every open document of the model to the engine's document and to its
 * undo history. EndStep closes a step: it reads sheets that have come back, lets the model
 * compute, notes the contents for undo, and then compares values and files. For the files it sets
 * a new snapshot against the former one in files_, where only paths in written_ may differ.
 * Whatever writes a file must therefore enter it in written_ or take a new snapshot.
 */
#include "DrivingText.h"
#include "ExpectedProject.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIDesignTable.h"
#include "QarIParmPublisher.h"
#include "QarISynchronize.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebChildParameter.h"
#include "QarZebValueServices.h"
#include "QuietUser.h"
#include "RandomSeries.h"
#include "SumRelation.h"
#include "TestSheet.h"
#include "WorkbookFile.h"
#include "WorkbookProgram.h"

#include <algorithm>
#include <set>
#include <sstream>

// Three documents that read each other's parameters and have their sizes in sheets are saved, closed, moved and copied
// with their folder, and opened again in any order. All values must be what their texts and sheets say, and no file may
// change but the one that is written.

namespace
{
namespace fs = std::filesystem;
using Path = ExpectedProject::Path;
using Expected = ExpectedProject::Document;

// The position is the number of the parameter in the model, which CheckValues and Relate use as
// index. The List that feeds Total isn't here, as it has no number to compare.
constexpr const char* names[] = {"Own", "Size", "Total", "Second", "Third"}; // behind the document's letter

class RandomProject : RandomChoices
{
  public:
    // The folders must exist before Make writes sheets into them. Undo is enabled only when
    // everything is made, and EndStep then takes the contents as the settled state from which the
    // first step starts.
    explicit RandomProject(unsigned seed) : RandomChoices(seed)
    {
        for (const char* folder : {"project/parts/sheets", "project/sheets", "standard"})
            fs::create_directories(root_.folder / folder);
        for (const char letter : {'a', 'b', 'c'}) Make(letter);
        for (int i = 0; i < 6; ++i) Relate();
        for (auto& [expected, open] : open_) open.document->EnableUndo(1);
        EndStep();
    }
    // The open documents are held by plain pointers and removed by the destructor, so a copy would
    // remove them a second time.
    RandomProject(const RandomProject&) = delete;
    ~RandomProject()
    {
        // Runs before the members are destroyed, so the folder and the workbook program still
        // exist while the documents go.
        for (const auto& [expected, open] : open_) QarDocumentServices::Remove(open.document);
    }

    // Only the choices start anew. Documents, files and the list of steps stay as they are.
    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    // Empty when all is as it should be.
    std::string Step()
    {
        // The weights add up to 67. Opening weighs more than closing, because moving files and
        // projects closes documents too.
        static const struct {
            int weight;
            void (RandomProject::*change)();
        } changes[] = {
            {8, &RandomProject::SetValue},    {4, &RandomProject::ChooseRow},
            {6, &RandomProject::AppendRow},   {3, &RandomProject::ChangeSheet},
            {6, &RandomProject::Relate},      {4, &RandomProject::Undo},
            {2, &RandomProject::Redo},        {6, &RandomProject::SaveOne},
            {2, &RandomProject::SaveAll},     {6, &RandomProject::CloseOne},
            {10, &RandomProject::OpenOne},    {2, &RandomProject::SaveElsewhere},
            {2, &RandomProject::CopyProject}, {2, &RandomProject::MoveProject},
            {2, &RandomProject::MoveFile},    {2, &RandomProject::ReplaceDocument},
        };
        const auto& [weight, change] = ChooseByWeight(changes, random_);
        // Save makes calls that are expected to be refused, so the scope covers the whole step.
        const QarErrorScope refusals(QarErrorScope::Forget);
        try {
            (this->*change)();
            QarZebValueServices::ShowDelayedMessages();
            EndStep();
        } catch (const QarError::ThrowSmartPtr& error) {
            fault_ += std::string("raised: ") + error->GetNLSMessage().CastToCharPtr() + "\n";
        }
        return fault_;
    }
    const std::string& Steps() const { return steps_; }

  private:
    // What the program has.
    struct Open {
        QarDocument* document;
        std::map<Path, std::string> known = {}; // files when it was opened from them or saved there
        // The content after the last step. When the next step closes, it is what undo must bring
        // back, and so it moves to past.
        ExpectedProject::Content settled = {};
        // Used as stacks: the last entry is the next one to undo or redo.
        std::vector<ExpectedProject::Content> past = {}, future = {};
        bool hasSheet = false; // after the last step
    };

    template <class List>
    auto& Any(List& list)
    {
        // Gives a reference into the list, so that callers can assign to the chosen element. The
        // list must not be empty, which is why callers look at open_ or the files first.
        return *std::next(std::begin(list), Below(static_cast<int>(std::size(list))));
    }
    void Note(const std::string& step) { steps_ += step + "\n"; }
    std::string Shown(const Path& file) const
    {
        // A document that was never saved has a bare name without a folder, which is shown as it
        // is.
        return file.has_parent_path() ? file.lexically_relative(root_.folder) : file;
    }

    // Documents

    static std::string NameOf(char letter, const char* name) { return letter + std::string(name); }
    QarIParmPublisher_var Root(const Expected& document) const
    {
        return open_.at(&document).document->GetLiteralsRoot();
    }
    QarIZebParm_var Parameter(const Expected& document, const char* name) const
    {
        // The name starts with the letter, as in "aOwn". Copies of a document share the letter and
        // so have the same names.
        return QarZebFindChildParameter(Root(document), NameOf(document.letter, name).c_str());
    }
    QarIDesignTable_var Table(const Expected& document) const
    {
        return QarZebFindChild(Root(document), "Sizes", IID_QarIZebRelation);
    }

    void Make(char letter)
    {
        const bool isProduct = letter == 'c';
        const Path folders[] = {"project", "project/sheets", "project/parts", "project/parts/sheets", "standard"};
        const char* endings[] = {".txt", ".xlsx"};
        // Gives paths such as project/sheets/b.xlsx. The file name starts with the letter of the
        // document, from which WriteSheet gets the heading.
        const Path sheet = root_.folder / Any(folders) / (letter + std::string(Any(endings)));
        // The sheet must be there before the table is created from it. It starts with two rows,
        // one size from 1 to 9 and one from 10 to 99.
        WriteSheet(sheet, {1 + Below(9), 10 + Below(90)});
        Expected& document = project_.Make(letter, isProduct, sheet);
        const Open& open = open_[&document] = {QarDocumentServices::New(isProduct ? "QarProduct" : "QarPart")};
        const QarIContainer_var container = open.document->Containers().front();
        const QarIZebParmFactory_var factory = container;
        for (const char* name : names) Root(document)->Append(factory->CreateReal(NameOf(letter, name).c_str(), 1));
        Root(document)->Append(factory->CreateParm(QarParmDictionary::ListType, NameOf(letter, "List").c_str()));
        AddTable(document);
        Note(std::string("make ") + letter + " with " + Shown(sheet));
        // Comes after the table, so that Size is bound before others read it.
        for (int parameter = ExpectedProject::Total; parameter < ExpectedProject::parameters; ++parameter)
            Relate(document, parameter);
        // The text of Total never changes after this. Relate gives new texts to the list instead,
        // and Total follows by its sum.
        AddRelation(document, "Total", NameOf(letter, "List.Sum()"), false, {Parameter(document, "List")});
    }
    void AddTable(Expected& document)
    {
        const QarIZebRelationFactory_var factory = QarIContainer_var(open_[&document].document->Containers().front());
        const QarIDesignTable_var table = factory->CreateDesignTable("Sizes", "", document.sheet.c_str(), 1, 0);
        Root(document)->Append(table);
        table->Sheet()->SetCopyMode(Below(2) ? QarZeb::True : QarZeb::False);
        const QarListValQarBaseUnknown_var parameters = {Parameter(document, "Size")};
        // Exactly one column must match: the heading written by WriteSheet, such as "aSize", is
        // the name of the parameter.
        if (table->AutomaticAssociations(Root(document), NULL_var, &parameters) != 1) fault_ += "no column is bound\n";
        project_.ReadSheet(document);
    }

    // Values and relations

    void SetValue()
    {
        if (open_.empty()) return;
        Expected& document = Any(project_.Documents());
        const double value = Below(20);
        Note(Shown(document.file) + ": set " + std::to_string(int(value)));
        Parameter(document, "Own")->Valuate(value);
        // Only the value itself is noted. What depends on it, in this document or others, is
        // computed in EndStep.
        document.content.values[ExpectedProject::Own] = value;
    }
    void Relate()
    {
        if (open_.empty()) return;
        Relate(Any(project_.Documents()), ExpectedProject::Total + Below(3));
    }
    // With inputs that come before it, in any documents. Texts can't tell copies of a document apart.
    void Relate(Expected& document, int parameter)
    {
        // Holds one document for each letter. The letter of the document itself always stands for
        // the document, never for one of its copies.
        std::map<char, Expected*> others = {{document.letter, &document}};
        // The first document with a letter is taken in any case, and each later copy replaces it
        // in half of the cases.
        for (Expected& other : project_.Documents())
            if (!others.contains(other.letter) || (other.letter != document.letter && Below(2)))
                others[other.letter] = &other;
        auto& relation = document.content.relations[parameter];
        QarListValQarBaseUnknown_var inputs;
        std::string text, shown;
        for (ExpectedProject::Source& input : relation.inputs) {
            const Expected& other = *Any(others).second;
            // Only parameters with a smaller number are read, so no loop can arise between
            // documents. Second has the number 3 and can read Own, Size or Total.
            const int read = Below(parameter);
            input = project_.Refer(document, other, read);
            inputs.Append(Parameter(other, names[read]));
            shown += " " + Shown(other.file) + ":" + names[read];
        }
        const bool isTotal = parameter == ExpectedProject::Total;
        const DrivingText kind = Any(drivingTexts);
        // Total is the sum of a list of both inputs, so it always adds them, whatever kind was
        // drawn.
        relation.compute = isTotal ? [](double a, double b) { return a + b; } : kind.compute;
        Note(Shown(document.file) + ": " + names[parameter] + " by " + (isTotal ? "List" : kind.text) + " from" +
             shown);
        // For Total the new text goes to the list, as Total itself keeps reading the sum of that
        // list.
        if (isTotal)
            AddRelation(document, "List", document.isProduct ? "List(%1, %2)" : "List(1*%1, 1*%2)", false, inputs);
        else
            AddRelation(document, names[parameter], kind.text, kind.isRule, inputs);
    }
    void AddRelation(const Expected& document, const char* name, const std::string& text, bool isRule,
                     const QarListValQarBaseUnknown_var& inputs)
    {
        Drive(*open_.at(&document).document, Parameter(document, name), text, isRule, inputs);
    }

    // Sheets

    static ExpectedProject::Rows ReadSheet(const Path& sheet)
    {
        ExpectedProject::Rows rows;
        if (sheet.extension() == ".txt") {
            std::istringstream text(ContentOf(sheet.c_str()));
            std::string names;
            // The first line is the heading. Reading numbers after it ends at the end of the text
            // or at the first word that isn't a number.
            std::getline(text, names);
            for (int size; text >> size;) rows.push_back(size);
        } else {
            WorkbookFile workbook(sheet, true);
            // Row 1 holds the heading, so sizes start in row 2. A cell without a number gives 0
            // and shows up as another row.
            for (int row = 2; row <= workbook.LastRow(1); ++row)
                rows.push_back(std::atoi(workbook.Text(1, {row, 1}).CastToCharPtr()));
        }
        return rows;
    }
    // As another program does it.
    void WriteSheet(const Path& sheet, const ExpectedProject::Rows& rows)
    {
        // The first letter of the file name is that of the document, so a.xlsx gets the heading
        // "aSize", also when it has been moved or copied.
        const std::string name = NameOf(sheet.filename().native().front(), "Size");
        if (sheet.extension() == ".txt") {
            std::string text = name + "\n";
            for (const int size : rows) text += std::to_string(size) + "\n";
            WriteFile(sheet.c_str(), text);
        } else {
            WorkbookFile workbook(1);
            workbook.SetValue(1, {1, 1}, any(name.c_str()));
            // The first size has index 0 and goes to row 2, below the heading.
            for (int i = 0; i < std::ssize(rows); ++i) workbook.SetValue(1, {i + 2, 1}, any(double(rows[i])));
            workbook.SaveAs(sheet, false);
        }
        project_.Sheets()[sheet] = rows;
        // The new snapshot takes in this write, so CheckFiles doesn't report it as one of the
        // program's.
        files_ = ReadFiles();
    }
    void Synchronize(Expected& document)
    {
        // A sheet that isn't where the document looks for it can't be read. EndStep catches up
        // once it is back.
        if (!project_.HasSheet(document)) return;
        if (QarISynchronize_var(Table(document))->Synchronize() != S_OK) fault_ += "a table doesn't find its sheet\n";
        project_.ReadSheet(document);
    }
    void SynchronizeAll(const Path& sheet)
    {
        // Several documents may use the same sheet, for example copies of one, and all of them
        // have to see its new rows.
        for (Expected& document : project_.Documents())
            if (project_.SheetOf(document) == sheet) Synchronize(document);
    }
    void ChooseRow(Expected& document, int row)
    {
        Table(document)->ConfigurationParameter()->Valuate(row);
        document.content.row = row;
        // Rows are counted from 1, the vector from 0: row 2 is the second size, rows[1].
        document.content.values[ExpectedProject::Size] = document.content.rows[row - 1];
    }
    void ChooseRow()
    {
        if (open_.empty()) return;
        Expected& document = Any(project_.Documents());
        if (!project_.HasSheet(document)) return;
        // There is always a row to choose, because sheets start with two and changes only replace
        // or add some.
        const int row = 1 + Below(static_cast<int>(document.content.rows.size()));
        Note(Shown(document.file) + ": row " + std::to_string(row));
        ChooseRow(document, row);
    }
    void AppendRow()
    {
        if (open_.empty()) return;
        Expected& document = Any(project_.Documents());
        if (!project_.HasSheet(document)) return;
        const int size = 1 + Below(99);
        const Path sheet = project_.SheetOf(document);
        Note(Shown(document.file) + ": append " + std::to_string(size) + " to " + Shown(sheet));
        const QarIDesignTable_var table = Table(document);
        const QarIZebRelation_var relation = table;
        // An active table would hold Size to its present row, so it is switched off while the new
        // size is set and taken into a row.
        relation->Desactivate();
        Parameter(document, "Size")->Valuate(double(size));
        if (!table->AddRowWithParmValues(1)) fault_ += "no row is added\n";
        project_.Sheets()[sheet].push_back(size);
        // Here the program itself writes the sheet, so CheckFiles must let it pass and compares
        // its rows instead.
        written_.insert(sheet);
        relation->Activate();
        // Needs the model's sheet with the new row, and must come before the row is chosen,
        // because the number of that row is the count of rows read here.
        SynchronizeAll(sheet);
        ChooseRow(document, static_cast<int>(document.content.rows.size()));
    }
    void ChangeSheet()
    {
        auto& [sheet, rows] = Any(project_.Sheets());
        ExpectedProject::Rows next = rows;
        // One size is replaced, perhaps by the same one, and in half of the cases a row is added.
        // No row is ever removed.
        Any(next) = 1 + Below(99);
        if (Below(2)) next.push_back(1 + Below(99));
        // Steps with a dollar sign happen outside the program, like commands in a shell.
        Note("$ change " + Shown(sheet));
        WriteSheet(sheet, next);
        SynchronizeAll(sheet);
    }

    // Steps of documents

    void Undo() { TakeBack(&QarDocument::Undo, &Open::past, &Open::future, "undo"); }
    void Redo() { TakeBack(&QarDocument::Redo, &Open::future, &Open::past, "redo"); }
    // Serves both directions: the member pointers say which stack gives the content and which one
    // takes the present one.
    void TakeBack(int (QarDocument::*take)(), std::vector<ExpectedProject::Content> Open::*from,
                  std::vector<ExpectedProject::Content> Open::*to, const char* name)
    {
        if (open_.empty()) return;
        Expected& document = Any(project_.Documents());
        Open& open = open_[&document];
        Note(Shown(document.file) + ": " + name);
        // The call must succeed exactly when the model has a step to take back. Both sides are
        // true in the case that nothing is left.
        if (!(open.document->*take)() != (open.*from).empty()) fault_ += "other steps can be taken back\n";
        if ((open.*from).empty()) return;
        (open.*to).push_back(document.content);
        document.content = (open.*from).back();
        (open.*from).pop_back();
        project_.Compute(); // the other documents may have changed since
        // If the synchronization below makes a step of its own, EndStep puts this content into
        // past, not the one that was just taken back.
        open.settled = document.content;
        // Undoing an appended row, for example, leaves two rows in the document while the sheet
        // still has three. The table then has to read the sheet again.
        if (project_.HasSheet(document) && project_.Sheets()[project_.SheetOf(document)] != document.content.rows)
            Synchronize(document); // the file keeps what was written
    }
    void EndStep()
    {
        for (Expected& document : project_.Documents()) {
            const bool hasSheet = project_.HasSheet(document);
            // Synchronizes only when a sheet was missing after the last step and is there now, say
            // because its folder was moved. The exchange comes first, so the new state is noted in
            // each case.
            if (!std::exchange(open_[&document].hasSheet, hasSheet) && hasSheet) Synchronize(document);
        }
        // Must follow the synchronization, which may change sizes, and come before the contents
        // are noted as settled.
        project_.Compute();
        for (Expected& document : project_.Documents()) {
            Open& open = open_[&document];
            // Only documents in which something has changed get a step, also those that have
            // merely followed another one. A new step ends what could be redone.
            if (open.document->CloseUndoStep()) {
                open.past.push_back(open.settled);
                open.future.clear();
            }
            open.settled = document.content;
        }
        CheckValues();
        CheckFiles();
    }

    // Files of documents

    // Twice when the user is told first that the file has changed since the document was opened from it or saved there,
    // perhaps by another document.
    void Save(Expected& document, const Path& file)
    {
        Open& open = open_[&document];
        Note(Shown(document.file) + ": save " + Shown(file));
        const auto isInUse = [&](const Expected& other) { return &other != &document && other.file == file; };
        const auto known = open.known.find(file);
        // True only if the document knows the file, the file still exists and its content is no
        // longer the known one. A deleted file has nothing to protect.
        const bool isChanged =
            known != open.known.end() && fs::exists(file) && ContentOf(file.c_str()) != known->second;
        const auto save = [&] { return QarDocumentServices::SaveAs(open.document, file.c_str()) == S_OK; };
        // The file of another open document must be refused each time, and the model and the known
        // content stay as they were.
        if (std::ranges::any_of(project_.Documents(), isInUse)) {
            if (save()) fault_ += "the file of another document is replaced\n";
            return;
        }
        // The first attempt is made only for a changed file and has to fail. The second, which is
        // the only one for other files, has to succeed.
        if (isChanged && save()) fault_ += "somebody else's work is replaced\n";
        if (!save()) fault_ += std::string("can't be saved: ") + LastError() + "\n";
        project_.Save(document, file);
        // The content is read back from the file, so the next save can tell whether somebody else
        // has written it in between.
        open.known[file] = ContentOf(file.c_str());
        written_.insert(file);
    }
    static std::string LastError()
    {
        const auto error = QarTake(QarError::QarGetLastError(E_FAIL));
        // The text is copied into the returned string before the message it belongs to is gone.
        return error ? error->GetNLSMessage().CastToCharPtr() : "";
    }
    void Save(Expected& document)
    {
        const bool isNew = !document.file.has_parent_path();
        // New products go to the folder parts and new parts above it, so project/a.qar and
        // project/parts/c.qar refer to each other across folders.
        const Path folder = projects_.front() / (document.letter == 'c' ? "parts" : "");
        Save(document, isNew ? folder / (document.letter + std::string(".qar")) : document.file);
    }
    void SaveOne()
    {
        if (!open_.empty()) Save(Any(project_.Documents()));
    }
    void SaveAll()
    {
        for (Expected& document : project_.Documents()) Save(document);
    }
    void SaveElsewhere()
    {
        if (open_.empty()) return;
        Expected& document = Any(project_.Documents());
        // With two endings a folder can hold two versions of a document, such as a.qar and a2.qar.
        // The file may also belong to another open document, which Save deals with.
        const char* endings[] = {".qar", "2.qar"};
        const Path file = AnyFolder() / (document.letter + std::string(Any(endings)));
        Save(document, file);
    }
    void Close(Expected& document)
    {
        // A document without a file is always saved, or it couldn't be opened again. Others lose
        // their changes in half of the cases.
        if (Below(2) || !document.file.has_parent_path()) Save(document);
        Note(Shown(document.file) + ": close");
        QarDocumentServices::Remove(open_[&document].document);
        // The address of the document is the key, so the entry goes before the model closes the
        // document. The reference must not be used after that.
        open_.erase(&document);
        project_.Close(document);
    }
    void CloseOne()
    {
        if (!open_.empty()) Close(Any(project_.Documents()));
    }
    void OpenOne()
    {
        constexpr std::size_t most = 5;
        const std::vector<Path> files = project_.Files();
        if (files.empty() || open_.size() == most) return;
        const Path& file = Any(files);
        // A file that is open already isn't opened a second time, though copies of it in other
        // folders may be.
        if (std::ranges::count(project_.Documents(), file, &Expected::file)) return;
        Note("open " + Shown(file));
        QarDocument* opened = QarDocumentServices::Open(file.c_str());
        if (!opened) {
            fault_ += std::string("can't be opened: ") + LastError() + "\n";
            return;
        }
        opened->EnableUndo(1);
        Expected& document = project_.Open(file);
        // The content of the file becomes the known one, and that of the model the settled one.
        // The history starts empty.
        open_[&document] = {opened, {{file, ContentOf(file.c_str())}}, document.content};
        // The sheet may have changed since the document was saved, so its rows are read again at
        // once.
        Synchronize(document);
    }

    // As users move and copy them with other programs

    Path AnyFolder()
    {
        // The order in which a directory is listed isn't defined. The sorted set makes the choice
        // depend on the seed alone.
        std::set<Path> folders;
        for (const auto& entry : fs::recursive_directory_iterator(root_.folder))
            if (entry.is_directory()) folders.insert(entry.path());
        return Any(folders);
    }
    Path NewProject()
    {
        const Path folders[] = {root_.folder, root_.folder / "old"};
        const Path folder = Any(folders);
        // Creates only the folder above. The project's own folder mustn't exist yet, so that
        // copying or renaming makes it. The number goes up each time, which keeps names from being
        // used twice, and the first one is project2.
        fs::create_directories(folder);
        return folder / ("project" + std::to_string(++number_));
    }
    // Those below it, and those that use a sheet there.
    void CloseUsersOf(const Path& path)
    {
        // Compares whole components, so project contains project/parts/c.qar but not
        // project2/c.qar. A path also contains itself, which makes this work for single files.
        const auto isBelow = [&](const Path& file) { return std::ranges::mismatch(path, file).in1 == path.end(); };
        // Gathered first, because Close takes documents out of the list that is being walked
        // through.
        std::vector<Expected*> users;
        for (Expected& document : project_.Documents())
            if (isBelow(document.file) || isBelow(project_.SheetOf(document))) users.push_back(&document);
        for (Expected* document : users) Close(*document);
    }
    void Copy(const Path& from, const Path& to)
    {
        Note("$ cp -r " + Shown(from) + " " + Shown(to));
        // Must come before the copy: the new snapshot at the end would otherwise swallow what the
        // program has written up to now.
        CheckFiles();
        fs::copy(from, to, fs::copy_options::recursive | fs::copy_options::overwrite_existing);
        project_.Copy(from, to);
        files_ = ReadFiles();
    }
    void Move(const Path& from, const Path& to)
    {
        // Open documents would go on with a file or sheet that is no longer there. They may be
        // saved while closing, so the files are checked only afterwards.
        CloseUsersOf(from);
        Note("$ mv " + Shown(from) + " " + Shown(to));
        CheckFiles();
        fs::rename(from, to);
        // For the model a move is a copy whose source is removed. The other way round there would
        // be nothing left to copy.
        project_.Copy(from, to);
        project_.Remove(from);
        files_ = ReadFiles();
    }
    void CopyProject()
    {
        // Limits the growth of the tree, which is read completely after each step.
        constexpr std::size_t most = 4;
        if (projects_.size() == most) return;
        const Path next = NewProject();
        Copy(Any(projects_), next);
        projects_.push_back(next);
    }
    void MoveProject()
    {
        // A reference to the entry, so that the new path can replace it. That must wait until Move
        // has finished, as Move still uses the old path through it.
        Path& project = Any(projects_);
        const Path next = NewProject();
        Move(project, next);
        project = next;
    }
    void MoveFile()
    {
        const std::vector<Path> documents = project_.Files();
        // Sheets can be moved as well as documents, and moving one closes the documents that use
        // it.
        std::vector<Path> files = documents;
        for (const auto& [sheet, rows] : project_.Sheets()) files.push_back(sheet);
        const Path& file = Any(files);
        const Path next = AnyFolder() / file.filename();
        // Nothing is moved onto an existing file, which also covers the case that the folder drawn
        // is the one where the file lies.
        if (!fs::exists(next)) Move(file, next);
    }
    // By another version of it.
    void ReplaceDocument()
    {
        const std::vector<Path> files = project_.Files();
        if (files.empty()) return;
        const Path &file = Any(files), &other = Any(files);
        // Only files of the same name in different folders are exchanged, such as project2/a.qar
        // for project/a.qar. A document that is open from the replaced file stays open, so its
        // next save there must first be refused if the content differs.
        if (file != other && file.filename() == other.filename()) Copy(other, file);
    }

    // What must hold

    void CheckValues()
    {
        for (const Expected& document : project_.Documents())
            for (int parameter = 0; parameter < ExpectedProject::parameters; ++parameter) {
                // Values are compared exactly, without a tolerance, so the model has to compute
                // them just as the texts do.
                const double value = ValueOf(Parameter(document, names[parameter]));
                const double expected = document.content.values[parameter];
                if (value == expected) continue;
                fault_ += Shown(document.file) + " has " + names[parameter] + " = " + std::to_string(value) +
                          " instead of " + std::to_string(expected) + "\n";
            }
    }
    std::map<Path, std::string> ReadFiles() const
    {
        std::map<Path, std::string> files;
        for (const auto& entry : fs::recursive_directory_iterator(root_.folder))
            if (entry.is_regular_file()) files[entry.path()] = ContentOf(entry.path().c_str());
        // Holds the whole content of each file, so a change is found even if size and time stay
        // the same.
        return files;
    }
    void CheckFiles()
    {
        // The present state becomes the basis for the next check, whatever this one finds.
        const std::map<Path, std::string> former = std::exchange(files_, ReadFiles());
        for (const auto& [file, content] : former)
            if (!files_.contains(file)) fault_ += Shown(file) + " is gone\n";
        for (const auto& [file, content] : files_) {
            const auto known = former.find(file);
            // A file that is new or has another content must have been announced in written_. An
            // announced one may also be unchanged.
            if (!written_.contains(file) && (known == former.end() || known->second != content))
                fault_ += Shown(file) + " was written\n";
        }
        // Sheets that the program has written are read back and must hold the rows of the model.
        // Documents aren't among the sheets and are passed over.
        for (const Path& file : written_)
            if (const auto sheet = project_.Sheets().find(file);
                sheet != project_.Sheets().end() && ReadSheet(file) != sheet->second)
                fault_ += Shown(file) + " has other rows\n";
        written_.clear();
    }

    // Declared first, because projects_ is initialized from it, and so also destroyed last, after
    // all that uses the folder.
    const TestFolder root_;
    const QuietUser user_;
    const QarAutomationServer program_ = QarRegisterWorkbookProgram();
    ExpectedProject project_;
    // The keys are addresses of documents in the model, which therefore must stay where they are
    // as long as they are open.
    std::map<const Expected*, Open> open_;
    std::vector<Path> projects_ = {root_.folder / "project"};
    int number_ = 1;
    std::map<Path, std::string> files_; // after the last step
    std::set<Path> written_;            // since then
    std::string steps_, fault_;
};
} // namespace

TEST(RandomProjects, KeepTheirValuesAndFiles) { RunRandomSeries<RandomProject>({6, 40}, {300, 200}); }
