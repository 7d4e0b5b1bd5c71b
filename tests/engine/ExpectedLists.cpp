/*
 * Works out what the lengths and lists of several documents should hold after edits, relations,
 * undo, saving and closing. An edit changes an entry and then runs Follow, which evaluates the
 * relations of all open documents. Read gives the present value of a content, or none where it
 * can't be foretold, and that absence spreads through whatever depends on it. Steps and files work
 * with whole snapshots of the entries: Exchange puts one in place for undo and redo, Open for a
 * file.
 */
#include "ExpectedLists.h"

#include <algorithm>
#include <cmath>
#include <utility>

// What there is

const ExpectedLists::Entry* ExpectedLists::Find(int number) const
{
    // The number tells the document, but the entry may be gone or the document closed; both give
    // null.
    const Document& document = documents_[PlaceOf(number).document];
    const auto found = std::ranges::find(document.entries, number, &Entry::number);
    return document.isOpen && found != document.entries.end() ? &*found : nullptr;
}

// An entry that the document has itself is never elsewhere. Otherwise the keeper of a proxy
// decides, and only without one the home of the number. So a length of document 1 with a proxy in
// 0 lies elsewhere for 2, but not for 0. A plain value, with neither number nor keeper, lies
// nowhere else.
bool ExpectedLists::LiesElsewhere(int document, const Content& content) const
{
    if (content.number && PlaceOf(content.number).document == document && Find(content.number)) return false;
    if (content.keptIn != none) return content.keptIn != document;
    return content.number && PlaceOf(content.number).document != document;
}

ExpectedLists::Value ExpectedLists::Read(const Content& content) const
{
    Content present = content;
    if (content.keptIn != none && !documents_[content.keptIn].isOpen) return {};
    if (content.number) {
        if (const Entry* entry = Find(content.number)) {
            if (!entry->own) return {};
            present = {content.number, entry->own->value, entry->own->items, content.keptIn};
        } else {
            // Without an entry, only a proxy has a last value to fall back on, and lists have
            // none.
            if (content.keptIn == none || IsList(PlaceOf(content.number))) return {};
            const Lengths& known = documents_[content.keptIn].known;
            const auto last = known.find(content.number);
            // NaN stands for a last value that is unknown; Exchange enters it.
            if (last == known.end() || std::isnan(last->second)) return {};
            present.value = last->second;
        }
    }
    // Takes the items out and puts back those that are shown, each as it reads now. A single
    // unreadable one makes the whole list unknown.
    for (const Content& item : std::exchange(present.items, {})) {
        if (!IsShown(item)) continue;
        const bool isClosed = item.number && !documents_[PlaceOf(item.number).document].isOpen;
        if (isClosed && gone_.contains(item.number)) return {}; // it may be back
        const Value value = Read(item);
        if (!value) return {};
        present.items.push_back(*value);
    }
    return present;
}

// What users change

ExpectedLists::Entry& ExpectedLists::Change(Place place)
{
    // EndStep makes an undo step from this mark, so entries that a user edits have to be fetched
    // through here.
    documents_[place.document].isChanged = true;
    return documents_[place.document].entries[place.parameter];
}

void ExpectedLists::Set(Place place, double value)
{
    Change(place).own = Content{0, value};
    Follow();
}

void ExpectedLists::Make(Place place, double value)
{
    Change(place) = {NewNumber(place), Content{0, value}};
    Follow();
}

// As the items of a copy in a part: of what lies elsewhere, it keeps the value.
std::vector<ExpectedLists::Content> ExpectedLists::CopyForPart(int document, const std::vector<Content>& items) const
{
    std::vector<Content> copies;
    for (const Content& item : items)
        copies.push_back(LiesElsewhere(document, item) ? Content{0, item.value, CopyForPart(document, item.items)}
                                                       : item);
    return copies;
}

// Products know the last value of a length by its proxy. Lists may show more of a copy than they did, or other values:
// a part's have left out what lies elsewhere, and a product's may go on with the items themselves.
ExpectedLists::Value ExpectedLists::CopyFor(int document, const Entry& reader, int number)
{
    const auto isElsewhere = [&](const Content& content) { return LiesElsewhere(document, content); };
    // Works only while the parameter still has its entry, so Delete calls this before it empties
    // the place.
    Value copy = Read({number});
    if (!copy) return {};
    const bool isOriginalElsewhere = isElsewhere(*copy), isList = IsList(PlaceOf(number));
    if (isOriginalElsewhere && !isList && areProducts_[document]) return {};
    const bool mayShowOthers = isOriginalElsewhere || std::ranges::any_of(copy->items, isElsewhere);
    if (mayShowOthers && IsList(PlaceOf(reader.number))) return {};
    if (isOriginalElsewhere && !areProducts_[document])
        copy->items = CopyForPart(document, copy->items);
    else if (isOriginalElsewhere && !AdmitToProduct(document, copy->items))
        return {};
    KeepLastValues(copy->items);
    // No number but a keeper: by this, ForgetCopiesIn recognizes a copy.
    copy->number = 0;
    copy->keptIn = document;
    return copy;
}

void ExpectedLists::Delete(Place place)
{
    const int number = At(place).number;
    for (int i = 0; i < documents; ++i)
        for (Entry& entry : documents_[i].entries) {
            if (!documents_[i].isOpen) continue;
            for (int input = 0; entry.text && input < 2; ++input)
                if (entry.text->inputs[input] == number) entry.copies[input] = CopyFor(i, entry, number);
        }
    // Kept for Exchange, which needs it when a redo deletes the parameter again.
    if (const Value last = Read({number})) deleted_[number] = last->value;
    gone_.insert(number);
    // Asked before the entry is emptied, since the answer depends on its relation.
    const bool mayHaveCopies = At(place).text && MayHaveCopies(At(place));
    Change(place) = {};
    if (mayHaveCopies) ForgetCopiesIn(place.document);
    Follow();
}

void ExpectedLists::Relate(Place place, Compute compute, const std::array<Place, 2>& inputs, Effect effect)
{
    DeleteRelation(place);
    // A new Text each time, even for the same inputs: Exchange compares the pointers to tell
    // whether a relation is still the same one.
    Change(place).text = std::make_shared<Text>(Text{compute, {At(inputs[0]).number, At(inputs[1]).number}, effect});
    // Otherwise an appending relation would do nothing if its input had the value for which a
    // former one last appended.
    Change(place).appendedFor.reset();
    Follow();
}

// After an undo, it may have some that aren't known here.
bool ExpectedLists::MayHaveCopies(const Entry& entry) const
{
    for (int input = 0; entry.text && input < 2; ++input)
        if (entry.copies[input] || !Find(entry.text->inputs[input])) return true;
    return false;
}

void ExpectedLists::DeleteRelation(Place place)
{
    Entry& entry = Change(place);
    // Has to be asked before the text and the copies go, from which it is answered.
    const bool mayHaveCopies = MayHaveCopies(entry);
    entry.text.reset();
    entry.copies = {};
    if (mayHaveCopies) ForgetCopiesIn(place.document);
    Follow();
}

// Lists that the user edits, and copies of deleted ones, may have held those of a relation that goes.
void ExpectedLists::ForgetCopiesIn(int document)
{
    const auto isCopy = [&](const Content& item) { return !item.number && item.keptIn == document; };
    // Without its value the list reads as unknown, and so does what is computed from it.
    const auto forgetIfHolding = [&](Value& list) {
        if (list && std::ranges::any_of(list->items, isCopy)) list.reset();
    };
    const auto forgetIn = [&](Entries& entries) {
        for (Entry& other : entries) {
            if (!other.text) forgetIfHolding(other.own);
            for (Value& copy : other.copies) forgetIfHolding(copy);
        }
    };
    for (int i = 0; i < documents; ++i) {
        forgetIn(documents_[i].entries);
        if (i != document) forgetIn(documents_[i].saved); // the relation's own file has it, too
    }
}

void ExpectedLists::Empty(Place place)
{
    Change(place).own = Content();
    Follow();
}

std::vector<ExpectedLists::Content>::iterator ExpectedLists::ItemAt(Place list, int position)
{
    // Counts down over shown items only. With A, a hidden B and C, position 1 passes A, skips B
    // and finds C. A position equal to the number of shown items gives the end, where Insert
    // appends; Replace and Remove need an item that is there.
    const auto isThere = [&](const Content& item) { return IsShown(item) && !position--; };
    // Change marks the document here, on which Replace relies. The list's own value must be known.
    return std::ranges::find_if(Change(list).own->items, isThere);
}

void ExpectedLists::Insert(Place place, int position, Place item)
{
    Change(place).own->items.insert(ItemAt(place, position), Refer(place.document, At(item).number));
    Follow();
}

void ExpectedLists::Replace(Place place, int position, Place item)
{
    *ItemAt(place, position) = Refer(place.document, At(item).number);
    Follow();
}

void ExpectedLists::Remove(Place place, int position)
{
    Change(place).own->items.erase(ItemAt(place, position));
    Follow();
}

// Values

ExpectedLists::Content ExpectedLists::Refer(int document, int number) const
{
    const Place place = PlaceOf(number);
    // A product sees a length of another document through a proxy of its own, which can still tell
    // the last value when that document is closed. Parts, and references to lists, have no such
    // keeper.
    const bool hasProxy = areProducts_[document] && place.document != document && !IsList(place);
    return {number, 0, {}, hasProxy ? document : none};
}

// In the place of another product's proxies, the lists of a product hold its own. Two products may know different
// values of what is closed: nobody can say then which one is right.
bool ExpectedLists::AdmitToProduct(int document, std::vector<Content>& items)
{
    Lengths& known = documents_[document].known;
    for (Content& item : items) {
        if (!item.number || item.keptIn == none) continue;
        // Takes over the other product's last value unless this one knows one already. If it knows
        // 5 and the item brings 7, the result is false; if it knows none, 7 is entered. A NaN
        // equals nothing, so it gives false as well.
        if (!Find(item.number) && known.try_emplace(item.number, item.value).first->second != item.value) return false;
        // The value is dropped from the item, as Read finds it through the new proxy.
        item = Refer(document, item.number);
    }
    return true;
}

ExpectedLists::Value ExpectedLists::ReadInput(int document, const Entry& reader, int input) const
{
    const int number = reader.text->inputs[input];
    // A copy counts only while the input is missing; one that is back is read itself.
    return Read(IsMissing(number) && reader.copies[input] ? *reader.copies[input] : Refer(document, number));
}

// Of deleted parameters, in the place of what a relation knows of them.
void ExpectedLists::KeepLastValues(std::vector<Content>& items) const
{
    for (Content& item : items)
        if (item.number && IsMissing(item.number)) item = {0, item.value};
}

ExpectedLists::Value ExpectedLists::Evaluate(int document, const Entry& entry)
{
    const Value first = ReadInput(document, entry, 0), second = ReadInput(document, entry, 1);
    Value result = first && second ? entry.text->compute(*first, *second) : Value();
    if (!result) return {};
    // Such an item has no entry now and isn't known as deleted either, so nobody can tell what the
    // list will show.
    for (const Content& item : result->items)
        if (item.number && !Find(item.number) && gone_.contains(item.number) && !IsMissing(item.number)) return {};
    KeepLastValues(result->items);
    const auto isElsewhere = [&](const Content& item) { return LiesElsewhere(document, item); };
    const auto mayBeValue = [&](const Content& item) { return isElsewhere(item) && gone_.contains(item.number); };
    if (!areProducts_[document] && std::ranges::any_of(result->items, mayBeValue)) return {};
    // A part leaves out what lies elsewhere, while a product refers to it by proxies of its own.
    if (!areProducts_[document])
        std::erase_if(result->items, isElsewhere);
    else if (!AdmitToProduct(document, result->items))
        return {};
    return result;
}

void ExpectedLists::Append(int document, Entry& entry)
{
    const Value input = ReadInput(document, entry, 0);
    if (!input && IsMissing(entry.text->inputs[0])) entry.own.reset(); // it may have changed before it went
    const Value added = Evaluate(document, entry);
    // Follow runs after every edit, so without the last condition each edit would append again.
    // When the input goes from 1 to 2, the items are added once, and not again while it stays 2.
    if (!input || !added || entry.appendedFor == input->value) return;
    entry.appendedFor = input->value;
    if (entry.own) entry.own->items.insert(entry.own->items.end(), added->items.begin(), added->items.end());
}

void ExpectedLists::Follow()
{
    // A single pass: a relation sees new values only of what comes earlier in this order, so
    // inputs have to stand at lower parameters than the output they drive.
    for (int parameter = 0; parameter < parameters; ++parameter)
        for (int i = 0; i < documents; ++i) {
            Entry& entry = documents_[i].entries[parameter];
            if (!documents_[i].isOpen) continue;
            for (int input = 0; entry.text && input < 2; ++input)
                if (Find(entry.text->inputs[input])) entry.copies[input].reset(); // it is back
            if (entry.text && entry.text->effect == Appending)
                Append(i, entry);
            else if (entry.text)
                entry.own = Evaluate(i, entry);
            if (!entry.own || !entry.number) continue;
            // Read falls back on this value when the entry is gone or its document is closed.
            for (Document& other : documents_)
                if (other.isOpen) other.known[entry.number] = entry.own->value;
        }
}

// Steps

bool ExpectedLists::EndStep(int number)
{
    Document& document = documents_[number];
    const bool isChanged = std::exchange(document.isChanged, false);
    if (isChanged) {
        // The state after the last step is kept, not the present one, since that is where an undo
        // has to lead.
        document.past.push_back(document.settled);
        document.future.clear();
    }
    // Renewed without a change of its own, too: edits in other documents may have altered computed
    // entries through Follow.
    document.settled = document.entries;
    return isChanged;
}

void ExpectedLists::DropStep(int number)
{
    Document& document = documents_[number];
    document.isChanged = false;
    // Returns to the last settled state and leaves the lists of past and future steps alone.
    Exchange(document, Entries(document.settled));
}

bool ExpectedLists::TakeBack(int number, std::vector<Entries> Document::*from, std::vector<Entries> Document::*to)
{
    // Undoes with past and future as `from` and `to`, and redoes with the two swapped. Unfinished
    // changes become a step first, which clears the future, so a redo then finds nothing. With A
    // in the past and B present, an undo leaves A present and B in the future.
    EndStep(number);
    Document& document = documents_[number];
    if ((document.*from).empty()) return false;
    (document.*to).push_back(document.entries);
    const Entries next = std::move((document.*from).back());
    (document.*from).pop_back();
    Exchange(document, next);
    // Taken after Exchange, whose Follow may have computed other values than the snapshot had.
    document.settled = document.entries;
    return true;
}

bool ExpectedLists::Holds(const Entries& entries, int number)
{
    return std::ranges::any_of(entries, [&](const Entry& entry) {
        const auto isIt = [&](const Content& item) { return item.number == number; };
        return (entry.text && std::ranges::count(entry.text->inputs, number)) ||
               (entry.own && std::ranges::any_of(entry.own->items, isIt));
    });
}

// Copies of deleted inputs stay with relations that have the same text before and after it. Proxies of what is deleted
// again get its last value again.
void ExpectedLists::Exchange(Document& document, const Entries& next)
{
    const Entries before = std::exchange(document.entries, next);
    // The index comes from the address, so the document must be an element of documents_ and not a
    // copy.
    ForgetCopiesIn(static_cast<int>(&document - documents_.data())); // which may have gone, or come back
    for (int parameter = 0; parameter < parameters; ++parameter) {
        Entry& entry = document.entries[parameter];
        entry.copies = entry.text == before[parameter].text ? before[parameter].copies : decltype(entry.copies)();
        if (entry.appendedFor != before[parameter].appendedFor) entry.own.reset(); // nobody knows how often it follows
        // The NaN makes Read give nothing for the item until Follow enters a value from an open
        // entry.
        if (entry.own)
            for (const Content& item : entry.own->items)
                if (item.number && !Holds(before, item.number))
                    document.known[item.number] = NAN; // nor did it follow it
        // A length deleted at 5, brought back by undo and deleted again by redo is known as 5 once
        // more.
        const int former = before[parameter].number;
        if (const auto last = deleted_.find(former); !Find(former) && last != deleted_.end())
            for (Document& other : documents_)
                if (other.isOpen) other.known[former] = last->second;
    }
    Follow();
}

// Files

void ExpectedLists::Save(int number)
{
    Document& document = documents_[number];
    document.saved = document.entries;
    document.savedKnown = document.known;
}

void ExpectedLists::Close(int number)
{
    // Has to run while the document is open: afterwards Find gives null for all its numbers, and
    // present ones would count as gone, too.
    for (const Document& document : documents_)
        for (const auto& [known, value] : document.known)
            if (PlaceOf(known).document == number && !Find(known)) gone_.insert(known);
    ForgetCopiesIn(number);
    documents_[number].isOpen = false;
    Follow();
}

void ExpectedLists::Open(int number)
{
    Document& document = documents_[number];
    // Entries and known values start from the last Save, so later edits are lost. The steps of
    // past and future aren't given here and start empty.
    document = {true, false, document.saved, document.saved, document.saved, document.savedKnown, document.savedKnown};
    std::erase_if(document.known, [&](const auto& last) {
        return documents_[PlaceOf(last.first).document].isOpen &&
               !Find(last.first); // it may have changed before it went
    });
    Follow();
    // Follow may have computed new values, and the first undo has to lead back to these, not to
    // the ones in the file.
    document.settled = document.entries;
}
