/*
 * Keeps the document by a weak reference, so that showing it doesn't hold it in memory.
 */
#include "QarFrmEditor.h"

#include "QarDocument.h"

QarDocument* QarFrmEditor::GetDocument() const { return QarCast<QarDocument>(document_.GetComponent()); }
void QarFrmEditor::SetDocument(QarDocument* document) { document_ = QarBaseUnknown_var(document); }
