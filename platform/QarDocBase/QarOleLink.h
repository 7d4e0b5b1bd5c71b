#pragma once

#include "QarIContentObjectEvents.h"
#include "QarIInsertedObject.h"
#include "QarIOleInsertedObject.h"
#include "QarISpecObject.h"

// The feature of a document that links a workbook, which it names by its path. No program here shows workbooks, so
// nobody edits them, and no events come.
class QarOleLink : public virtual QarIOleInsertedObject,
                   public virtual QarIContentObjectEvents,
                   public virtual QarIInsertedObject
{
    QAR_CLASS(QarOleLink, QarBaseUnknown, QarIOleInsertedObject, QarIContentObjectEvents, QarIInsertedObject)
  public:
    HRESULT Edit() override { return E_NOTIMPL; }
    void Connect() override {}
    void Disconnect() override {}
    const char* GetModifiedNotification() override { return "QarOleContentModified"; }
    const char* GetCloseNotification() override { return "QarOleEditorClosed"; }
    void Restore() override {}
};

// The program that reads files with that ending, in any case.
enum class QarWorkbookKind { None, Excel, Lotus };
QarWorkbookKind QarWorkbookKindOf(QarUnicodeString ending);
// Whether it is installed. Other files need none.
bool QarHasProgramFor(QarWorkbookKind kind);

// A new link of the type "QarOleSite" in "Literals.feat". Null when there is no such file, or no program that reads it.
QarISpecObject_var QarCreateOleLinkedObject(const QarUnicodeString& path, const QarIContainer_var& container,
                                            const char* startUp, const char* catalog, int, int);
// The path or, when no file is there, that of the file of the same name beside the document.
HRESULT QarGetOleLinkedObjectPath(const QarISpecObject_var& object, QarUnicodeString& path);
