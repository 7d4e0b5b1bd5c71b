#pragma once

#include "QarEventId.h"
#include "QarEventMethod.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <set>
#include <unordered_map>
#include <vector>

// Who wants to hear of the events of one component. QarEventTable keeps them.
struct QarSubscriptions {
    // What is called for which event. Most subscriptions are like many others, and share one.
    struct Kind {
        std::uint64_t event, tag; // numbers of their names; 0: no tag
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
        std::unordered_map<std::uint64_t, Listeners> byEvent;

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
        const Listeners* Find(std::uint64_t event) const
        {
            const auto found = byEvent.find(event);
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

    // Those to the event, in order, until the visitor returns false. Others may join meanwhile.
    template <class Visitor>
    void ForEachTo(const QarEventId& event, const Visitor& visit)
    {
        const auto isLast = [&](const Subscription& each) {
            return !each.isGone && each.kind->event == event.Number() && !visit(each);
        };
        if (!index) {
            for (std::size_t i = FirstFor(event); i < all.size() && !isLast(all[i]);) ++i;
        } else if (const Listeners* listeners = index->Find(event.Number())) {
            for (std::size_t i = 0; i < listeners->places.size() && !isLast(all[listeners->places[i]]);) ++i;
        }
    }

    // Among a few. Mostly the same event is sent again, and those who have subscribed to others before aren't touched.
    std::size_t FirstFor(const QarEventId& event)
    {
        if (sentGroup != event.Group()) {
            const auto isInGroup = [&](const Subscription& each) {
                return QarEventId::GroupOf(each.kind->event) == event.Group();
            };
            first = static_cast<std::uint8_t>(std::ranges::find_if(all, isInGroup) - all.begin());
            sentGroup = static_cast<std::int8_t>(event.Group());
        }
        return first;
    }

    int gone = 0;
    std::uint16_t calls = 0;      // that go through them right now
    std::int8_t sentGroup = -1;   // of the last event; -1: places have changed since
    std::uint8_t first = 0;       // for that
    std::unique_ptr<Index> index; // when there are many
    std::vector<Subscription> all;
};
