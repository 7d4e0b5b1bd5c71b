#pragma once

#include "QarUnicodeString.h"
#include "QarVar.h"

#include <map>
#include <unordered_map>
#include <vector>

class QarContainer;
class QarSpecObject;

// Finds the features of a document by display name, and knows the next number of automatic names. Made when somebody
// asks first; from then on it hears of every name.
class QarFeatureNames
{
  public:
    // The containers of the document, which outlives this.
    explicit QarFeatureNames(const std::vector<QarVar<QarContainer>>& containers) : containers_(containers) {}

    // What the feature is, as the user reads it: the beginning of its automatic name.
    static QarUnicodeString Kind(const QarSpecObject& feature);

    // Those of that name, in no order.
    const std::vector<QarSpecObject*>& Find(const QarUnicodeString& name);
    // The kind with a number, one above the highest in use among the features of the same start-up.
    QarUnicodeString NextName(const QarSpecObject& feature);

    // A feature has, or loses, the name that it shows now.
    void Add(QarSpecObject& feature)
    {
        if (isMade_) Enter(feature);
    }
    void Remove(QarSpecObject& feature)
    {
        if (isMade_) Leave(feature);
    }

  private:
    // The automatic numbers of a start-up, and how many features have each.
    struct Numbers {
        QarUnicodeString kind;
        std::map<int, int> uses;

        int In(const QarUnicodeString& name) const;
    };

    void Make();
    Numbers& NumbersOf(const QarSpecObject& feature);
    void Enter(QarSpecObject& feature);
    void Leave(QarSpecObject& feature);

    const std::vector<QarVar<QarContainer>>& containers_;
    bool isMade_ = false;
    std::unordered_map<QarUnicodeString, std::vector<QarSpecObject*>> byName_;
    std::unordered_map<const QarSpecObject*, Numbers> numbers_; // by start-up
};
