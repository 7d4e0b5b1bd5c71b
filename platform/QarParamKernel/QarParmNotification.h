#pragma once

#include "QarNotification.h"
#include "QarZeb.h"

#include <utility>

// Comes with the events of parameters and relations.
class QarParmNotification : public QarNotification
{
    QAR_CLASS(QarParmNotification, QarNotification)
  public:
    explicit QarParmNotification(QarBaseUnknown_var object, QarZeb::Boolean effective = QarZeb::True)
        : object_(std::move(object)), effective_(effective)
    {
    }

    QarBaseUnknown_var GetObject() const { return object_; }
    // False: the value was set without a change. Relations do nothing then, except while evaluation is forced.
    QarZeb::Boolean EffectiveChange() const { return effective_; }

  private:
    QarBaseUnknown_var object_;
    QarZeb::Boolean effective_;
};

// The parameter or relation that the event is about; null for other notifications.
inline QarBaseUnknown_var QarZeb_GetInterfaceObject(QarNotification* notification)
{
    const auto* event = QarCast<QarParmNotification>(notification);
    return event ? event->GetObject() : QarBaseUnknown_var();
}
