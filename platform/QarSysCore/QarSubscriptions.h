#pragma once

#include "QarEventMethod.h"

#include <memory>
#include <set>
#include <string>
#include <vector>

// Who wants to hear of the events of one component. QarEventTable keeps them.
struct QarSubscriptions {
    using Name = const std::string*; // of an event or a tag; each text exists once

    struct Subscription {
        int id;              // they grow
        bool isGone = false; // keeps its place until there are many
        Name event, tag;
        QarBaseUnknown* subscriber;
        void* target;
        QarEventMethod method;
        void* data;
    };

    std::vector<Subscription> all;
    std::unique_ptr<std::set<std::pair<const QarBaseUnknown*, int>>> bySubscriber; // the numbers, when there are many
    int gone = 0;
    int calls = 0; // that go through them right now
};
