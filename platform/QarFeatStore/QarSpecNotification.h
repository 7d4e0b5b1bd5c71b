#pragma once

#include "QarEventTable.h"
#include "QarISpecObject.h"
#include "QarNotification.h"

// Comes with the events of a feature.
class QarSpecNotification : public QarNotification
{
    QAR_CLASS(QarSpecNotification, QarNotification)
  public:
    QarSpecNotification() = default;
    explicit QarSpecNotification(const QarISpecObject_var& object) : object_(object) {}

    QarISpecObject_var GetObject() const { return object_; }

  private:
    QarISpecObject_var object_;
};

// Sent on a feature when another one, the object, was made from it.
class QarCreationNotification : public QarSpecNotification
{
    QAR_CLASS(QarCreationNotification, QarSpecNotification)
  public:
    using QarSpecNotification::QarSpecNotification;
};

// Sent on a feature, the object, that has a new father. Undo and redo are silent.
class QarSetFatherNotification : public QarSpecNotification
{
    QAR_CLASS(QarSetFatherNotification, QarSpecNotification)
  public:
    using QarSpecNotification::QarSpecNotification;
};

// Sends such a notification. Most features have no listeners, and nothing is made for those.
template <class Notification, class Object>
void QarTellListeners(QarBaseUnknown& feature, Object& object)
{
    if (!feature.WasListenedTo()) return;
    Notification notification(&object);
    QarEventTable::Dispatch(&feature, Notification::ClassName(), &notification);
}

// Sent when a feature is to be shown anew.
class QarModifNotification : public QarNotification
{
    QAR_CLASS(QarModifNotification, QarNotification)
  public:
    QarModifNotification() = default;
    explicit QarModifNotification(const QarBaseUnknown_var& object) : object_(object) {}

    QarBaseUnknown_var GetObject() const { return object_; }

  private:
    QarBaseUnknown_var object_;
};

// Events on a feature after each update of it.
struct QarSpecNewEvents {
    static constexpr const char* UpdateEvent = "QarSpecUpdate";
    static constexpr const char* UpdateStampEvent = "QarSpecUpdateStamp";
};
