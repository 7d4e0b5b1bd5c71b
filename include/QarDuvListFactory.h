#pragma once

#include "QarIContainer.h"
#include "QarIList.h"
#include "QarISpecObject.h"

// Makes the lists of documents.
class QarDuvListFactory
{
  public:
    // Empty and in no publisher yet.
    static QarIList_var CreateList(const QarIContainer_var& container, const QarUnicodeString& name);
    static QarISpecObject_var GetListStartup(const QarIContainer_var& container);
    // Gives the list a parameter of its own that holds the number of its items.
    static void AddSize(const QarIList_var& list, const QarIContainer_var& container);
};
