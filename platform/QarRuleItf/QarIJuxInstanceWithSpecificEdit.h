#pragma once

#include "QarIJuxSpecificTypeEditor.h"

QAR_INTERFACE(QarIJuxInstanceWithSpecificEdit);

// An instance whose type may have an editor of its own.
class QarIJuxInstanceWithSpecificEdit : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIJuxInstanceWithSpecificEdit)

    // E_FAIL and null when there is none.
    virtual HRESULT GetSpecificEditor(QarIJuxSpecificTypeEditor_var& editor) = 0;
    // The selected type, else the one of the instance.
    virtual HRESULT RetrieveTypeForEdition(QarIType_var& type) = 0;
    // Null: the instance has no editor until another type is selected. S_FALSE when it is selected already, E_FAIL when
    // the instance isn't of that type.
    virtual HRESULT SelectTypeForEdition(const QarIType_var& type) = 0;
};
