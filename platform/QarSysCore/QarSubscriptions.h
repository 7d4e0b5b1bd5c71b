#pragma once

#include "QarEventMethod.h"

#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

// Who wants to hear of the events of one component. QarEventTable keeps them.
struct QarSubscriptions {
    using Name = const std::string*; // of an event or a tag; each text exists once

    // What is called for which event. Most subscriptions are like many others, and share one.
    struct Kind {
        Name event, tag;
        QarEventMethod method;
    };
    struct Subscription {
        int id;              // they grow
        bool isGone = false; // keeps its place until there are many
        const Kind* kind;
        QarBaseUnknown* subscriber;
        void* target;
        void* data;
    };

    // Of those that aren't gone.
    struct Index {
        std::set<std::pair<const QarBaseUnknown*, int>> bySubscriber; // the numbers
        std::unordered_map<Name, int> counts;                         // by event

        void Add(const Subscription& subscription)
        {
            ++counts[subscription.kind->event];
            bySubscriber.emplace(subscription.subscriber, subscription.id); // last: only what is there is looked up
        }
        void Remove(const Subscription& subscription)
        {
            bySubscriber.erase({subscription.subscriber, subscription.id});
            --counts[subscription.kind->event];
        }
    };

    std::vector<Subscription> all;
    std::unique_ptr<Index> index; // when there are many
    int gone = 0;
    int calls = 0; // that go through them right now
};
