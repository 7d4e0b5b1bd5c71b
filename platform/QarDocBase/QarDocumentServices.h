#pragma once

#include "QarDocument.h"
#include "QarSequence.h"

// Makes, opens, saves and closes documents. Failures leave their reason as last error (QarError::QarGetLastError).
// Where a document is given that isn't open, or null, nothing is saved or closed.
class QarDocumentServices
{
  public:
    // All calls come from one thread, as everywhere in the library. The session holds the documents until Remove.

    // Empty, with its root container and root feature. Null for a type that isn't among the QarDocumentKinds.
    static QarDocument* New(const QarUnicodeString& type);
    // The loaded one if there is one. Null for a file that can't be read, whatever it contains.
    static QarDocument* Open(const QarUnicodeString& path);
    static HRESULT Save(QarDocument* document);
    static HRESULT SaveAs(QarDocument* document, const QarUnicodeString& path);
    // Into a new file, with the rights of its own one. The document stays unsaved, and what waits for the end of a step
    // is left out. Where the name is taken, also by a link, it gets a number behind it: box.qar-2.
    static HRESULT SaveCopy(QarDocument* document, const QarUnicodeString& path);
    // Closes it without saving.
    static void Remove(QarDocument* document);
    // Null when it isn't loaded; never loads.
    static QarDocument* GetDocumentInSession(QarIDocId* id);

    // Functions that the engine hands over when it loads, one of each kind.

    // Called with each document that was read, before anything in it runs or anybody hears of it.
    static void SetReadHook(void (*hook)(QarDocument& document)) { readHook_ = hook; }
    // Called once after each load, with the features that answer QarIParmRestore, in stored order.
    static void SetRestoreHook(void (*hook)(const _SEQUENCE_QarBaseUnknown_ptr& features)) { restoreHook_ = hook; }
    // Called when the change of a parameter has been told to everybody, but not while another such change is being
    // told. What it runs changes parameters, so it is called again inside itself.
    static void SetChangeHook(void (*hook)()) { changeHook_ = hook; }
    static void RunChangeHook()
    {
        if (changeHook_) changeHook_();
    }
    // Called when a restoration has ended, to which nothing reacts. What others have changed meanwhile follows then.
    static void SetRestoredHook(void (*hook)()) { restoredHook_ = hook; }
    static void RunRestoredHook()
    {
        if (restoredHook_) restoredHook_();
    }
    // Called when a step of the user ends, and before anybody saves, updates or undoes: more may follow from it. When
    // the step is taken back instead, it is called with the document.
    static void SetStepHook(void (*hook)(const QarDocument* dropped)) { stepHook_ = hook; }
    static void RunStepHook(const QarDocument* dropped = nullptr)
    {
        if (stepHook_) stepHook_(dropped);
    }
    // Called with each parameter that a script reads: relations that lead to it may still wait for their turn.
    // Functions of other libraries (QarIZebFunctionFactory) call RunReadingHook, too, before they read what may follow
    // their own changes.
    static void SetReadingHook(void (*hook)(const QarIZebParm_var& parameter)) { readingHook_ = hook; }
    static void RunReadingHook(const QarIZebParm_var& parameter)
    {
        if (readingHook_) readingHook_(parameter);
    }
    // Called before an update: the document may not know what its files hold by now.
    static void SetUpdateHook(void (*hook)(QarDocument& document)) { updateHook_ = hook; }
    static void RunUpdateHook(QarDocument& document)
    {
        if (updateHook_) updateHook_(document);
    }
    // Called before a document is written, within a QarTrial: marks what counts as up to date although its result isn't
    // there yet, since whoever saves may have heard of an event on the way to it.
    static void SetWritingHook(void (*hook)(const QarDocument& document)) { writingHook_ = hook; }
    static void RunWritingHook(const QarDocument& document)
    {
        if (writingHook_) writingHook_(document);
    }
    // Called after Undo and Redo. These don't change files, so sheets may have newer cells than the document.
    static void SetUndoHook(void (*hook)(QarDocument& document)) { undoHook_ = hook; }
    static void RunUndoHook(QarDocument& document)
    {
        if (undoHook_) undoHook_(document);
    }

  private:
    static void Restore(QarDocument& document);
    static void Write(QarDocument& document, const QarUnicodeString& path);

    static inline void (*readHook_)(QarDocument& document) = nullptr;
    static inline void (*restoreHook_)(const _SEQUENCE_QarBaseUnknown_ptr& features) = nullptr;
    static inline void (*updateHook_)(QarDocument& document) = nullptr;
    static inline void (*writingHook_)(const QarDocument& document) = nullptr;
    static inline void (*undoHook_)(QarDocument& document) = nullptr;
    static inline void (*changeHook_)() = nullptr;
    static inline void (*restoredHook_)() = nullptr;
    static inline void (*stepHook_)(const QarDocument* dropped) = nullptr;
    static inline void (*readingHook_)(const QarIZebParm_var& parameter) = nullptr;
};
