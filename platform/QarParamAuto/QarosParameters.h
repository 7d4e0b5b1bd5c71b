#pragma once

#include "QarosCollection.h"
#include "QarosParameter.h"

QAR_INTERFACE(QarosParameters, QarosCollection);

// The parameters of a document, or of a part of it, as scripts see them.
//
// What is created lies there and belongs to the user. An empty name becomes the automatic one. Values are in storage
// units.
class QarosParameters : public virtual QarosCollection
{
    QAR_INTERFACE_CLASS(QarosParameters)

    // By position or name.
    virtual HRESULT Item(const VARIANT& index, QarosParameter*& parameter) = 0;
    virtual HRESULT CreateInteger(BSTR name, int value, QarosParameter*& made) = 0;
    virtual HRESULT CreateString(BSTR name, BSTR value, QarosParameter*& made) = 0;
    virtual HRESULT CreateBoolean(BSTR name, short value, QarosParameter*& made) = 0;
    virtual HRESULT CreateReal(BSTR name, double value, QarosParameter*& made) = 0;
    // The magnitude by its name, such as "Length".
    virtual HRESULT CreateDimension(BSTR name, BSTR magnitude, double value, QarosParameter*& made) = 0;
    virtual HRESULT CreateList(BSTR name, QarosParameter*& made) = 0;
};
