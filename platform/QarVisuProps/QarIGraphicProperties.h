#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarNotification.h"

QAR_INTERFACE(QarIGraphicProperties);
QAR_INTERFACE(QarIModelEvents);

// Answered by objects that can be hidden.
class QarIGraphicProperties : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIGraphicProperties)

    // 1 shown, anything else hidden.
    virtual int GetShow() = 0;
    virtual void SetShow(int show) = 0;
};

// Answered by objects whose views want to hear of changes.
class QarIModelEvents : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIModelEvents)

    virtual void Dispatch(const QarNotification& notification) = 0;
};

// An object was shown (0) or hidden (1).
class QarModifyShowAttribut : public QarNotification
{
    QAR_CLASS(QarModifyShowAttribut, QarNotification)
  public:
    QarModifyShowAttribut(const QarBaseUnknown_var& object, int show, int = 1, int = 0) : object_(object), show_(show)
    {
    }

    QarBaseUnknown_var GetObject() const { return object_; }
    int GetShow() const { return show_; }

  private:
    QarBaseUnknown_var object_;
    int show_;
};
