/*
 * Plays through how documents find each other and their sheets after saving, copying, removing and
 * opening in other folders, and which values they then show. Documents name others by an index
 * into files_, whose paths change when a document gets another file. Save() turns the indexes into
 * places, relative and whole, and Open() turns these into new indexes. Values follow when
 * Compute() runs, which Save() does first so that the file gets the present ones.
 */
#include "ExpectedProject.h"

#include <algorithm>

using Path = ExpectedProject::Path;

namespace
{
// Or the path itself.
bool IsBelow(const Path& path, const Path& folder) { return std::ranges::mismatch(folder, path).in1 == folder.end(); }

// Entries that exist at the target are overwritten.
template <class Value>
void CopyBelow(std::map<Path, Value>& files, const Path& from, const Path& to)
{
    // Collected first, because a folder may be copied into itself: from a to a/b, the loop would
    // meet the new a/b/x and go on with a/b/b/x.
    std::map<Path, Value> copies;
    // The path itself has "." as its relative path, so it needs a case of its own.
    for (const auto& [path, value] : files)
        if (IsBelow(path, from)) copies[path == from ? to : to / path.lexically_relative(from)] = value;
    for (auto& [path, value] : copies) files[path] = value;
}
} // namespace

// Documents

ExpectedProject::Document& ExpectedProject::Make(char letter, bool isProduct, const Path& sheet)
{
    Document& document = documents_.emplace_back(Document{letter, isProduct, Nameless(letter), sheet, {}});
    document.content.values.fill(1);
    return document;
}

const ExpectedProject::Document* ExpectedProject::FindOpen(const Path& file) const
{
    const auto found = std::ranges::find(documents_, file, &Document::file);
    return found == documents_.end() ? nullptr : &*found;
}

ExpectedProject::Document& ExpectedProject::Open(const Path& file)
{
    // A copy, so the file stays as it was saved. Throws when there is no such file.
    Stored stored = stored_.at(file);
    Document& document = stored.document;
    // Find needs the new folder and notes what it misses, so the file is set and the old notes are
    // cleared before it runs.
    document.file = file;
    document.missing.clear();
    document.sheet = Find(stored.sheet, document);
    // Those who read from a document without a file go on with this one.
    for (File& other : files_)
        if (other.path == Nameless(document.letter)) other.path = file;

    // Numbers in the file are from the time of saving. With 5 files known now, the first one
    // stored gets 5, the next 6. Inputs in other files must come from Refer, which enters them in
    // known, as Save takes the numbers from there.
    std::map<int, int> numbers = {{sameFile, sameFile}};
    for (const auto& [number, place] : stored.files) {
        const char letter = files_[number].letter;
        // Two files may have become one, but what was known of each stays.
        numbers[number] = static_cast<int>(files_.size());
        files_.push_back({letter, place.whole.empty() ? FirstOf(letter) : Find(place, document)});
    }
    for (Relation& relation : document.content.relations)
        for (Source& input : relation.inputs) input.file = numbers[input.file];
    std::map<Source, double> known;
    document.content.used.clear();
    for (const auto& [source, value] : document.known) {
        const Source next{numbers[source.file], source.parameter};
        document.content.used.insert(next);
        known[next] = value;
    }
    document.known = known;
    return documents_.emplace_back(document);
}

// A document that had no file yet is the first one with its letter that is open, or opened later.
Path ExpectedProject::FirstOf(char letter) const
{
    const auto open = std::ranges::find(documents_, letter, &Document::letter);
    return open == documents_.end() ? Nameless(letter) : open->file;
}

// Those who read from an open document go on with it when it gets another file.
void ExpectedProject::Save(Document& document, const Path& file)
{
    // Brings known up to date, which is all that a product has of closed documents later.
    Compute();
    document.sheet = SheetOf(document);
    Stored stored{document, PlaceOf(document.sheet, document, file.parent_path()), {}};
    for (const auto& [source, value] : document.known)
        stored.files[source.file] = PlaceOf(files_[source.file].path, document, file.parent_path());
    stored_[file] = stored;
    // Compares with the former path, so it must run before the document gets the new one.
    for (File& other : files_)
        if (other.path == document.file) other.path = file;
    document.file = file;
}

void ExpectedProject::Close(const Document& document)
{
    // Compares addresses, so another document with the same content stays.
    documents_.remove_if([&](const Document& each) { return &each == &document; });
}

// Values

const double* ExpectedProject::FindValue(const Document& document, const Source& source) const
{
    // An open document goes before the last known value. Null means that a document which is no
    // product can't read the source now.
    if (source.file == sameFile) return &document.content.values[source.parameter];
    if (const Document* other = FindOpen(files_[source.file].path)) return &other->content.values[source.parameter];
    return document.isProduct ? &document.known.at(source) : nullptr;
}

void ExpectedProject::Compute()
{
    // Parameters are the outer loop, so that inputs which stand before their reader are ready in
    // whichever document they lie. A relation with an unreadable input keeps its value.
    for (int parameter = Total; parameter < parameters; ++parameter)
        for (Document& document : documents_) {
            const auto& [compute, inputs] = document.content.relations[parameter];
            const double *first = FindValue(document, inputs[0]), *second = FindValue(document, inputs[1]);
            if (first && second) document.content.values[parameter] = compute(*first, *second);
        }
    // A second pass, since known has to get the final values.
    for (Document& document : documents_)
        for (const Source& source : document.content.used)
            if (const double* present = FindValue(document, source)) document.known[source] = *present;
}

ExpectedProject::Source ExpectedProject::Refer(Document& document, const Document& other, int parameter)
{
    if (&document == &other) return {sameFile, parameter};
    const Source source{NumberOf(other.letter, other.file), parameter};
    document.content.used.insert(source);
    // Known at once, so a product can still read it if the other document closes before the next
    // Compute.
    document.known[source] = other.content.values[parameter];
    return source;
}

Path ExpectedProject::SheetOf(const Document& document) const
{
    // A sheet that is gone is replaced by one of the same name in the document's folder. Without
    // such a sheet the old path stays.
    const Path beside = document.file.parent_path() / document.sheet.filename();
    return !IsThere(document.sheet) && IsThere(beside) ? beside : document.sheet;
}

void ExpectedProject::ReadSheet(Document& document)
{
    Content& content = document.content;
    document.sheet = SheetOf(document);
    content.rows = sheets_.at(document.sheet);
    // Rows count from 1, and 0 means none. With row 3 of a sheet that has 2 rows, Size keeps its
    // value.
    if (content.row && content.row <= std::ssize(content.rows)) content.values[Size] = content.rows[content.row - 1];
}

// Files

int ExpectedProject::NumberOf(char letter, const Path& file)
{
    const auto found = std::ranges::find(files_, file, &File::path);
    // The position is the number that sources hold, so entries must keep their order.
    if (found != files_.end()) return static_cast<int>(found - files_.begin());
    files_.push_back({letter, file});
    return static_cast<int>(files_.size()) - 1;
}

// What is still missing may be found from the next place.
ExpectedProject::Place ExpectedProject::PlaceOf(const Path& file, const Document& document, const Path& folder) const
{
    // An empty place stands for a document without a file, which Open looks up by its letter.
    if (!file.has_parent_path()) return {};
    const auto missing = document.missing.find(file);
    // The path is then a mere guess by Find, so the place it came from is saved again.
    if (missing != document.missing.end() && !IsThere(file)) return missing->second;
    // From /p/b, the file /p/a/x is stored as ../a/x and as /p/a/x.
    return {file.lexically_relative(folder), file};
}

Path ExpectedProject::Find(const Place& place, Document& document) const
{
    // The relative place comes first, so documents copied together from /p to /q read each other
    // in /q and not the originals in /p.
    const Path folder = document.file.parent_path(), near = (folder / place.near).lexically_normal();
    for (const Path& path : {near, place.whole, folder / place.whole.filename()})
        if (IsThere(path)) return path;
    // PlaceOf looks this up by the path returned here.
    document.missing[near] = place;
    return near;
}

std::vector<Path> ExpectedProject::Files() const
{
    std::vector<Path> files;
    for (const auto& [path, stored] : stored_) files.push_back(path);
    return files;
}

void ExpectedProject::Copy(const Path& from, const Path& to)
{
    CopyBelow(stored_, from, to);
    CopyBelow(sheets_, from, to);
}

void ExpectedProject::Remove(const Path& path)
{
    // Open documents stay open when their files go.
    const auto isBelow = [&](const auto& file) { return IsBelow(file.first, path); };
    std::erase_if(stored_, isBelow);
    std::erase_if(sheets_, isBelow);
}
