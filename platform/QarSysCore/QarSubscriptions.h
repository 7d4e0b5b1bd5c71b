#pragma once

#include "QarEventMethod.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <string_view>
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

    // Those to one event, so that nobody else is asked when it is sent.
    struct Listeners {
        std::vector<std::uint32_t> places; // among all, in order
        std::uint32_t gone = 0;            // of these
    };
    struct Index {
        std::set<std::pair<const QarBaseUnknown*, int>> bySubscriber; // the numbers of those that aren't gone
        std::unordered_map<Name, Listeners> byEvent;

        void Add(const Subscription& subscription, std::size_t place)
        {
            std::vector<std::uint32_t>& places = byEvent[subscription.kind->event].places;
            if (places.size() == places.capacity()) places.reserve(2 * places.size() + 1);
            bySubscriber.emplace(subscription.subscriber, subscription.id); // last: only what is there is looked up
            places.push_back(static_cast<std::uint32_t>(place));
        }
        void Remove(const Subscription& subscription)
        {
            bySubscriber.erase({subscription.subscriber, subscription.id});
            ++byEvent.find(subscription.kind->event)->second.gone;
        }
        const Listeners* Find(std::string_view event) const // compared with a few sooner than found among them
        {
            const auto found = std::ranges::find_if(byEvent, [&](const auto& known) { return *known.first == event; });
            return found == byEvent.end() ? nullptr : &found->second;
        }
        void DropGone(const std::vector<Subscription>& all)
        {
            for (auto& [event, listeners] : byEvent) {
                if (2 * listeners.gone <= listeners.places.size()) continue;
                std::erase_if(listeners.places, [&](std::uint32_t place) { return all[place].isGone; });
                listeners.gone = 0;
            }
        }
        // Called when those that are gone have lost their places. Needs no memory.
        void SetPlaces(const std::vector<Subscription>& all)
        {
            for (auto& [event, listeners] : byEvent) {
                listeners.places.clear();
                listeners.gone = 0;
            }
            for (std::uint32_t place = 0; place < all.size(); ++place)
                byEvent.find(all[place].kind->event)->second.places.push_back(place);
        }
    };

    std::vector<Subscription> all;
    std::unique_ptr<Index> index; // when there are many
    int gone = 0;
    int calls = 0; // that go through them right now
};
