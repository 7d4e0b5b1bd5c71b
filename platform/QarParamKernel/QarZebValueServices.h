#pragma once

#include "QarIContainer.h"

#include <cstdint>
#include <vector>

// A message that waits for the next idle moment.
struct QarDelayedMessage {
    QarIContainer_var container;
    QarUnicodeString objectName, text, title;
    QarUnicodeString kind; // "E", "W" or "I"
    int flag;              // 1: an earlier one with the same identity and key no longer counts
    QarUnicodeString key;
    std::int64_t identity; // address of the feature concerned, or 0
    int result;            // 1: a satisfied check, which is not shown
};

// What everybody needs who works with values.
class QarZebValueServices
{
  public:
    // Never blocks, never raises. The container may be null.
    static void AddDelayedMessage(const QarIContainer_var& container, const QarUnicodeString& objectName,
                                  const QarUnicodeString& text, const QarUnicodeString& title,
                                  const QarUnicodeString& kind, int flag, const QarUnicodeString& key,
                                  std::int64_t identity, int result);
    // For tests: what waits, in order.
    static std::vector<QarDelayedMessage> DelayedMessages();

    // While off, nothing is queued.
    static void EnableJUXMessages(int on);
    static int AreJUXMessagesEnabled();
    // While off, relations and lists send no events of display and evaluation.
    static void EnableJUXUIEvents(int on);
    static int AreJUXUIEventsEnabled();
};
