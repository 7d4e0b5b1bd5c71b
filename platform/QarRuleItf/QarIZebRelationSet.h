#pragma once

#include "QarIZebNaming.h"

// A set of relations.
class QarIZebRelationSet : public virtual QarIZebNaming
{
    QAR_INTERFACE_CLASS(QarIZebRelationSet)

    // New list: relations with an expression, then design tables.
    virtual QarListValQarBaseUnknown_var* ListRelations() = 0;
};
