#pragma once

#include "QarMetaClass.h"

// Declares a kind of notification that carries nothing, and gives its name, which is that of the event.
inline const char* QarNotificationClass(const char* name)
{
    return QarMetaClass::Declare(name, "QarNotification")->GetName();
}
