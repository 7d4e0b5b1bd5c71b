/*
 * Carries out the text commands of a session on one document. Run looks up the first word in a
 * table, lets design tables follow their changed files, calls the member function from the table
 * and closes the undo step through EndStep. The functions report a mistake by throwing Refused,
 * and Run rewords some errors so that they tell what to write instead. EndStep counts the steps
 * that changed something in stepsToNote_, which NoteSteps uses up for the list of changes.
 * EndSession and KeepUnsavedChanges have to be called before the destructor, which does neither.
 */
#include "DocumentCommands.h"

#include "CalledProgram.h"
#include "CommandLine.h"
#include "CountedFormula.h"
#include "DocumentImport.h"
#include "DocumentInspection.h"
#include "DocumentTables.h"
#include "ForeignAssignment.h"
#include "Hangup.h"
#include "LawText.h"
#include "ListText.h"
#include "LostItems.h"
#include "MemoryLimit.h"
#include "NamedFile.h"
#include "ParameterText.h"
#include "Print.h"
#include "PrintedFeature.h"
#include "QarBlanks.h"
#include "QarDocumentFile.h"
#include "QarDocumentServices.h"
#include "QarError.h"
#include "QarErrorScope.h"
#include "QarFileId.h"
#include "QarFiles.h"
#include "QarIAlias.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebType.h"
#include "QarJournalCall.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarScriptReferences.h"
#include "QarStatusOf.h"
#include "QarUserStop.h"
#include "QarZebContext.h"
#include "QarZebCreateAsScript.h"
#include "QarZebDrivers.h"
#include "QarZebParameterPath.h"
#include "QarZebParmLimits.h"
#include "QarZebSpelling.h"
#include "QarosRelations.h"
#include "Refused.h"
#include "RelationText.h"
#include "UnsavedFiles.h"
#include "ValueAdvice.h"
#include "Warn.h"
#include "WhatCanRun.h"
#include "any.h"

#include <algorithm>
#include <optional>

// One row of the table of commands. Run takes from it which function to call, whether operands may
// be given, and how the command is to be framed by undo steps and messages.
struct DocumentCommands::Command {
    const char* name;
    const char* operands; // as the user reads them; those in brackets may be missing
    void (DocumentCommands::*run)(const QarUnicodeString& operands);
    // A row that leaves this out counts as Changes. Shows makes Run tell of stale values before
    // the command prints them; LeadsToOtherStep keeps Run from following changed sheets first.
    enum { Changes, Shows, LeadsToOtherStep } effect = Changes;

    // Cuts off as many characters as the name has, so the text has to start with the name, as
    // FindCommand makes sure: "set Width = 5" gives "Width = 5".
    QarUnicodeString OperandsIn(const QarUnicodeString& text) const
    {
        return Trimmed(text.Units().substr(std::string_view(name).size()));
    }
    // Tells whether operands may be there or be missing, not whether they can be read. Just the
    // first character of the pattern counts: "print" passes alone because "[NAME]" starts with a
    // bracket, "set" alone is refused, and so is "undo 3", since its pattern is empty.
    bool Takes(const QarUnicodeString& given) const
    {
        return given.GetLengthInChar() ? *operands != '\0' : *operands == '\0' || *operands == '[';
    }
};

// FindCommand, FindMeantCommand and the advice for a missing operand all read this table, so a new
// row makes a command known to each of them. Names are compared character by character with the
// UTF-16 text and have to be plain ASCII.
const DocumentCommands::Command DocumentCommands::commands[] = {
    {"parameter", "PARAMETER", &DocumentCommands::AddParameter},
    {"set", "NAME = VALUE", &DocumentCommands::Set},
    {"rename", "NAME = NEW", &DocumentCommands::Rename},
    {"delete", "NAME", &DocumentCommands::Delete},
    {"print", "[NAME]", &DocumentCommands::Print, Command::Shows},
    {"changes", "", &DocumentCommands::PrintChanges, Command::Shows},
    {"undo", "", &DocumentCommands::Undo, Command::LeadsToOtherStep},
    {"redo", "", &DocumentCommands::Redo, Command::LeadsToOtherStep},
    {"update", "", &DocumentCommands::Update},
    {"save", "[FILE]", &DocumentCommands::Save},
    {"record", "FILE", &DocumentCommands::Record},
    {"formula", "NAME = BODY", &DocumentCommands::AddFormula},
    {"rule", "BODY", &DocumentCommands::AddRule},
    {"check", "BODY", &DocumentCommands::AddCheck},
    {"constraint", "BODY", &DocumentCommands::AddConstraint},
    {"law", "VARIABLE, RESULT = BODY", &DocumentCommands::AddLaw},
    {"symmetric", "NAME = A*INPUT + B", &DocumentCommands::AddSymmetric},
    {"table", "FILE", &DocumentCommands::AddTable},
    {"synchronize", "TABLE", &DocumentCommands::Synchronize},
    {"append", "TABLE", &DocumentCommands::AppendRow},
    {"import", "FILE", &DocumentCommands::Import},
    {"reaction", "NAME = BODY", &DocumentCommands::AddReaction},
    {"action", "NAME(ARGUMENTS) = BODY", &DocumentCommands::AddAction},
    {"script", "NAME(ARGUMENTS) = STATEMENTS", &DocumentCommands::AddScript},
    {"run", "NAME(VALUES) or FILE", &DocumentCommands::RunProgram},
    {"allow", "", &DocumentCommands::Allow},
    {"refuse", "", &DocumentCommands::Refuse},
    {"modify", "NAME = BODY", &DocumentCommands::Modify},
    {"relations", "", &DocumentCommands::PrintRelations, Command::Shows},
    {"how", "NAME", &DocumentCommands::PrintHow, Command::Shows},
    {"what-if", "NAME", &DocumentCommands::PrintWhatIf, Command::Shows},
};

namespace
{
std::string NameOf(const QarIZebType_var& type) { return type->Name().CastToCharPtr(); }

QarUnicodeString LastError()
{
    const QarVar<QarError> error = QarTake(QarError::QarGetLastError(E_FAIL));
    return error ? error->GetNLSMessage() : "";
}

// Throws in any case, so the code behind a call can rely on the success of what was tried before.
[[noreturn]] void FailWith(const QarUnicodeString& file)
{
    QarUserStop::Obey(); // a stop by the user is told as such, not as a failure
    throw Refused((file + ": " + LastError()).CastToCharPtr());
}

QarDocument* OpenOrMake(const QarUnicodeString& file)
{
    // A missing file is no mistake: the document is made in memory under the real path of the
    // file, and nothing is saved here. A file that is there but can't be opened ends in FailWith,
    // so no null comes back from opening.
    if (IsMissing(file)) {
        RequireReachable(file);
        QarDocument* made = QarDocumentServices::New("QarPart");
        const QarUnicodeString path = QarFileId::RealPath(file);
        made->SetDocId(QarMake<QarFileId>(path));
        made->KnownDocuments().Note(path.CastToCharPtr(), ""); // others may save there first
        return made;
    }
    QarDocument* document = QarDocumentServices::Open(file);
    if (!document) FailWith(file);
    return document;
}

// Whether a document is there of which the user doesn't know. Notes it, since he is told now.
bool HoldsOtherDocument(const QarUnicodeString& file, QarKnownDocuments& known)
{
    const std::string path = QarFileId::RealPath(file).CastToCharPtr();
    // The order matters: FindOther notes the path, and a file that is no document has to stay
    // unnoted. Since the path is known afterwards, the same question gets another answer the
    // second time.
    return QarDocumentFile::IsDocument(path) && known.FindOther(path);
}

// Nothing when there is no advice.
std::string Behind(const std::string& lead, const std::string& advice) { return advice.empty() ? "" : lead + advice; }

// The end of a message about a text that is no value: the commands that compute it behind the lead, or why none does.
std::string AdviceToCompute(const std::string& lead, const QarUnicodeString& assignment, const QarISpecObject_var& root,
                            const char* fill = "set ")
{
    const std::string howToCompute = HowToCompute(assignment, root, fill);
    return howToCompute.empty() ? WhyNotToCompute(assignment, root) : lead + howToCompute;
}

// Empty when it takes all values of its type.
std::string TellLimits(const QarIZebParm_var& parameter)
{
    return QarZebParmLimits::Of(parameter->Manipulator()).TellAllowed(parameter->Type()).CastToCharPtr();
}

// The end of a message about a value that isn't taken.
std::string AdviceOnValue(const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    // The first advice that isn't empty wins: how to compute the value or why that can't be done,
    // then how to keep it as written, and at last the limits of the parameter, if the name belongs
    // to one.
    const std::string advice = AdviceToCompute("; to compute it, write ", assignment, root);
    if (!advice.empty()) return advice;
    const std::string howToKeep = HowToWrite(assignment, root);
    if (!howToKeep.empty()) return "; to keep it, write " + howToKeep;
    const QarIZebParm_var parameter = QarZebFindByPath(root, ReadName(ReadDeclaration(assignment).name));
    return parameter ? TellLimits(parameter) : "";
}

// What is wrong with the value that the command has, and what to write instead.
std::string TellHowToMend(const UnreadableValue& error, const std::string& command, QarUnicodeString operands,
                          const QarISpecObject_var& root)
{
    const QarUnicodeString& value = error.written;
    const int last = operands.SearchSubString(value, operands.GetLengthInChar(), 2);
    // The operands are this function's own copy. With the value replaced in it, the advice can
    // repeat the whole command of the user with nothing but the value mended.
    if (error.own.GetLengthInChar()) operands.Replace(last, value.GetLengthInChar(), error.own);
    if (error.fits) return error.reason + "; write " + AsArgument((command + " ").c_str() + operands);
    return error.what() + AdviceOnValue(operands, root);
}

// With the command as it has to be written; empty for one that isn't written as in other languages.
void RefuseForeign(const std::string& own)
{
    // Returns when there is no advice, so callers put this in front of their own, more general
    // error.
    if (!own.empty()) throw Refused("write " + own);
}

// Whether the word ends other programs.
bool IsFarewell(const QarUnicodeString& word)
{
    const QarZebSpelling spelling(word);
    return spelling.IsLike("quit") || spelling.IsLike("exit");
}

// Obeys a stop before each line, so that a long list can end between two lines. Being outside the
// class, it reaches the function Print and not the command of the same name.
void PrintLine(const QarUnicodeString& line)
{
    QarUserStop::Obey();
    Print(AsListed(line));
}
} // namespace

// The other members are built from document_ and root_. Members are made in the order in which the
// class declares them, not in the order of this list, so these two have to be declared before
// those that use them.
DocumentCommands::DocumentCommands(const QarUnicodeString& file, bool areTyped)
    : file_(file),
      areTyped_(areTyped),
      document_(OpenOrMake(file)),
      root_(document_->Root()),
      relations_(root_),
      scripts_(root_),
      names_(root_),
      programs_(root_),
      permission_(*document_),
      constants_(root_),
      changes_(root_),
      tablesWithoutRow_(root_),
      outOfDate_(*document_),
      sheets_(root_),
      unboundColumns_(root_)
{
    editor_.SetDocument(document_);
    // Undo gets the usual size or a quarter of the allowed memory, whichever is less: with 800 MB
    // allowed, it can't take more than 200 MB.
    document_->SetUndoSize(std::min(QarDocument::usualUndoSize, AllowedMemory() / 4));
    document_->EnableUndo(1);
    TellOfMissingFiles(root_);
    TellOfChangedFiles(root_);
    unboundColumns_.TellAtOpening();
    permission_.TellAtOpening();
    TellOfUnsaved(file);
    tablesWithoutRow_.TellOfNew();
    outOfDate_.Tell();
}

// Drops the document without saving it. Whoever wants a copy of unsaved changes calls
// KeepUnsavedChanges before.
DocumentCommands::~DocumentCommands() { QarDocumentServices::Remove(document_); }

void DocumentCommands::Run(const QarUnicodeString& text)
{
    const QarUnicodeString trimmed = ReadCommand(text);
    // An empty command does nothing at all: no step is closed and no sheet is followed.
    if (!trimmed.GetLengthInChar()) return;
    const Command* command = FindCommand(trimmed.Units());
    // RefuseCommand throws in any case, so from here on the pointer is a row of the table and not
    // its end.
    if (command == std::end(commands)) RefuseCommand(trimmed);
    const QarUnicodeString operands = command->OperandsIn(trimmed);
    if (!command->Takes(operands))
        throw Refused(std::string("write: ") + command->name + (*command->operands ? " " : "") + command->operands);
    // Undo and redo leave the sheets alone, because FollowFiles closes a step of its own: an undo
    // would then take back that step instead of the user's last command.
    if (command->effect != Command::LeadsToOtherStep && sheets_.AreChanged()) {
        if (command->effect == Command::Shows && document_->CanRedo())
            sheets_.LeaveForLater(); // or nothing could be redone
        else
            FollowFiles();
        if (command->effect == Command::Shows) TellOfStaleValues(); // before it shows them
    }
    // Has to come before the command changes anything, just as in FollowFiles.
    if (command->effect != Command::Shows) changes_.NotePresent();
    if (command->effect == Command::LeadsToOtherStep) tablesWithoutRow_.NoteOtherStep();
    try {
        (this->*command->run)(operands);
    } catch (const UnreadableValue& error) {
        throw Refused(QarInOneLine(operands).CastToCharPtr() +
                      (": " + TellHowToMend(error, command->name, operands, root_)));
    } catch (const UnreadableParameter& error) {
        throw Refused(std::string(QarInOneLine(operands).CastToCharPtr()) + ": " + error.what());
    } catch (const RefusedValue& error) {
        // The parameter needs another type before it can take the value, so the advice has two
        // commands: the one that changes the type, then the user's own once more. Without such
        // advice the error goes on as it was.
        const std::string retype = HowToRetype(error, root_);
        if (retype.empty()) throw;
        throw Refused(error.what() + (" Or write " + retype + ", then " + AsArgument(trimmed)));
    } catch (const RefusedFormula& error) {
        const std::string howToWrite = HowToWriteRule(error.computed, error.rule);
        if (howToWrite.empty()) throw;
        throw Refused("only a rule can do that; write " + howToWrite);
    } catch (...) {
        EndStep(text); // it may have changed something all the same
        TellOfStaleValues();
        throw;
    }
    EndStep(text);
    TellOfStaleValues();
}

// Throws in any case. The advice is the first that isn't empty: a command that was probably meant,
// how to set an item of a list, or why the text can't be computed. Just the first of them needs ";
// write " in front, since the other two bring their own beginning. With none of them, the message
// points to the help or to the end of the input.
void DocumentCommands::RefuseCommand(const QarUnicodeString& text) const
{
    const std::size_t end = EndOfWord(text.Units());
    const QarUnicodeString word(text.Units().substr(0, end));
    const std::string meant = HowToCarryOut(text, end), ofItem = HowToSetItem(ReadDeclaration(text).name),
                      wayOut = !meant.empty()    ? "; write " + meant
                               : !ofItem.empty() ? ofItem
                                                 : WhyNotToCompute(text, root_);
    const std::string otherwise =
        IsFarewell(word) ? "; the end of the input (Ctrl+D) ends the session" : "; " + CallForHelp() + " lists them";
    throw Refused("there is no command " + InQuotes(word) + (wayOut.empty() ? otherwise : wayOut));
}

// Often just the command is missing. Empty when the text doesn't tell what was meant.
std::string DocumentCommands::HowToCarryOut(const QarUnicodeString& text, std::size_t endOfCommand) const
{
    const auto [name, type, value] = ReadDeclaration(text);
    const bool isAssignment = type || value;
    // The guesses go from the surest to the weakest, and the first that fits is returned. A text
    // with a closing parenthesis at its end that names a program lacks just its "run": "Bolt(5)"
    // gives "run Bolt(5)".
    if (text.Units().ends_with(u')') && programs_.Find(names_.FindMeant(text))) return AsArgument("run " + text);
    // A parameter that exists is either to be changed or to be looked at: "Width = 5" gets the
    // command that writes it, while "Width" alone gets "print Width".
    if (names_.FindParameter(ReadName(name)))
        return isAssignment ? HowToWrite(text, root_) : AsArgument("print " + text);
    const std::string choice = value ? HowToChooseRow(ReadName(name), *value) : "";
    if (!choice.empty()) return choice;
    const QarUnicodeString command = FindMeantCommand(QarUnicodeString(text.Units().substr(0, endOfCommand))),
                           rest(text.Units().substr(endOfCommand));
    // The advice has to fit in one line, so the statements of a script are joined before they are
    // repeated behind "modify".
    const bool isOfScript = command == "modify" && scripts_.Find(ReadName(ReadDeclaration(rest).name));
    // The rest still starts with the blank behind the first word, so nothing has to be put between
    // them: when "prnt" is taken for print, "prnt Width" becomes "print Width".
    if (command.GetLengthInChar()) return AsArgument(command + (isOfScript ? StatementsInOneLine(rest) : rest));
    if (!isAssignment) return "";
    const QarUnicodeString like = names_.FindLike(ReadName(name));
    // A backslash in the name marks something that belongs to a relation, as in
    // Formula.1\Activity. Such a name counts as misspelt even if it isn't found as a parameter;
    // others need more than one letter and a parameter of that name.
    const bool isOfRelation = like.Units().find(u'\\') != std::u16string_view::npos,
               isMisspelt = isOfRelation || (like.GetLengthInChar() > 1 && names_.FindParameter(like)); // d isn't D
    // Puts the right name in place of the written one and keeps what follows: "Widht = 5" becomes
    // "Width = 5" before the command for it is looked up.
    if (isMisspelt)
        return HowToWrite(InCommand(like) + QarUnicodeString(text.Units().substr(name.Units().size())), root_);
    // In "Hole depth = 5" the name has 10 characters but the first word ends after 4, so "Hole"
    // might be a command and no advice is given. "Depth = 5" passes, since both are 5.
    const bool isOneWord = name.Units().size() <= endOfCommand; // else the first one may be a misspelt command
    const bool isPlain = FindSign(u"+-*/[", name.Units()) == std::u16string_view::npos; // unlike Width+=5
    return isOneWord && isPlain ? HowToWrite(text, root_) : "";
}

// Masses[1] has no command of its own. Empty for anything else.
std::string DocumentCommands::HowToSetItem(const QarUnicodeString& item) const
{
    // For "Masses[1]" the bracket is at 6, which leaves "Masses" as the name. The advice shows the
    // list with its present items, so that the user can change one of them and write it back as a
    // whole.
    const std::size_t open = FindSign(u"[", item.Units());
    if (open == std::u16string_view::npos) return "";
    const QarUnicodeString name = Trimmed(item.Units().substr(0, open));
    const QarIZebParm_var list = names_.FindParameter(name);
    if (!list || !ListIn(list) || !CanBeSet(list)) return "";
    return "; a list is set as a whole, as in: set " + std::string((name + " = " + ShowValue(list)).CastToCharPtr());
}

// Those who give a table a number mean its row. Empty when that can't be, or no table has the name.
std::string DocumentCommands::HowToChooseRow(const QarUnicodeString& table, const QarUnicodeString& row) const
{
    // The row in use is a parameter that belongs to the table, so the number is offered as the
    // value of that parameter.
    const QarUnicodeString parameter = names_.RowOf(names_.Find(table));
    return parameter.GetLengthInChar() ? HowToWrite(InCommand(parameter) + " = " + row, root_) : "";
}

// Returns when the name and the value give no advice on a row. Set and Modify can therefore call
// it before they tell what else may be wrong with the name.
void DocumentCommands::RefuseTable(const QarUnicodeString& name, const QarUnicodeString& value) const
{
    const std::string meant = HowToChooseRow(name, value);
    if (!meant.empty()) throw Refused(InQuotes(name) + " is a design table; write " + meant);
}

// Lets the design tables follow their changed files, in a step before the user's command: an undo takes the command
// back first.
void DocumentCommands::FollowFiles()
{
    constexpr const char* step = "synchronize";
    changes_.NotePresent();
    // The step is closed after a failure, too. Otherwise what the tables had changed by then would
    // slip into the step of the user's command and be undone with it.
    try {
        sheets_.Follow();
    } catch (...) {
        EndStep(step);
        throw;
    }
    EndStep(step);
    QarZebValueServices::ShowDelayedMessages(); // before what the command answers
}

// Closes the undo step under the text of the command, which Undo reads again as its label. What a
// command changed has to be in the document by now, or it falls into the next step.
void DocumentCommands::EndStep(const QarUnicodeString& command)
{
    constants_.TellOfTaken();
    unboundColumns_.TellAfterChoice();
    bool hasChanged = document_->CloseUndoStep(command);
    // A stop by the user alone keeps what was done so far. When the connection has hung up as
    // well, the half-done step is taken back, and hasChanged stays true just if that undo fails.
    const bool isCutShort = hasChanged && QarUserStop::HasStopped() && Hangup::HasCome();
    if (isCutShort) hasChanged = !document_->Undo(); // the user wouldn't know what is missing
    hasUnsavedChanges_ |= hasChanged;
    // Adds 1 for a step with changes and 0 for one without. The recorded script hears of both
    // kinds, so that it can keep apart commands that an undo would find and those it wouldn't.
    stepsToNote_ += hasChanged;
    if (script_) script_->EndCommand(hasChanged);
}

void DocumentCommands::NoteSteps()
{
    // The counter is emptied at once, so that no step is noted twice. If 5 steps were counted but
    // the undo list still holds 3, the features of the first 2 can't be told any more, and all
    // features are noted instead.
    const std::size_t steps = std::exchange(stepsToNote_, 0);
    if (steps > document_->UndoSteps()) return changes_.NoteAll(); // the first ones are forgotten
    changes_.Note(document_->UndoFeatures(steps));
}

void DocumentCommands::EndSession() const
{
    // Lives until the end of the function, thus as long as the writing takes. Without a recording
    // there is nothing to write.
    const MemoryToSave last;
    if (script_) script_->Write();
}

void DocumentCommands::KeepUnsavedChanges() const
{
    // The copy goes to a place of its own, and the file of the document stays as it is. The flag
    // isn't cleared, since the document is still unsaved under its own name.
    if (!hasUnsavedChanges_) return;
    const MemoryToSave last;
    if (FAILED(QarDocumentServices::SaveCopy(document_, PlaceForUnsaved(file_)))) FailWith(file_);
    TellOfUnsaved(file_);
}

// Reads just the first word, which has to match a name exactly: "set Width = 5" finds set, but
// "Set" and "sets" find nothing. Without a match this is the end of the table, which callers have
// to rule out before they use the row.
const DocumentCommands::Command* DocumentCommands::FindCommand(std::u16string_view text)
{
    const std::u16string_view word = text.substr(0, EndOfWord(text));
    return std::ranges::find_if(
        commands, [&](const Command& command) { return std::ranges::equal(word, std::string_view(command.name)); });
}

// Offers all names to the spelling and takes the one it finds. An empty result means that no
// command is near enough.
QarUnicodeString DocumentCommands::FindMeantCommand(const QarUnicodeString& word)
{
    QarZebSpelling spelling(word);
    for (const Command& command : commands) spelling.Compare(command.name);
    return spelling.Found();
}

// Finds a command that lost its quotes in the shell and came as several arguments. With set,
// Width, = and 5, the bare "set" needs operands, and no command follows directly, so the four
// words are refused together. The single argument "set Width = 5" isn't bare and passes.
void DocumentCommands::RequireWholeCommands(const std::vector<std::string>& arguments)
{
    const auto find = [](const std::string& argument) {
        return FindCommand(QarUnicodeString(std::string_view(argument)).Units());
    };
    const auto isCommand = [&](const std::string& argument) {
        // An empty argument ends the words of a split command just as a command does, since Run
        // takes it as a command that does nothing.
        return argument.empty() || find(argument) != std::end(commands);
    };

    for (auto argument = arguments.begin(); argument != arguments.end(); ++argument) {
        const auto next = std::find_if(argument + 1, arguments.end(), isCommand);
        const Command* command = find(*argument);
        const bool isWhole = command == std::end(commands) || *argument != command->name || !*command->operands;
        // A command that stands directly behind, or the end of the arguments, means that no words
        // were split off. Then Run tells what is missing, if anything is.
        if (!isWhole && next != argument + 1) RefuseSplitCommand({argument, next});
    }
}

// The words may also be several commands, some of them misspelt.
void DocumentCommands::RefuseSplitCommand(const std::vector<std::string>& words)
{
    // Two readings are built side by side: whole joins all words to one command, apart starts a
    // new one at each word that is like a command. From set, Width, =, 5, prnt, Width come "set
    // Width = 5 prnt Width" and, if prnt is taken for print, "set Width = 5" with "print Width".
    QarUnicodeString whole;
    std::vector<QarUnicodeString> apart;
    std::string end;
    for (const std::string& argument : words) {
        const QarUnicodeString word{std::string_view(argument)};
        const std::size_t endOfCommand = EndOfWord(word.Units());
        QarUnicodeString meant = FindMeantCommand(QarUnicodeString(word.Units().substr(0, endOfCommand)));
        if (meant.GetLengthInChar()) meant += QarUnicodeString(word.Units().substr(endOfCommand));
        if (IsFarewell(word)) end = "; qareval ends by itself, without " + InQuotes(word);
        whole += (whole.GetLengthInChar() ? " " : "") + word;
        if (apart.empty() || meant.GetLengthInChar())
            apart.push_back(apart.empty() ? word : meant);
        else
            apart.back() += " " + word;
    }
    // The row can be used unchecked: the first text starts with the command that the caller has
    // found, and the others start with a name from the table.
    const auto isComplete = [](const QarUnicodeString& text) {
        const Command* command = FindCommand(text.Units());
        return command->Takes(command->OperandsIn(text));
    };
    std::string others;
    // A single text would just repeat the whole, and one with missing or needless operands would
    // be bad advice, so the second reading is told only when all of its commands are complete.
    if (apart.size() > 1 && std::ranges::all_of(apart, isComplete))
        for (const QarUnicodeString& command : apart) others += " " + AsArgument(command);
    throw WrongUse("each command is one argument: " + AsArgument(whole) + Behind(", or", others) + end);
}

// Parameters

void DocumentCommands::AddParameter(const QarUnicodeString& text)
{
    RefuseForeign(HowToDeclare(text, root_));
    const QarIZebParm_var read = ReadParameter(text);
    names_.CheckIsFree(read->Name(), text);
    // What was read serves as a pattern: its type, name and value go into a new parameter, which
    // is made in the document the way a script makes it. No result means that a document can't
    // keep this type.
    any value;
    QarRethrow(QarosParameter_var(read)->get_Value(*value.Out()));
    const QarosParameter_var made = QarZebCreateAsScript(read->Type(), read->Name(), root_, value);
    if (!made) throw Refused("a document keeps no parameters of type " + NameOf(read->Type()));
    // A declaration without a value, such as a name with just a type, must not leave the start
    // value of the type behind, so the new parameter is emptied.
    if (!read->IsSet()) QarRethrow(made->put_Value(*any()));
    const Declaration written = ReadDeclaration(text);
    TellOfUnit(read, written.value.value_or(""));
    // Without a written type, the text type was concluded from the value. Something like Width*2
    // may have been meant as a formula, so the user is told how to compute it; with a type he has
    // asked for a text himself.
    if (!read->Type()->IsaString() || written.type) return;
    const std::string advice = AdviceToCompute("; to compute it, write ", text, root_);
    if (!advice.empty()) Warn("this is a text now" + advice);
}

void DocumentCommands::Set(const QarUnicodeString& text)
{
    const auto [name, value] = ReadAssignment(text);
    QarZebMakeMessage(root_, name);
    const QarIZebParm_var parameter = names_.FindParameter(name);
    if (!parameter) {
        RefuseTable(name, value);
        RefuseForeign(HowToAssign("set ", text, root_));
        throw names_.Missing("parameter", name, HowToSetItem(name));
    }
    if (!CanBeSet(parameter)) {
        const QarIZebRelation_var relation = parameter->Relation(); // the name of a check's result tells the check
        if (!relation) throw Refused(InQuotes(name) + " is read-only");
        // A value that a design table computes can be had by choosing a row with that value. If
        // there is no such advice, the relation has to be switched off before the parameter can be
        // set.
        const std::string choice = HowToChooseRowWith(parameter, value, root_),
                          switchOff = AsArgument("set " + InCommand(relation->Name()) + "\\Activity = false");
        throw Refused(InQuotes(name) + " is read-only: " + InQuotes(relation->Name()) + " computes it" +
                      (choice.empty() ? ", until " + switchOff : "; write " + choice));
    }
    if (parameter->Type()->IsaKindOf(QarParmDictionary::ListType)) return SetList(parameter, value);
    const QarUnicodeString former = parameter->Show();
    // The value goes in as text and is read by the parameter itself. The temporary that owns the
    // text lives until the end of this statement, so it outlasts the call.
    QarRethrow(QarosParameter_var(parameter)->Valuate(any(ReadValue(parameter->Type(), value))->bstrVal));
    if (parameter->IsNull()) return; // a reaction has deleted it
    tablesWithoutRow_.NoteChoice(parameter);
    // The same text as before means that the user chose the present value again. That is no change
    // to react to, so a row that belongs to the parameter is tried again explicitly.
    if (parameter->Show() == former) {
        TryRowAgain(parameter);
        unboundColumns_.NoteChoice(parameter);
    }
    TellOfUnit(parameter, value);
}

// Evaluates the text once, as a formula does each time that its inputs change.
void DocumentCommands::SetList(const QarIZebParm_var& list, const QarUnicodeString& text)
{
    try {
        // Nothing of the formula stays in the document: its result is copied into the list once.
        // Without a result the list keeps its items.
        const QarZebParsedBody formula = ReadRelation(QarZebContext::RelationExpFctType, text, root_, list);
        if (const QarIZebParm_var result = ComputeOnce(formula)) list->Valuate(result->Value());
    } catch (const RefusedText&) {
        throw;
    } catch (const Refused&) { // 6; 8; 10 mm
        const std::string meant = HowToCompute(InCommand(list->Name()) + " = " + text, root_, "set ");
        // Advice is used just when it is again a set command, which does what the user asked for.
        // Advice with another command is dropped, and the first error goes on.
        if (meant.starts_with("'set ")) RefuseForeign(meant);
        throw;
    }
}

// Parameters and relations

void DocumentCommands::Rename(const QarUnicodeString& text)
{
    const auto [name, written] = ReadAssignment(text);
    const QarUnicodeString newName = ReadName(written);
    const QarISpecObject_var feature = names_.Get(name);
    if (newName == name) return;
    names_.CheckIsFree(newName, "", feature);
    // Owns the text that both calls of Rename borrow, so it has to live until they are done.
    const any given(newName);
    // The feature is tried as a parameter, then as a relation; a conversion that doesn't fit gives
    // null. What is neither gets its new name as an alias.
    if (const QarosParameter_var parameter = feature)
        QarRethrow(parameter->Rename(given->bstrVal));
    else if (const QarosRelation_var relation = feature)
        QarRethrow(relation->Rename(given->bstrVal));
    else
        QarIAlias_var(feature)->SetAlias(newName);
}

void DocumentCommands::Delete(const QarUnicodeString& text)
{
    const QarUnicodeString name = ReadName(text);
    const QarISpecObject_var feature = names_.Get(name);
    // What depends on the feature has to be collected while it is still in place. After the
    // removal the ties are gone, and the messages below could no longer say what ended.
    const QarListValQarISpecObject_var ended = DocumentRelations::SymmetricWith(feature);
    LostItems lost;
    lost.Note(feature);
    const bool canScriptsDoIt = !!QarosRelation_var(feature);
    QarJournalCall call(QarosRelations::ClassName(), QarJuxServices::GetRelationsCollection(root_, 1), "Remove",
                        feature);
    feature->GetFather()->Remove(feature);
    // The call that is journaled is the removal from the collection of relations, so it is
    // confirmed just for a relation. Other features leave it without an end.
    if (canScriptsDoIt) call.End(S_OK);
    for (const QarISpecObject_var& relation : ended)
        Warn(InQuotes(relation->GetDisplayName()) + " ends: " + InQuotes(name) + " is gone");
    lost.Tell();
}

// Relations

void DocumentCommands::AddFormula(const QarUnicodeString& text)
{
    const auto [name, body] = ReadAssignment(text);
    const QarIZebParm_var parameter = names_.FindParameter(name);
    if (!parameter) {
        const std::string counted = HowToCountInUnits(text, root_);
        if (!counted.empty()) throw Refused("parameters know their units; write " + counted);
        RefuseForeign(HowToAssign("formula ", text, root_));
        throw names_.Missing("parameter", name, AdviceToCompute("; write ", text, root_, "formula "));
    }
    // Asked before the new formula is added, since afterwards the driver could be the new one. It
    // is needed for the hint at the end, which names the relation that computed the parameter
    // already.
    const QarIZebRelation_var present = QarZebDriverOf(*parameter);
    try {
        const QarErrorScope conflict(QarErrorScope::Show);
        relations_.AddFormula(parameter, body);
    } catch (const RefusedFormula&) {
        throw;
    } catch (const Refused& error) {
        const std::string reason = error.what(), meant = HowToCompute(text, root_, "formula ");
        const auto* refused = dynamic_cast<const RefusedText*>(&error);
        const std::string told = refused ? AsArgument("formula " + InCommand(name) + " = " + refused->told) : "";
        // The first error is kept when it tells the whole command already or when the advice would
        // say the same again. Otherwise advice with "formula" replaces the error, and advice with
        // another command is put behind its reason.
        if (refused && (refused->isToldWhole || meant == told)) throw;
        if (meant.starts_with("'formula ")) RefuseForeign(meant);
        throw Refused(reason + Behind(reason.ends_with('.') ? " Or write " : ". Or write ", meant));
    }
    if (!present) return;
    QarZebValueServices::ShowDelayedMessages(); // the conflict comes before the way out
    const std::string howToChange = HowToWrite(text, root_);
    if (!howToChange.empty()) Warn("to change " + InQuotes(present->Name()) + ", write " + howToChange);
}

// Some write what the failure of a check means behind its condition.
void DocumentCommands::WithoutMessage(const std::string& command, const QarUnicodeString& check,
                                      const QarUnicodeString& body, const std::function<void()>& make) const
{
    try {
        make();
    } catch (const Refused&) {
        // Looked for only after a failure, so a check that can be made isn't questioned.
        const std::string meant = HowToWarn(command, check, body, root_);
        if (meant.empty()) throw;
        throw Refused("the message of a check has its own command; write " + meant);
    }
}

void DocumentCommands::AddRule(const QarUnicodeString& body) { TellHowToReact(relations_.AddRule(body), root_); }
void DocumentCommands::AddCheck(const QarUnicodeString& body)
{
    // The advice has to name a check that doesn't exist yet, so its coming name is asked for
    // before it is made.
    WithoutMessage("check ", relations_.NameOfNextCheck(), body, [&] { relations_.AddCheck(body); });
}
void DocumentCommands::AddConstraint(const QarUnicodeString& body) { relations_.AddConstraint(body); }

void DocumentCommands::AddLaw(const QarUnicodeString& text)
{
    const LawText law = LawText::Read(text);
    try {
        // In "x, y = BODY" the variable is x and the result y; both have to be parameters of the
        // document already.
        if (law.hasOwnHead)
            return relations_.AddLaw(names_.GetParameter(law.variables[0]), names_.GetParameter(law.result), law.body);
    } catch (const Refused&) {
        if (law.HasStatements()) throw;
    }
    RefuseForeign(law.HowToWrite(root_));
}

void DocumentCommands::AddSymmetric(const QarUnicodeString& text)
{
    const auto [name, body] = ReadAssignment(text);
    // The output comes first because its type is needed to read the numbers of the law.
    const QarIZebParm_var output = names_.GetParameter(name);
    const LinearLaw law = LinearLaw::Read(body, output->Type());
    const QarIZebParm_var input = names_.GetParameter(law.input, "; write A*INPUT + B, where A and B are numbers");
    const QarIZebType_var from = input->Type(), to = output->Type();
    // The tie works in both directions, so both sides have to be real numbers with the same unit:
    // a length and an angle are refused.
    if (!from->IsaReal() || !to->IsaReal() || from->MKS() != to->MKS())
        throw Refused(NameOf(from) + " and " + NameOf(to) + " can't be tied");
    relations_.AddSymmetric(output, input, law);
}

void DocumentCommands::AddTable(const QarUnicodeString& file) { relations_.AddTable(ReadSource(file)); }
void DocumentCommands::Synchronize(const QarUnicodeString& table)
{
    SynchronizeTable(names_.GetTable(ReadName(table)), root_);
}
void DocumentCommands::AppendRow(const QarUnicodeString& name)
{
    const QarIDesignTable_var table = names_.GetTable(ReadName(name));
    AppendToTable(table);
    unboundColumns_.Tell(table); // their cells in the new row stay empty
}

void DocumentCommands::Import(const QarUnicodeString& file)
{
    try {
        ImportSheet(ReadSource(file), root_);
    } catch (...) {
        // Has to happen before the error reaches Run, whose handler would otherwise close a step
        // with the part that was imported.
        document_->DropUndoStep();
        throw;
    }
}

void DocumentCommands::Modify(const QarUnicodeString& text)
{
    const auto [name, body] = ReadAssignment(text);
    RefuseTable(name, body);
    // Scripts are looked up before relations, and both return from here. The body of a script goes
    // to DocumentScripts, while a check runs through WithoutMessage, as when it is added.
    if (const QarIJuxVBScript_var script = scripts_.Find(name)) return DocumentScripts::Modify(script, body);
    if (const QarISpecObject_var relation = relations_.Find(name)) {
        const auto modify = [&] { relations_.Modify(relation, body); };
        const std::string command = std::string("modify ") + InCommand(name).CastToCharPtr() + " = ";
        QarIZebCheck_var(relation) ? WithoutMessage(command, name, body, modify) : modify();
        return TellHowToReact(relation, root_);
    }
    // From here on nothing can be modified, and all ways end in an error: for an unknown name, for
    // a parameter that another command can set, or for one that a relation computes.
    const QarIZebParm_var parameter = names_.FindParameter(name);
    if (!parameter) throw names_.Missing("relation or script", name);
    const std::string meant = HowToWrite(text, root_);
    if (!meant.empty()) throw Refused(InQuotes(name) + " is a parameter; write " + meant);
    const QarIZebRelation_var driver = QarZebDriverOf(*parameter);
    if (!driver) throw names_.Missing("relation or script", name);
    throw Refused(InQuotes(name) + " is a parameter, which " + InQuotes(driver->Name()) + " computes");
}

// Programs

void DocumentCommands::AddReaction(const QarUnicodeString& text)
{
    const auto [name, body] = ReadAssignment(text);
    // "Width, Height = BODY" splits into two names and is refused. The whole name is looked up
    // first, since a parameter may have a comma in its own name.
    const bool isList = !names_.FindParameter(name) && SplitAtCommas(name.Units()).size() > 1;
    if (isList) throw Refused("a reaction watches one parameter; write one for each");
    if (!names_.FindParameter(name)) RefuseForeign(HowToAssign("reaction ", text, root_));
    relations_.AddReaction(names_.GetParameter(name), body);
}

void DocumentCommands::AddAction(const QarUnicodeString& text) { programs_.AddAction(text); }
void DocumentCommands::AddScript(const QarUnicodeString& text) { programs_.AddScript(text); }
void DocumentCommands::RunProgram(const QarUnicodeString& text) { programs_.Run(text); }
void DocumentCommands::Allow(const QarUnicodeString&) { permission_.Allow(); }
void DocumentCommands::Refuse(const QarUnicodeString&) { permission_.Refuse(); }

// Output

void DocumentCommands::Print(const QarUnicodeString& text)
{
    if (!text.GetLengthInChar()) {
        for (const QarISpecObject_var& feature : FindPrinted(root_)) PrintLine(PrintedLine(feature));
        return;
    }
    const QarUnicodeString name = ReadName(text);
    // A check is printed as a line of its own kind, so it is tried before the parameters. An
    // unknown name ends in the error of GetParameter.
    const QarIZebCheck_var check = names_.Find(name);
    if (check)
        PrintLine(PrintedLine(check));
    else
        PrintLine(name + " = " + ShowValue(names_.GetParameter(name)));
}

void DocumentCommands::PrintChanges(const QarUnicodeString&)
{
    // EndStep merely counts the steps. Their features have to be noted now, before the changes are
    // taken.
    NoteSteps();
    for (const QarISpecObject_var& feature : changes_.Take()) PrintLine(PrintedLine(feature));
}

void DocumentCommands::PrintRelations(const QarUnicodeString&)
{
    const WhatCanRun all(*document_);
    const QarListValQarISpecObject_var features = all.Features();
    for (const QarISpecObject_var& feature : features) PrintLine(ShowWhatRuns(feature, root_));
    for (const QarUnicodeString& line : all.ShowOtherTexts(features)) PrintLine(line);
}

void DocumentCommands::PrintHow(const QarUnicodeString& text)
{
    const QarUnicodeString name = ReadName(text);
    const QarIZebCheck_var check = names_.Find(name);
    // For a check, the parameter that holds its result is explained in its place.
    const QarIZebParm_var parameter = check ? check->GetResultParameter() : names_.FindParameter(name);
    if (!parameter) throw names_.Missing("parameter or check", name);
    for (const QarUnicodeString& line : DocumentInspection(root_).How(parameter)) PrintLine(line);
}

void DocumentCommands::PrintWhatIf(const QarUnicodeString& name)
{
    for (const QarUnicodeString& line : DocumentInspection(root_).WhatIf(names_.GetParameter(ReadName(name))))
        PrintLine(line);
}

// The document

void DocumentCommands::Undo(const QarUnicodeString&)
{
    // If the changes were just printed, the counter is 0 and becomes 1; if 3 steps are waiting, it
    // stays 3. They have to be noted before the undo, while they are still in the undo list.
    stepsToNote_ = std::max<std::size_t>(stepsToNote_, 1); // the step that is undone has changed something, too
    NoteSteps();
    // Read before the undo, after which the label would be that of another step. An appended row
    // was written to the sheet as well, and the undo reaches the document alone.
    const Command* undone = FindCommand(document_->UndoLabel().Units());
    if (!document_->Undo()) throw Refused("there is nothing to undo");
    hasUnsavedChanges_ = true;
    if (script_) script_->Undo();
    if (undone != std::end(commands) && undone->run == &DocumentCommands::AppendRow)
        Warn("the row stays in the file of the sheet");
}

void DocumentCommands::Redo(const QarUnicodeString&)
{
    if (!document_->Redo()) throw Refused("there is nothing to redo");
    hasUnsavedChanges_ = true;
    if (script_) script_->Redo();
    // The step that was redone is in the undo list again, so NoteSteps can find its features
    // there.
    ++stepsToNote_;
}

void DocumentCommands::Update(const QarUnicodeString&)
{
    // A failed update is shown but not thrown, so the command goes on to its end and its step is
    // closed as usual.
    if (FAILED(document_->Update())) QarShowError(LastError(), "", "");
}

void DocumentCommands::Save(const QarUnicodeString& file)
{
    const QarUnicodeString path = file.GetLengthInChar() ? ReadTarget("save", file) : file_;
    // Both would write to the same file, and the script, which is written at the end of the
    // session, would replace the document.
    if (script_ && IsSameFile(path, script_->File())) throw Refused(InQuotes(path) + " gets the recorded script");
    // Asks just for typed commands and for another file than the document's own. The question
    // notes the path, so the same command goes through the second time.
    if (areTyped_ && !IsSameFile(path, file_) && HoldsOtherDocument(path, document_->KnownDocuments()))
        return Warn(InQuotes(path) + " holds another document; the same command again replaces it");
    const MemoryToSave last;
    if (FAILED(QarDocumentServices::SaveAs(document_, path))) {
        // Tried first, since it can name a more exact reason than the last error. FailWith throws,
        // so the lines below are reached just after a successful save.
        RequireReachable(path);
        FailWith(path);
    }
    // The document moves to the new file: from now on, "save" without a file writes there.
    file_ = path;
    hasUnsavedChanges_ = false;
    outOfDate_.Tell();
}

void DocumentCommands::Record(const QarUnicodeString& file)
{
    const QarUnicodeString path = ReadTarget("record", file);
    if (script_) throw Refused("the session is recorded in " + InQuotes(script_->File()) + " already");
    if (IsSameFile(path, file_)) throw Refused(InQuotes(path) + " is the document");
    QarUnicodeString whole;
    if (FAILED(QarGetRealPath(path, whole))) { // else the error would only come at the end of the session
        RequireReachable(path);
        throw Refused("there is no folder for " + InQuotes(path));
    }
    if (!CanBeWritten(path)) throw Refused(InQuotes(path) + " can't be written; record in another file");
    std::string former;
    // A missing file can't be read either, but that is no mistake: the recording will make it. One
    // that is there and can't be read is refused, since nobody could tell what would be lost.
    if (QarReadFile(path, former) != 0 && !IsMissing(path))
        throw Refused(InQuotes(path) + " can't be read; record in another file");
    // An empty file may have any name. One with text is taken just if it is a script, so that a
    // slip in the name doesn't cost another file its content.
    if (!former.empty() && !QarIsScriptFile(path))
        throw Refused(InQuotes(path) + " is no script; record in another file");
    script_.emplace(path, file_);
    if (!former.empty()) Warn("the text of " + InQuotes(path) + " is replaced when qareval ends");
}
