#pragma once

#include "QarBaseDispatch.h"
#include "QarIParmPublisher.h"

// What scripts start from.
class AutoInit
{
  public:
    // Makes the collection of the relations below a publisher, with one reference for the caller.
    using RelationsMaker = QarBaseDispatch* (*)(const QarIParmPublisher_var& root);

    // The application as scripts see it, also in batch. With one reference for the caller.
    static QarBaseDispatch* GetApplication();
    // Called by the engine when it loads: documents have no relations for scripts before.
    static void SetRelationsMaker(RelationsMaker maker);
    // Makes the members of all objects known to scripts. Their tables are always there.
    static void LoadTypeLibs(int) {}
};
