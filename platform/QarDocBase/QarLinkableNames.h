#pragma once

#include "QarDocument.h"
#include "QarSequence.h"

// Names of files as stored documents keep them: octets. An empty sequence names nothing.

// The types ("feat", "QarUnloadable", "xls", "123", "txt") don't matter for files.
_SEQUENCE_octet GetDocumentLinkableName(const QarUnicodeString& path, const char* type);
_SEQUENCE_octet GetDocumentLinkableName(QarIDocId* id, const char* type);
// The path again.
QarUnicodeString GetFileFromName_B(const _SEQUENCE_octet& name);
// With one reference, or null.
QarIDocId* QarCreateDocIdFromNameB(const _SEQUENCE_octet& name);
// The path or, when no file is there, that of the file of the same name beside the document.
HRESULT QarFindDocId(const _SEQUENCE_octet& name, QarUnicodeString& unused, QarUnicodeString& path,
                     QarDocument* document);
// The object that the name stands for, with one reference. Only the catalog "Literals.feat" has one: an empty document,
// whose root container makes parameters. Start-ups lie in no container.
QarBaseUnknown* QarBindInterface_B(const _SEQUENCE_octet& name, const IID& id, void* parameters);

// Without dot, as it is written; empty when there is none, as in ".123".
QarUnicodeString GetFileExtensionName(const QarUnicodeString& path);
