#pragma once

#include "QarInterface.h"

// Identifies an event by its name, as IID does with an interface. One that is sent often is a constant.
struct QarEventId : IID {
    constexpr QarEventId(const char* name) : IID(name) {}

    // An object only knows in which of these groups there are events that somebody wants to hear of.
    static constexpr int groups = 16;
    constexpr int Group() const { return GroupOf(Number()); }
    static constexpr int GroupOf(std::uint64_t number) { return static_cast<int>(number % groups); }
};
