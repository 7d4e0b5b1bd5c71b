#pragma once

#include "QarBaseUnknown.h"

#include <cstdint>
#include <cstring>

class QarNotification;

// What an event calls: a method of the subscriber, or a plain function.
//
// Relations, lists and the like only hand a change on, as a part of it. Their classes say so with a static constant
// `handsChangesOn`. All others are listeners, who act for themselves (QarCallListener).
class QarEventMethod
{
  public:
    using Function = void(const char* event, void* publisher, QarNotification* notification, void* data, int id);

    QarEventMethod(Function* function) : call_(&CallFunction) { Keep(function); }
    template <class Subscriber>
    QarEventMethod(void (Subscriber::*method)(const char*, void*, QarNotification*, void*, int))
        : find_([](QarBaseUnknown* subscriber) -> void* { return QarCast<Subscriber>(subscriber); }),
          call_(&CallMethod<Subscriber>),
          isListener_(!requires { Subscriber::handsChangesOn; })
    {
        Keep(method);
    }

    // The subscriber as the object that has the method. Asked once, when the subscription is made.
    void* FindTarget(QarBaseUnknown* subscriber) const { return find_ ? find_(subscriber) : nullptr; }
    bool IsListener() const { return isListener_; }
    void operator()(void* target, const char* event, void* publisher, QarNotification* notification, void* data,
                    int id) const
    {
        call_(*this, target, event, publisher, notification, data, id);
    }

  private:
    template <class Pointer>
    void Keep(Pointer pointer)
    {
        static_assert(sizeof(pointer) <= sizeof(pointer_));
        std::memcpy(pointer_, &pointer, sizeof(pointer));
    }
    template <class Pointer>
    Pointer Kept() const
    {
        Pointer pointer;
        std::memcpy(&pointer, pointer_, sizeof(pointer));
        return pointer;
    }

    static void CallFunction(const QarEventMethod& method, void*, const char* event, void* publisher,
                             QarNotification* notification, void* data, int id)
    {
        method.Kept<Function*>()(event, publisher, notification, data, id);
    }
    template <class Subscriber>
    static void CallMethod(const QarEventMethod& method, void* target, const char* event, void* publisher,
                           QarNotification* notification, void* data, int id)
    {
        using Method = void (Subscriber::*)(const char*, void*, QarNotification*, void*, int);
        if (target)
            (static_cast<Subscriber*>(target)->*method.Kept<Method>())(event, publisher, notification, data, id);
    }

    void* (*find_)(QarBaseUnknown* subscriber) = nullptr;
    void (*call_)(const QarEventMethod& method, void* target, const char* event, void* publisher,
                  QarNotification* notification, void* data, int id);
    void* pointer_[2] = {};            // any pointer to a function
    std::uintptr_t isListener_ = true; // no bool: methods are compared by all their bytes
};
