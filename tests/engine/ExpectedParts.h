#pragma once

#include <array>
#include <memory>
#include <optional>
#include <set>
#include <utility>
#include <vector>

// What users expect of parts that read each other's parameters, while they change, undo, save, close and open them: the
// value of each parameter, and how far undo and redo lead. Some of them are products.
class ExpectedParts
{
  public:
    // The user sets the first two. The others are computed, each from such that stand before it here, in any parts. A
    // list has its sum as value. What is Sent is a rule that writes what the next part has Received. A law has the
    // value that it gives for 0, and Called is computed by one.
    enum Parameter { Width, Height, Total, Second, Sent, Received, Law, Called, List, Joined, Sum, Check };
    static constexpr int parameters = 12, parts = 3;

    // None where nobody can say what is right.
    using Value = std::optional<double>;
    using Compute = double (*)(double, double);
    struct Place {
        int part;
        Parameter parameter;
    };
    static Place ReceiverOf(int part) { return {(part + 1) % parts, Received}; }

    explicit ExpectedParts(const std::array<bool, parts>& areProducts);

    bool IsProduct(int part) const { return areProducts_[part]; }
    bool IsOpen(int part) const { return parts_[part].isOpen; }
    bool IsThere(Place place) const { return At(place).number; }
    bool IsComputed(Place place) const { return !!At(place).text; }
    bool IsComputedBy(Place place, Compute compute, const std::array<Place, 2>& inputs) const;
    Value ValueAt(Place place) const { return At(place).value; }
    std::size_t UndoSteps(int part) const { return parts_[part].past.size(); }
    bool CanRedo(int part) const { return !parts_[part].future.empty(); }
    // How many relations of open parts read it.
    int CountReaders(Place place) const;
    // Whether all that it is computed from is there, or a copy.
    bool IsComplete(Place place) const { return IsComplete(At(place)); }

    // What relations may tell of.
    struct Events {
        int missedChanges = 0;     // that they couldn't follow, because another input isn't there
        bool isOneMissing = false; // a parameter that nobody has deleted while they read it
    };
    const Events& SinceLastStep() const { return events_; }
    void ForgetEvents() { events_ = {}; }
    // How often relations of products have to tell now that a parameter was deleted while their document was closed.
    int TakeLosses() { return std::exchange(losses_, 0); }

    // What users change. All that depends on it follows at once.

    void Set(Place place, double value);
    // The place may be free.
    void Make(Place place, double value);
    // With the formula that computes it. Who reads it goes on with a copy of its last value.
    void Delete(Place place);
    void Relate(Place place, Compute compute, const std::array<Place, 2>& inputs);
    // One more is added, by another text, in which the copies of deleted parameters are parameters as others.
    void Extend(Place place);
    void DeleteRelation(Place place);

    // False when nothing had changed.
    bool EndStep(int part);
    void DropStep(int part);
    bool Undo(int part);
    bool Redo(int part);

    void Save(int part)
    {
        parts_[part].saved = parts_[part].content;
        parts_[part].savedLosses = parts_[part].knownLosses;
    }
    void Close(int part) { parts_[part].isOpen = false; }
    void Open(int part);

  private:
    struct Text {
        Compute compute;
        std::array<int, 2> inputs; // their numbers
        double added = 0;
    };
    struct Input {
        Value last;          // as the relation has read it
        bool isKept = false; // the relation goes on with it while the parameter isn't there
    };
    struct Entry {
        int number = 0; // that no other parameter has; 0 while there is none
        Value value = {};
        std::shared_ptr<const Text> text = {}; // null when the user sets the value
        std::array<Input, 2> inputs = {};
    };
    using Content = std::array<Entry, parameters>;
    struct Part {
        bool isOpen = true, isChanged = false;
        Content content, settled, saved; // now, after the last step, in the file
        std::vector<Content> past = {}, future = {};
        // Numbers of parameters that are missing, as the user of this product has been told, or has seen himself.
        std::set<int> knownLosses = {}, savedLosses = {};
    };

    const Entry& At(Place place) const { return parts_[place.part].content[place.parameter]; }
    Entry& Change(Place place);
    int NewNumber(int part) { return ++number_ * parts + part; }
    static int PartOf(int number) { return number % parts; }
    bool IsComplete(const Entry& entry) const;
    // From an open part.
    bool IsMissing(int number) const;
    bool HasProxy(const Entry& reader, int number) const;
    static const Entry* Find(const Content& content, int number);
    // Those of open parts that read the parameter.
    template <class Call>
    void ForEachReader(int number, Call call);
    void Follow();
    // How many of them nobody knew.
    int NoteLosses();
    // False when it can't, because something isn't there.
    bool Follow(Entry& entry, bool hasOutput);
    void Exchange(Part& part, const Content& next);
    bool TakeBack(int part, std::vector<Content> Part::*from, std::vector<Content> Part::*to);

    const std::array<bool, parts> areProducts_;
    std::array<Part, parts> parts_;
    int number_ = 0;
    Events events_;
    int losses_ = 0;
};
