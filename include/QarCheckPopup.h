#pragma once

#include "QarFrmNotify.h"
#include "QarIZebRelationExp.h"

// Tells the user that a check has failed, as loudly as its severity says.
class QarCheckPopup : public QarFrmNotify
{
    QAR_CLASS(QarCheckPopup, QarFrmNotify)
  public:
    // While user actions are recorded or replayed a notice opens at once, and lives until one of its buttons is
    // pressed. Else a delayed message waits for the next idle moment.
    static void GetPopup(const QarIZebRelationExp_var& check);
    // The same once all relations have followed the present change: others may compute its text from the same value.
    static void GetPopupLater(const QarIZebRelationExp_var& check);
    static void GetWaitingPopups();

  private:
    using QarFrmNotify::QarFrmNotify;

    void ApplyOK(QarCommand*, QarNotification*, void*) { RequestDelayedDestruction(); }
};
