#pragma once

#include "QarNameForms.h"
#include "QarUnicodeString.h"
#include "QarVar.h"

#include <map>
#include <string>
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

    // Of the document in which the feature is. Null for a feature outside containers.
    static QarFeatureNames* Around(const QarSpecObject* feature);
    // What the feature is, as the user reads it: the beginning of its automatic name.
    static QarUnicodeString Kind(const QarSpecObject& feature);

    // Those of that name, as they lie in their container: the first one is the same after undo and reopening.
    const std::vector<QarSpecObject*>& Find(const QarUnicodeString& name);
    // In which they are written.
    const QarNameForms& Forms()
    {
        Make();
        return forms_;
    }
    // Calls it with each name.
    template <class Visit>
    void ForEach(const Visit& visit)
    {
        Make();
        for (const auto& [name, features] : byName_) visit(name);
    }
    // The kind with a number, one above the highest in use. No feature has that name.
    QarUnicodeString NextName(const QarUnicodeString& kind);
    QarUnicodeString NextName(const QarSpecObject& feature) { return NextName(Kind(feature)); }
    // The name itself, or with a number when another feature has it already.
    QarUnicodeString FreeName(const QarUnicodeString& name);

    // A feature has, or loses, the name that it shows now.
    void Add(QarSpecObject& feature)
    {
        if (!isMade_) return;
        isMade_ = false; // made anew if the memory ends here
        Enter(feature);
        isMade_ = true;
    }
    void Remove(QarSpecObject& feature)
    {
        if (isMade_) Leave(feature);
    }

  private:
    void Make();
    // In names like "Formula.3", by what stands before it: how many features have each.
    std::map<int, int>& NumbersOf(std::u16string_view kind);
    void Enter(QarSpecObject& feature);
    void Leave(QarSpecObject& feature);

    const std::vector<QarVar<QarContainer>>& containers_;
    bool isMade_ = false;
    std::unordered_map<QarUnicodeString, std::vector<QarSpecObject*>> byName_;
    QarNameForms forms_;
    std::map<std::u16string, std::map<int, int>, std::less<>> numbers_;
};
