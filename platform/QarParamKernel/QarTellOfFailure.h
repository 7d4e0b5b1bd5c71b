#pragma once

#include "QarMemoryReserve.h"
#include "QarZebValueServices.h"

// Runs what tells of a failure, mostly in a destructor or a catch block. Where it lacks the memory even for that, the
// user hears of it with the delayed messages.
template <class Action>
void QarTellOfFailure(Action tell)
{
    const QarMemoryReserve toTellOfIt(std::nothrow);
    try {
        tell();
    } catch (const std::bad_alloc&) {
        QarZebValueServices::NoteLackOfMemory();
    }
}
