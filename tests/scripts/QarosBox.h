#pragma once

#include "QarosCollection.h"

QAR_INTERFACE(QarosBox, QarosCollection);

// What scripts of the tests find under the name `Box`: a collection of parts, which are objects with a value.
class QarosBox : public virtual QarosCollection
{
    QAR_INTERFACE_CLASS(QarosBox)

    virtual HRESULT Item(int position, QarBaseDispatch*& part) = 0;
    // The box itself.
    virtual HRESULT get_Parts(QarBaseDispatch*& parts) = 0;
    virtual HRESULT get_Lid(QarBaseDispatch*& lid) = 0;
    virtual HRESULT put_Lid(QarBaseDispatch* lid) = 0;
    virtual HRESULT get_Size(short direction, double& size) = 0;
    virtual HRESULT put_Size(short direction, double size) = 0;
    // Nobody reads it.
    virtual HRESULT put_Note(BSTR note) = 0;
    virtual HRESULT Clear() = 0;
    // Fails for this reason.
    virtual HRESULT Break(BSTR reason) = 0;
};

// With the parts 10, 20 and 30.
QarBaseDispatch_var MakeTestBox();
