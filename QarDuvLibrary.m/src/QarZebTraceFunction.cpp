/*
 * Carries out a trace call: checks the level, builds the message, and appends one line made of the
 * relation's name, tabs for the level and the message. The path is worked out once per process and
 * shared by later calls. The file is opened and closed for each line, so no handle is kept between
 * calls.
 */
#include "QarZebTraceFunction.h"

#include "QarDuvEvaluationError.h"
#include "QarEnvironment.h"
#include "QarFiles.h"
#include "QarIZebInst.h"
#include "QarIZebRelation.h"
#include "QarMsgCatalog.h"
#include "QarTime.h"
#include "QarZebMessageText.h"
#include "QarZebScriptScreen.h"

#include <ctime>
#include <string>

namespace
{
struct TraceError {
    const char* key;
    const char* defaultText;
};
constexpr TraceError IncorrectLevel = {"TraceIncorrectLevel",
                                       "Incorrect level for trace. The level has to be comprised between 1 and 9."};
constexpr TraceError CantCreate = {"TraceToCreateFile", "Unable to create file."};
constexpr TraceError CantWrite = {
    "TraceUnableToWriteInFile",
    "Unable to write in file. Please check you have the proper rights on this file/directory."};
constexpr TraceError CantOpen = {"TraceUnableToManipulateFile", "Unable to write in file."};

void Raise(const TraceError& error, const QarUnicodeString& parameter, const QarZebEvalContext* context)
{
    const QarUnicodeString text = QarMsgCatalog::BuildMessage(
        QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName, error.key, &parameter, 1, error.defaultText);
    QarDuvEvaluationError(context, text).Throw();
}

// Settled with the first trace. Empty for no trace.
const QarUnicodeString& TraceFile()
{
    // A static local is initialised once, even with several threads, so later changes to the
    // environment variables have no effect.
    static const QarUnicodeString file = [] {
        QarUnicodeString path, folder;
        QarGetEnvValue("QarKnowledgeTracePath", &path);
        QarGetEnvValue("QarTemp", &folder);
        // A path given outright wins over the folder. With neither, the path returned is empty.
        if (path.GetLengthInChar() || !folder.GetLengthInChar()) return path;
        const QarUnicodeString time = QarTime(std::time(nullptr)).Format("%Y-%-m-%-d_%-H-%-M-%-S");
        QarMakePath(folder, "QarKnowledgeTrace_" + time + ".txt", path);
        return path;
    }();
    return file;
}

void Append(const QarUnicodeString& line, const QarUnicodeString& path, const QarZebEvalContext* context)
{
    constexpr int Exists = 0, Writable = 2;
    // Zero means that access is granted. Noted before opening, because mode "a" creates a missing
    // file and the error message depends on which case it was.
    const bool isNew = QarFileAccess(path, Exists) != 0;
    if (!isNew && QarFileAccess(path, Writable) != 0) return Raise(CantWrite, path, context);
    FILE* file = QarFOpen(path, "a");
    if (!file) return Raise(isNew ? CantCreate : CantOpen, path, context);
    // Bytes, not characters, since that is what the write counts.
    const int length = line.GetLengthInByte();
    const bool isWritten = QarFWrite(line.CastToCharPtr(), length, file) == length;
    // The close comes first in the condition so that it also happens after a failed write.
    // Buffered data may reach the disk only then, so a failing close counts as a failed write.
    if (QarFClose(file) != 0 || !isWritten) Raise(CantWrite, path, context);
}
} // namespace

void QarZebTrace(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    const QarIZebParm_var first = (*arguments)[1];
    // A missing or unset level becomes 0 and is refused like any other outside 1 to 9.
    const int level = first && first->IsSet() ? first->Value()->AsInteger() : 0;
    if (level < 1 || level > 9) return Raise(IncorrectLevel, QarNumberText(level), context);
    // Built before the file is looked at, so this happens even when there is no trace.
    const auto message = QarZebBuildMessageText(arguments, 2, "Trace", context);
    if (!message || !TraceFile().GetLengthInChar() || !QarZebMayWriteFile(TraceFile())) return;

    const QarIZebRelation_var relation = context ? context->Relation() : QarIZebRelation_var();
    const QarUnicodeString name = relation ? relation->Name() + ": " : QarUnicodeString();
    // Level 1 gets no tab and level 3 gets two. They follow the relation's name, not the start of
    // the line.
    const QarUnicodeString indentation = std::string(level - 1, '\t').c_str();
    Append(name + indentation + *message + "\n", TraceFile(), context);
}
