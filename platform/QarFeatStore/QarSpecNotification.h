#pragma once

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
