#pragma once

#include "QarIJuxSpecificTypeEditor.h"

QAR_INTERFACE(QarIJuxDialogDictionaryInternal);

// The dialogs that libraries have for types. Answered by the type dictionary.
class QarIJuxDialogDictionaryInternal : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxDialogDictionaryInternal)

    // The key of an editor is "EditWnd_" and the name of its type. Null when there is none. With one reference for the
    // caller.
    virtual QarIJuxSpecificTypeEditor* FindEditor(const QarUnicodeString& key) = 0;
};
