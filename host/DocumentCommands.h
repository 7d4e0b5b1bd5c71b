#pragma once

#include "ChangedValues.h"
#include "ConstantNames.h"
#include "DocumentNames.h"
#include "DocumentPermission.h"
#include "DocumentPrograms.h"
#include "OutOfDate.h"
#include "QarDocument.h"
#include "QarFrmEditor.h"
#include "RecordedScript.h"
#include "SheetWatch.h"
#include "TablesWithoutRow.h"
#include "UnboundColumns.h"

#include <functional>
#include <optional>

// The commands with which a user works on a document.
class DocumentCommands
{
  public:
    // Opens the file, or begins a new document where there is none. Throws Refused. Who types the commands is asked
    // before they replace another document.
    explicit DocumentCommands(const QarUnicodeString& file, bool areTyped = false);
    DocumentCommands(const DocumentCommands&) = delete;
    ~DocumentCommands();

    // Throws WrongUse for a command that a shell has split into several arguments.
    static void RequireWholeCommands(const std::vector<std::string>& arguments);

    // Carries out one command, as the user writes it; an empty text is none. Its output goes to standard output. One
    // that throws has changed nothing.
    void Run(const QarUnicodeString& text);
    // Tells which values have got out of date, or lack the row that gives them, since the last time. Each command does
    // so, unless the user stops it.
    void TellOfStaleValues()
    {
        tablesWithoutRow_.TellOfNew();
        outOfDate_.TellOfNew();
    }
    bool HasUnsavedChanges() const { return hasUnsavedChanges_; }
    // As the user has named it.
    const QarUnicodeString& File() const { return file_; }
    // Called after the last command: writes the recorded script.
    void EndSession() const;
    // Writes what isn't saved into a file of its own, since the user can't be asked any more.
    void KeepUnsavedChanges() const;

  private:
    struct Command;
    static const Command commands[];

    // The command with which the text begins; the end of the table when there is none.
    static const Command* FindCommand(std::u16string_view text);
    // The name of the command that a misspelt word may mean; empty for none.
    static QarUnicodeString FindMeantCommand(const QarUnicodeString& word);

    void AddParameter(const QarUnicodeString& text);
    void Set(const QarUnicodeString& text);
    void SetList(const QarIZebParm_var& list, const QarUnicodeString& text);
    void Rename(const QarUnicodeString& text);
    void Delete(const QarUnicodeString& text);
    void AddFormula(const QarUnicodeString& text);
    void AddRule(const QarUnicodeString& text);
    void AddCheck(const QarUnicodeString& text);
    void AddConstraint(const QarUnicodeString& body);
    void AddLaw(const QarUnicodeString& text);
    void AddSymmetric(const QarUnicodeString& text);
    void AddTable(const QarUnicodeString& file);
    void Synchronize(const QarUnicodeString& table);
    void AppendRow(const QarUnicodeString& table);
    void AddReaction(const QarUnicodeString& text);
    void AddAction(const QarUnicodeString& text);
    void AddScript(const QarUnicodeString& text);
    void RunProgram(const QarUnicodeString& text);
    void Allow(const QarUnicodeString&);
    void Refuse(const QarUnicodeString&);
    void Import(const QarUnicodeString& file);
    void Modify(const QarUnicodeString& text);
    void Print(const QarUnicodeString& name);
    void PrintChanges(const QarUnicodeString&);
    void PrintRelations(const QarUnicodeString&);
    void PrintHow(const QarUnicodeString& name);
    void PrintWhatIf(const QarUnicodeString& name);
    void Undo(const QarUnicodeString&);
    void Redo(const QarUnicodeString&);
    void Update(const QarUnicodeString&);
    void Save(const QarUnicodeString& file);
    void Record(const QarUnicodeString& file);

    [[noreturn]] static void RefuseSplitCommand(const std::vector<std::string>& words);
    [[noreturn]] void RefuseCommand(const QarUnicodeString& text) const;
    std::string HowToCarryOut(const QarUnicodeString& text, std::size_t endOfCommand) const;
    std::string HowToSetItem(const QarUnicodeString& item) const;
    // Runs what makes or modifies that check, whose command begins like that.
    void WithoutMessage(const std::string& command, const QarUnicodeString& check, const QarUnicodeString& body,
                        const std::function<void()>& make) const;
    std::string HowToChooseRow(const QarUnicodeString& table, const QarUnicodeString& row) const;
    void RefuseTable(const QarUnicodeString& name, const QarUnicodeString& value) const;
    void FollowFiles();
    void EndStep(const QarUnicodeString& command);
    void NoteSteps();

    QarUnicodeString file_;
    const bool areTyped_;
    QarDocument* document_;
    QarISpecObject_var root_;
    QarFrmEditor editor_; // through which scripts reach the document
    DocumentRelations relations_;
    DocumentScripts scripts_;
    DocumentNames names_;
    DocumentPrograms programs_;
    DocumentPermission permission_;
    ConstantNames constants_;
    ChangedValues changes_;
    TablesWithoutRow tablesWithoutRow_;
    OutOfDate outOfDate_;
    SheetWatch sheets_;
    UnboundColumns unboundColumns_;
    std::size_t stepsToNote_ = 0; // the last steps, of which changes_ doesn't know yet
    std::optional<RecordedScript> script_;
    bool hasUnsavedChanges_ = false;
};
