#pragma once

#include "QarIContainer.h"
#include "QarIZebParm.h"
#include "QarIZebType.h"

#include <algorithm>
#include <cmath>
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
    // Comparing

    // 1 when they differ by no more than the tolerance, else 0.
    static int AbsoluteCompare(double a, double b, double tolerance) { return a == b || std::abs(a - b) <= tolerance; }
    // 1 when they differ by no more than the tolerance times the larger of both, else 0.
    static int RelativeCompare(double a, double b, double tolerance)
    {
        const double difference = std::abs(a - b);
        const double larger = std::max(std::abs(a), std::abs(b));
        if (difference > tolerance * larger) return 0; // as nearly always
        return a == b || std::isfinite(difference);
    }
    // Whether two numbers count as equal: a calculation leaves the last digits of a real open. It never makes one whole
    // number of another, as long as these have no more than 15 digits.
    static bool AreEqual(double a, double b)
    {
        const auto isWhole = [](double x) { return x == std::trunc(x) && std::abs(x) < 1e15; };
        return RelativeCompare(a, b, 1e-8) && (a == b || !(isWhole(a) && isWhole(b)));
    }
    // How the language compares numbers that may be equal.
    static bool IsLess(double a, double b) { return a < b && !AreEqual(a, b); }
    static bool IsNotGreater(double a, double b) { return a < b || AreEqual(a, b); }
    // 1 equal, 0 not, for every kind of value; numbers as above.
    static int RelativeCompare(const QarIZebInst_var& a, const QarIZebInst_var& b);
    enum ComparisonResult { Different = 0, Equal = 2 };
    static ComparisonResult CompareValues(const QarIZebInst_var& a, const QarIZebInst_var& b);

    // Types

    // Whether the object, or the parameter's value, is of the type.
    static QarZeb::Boolean IsSupporting(const QarIZebType_var& type, const QarBaseUnknown_var& object, int);
    // Whether values of one can valuate the other.
    static QarZeb::Boolean IsValuationCompatible(const QarIZebType_var& a, const QarIZebType_var& b);
    // Knowledge type of any object; Feature when it has none of its own.
    static QarIZebType_var MainType(const QarBaseUnknown_var& object);
    static QarIZebType_var MainTypeOfObject(const QarBaseUnknown_var& object) { return MainType(object); }
    // The attribute as a parameter, through which it is read and written; else the parameter of that name among the
    // publisher's children, or in its parameter set. Null when there is neither.
    static QarIZebParm_var FindAttributeValue(const QarBaseUnknown_var& object, const QarUnicodeString& name, int);
    // From storage units to mm or deg, and back. Other quantities stay.
    static double MKSToModel(double value, const QarIZebType_var& type);
    static double ModelToMKS(double value, const QarIZebType_var& type);

    // Texts

    // The text reads as a number, with "." or ",", with or without unit; a quantity comes in storage units. The empty
    // text passes with 0.
    static QarZeb::Boolean IsNumerical(const QarUnicodeString& text, double& value);
    // The text can valuate a parameter of the type. The empty text fits every type.
    static QarZeb::Boolean TypeIsCompliant(const QarIZebType_var& type, const QarUnicodeString& text);
    // "10" Integer, "1.5" Real, "10mm" Length, all else String.
    static QarIZebType_var TypeOfValue(const QarUnicodeString& text);
    // Both together. Empty for an empty value.
    static QarUnicodeString AddUnitExtension(const QarUnicodeString& value, const QarUnicodeString& unit);
    // True: from "Length (mm)" returns "(mm)" and leaves "Length ". False: returns "mm", text untouched. Empty when
    // there is no unit.
    static QarUnicodeString ExtractUnitExtension(QarUnicodeString& text, QarZeb::Boolean takeOut);
    // Decimal comma to point.
    static void ConvertFrenchDoubleToEnglish(QarUnicodeString& text);
    static QarUnicodeString SuppressBackQuote(const QarUnicodeString& text);
    static void RemoveBackQuotes(QarUnicodeString& text);
    // Whether the language reads the name or path as it is. Otherwise `corrected` is the name in back quotes, without
    // those inside.
    static QarZeb::Boolean ValidPathname(const QarUnicodeString& name, QarUnicodeString& corrected);
    // The name or path as a text of the language has to write it.
    static QarUnicodeString AsWritten(const QarUnicodeString& name);
    // Whether a parameter at any depth below the publisher has the name.
    static QarZeb::Boolean ParameterNameAlreadyExists(const QarUnicodeString& name,
                                                      const QarIParmPublisher_var& publisher);

    // Delayed messages

    // Never blocks, never raises. The container may be null. Of very many the oldest are left out, which the user is
    // told.
    static void AddDelayedMessage(const QarIContainer_var& container, const QarUnicodeString& objectName,
                                  const QarUnicodeString& text, const QarUnicodeString& title,
                                  const QarUnicodeString& kind, int flag, const QarUnicodeString& key,
                                  std::int64_t identity, int result);
    // The same about an object, or null. Once that is gone, another one may have its address: their messages are kept
    // apart.
    static void AddDelayedMessage(const QarIContainer_var& container, const QarUnicodeString& objectName,
                                  const QarUnicodeString& text, const QarUnicodeString& title,
                                  const QarUnicodeString& kind, int flag, const QarUnicodeString& key,
                                  const QarBaseUnknown_var& object, int result);
    // A key with which a message replaces none that the running text, or what has called it, has sent about the object.
    // The first one keeps the key. The others get keys that the next run gives to its own, as long as it says the same.
    static QarUnicodeString KeyInRun(const QarUnicodeString& key, const QarBaseUnknown_var& object);
    // For who lacks even the memory to tell of a failure. The user hears of that.
    static void NoteLackOfMemory() { lacksMemory_ = true; }
    // What waits, in order.
    static std::vector<QarDelayedMessage> DelayedMessages();
    // Hands them to QarUserHandler. Runs at each idle moment; a batch host calls it itself.
    static void ShowDelayedMessages();

    // While off, nothing is queued.
    static void EnableJUXMessages(int on) { messagesEnabled_ = on != 0; }
    static int AreJUXMessagesEnabled() { return messagesEnabled_; }
    // While off, relations and lists send no events of display and evaluation.
    static void EnableJUXUIEvents(int on) { uiEventsEnabled_ = on != 0; }
    static int AreJUXUIEventsEnabled() { return uiEventsEnabled_; }

  private:
    static inline bool messagesEnabled_ = true, uiEventsEnabled_ = true, lacksMemory_ = false;
};
