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
        : call_([function](void*, const char* event, void* publisher, QarNotification* notification, void* data,
                           int id) { function(event, publisher, notification, data, id); })
    {
    }
    template <class Subscriber>
    QarEventMethod(void (Subscriber::*method)(const char*, void*, QarNotification*, void*, int))
        : find_([](QarBaseUnknown* subscriber) -> void* { return QarCast<Subscriber>(subscriber); }),
          call_([method](void* target, const char* event, void* publisher, QarNotification* notification, void* data,
                         int id) {
              if (target) (static_cast<Subscriber*>(target)->*method)(event, publisher, notification, data, id);
          })
    {
    }

    // The subscriber as the object that has the method. Asked once, when the subscription is made.
    void* FindTarget(QarBaseUnknown* subscriber) const { return find_ ? find_(subscriber) : nullptr; }
    void operator()(void* target, const char* event, void* publisher, QarNotification* notification, void* data,
                    int id) const
    {
        call_(target, event, publisher, notification, data, id);
    }

  private:
    void* (*find_)(QarBaseUnknown* subscriber) = nullptr;
    std::function<void(void*, const char*, void*, QarNotification*, void*, int)> call_;
};
