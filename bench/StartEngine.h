#pragma once

#include "QarZebEngine.h"
#include "QarZebRelationFeatureFactory.h"

// The first benchmark that needs it starts the engine for all.
inline void StartEngine()
{
    if (!QarZebRelationFeatureFactory::nbinit_) QarZebEngine::Init(NULL_var);
}
