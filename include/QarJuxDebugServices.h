#pragma once

#include "QarIZebExpression.h"
#include "QarIZebRelation.h"
#include "QarZebEvalContext.h"

class QarDlgEditor;

// The switches of the knowledge debugger, which its tools set, and the pieces of HTML from which the report of an
// evaluation is put together.
class QarJuxDebugServices
{
  public:
    static void SetAllTracesActivity(const int& on) { allTraces_ = on; }
    static int AreAllTracesActive() { return allTraces_; }
    static void SetErrorTracesActivity(const int& on) { errorTraces_ = on; }
    static int AreErrorTracesActive() { return errorTraces_; }
    static void SetErrorsRecorded(const int& on) { errorsRecorded_ = on; }
    static int AreErrorsRecorded() { return errorsRecorded_; }
    static void SetRelationsRecorded(const int& on) { relationsRecorded_ = on; }
    static int AreRelationsRecorded() { return relationsRecorded_; }
    static void SetBehaviorsRecorded(const int& on) { behaviorsRecorded_ = on; }
    static int AreBehaviorsRecorded() { return behaviorsRecorded_; }
    static void SetConsoleActivated(const int& on) { consoleActivated_ = on; }
    static int IsConsoleActivated() { return consoleActivated_; }

    // Objects whose errors are traced, each once.
    static void AddErrorTracesObjects(const QarBaseUnknown_var& object);
    static QarListValQarBaseUnknown_var GetErrorTracesObjects();
    static void ResetErrorTracesObjects();

    // Between them, a QarZebExecutionControllerTrace writes the report of what is evaluated.
    static void StartDebugSession();
    static void EndDebugSession();

    // How deep the report is nested. The two outermost levels are not indented.
    static QarUnicodeString OpenTab();
    static QarUnicodeString CloseTab();
    // A letter for each indented level.
    static QarUnicodeString GetMargin();
    static void AddMargin(const int& levels) { margin_ += levels; }
    static void SetMargin(const int& margin) { margin_ = margin; }

    // A block and the image that shows and hides it. The suffix tells one pair from the others.
    static QarUnicodeString OpenDiv(const QarUnicodeString& suffix, const int& visible);
    static QarUnicodeString CloseDiv() { return "</div>"; }
    static QarUnicodeString AddImg(const QarUnicodeString& suffix, const QarUnicodeString& image);
    // Line ends and tabs as HTML. Markup stays markup.
    static void HTMLFormat(QarUnicodeString& text);
    // A text of a document as HTML shows it: none of its characters is markup.
    static QarUnicodeString HTMLEscape(const QarUnicodeString& text);
    // With the names of the relation's parameters.
    static QarUnicodeString GetExpressionText(const QarIZebRelation_var& relation,
                                              const QarIZebExpression_var& expression);
    // Line n of the expression's text, from 1, ready for the report.
    static QarUnicodeString GetExpressionLine(const int& n, const QarIZebRelation_var& relation,
                                              const QarIZebExpression_var& expression);

    // The console of the knowledge debug dialog. E_FAIL and null while it isn't open.
    static HRESULT GetDebugConsole(QarDlgEditor*& editor);
    // Appends the lines of the text, without empty ones, once the console is activated. Always E_FAIL.
    static HRESULT PrintTraces(QarUnicodeString text);

  private:
    static inline int allTraces_ = 0, errorTraces_ = 0, errorsRecorded_ = 0, relationsRecorded_ = 0,
                      behaviorsRecorded_ = 0, consoleActivated_ = 0;
    static inline int margin_ = -1;
};
