#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

// What users expect of lists that hold parameters of several documents, while they change, undo, save, close and open
// these: the items of each list, and what relations compute from them.
class ExpectedLists
{
  public:
    // The user sets the first two. The others can be computed, each from such that stand before it here, in any
    // documents. The first two lists hold lengths, Outer holds such lists.
    enum Parameter { Width, Height, List, Joined, Outer, Sum, Deep, Check };
    static constexpr int parameters = 8, documents = 3;

    struct Place {
        int document;
        Parameter parameter;
    };
    static bool IsList(Place place) { return place.parameter >= List && place.parameter <= Outer; }
    // That of a parameter with this number.
    static Place PlaceOf(int number) { return {number % documents, Parameter(number / documents % parameters)}; }

    // A parameter as it is now, or a mere value.
    struct Content {
        int number = 0; // that no other parameter has; 0 for a mere value
        double value = 0;
        std::vector<Content> items = {};
        int keptIn = none; // the document that has a proxy or copy of it
    };
    static constexpr int none = -1;
    // None where nobody can say what is right.
    using Value = std::optional<Content>;
    using Compute = Value (*)(const Content&, const Content&);

    explicit ExpectedLists(const std::array<bool, documents>& areProducts) : areProducts_(areProducts) {}

    bool IsProduct(int document) const { return areProducts_[document]; }
    bool IsOpen(int document) const { return documents_[document].isOpen; }
    bool IsThere(Place place) const { return At(place).number; }
    bool IsComputed(Place place) const { return !!At(place).text; }
    Value ValueAt(Place place) const { return Read({At(place).number}); }
    std::size_t UndoSteps(int document) const { return documents_[document].past.size(); }

    // What users change. All that depends on it follows at once.

    void Set(Place place, double value);
    // The place may be free.
    void Make(Place place, double value);
    // With the formula that computes it. Who reads it goes on with a copy.
    void Delete(Place place);
    // Appending: puts more into the list each time the first input has another value.
    enum Effect { Computing, Appending };
    void Relate(Place place, Compute compute, const std::array<Place, 2>& inputs, Effect effect = Computing);
    void DeleteRelation(Place place);
    // Positions count from 0, without deleted items that may come back.
    void Insert(Place list, int position, Place item);
    void Replace(Place list, int position, Place item);
    void Remove(Place list, int position);
    void Empty(Place list);

    // False when nothing had changed.
    bool EndStep(int document);
    void DropStep(int document);
    bool Undo(int document) { return TakeBack(document, &Document::past, &Document::future); }
    bool Redo(int document) { return TakeBack(document, &Document::future, &Document::past); }

    void Save(int document);
    void Close(int document);
    void Open(int document);

  private:
    struct Text {
        Compute compute;
        std::array<int, 2> inputs; // their numbers
        Effect effect;
    };
    struct Entry {
        int number = 0; // 0 while there is none
        Value own = {}; // the items may have other values now
        std::shared_ptr<const Text> text = {};
        std::array<Value, 2> copies = {};       // of deleted inputs
        std::optional<double> appendedFor = {}; // the value of the first input
    };
    using Entries = std::array<Entry, parameters>;
    using Lengths = std::map<int, double>;
    struct Document {
        bool isOpen = true, isChanged = false;
        Entries entries = {}, settled = {}, saved = {}; // now, after the last step, in the file
        Lengths known = {}, savedKnown = {};            // the last values of others
        std::vector<Entries> past = {}, future = {};
    };

    const Entry& At(Place place) const { return documents_[place.document].entries[place.parameter]; }
    Entry& Change(Place place);
    int NewNumber(Place place) { return (++number_ * parameters + place.parameter) * documents + place.document; }
    const Entry* Find(int number) const;
    bool IsMissing(int number) const { return documents_[PlaceOf(number).document].isOpen && !Find(number); }
    bool LiesElsewhere(int document, const Content& content) const;
    // Lists don't show deleted items. Relations that fill them go on with the last values.
    bool IsShown(const Content& item) const { return !item.number || !IsMissing(item.number); }
    std::vector<Content>::iterator ItemAt(Place list, int position); // to change it
    // With the present values.
    Value Read(const Content& content) const;
    // As relations of the document name it.
    Content Refer(int document, int number) const;
    bool AdmitToProduct(int document, std::vector<Content>& items);
    Value ReadInput(int document, const Entry& reader, int input) const;
    Value Evaluate(int document, const Entry& entry);
    void KeepLastValues(std::vector<Content>& items) const;
    void Append(int document, Entry& entry);
    std::vector<Content> CopyForPart(int document, const std::vector<Content>& items) const;
    Value CopyFor(int document, const Entry& reader, int number);
    void ForgetCopiesIn(int document);
    bool MayHaveCopies(const Entry& entry) const; // of deleted inputs
    void Follow();
    static bool Holds(const Entries& entries, int number);
    void Exchange(Document& document, const Entries& next);
    bool TakeBack(int document, std::vector<Entries> Document::*from, std::vector<Entries> Document::*to);

    const std::array<bool, documents> areProducts_;
    std::array<Document, documents> documents_;
    int number_ = 0;
    Lengths deleted_;    // with their values at that moment
    std::set<int> gone_; // for a while, or when their document was closed: it may be that nobody has seen them return
};
