#pragma once

#include "QarEventMethod.h"

// All subscriptions of the process. A publisher is a component, a subscriber one part of a component. Events are called
// at once, in order of subscription; callbacks may subscribe, unsubscribe and dispatch again.
class QarEventTable
{
  public:
    // The subscription's number, unique in the process; 0 without publisher.
    static int Add(QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                   const QarEventMethod& method, void* data);

    // Null event, null data and number 0 stand for any.
    static void Remove(const QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                       const void* data, int id);

    static void Dispatch(QarBaseUnknown* publisher, const char* event, QarNotification* notification);

    // Ends the subscriptions by and on an object that leaves.
    static void Forget(QarBaseUnknown* object);
};
