/*
 * Answers Application with the object that AutoInit gives, so that a collection derived from this
 * needs to supply only the rest.
 */
#pragma once

#include "AutoInit.h"
#include "QarStatusOf.h"
#include "QarosCollection.h"

// Base of collections.
class QarBaseCollection : public virtual QarosCollection
{
    QAR_CLASS(QarBaseCollection, QarBaseUnknown)
  public:
    HRESULT get_Application(QarBaseDispatch*& application) override
    {
        return QarStatusOf(application, [&] {
            application = AutoInit::GetApplication();
            return S_OK;
        });
    }
};
