/*
 * Works out which values parameters of several parts should have after changes, steps, closing and
 * opening. Changes mark their part and, where values can be affected, run Follow(), which computes
 * relations again in one pass and hands results on to the next part. Relations name inputs by
 * number, and each input remembers the value last read, so that a copy or proxy can replace what
 * is deleted or closed. EndStep() turns changes into a step; undo, redo and DropStep() put former
 * contents back through Exchange(), which keeps what was read from other parts meanwhile.
 */
#include "ExpectedParts.h"

#include <algorithm>
#include <utility>

ExpectedParts::ExpectedParts(const std::array<bool, parts>& areProducts) : areProducts_(areProducts)
{
    // Relate gives no number, so these places need one beforehand: HasProxy takes the reader's
    // part from it, and 0 would mean part 0. Part 0 gets 3, 6 and 9, part 1 gets 13, 16 and 19.
    for (int part = 0; part < parts; ++part)
        for (const Parameter relation : {Sent, Law, Check}) parts_[part].content[relation].number = NewNumber(part);
}

// Null when the content has no such parameter. Free places have number 0, so a search for 0 would
// find the first of these.
const ExpectedParts::Entry* ExpectedParts::Find(const Content& content, int number)
{
    const auto found = std::ranges::find(content, number, &Entry::number);
    return found == content.end() ? nullptr : &*found;
}

// Calls once per matching input, so a relation that reads the parameter twice has both inputs
// updated. Readers in closed parts are passed over.
template <class Call>
void ExpectedParts::ForEachReader(int number, Call call)
{
    for (Part& part : parts_)
        for (Entry& entry : part.content)
            if (part.isOpen && entry.text)
                for (std::size_t i = 0; i < entry.inputs.size(); ++i)
                    if (entry.text->inputs[i] == number) call(entry, entry.inputs[i]);
}

// Counts relations, not inputs: one that reads the parameter twice adds 1.
int ExpectedParts::CountReaders(Place place) const
{
    const int number = At(place).number;
    int readers = 0;
    for (const Part& part : parts_)
        for (const Entry& entry : part.content)
            readers += part.isOpen && entry.text && std::ranges::count(entry.text->inputs, number) > 0;
    return readers;
}

bool ExpectedParts::IsComputedBy(Place place, Compute compute, const std::array<Place, 2>& inputs) const
{
    const Text* text = At(place).text.get();
    const std::array numbers = {At(inputs[0]).number, At(inputs[1]).number};
    return text && text->compute == compute && text->inputs == numbers && !text->added;
}

bool ExpectedParts::IsComplete(const Entry& entry) const
{
    for (std::size_t i = 0; entry.text && i < entry.inputs.size(); ++i) {
        const int number = entry.text->inputs[i];
        const Part& other = parts_[PartOf(number)];
        if (!entry.inputs[i].isKept && !(other.isOpen && Find(other.content, number))) return false;
    }
    return true;
}

// Of a closed part nobody can say this, so its parameters don't count as missing.
bool ExpectedParts::IsMissing(int number) const
{
    const Part& part = parts_[PartOf(number)];
    return part.isOpen && !Find(part.content, number);
}

// Products read other documents through proxies, which go on with the last value.
bool ExpectedParts::HasProxy(const Entry& reader, int number) const
{
    const int part = PartOf(reader.number);
    return areProducts_[part] && part != PartOf(number);
}

// What users change

ExpectedParts::Entry& ExpectedParts::Change(Place place)
{
    // Setting the same value again also makes a step.
    parts_[place.part].isChanged = true;
    return parts_[place.part].content[place.parameter];
}

void ExpectedParts::Set(Place place, double value)
{
    Change(place).value = value;
    Follow();
}

void ExpectedParts::Make(Place place, double value)
{
    Change(place) = {NewNumber(place.part), value};
    Follow();
}

void ExpectedParts::Delete(Place place)
{
    Entry& deleted = Change(place);
    // Readers need the value before the entry is cleared, as Follow finds nothing under this
    // number afterwards. For proxies isKept stays as Follow has set it when it last read the
    // parameter.
    ForEachReader(deleted.number, [&](const Entry& reader, Input& input) {
        input.last = deleted.value;
        input.isKept |= !HasProxy(reader, deleted.number); // as a copy
    });
    deleted = {};
    Follow();
}

void ExpectedParts::Relate(Place place, Compute compute, const std::array<Place, 2>& inputs)
{
    Entry& entry = Change(place);
    // A new text even for the same formula, because Exchange compares the pointers to tell whether
    // a relation is still the same.
    entry.text = std::make_shared<Text>(Text{compute, {At(inputs[0]).number, At(inputs[1]).number}});
    entry.inputs = {};
    Follow();
}

void ExpectedParts::Extend(Place place)
{
    Entry& entry = Change(place);
    Text next = *entry.text;
    ++next.added;
    // No entry has the new number, so the copy stays when an undo in another part brings the
    // parameter back. Under the old number Follow would read that again. Proxies keep the number
    // to find their parameter later.
    for (std::size_t i = 0; i < next.inputs.size(); ++i)
        if (entry.inputs[i].isKept && !HasProxy(entry, next.inputs[i])) next.inputs[i] = NewNumber(place.part);
    entry.text = std::make_shared<Text>(next);
    Follow();
}

// The last value stays as one that the user sets, so nothing has to follow.
void ExpectedParts::DeleteRelation(Place place) { Change(place).text.reset(); }

// Values

void ExpectedParts::Follow()
{
    // Parameters are the outer loop because a relation may read earlier ones of later parts: Sum
    // in part 0 can need Joined of part 2. What Sent writes is also there before Law reads
    // Received.
    for (int parameter = 0; parameter < parameters; ++parameter)
        for (int part = 0; part < parts; ++part) {
            Entry& entry = parts_[part].content[parameter];
            if (!parts_[part].isOpen || !entry.text) continue;
            Part& receiver = parts_[ReceiverOf(part).part];
            const bool hasFollowed = Follow(entry, parameter != Sent || receiver.isOpen);
            if (parameter == Law && !hasFollowed) entry.value.reset();
            // While Sent merely waits for a closed part, the receiver keeps what it had. An
            // unknown value is passed on.
            if (parameter == Sent && (hasFollowed || !entry.value)) receiver.content[Received].value = entry.value;
        }
    NoteLosses();
}

// Two relations that read the same missing parameter count as 2, one that reads it twice as 1. The
// numbers become known after the loop over the entries, or the second relation would no longer
// count.
int ExpectedParts::NoteLosses()
{
    int unknown = 0;
    for (Part& part : parts_) {
        std::set<int> missing;
        for (const Entry& entry : part.content)
            for (std::size_t i = 0; part.isOpen && entry.text && i < entry.inputs.size(); ++i) {
                const int number = entry.text->inputs[i];
                const bool isKept = entry.inputs[i].isKept && HasProxy(entry, number);
                if (!isKept || !parts_[PartOf(number)].isOpen) continue;
                if (!IsMissing(number)) {
                    // It is back, so its next loss is news again.
                    part.knownLosses.erase(number);
                    continue;
                }
                const bool isRepeated = i && number == entry.text->inputs[0];
                unknown += !isRepeated && !part.knownLosses.contains(number);
                missing.insert(number);
            }
        part.knownLosses.merge(missing);
    }
    return unknown;
}

// Inputs are updated even when the value can't be computed, so a plain change counts as missed
// once and not again at the next call. Laws, lists and inputs without a value count as changed
// each time.
bool ExpectedParts::Follow(Entry& entry, bool hasOutput)
{
    bool isOneClosed = !hasOutput, isOneMissing = false, isOneChanged = false;
    for (std::size_t i = 0; i < entry.inputs.size(); ++i) {
        const int number = entry.text->inputs[i];
        const Part& other = parts_[PartOf(number)];
        Input& input = entry.inputs[i];
        if (!other.isOpen) {
            isOneClosed |= !input.isKept;
        } else if (const Entry* read = Find(other.content, number)) {
            const bool isLaw = read == &other.content[Law];
            const bool isList = read == &other.content[List] || read == &other.content[Joined]; // of other items
            isOneChanged |= isLaw || isList || !read->value || read->value != input.last;
            isOneMissing |= isLaw && !read->value; // what the law reads
            // Without a proxy isKept becomes false, which ends a copy as soon as its parameter is
            // back.
            input = {read->value, !isLaw && !isList && HasProxy(entry, number)};
        } else {
            isOneMissing |= !input.isKept;
        }
    }
    events_.missedChanges += isOneChanged && (isOneClosed || isOneMissing);
    events_.isOneMissing |= isOneMissing;
    // Where compute gives 5 and Extend was called once, the value becomes 6.
    const auto& [first, second] = entry.inputs;
    // A parameter is missing without a copy when it went while the relation's part was closed, or by undo and redo.
    // Nobody says then which value it had at last. While only a part is closed, the relation keeps its value.
    if (isOneMissing || (!isOneClosed && (!first.last || !second.last)))
        entry.value.reset();
    else if (!isOneClosed)
        entry.value = entry.text->compute(*first.last, *second.last) + entry.text->added;
    return !isOneClosed && !isOneMissing;
}

// Steps

bool ExpectedParts::EndStep(int number)
{
    Part& part = parts_[number];
    const bool isChanged = std::exchange(part.isChanged, false);
    if (isChanged) {
        part.past.push_back(part.settled);
        part.future.clear();
    }
    // Also without a step, since values may have followed other parts. The next undo then leads
    // back to these.
    part.settled = part.content;
    return isChanged;
}

void ExpectedParts::DropStep(int number)
{
    Part& part = parts_[number];
    part.isChanged = false;
    // The future stays, so what could be redone before the dropped changes still can.
    Exchange(part, Content(part.settled));
}

bool ExpectedParts::Undo(int part) { return TakeBack(part, &Part::past, &Part::future); }
bool ExpectedParts::Redo(int part) { return TakeBack(part, &Part::future, &Part::past); }

bool ExpectedParts::TakeBack(int number, std::vector<Content> Part::*from, std::vector<Content> Part::*to)
{
    // Unfinished changes become a step first: undo takes back just these, and redo then finds an
    // empty future.
    EndStep(number);
    Part& part = parts_[number];
    if ((part.*from).empty()) return false;
    (part.*to).push_back(part.content);
    const Content next = std::move((part.*from).back());
    (part.*from).pop_back();
    Exchange(part, next);
    part.settled = part.content;
    return true;
}

// What relations have read meanwhile stays known to those that have the same text before and after it.
void ExpectedParts::Exchange(Part& part, const Content& next)
{
    const Content before = std::exchange(part.content, next);
    part.content[Received].value.reset(); // until the other part writes it again
    for (int parameter = 0; parameter < parameters; ++parameter) {
        Entry& entry = part.content[parameter];
        const Entry& former = before[parameter];
        if (!entry.text) continue;
        const bool isSame = entry.text == former.text;
        // Follow computes it again if it can. While a part is closed it can't, and the value stays
        // unknown.
        if (!isSame || entry.value != former.value) entry.value.reset();
        for (std::size_t i = 0; i < entry.inputs.size(); ++i) {
            const int number = entry.text->inputs[i];
            Input& input = entry.inputs[i];
            if (&parts_[PartOf(number)] != &part) {
                input = isSame ? former.inputs[i] : Input();
            } else if (input.isKept) {
                // The copy may be too old. If Total was deleted at 5, came back by undo and then
                // followed another part to 7, redo brings a copy of 5 although 7 was last.
                const Entry* read = Find(before, number);
                if (read && read->value != input.last) input.last.reset();
            }
        }
    }
    Follow();
}

// Files

void ExpectedParts::Open(int number)
{
    Part& part = parts_[number];
    part = {true, false, part.saved, part.saved, part.saved, {}, {}, part.savedLosses, part.savedLosses};
    // Has to come before Follow, which notes the same losses as known and drops their count. Other
    // open parts are included, as they may read what this part's file doesn't have.
    losses_ += NoteLosses();
    for (Entry& entry : part.content)
        for (std::size_t i = 0; entry.text && i < entry.inputs.size(); ++i)
            if (HasProxy(entry, entry.text->inputs[i]) && IsMissing(entry.text->inputs[i]))
                entry.inputs[i].last.reset(); // it may have had another value when it went
    Follow();
    part.settled = part.content;
}
