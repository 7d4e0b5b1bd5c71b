#pragma once

#include "QarDocument.h"

// Containers that an application adds to a document, found by name. They are stored with it.

// A failure and null when there is none.
HRESULT QarGetApplicativeContainer(QarDocument* document, const QarUnicodeString& name, const IID& id,
                                   void** container);
// The late type is the name, below "QarFeatCont": what is bound to either serves the container.
HRESULT QarCreateApplicativeContainer(void** container, QarDocument* document, const QarUnicodeString& name,
                                      const IID& id, const char* type, const QarUnicodeString& lateType);
