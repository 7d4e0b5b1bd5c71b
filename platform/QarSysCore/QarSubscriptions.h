#pragma once

#include "QarEventMethod.h"

#include <string>
#include <vector>

// Who wants to hear of the events of one component. QarEventTable keeps them.
struct QarSubscriptions {
    using Name = const std::string*; // of an event or a tag; each text exists once

    struct Subscription {
        int id; // they grow
        Name event, tag;
        QarBaseUnknown* subscriber;
        void* target;
        QarEventMethod method;
        void* data;
        bool isGone = false; // keeps its place until there are many
    };

    std::vector<Subscription> all;
    int gone = 0;
    int calls = 0; // that go through them right now
};
