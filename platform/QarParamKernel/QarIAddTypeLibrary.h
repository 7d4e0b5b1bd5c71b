#pragma once

#include "QarKnowledgeInterfaces.h"

// A library of types and functions. It declares them to the type dictionary; may run again.
class QarIAddTypeLibrary : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIAddTypeLibrary)

    virtual void Add() = 0;
};
