#pragma once

#include "QarBaseUnknown.h"

#include <functional>

class QarNotification;

// What an event calls: a method of the subscriber, or a plain function.
class QarEventMethod
{
  public:
    using Function = void(const char* event, void* publisher, QarNotification* notification, void* data, int id);

    QarEventMethod(Function* function)
        : call_([function](QarBaseUnknown*, const char* event, void* publisher, QarNotification* notification,
                           void* data, int id) { function(event, publisher, notification, data, id); })
    {
    }
    template <class Subscriber>
    QarEventMethod(void (Subscriber::*method)(const char*, void*, QarNotification*, void*, int))
        : call_([method](QarBaseUnknown* subscriber, const char* event, void* publisher, QarNotification* notification,
                         void* data, int id) {
              if (auto* object = QarCast<Subscriber>(subscriber))
                  (object->*method)(event, publisher, notification, data, id);
          })
    {
    }

    void operator()(QarBaseUnknown* subscriber, const char* event, void* publisher, QarNotification* notification,
                    void* data, int id) const
    {
        call_(subscriber, event, publisher, notification, data, id);
    }

  private:
    std::function<void(QarBaseUnknown*, const char*, void*, QarNotification*, void*, int)> call_;
};
