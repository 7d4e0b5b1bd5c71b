/*
 * Looks up the start-up once, on construction, and instantiates features from it; if there is none
 * or that fails, the feature is null and the result E_FAIL.
 */
#include "QarOsmSUHandler.h"

#include "QarStartUps.h"

QarOsmSUHandler::QarOsmSUHandler(const QarUnicodeString& startUp, const QarUnicodeString&,
                                 const QarUnicodeString& catalog)
    : startUp_(QarStartUps::Find(startUp, catalog))
{
}

HRESULT QarOsmSUHandler::Instanciate(QarISpecObject_var& feature, const QarIContainer_var& container,
                                     const QarUnicodeString& name) const
{
    feature = startUp_ ? startUp_->Instanciate(name, container) : NULL_var;
    return feature ? S_OK : E_FAIL;
}
