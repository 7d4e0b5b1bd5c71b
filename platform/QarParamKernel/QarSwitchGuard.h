#pragma once

#include "QarZebParmServices.h"
#include "QarZebValueServices.h"

// A switch of the whole process, as the functions that read and set it.
struct QarSwitch {
    int (*isOn)();
    void (*set)(int on);
};

inline constexpr QarSwitch QarJUXMessages{&QarZebValueServices::AreJUXMessagesEnabled,
                                          &QarZebValueServices::EnableJUXMessages};
inline constexpr QarSwitch QarJUXUIEvents{&QarZebValueServices::AreJUXUIEventsEnabled,
                                          &QarZebValueServices::EnableJUXUIEvents};
inline constexpr QarSwitch QarRelEvaluation{&QarZebParmServices::IsRelEvaluationEnabled,
                                            &QarZebParmServices::EnableRelEvaluation};

// Sets a switch and puts the former state back on every way out:
//
//     const QarSwitchGuard quiet(QarJUXMessages, 0);
class QarSwitchGuard
{
  public:
    QarSwitchGuard(const QarSwitch& which, int on) : switch_(which), former_(which.isOn()) { switch_.set(on); }
    QarSwitchGuard(const QarSwitchGuard&) = delete;
    QarSwitchGuard& operator=(const QarSwitchGuard&) = delete;
    ~QarSwitchGuard() { switch_.set(former_); }

  private:
    QarSwitch switch_;
    int former_;
};
