#pragma once

#include "QarISearch.h"

// Base of the extensions that answer the search command.
class QarExtISearch : public virtual QarISearch
{
    QAR_CLASS(QarExtISearch, QarBaseUnknown, QarISearch)
};
