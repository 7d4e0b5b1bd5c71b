/*
 * Turns a document into text, all of it in the constructor. It first numbers the features through
 * all containers, because a link may lead to a feature that is written later. Then come the
 * header, the containers with their features, and at the end the other documents, which are known
 * only after all links have been written. Start-ups and attributes get their numbers when a
 * feature first needs them. Wherever an order could depend on history, lists are sorted, so that
 * equal states give equal texts.
 */
#include "QarDocumentWriter.h"

#include "QarDocumentFile.h"
#include "QarFiles.h"
#include "QarSpecAttrKey.h"
#include "QarSpecUpdate.h"
#include "QarStartUps.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <climits>
#include <cmath>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

namespace
{
constexpr int Removed = -1; // in place of a quality

bool IsSame(const QarSpecEntry& a, const QarSpecEntry& b)
{
    // Comparing bits also makes a NaN equal to itself. With == an unchanged NaN would count as
    // different from that of the start-up.
    const auto* x = std::get_if<double>(&a);
    const auto* y = std::get_if<double>(&b);
    return x && y ? std::bit_cast<std::uint64_t>(*x) == std::bit_cast<std::uint64_t>(*y) : a == b; // -0 is not 0
}

bool IsSame(const QarSpecValue& a, const QarSpecValue& b)
{
    if (a.Size() != b.Size()) return false;
    for (int i = 0; i < a.Size(); ++i)
        if (!IsSame(*a.Find(i), *b.Find(i))) return false;
    return true;
}
} // namespace

QarDocumentWriter::QarDocumentWriter(const QarDocument& document, const QarUnicodeString& path)
    : document_(document), path_(path)
{
    QarSpecUpdate::SetWaitingMarks();
    int next = 0;
    for (const QarVar<QarContainer>& container : document.Containers()) {
        std::deque<int>& numbers = features_.emplace_back(container, std::deque<int>()).second;
        const bool hasProxies = container->IsA() == std::string_view("QarJuxProxyCont");
        const auto isStored = [&](const QarISpecProxy_var& proxy) { return !proxy || proxy->IsUsed(); };
        // Features without a number keep their place with -1, so that PlaceInContainer can serve
        // as index. Members A, null, B of the first container get 0, -1, 1, and the next container
        // goes on with 2.
        for (const QarVar<QarSpecObject>& feature : container->Members())
            numbers.push_back(feature && (!hasProxies || isStored(feature)) ? next++ : -1);
    }
    constexpr std::size_t usualLength = 100; // of a feature's lines
    text_.reserve(next * usualLength);
    Write("QarDocument ");
    Write(QarDocumentFile::version);
    Write('\n');
    Write(document.IsA());
    Write(' ');
    Write(NumberOf(*document.Root()));
    Write('\n');
    for (const auto& [container, numbers] : features_) WriteContainer(*container, numbers);
    WriteDocuments();
}

bool QarDocumentWriter::IsAsAtFirst(const QarSpecObject::Attribute& attribute, const QarSpecObject::Attribute* initial)
{
    // Without an initial attribute, only a removed one has nothing to tell. With an initial one, a
    // removal has to be written, while an attribute that is present is left out if quality and
    // value are both the same.
    if (attribute.isRemoved || !initial) return attribute.isRemoved && !initial;
    return attribute.quality == initial->quality && IsSame(attribute.value, initial->value);
}

int QarDocumentWriter::NumberOf(const QarSpecObject& feature) const
{
    if (feature.IsNull()) return -1;
    // The container is found by identity, so a feature of another document, or one without a
    // container, gets -1.
    const auto found = std::ranges::find(features_, feature.Container(), [](const auto& own) { return own.first; });
    return found == features_.end() ? -1 : found->second[feature.PlaceInContainer()];
}

void QarDocumentWriter::WriteContainer(const QarContainer& container, const std::deque<int>& numbers)
{
    Write("container ");
    // Counts what is really written: numbers 0, -1, 1 give 2.
    Write(static_cast<int>(std::ranges::count_if(numbers, [](int number) { return number >= 0; })));
    Write(' ');
    WriteText(container.IsA());
    Write('\n');
    for (std::size_t i = 0; i < numbers.size(); ++i)
        if (numbers[i] >= 0) WriteFeature(*container.Members()[i]);
}

void QarDocumentWriter::WriteFeature(const QarSpecObject& feature)
{
    values_.clear();
    for (const QarSpecObject::Attribute& attribute : feature.OwnAttributes()) {
        if (!QarSpecAttrKey::IsStored(*attribute.key)) continue;
        if (IsAsAtFirst(attribute, feature.startUp_->Find(attribute.key))) continue;
        values_.push_back({{attribute.key, attribute.isRemoved ? Removed : attribute.quality}, &attribute, 0});
    }
    // Both calls may write whole lines of their own, so they have to be done before the line of
    // the feature begins.
    const int startUp = WriteStartUp(*feature.startUp_);
    WriteDeclarations();
    Write('*');
    Write(startUp);
    Write(' ');
    const bool hasFailed = feature.state_ == QarSpecState::Failed;
    // A failure is stored as Outdated, together with the property hasFailed that is added below.
    Write(static_cast<int>(hasFailed ? QarSpecState::Outdated : feature.state_));
    Write(' ');
    WriteNumber(feature.stamp_);
    // A uuid that follows directly on that of the feature before is left out. The comparison needs
    // the counted value, and the assignment below starts a new run from the uuid that was written.
    lastUuid_.CountOn();
    if (lastUuid_ != feature.uuid_) {
        Write(' ');
        Write(lastUuid_ = feature.uuid_);
    }
    Write('\n');
    const auto writeName = [&](char sign, const QarUnicodeString& name) {
        if (!name.GetLengthInChar()) return;
        Write(sign);
        WriteText(name);
        Write('\n');
    };
    writeName('.', feature.name_);
    writeName(':', feature.displayName_);
    if (feature.reference_ != feature.startUp_) {
        Write('^');
        WriteLink(*feature.reference_);
        Write('\n');
    }
    // A sorted copy: the feature stays as it is, and the order in which properties were set
    // doesn't show. Those with value 0 are left out.
    auto properties = feature.properties_;
    if (hasFailed) properties.push_back({QarDocumentFile::hasFailed, 1});
    std::ranges::sort(properties, [](const auto& a, const auto& b) { return a.name < b.name; });
    for (const auto& [name, value, keptIn] : properties) {
        if (!value) continue;
        Write('%');
        Write(value);
        Write(' ');
        WriteText(name);
        Write('\n');
    }
    for (const Value& value : values_) WriteValue(feature, value);
}

// Start-ups and attributes are declared before the first feature that uses them, and numbered in this order.

int QarDocumentWriter::WriteStartUp(const QarSpecObject& startUp)
{
    // The size is taken before the insertion, so the first start-up gets 0.
    const auto [known, isNew] = startUps_.emplace(&startUp, startUps_.size());
    if (!isNew) return known->second;
    // The file names a start-up only by its type, so the type has to lead back to this very
    // object.
    if (QarStartUps::Find(startUp.GetType()) != &startUp) QarDocumentFile::Fail("StartUpUnknown", {startUp.GetType()});
    Write("startup ");
    WriteText(startUp.IsA());
    Write('\n');
    return known->second;
}

void QarDocumentWriter::WriteDeclarations()
{
    constexpr int unknown = INT_MAX;
    for (Value& value : values_) {
        const auto known = declarations_.find(value.declaration);
        value.number = known == declarations_.end() ? unknown : known->second;
    }
    // Known declarations come first by number, new ones last by name, kinds and quality. If 2 and
    // 4 are known and seven are declared, new attributes B and A give the order 2, 4, A as 7, B as
    // 8. The order in which the feature got them has no influence.
    std::ranges::sort(values_, [](const Value& a, const Value& b) {
        return a.number != b.number ? a.number < b.number : a.declaration < b.declaration;
    });
    for (Value& value : values_) {
        if (value.number != unknown) continue;
        value.number = static_cast<int>(declarations_.size());
        declarations_.emplace(value.declaration, value.number);
        const auto& [key, quality] = value.declaration;
        Write("attribute ");
        for (const int number : {key->GetKind(), key->GetElementKind(), quality}) {
            Write(number);
            Write(' ');
        }
        WriteText(key->GetName());
        Write('\n');
    }
}

// Values

void QarDocumentWriter::WriteValue(const QarSpecObject& owner, const Value& value)
{
    Write(value.number);
    // A blank follows the number and tabs stand between entries: attribute 3 with 5 and 6 gives "3
    // 5", a tab and "6".
    char separator = ' ';
    value.attribute->value.ForEach([&](const QarSpecEntry& entry) {
        Write(std::exchange(separator, '\t'));
        WriteEntry(entry, owner, *value.attribute);
    });
    Write('\n');
}

void QarDocumentWriter::WriteEntry(const QarSpecEntry& entry, const QarSpecObject& owner,
                                   const QarSpecObject::Attribute& attribute)
{
    if (const auto* number = std::get_if<int>(&entry)) {
        Write(*number);
    } else if (const auto* real = std::get_if<double>(&entry)) {
        Write(*real);
    } else if (const auto* text = std::get_if<QarUnicodeString>(&entry)) {
        QarStoredPlace::IsNamedBy(owner, *attribute.key) ? WriteFileName(*text) : WriteText(*text);
    } else if (const auto* feature = std::get_if<QarVar<QarSpecObject>>(&entry)) {
        // The plus marks a child of the owner that is written in this document, as opposed to a
        // mere reference.
        if (owner.IsChild(*feature, attribute.key) && NumberOf(**feature) >= 0) Write('+');
        WriteLink(**feature);
    } else {
        Write(entry.index() ? '~' : '-');
    }
}

void QarDocumentWriter::WriteLink(const QarSpecObject& feature)
{
    if (const int number = NumberOf(feature); number >= 0) return Write(number);
    // A feature in a container belongs to that container's document; any other tells itself where
    // it is absent from. Without such a place, or if it is this document, the link is written as
    // "~". Otherwise it is the index of the document, "@" and the uuid, such as 2@ for the third
    // one. Without a path the index is missing.
    const QarAbsentFeatures* place = feature.Container() ? &feature.Container()->Absent() : feature.AbsentFrom();
    if (!place || place == &document_.Absent()) return Write('~');
    if (place->Path().GetLengthInChar()) {
        auto found = std::ranges::find(documents_, place);
        if (found == documents_.end()) found = documents_.insert(found, place);
        Write(static_cast<int>(found - documents_.begin()));
    }
    Write('@');
    Write(feature.uuid_);
}

// Other documents, in the order in which features refer to them.
void QarDocumentWriter::WriteDocuments()
{
    for (const QarAbsentFeatures* document : documents_) {
        Write("document ");
        WritePlace(document->Path());
        Write('\n');
    }
}

// A name that is no path comes from data management, and is written as it is.
void QarDocumentWriter::WriteFileName(const QarUnicodeString& name)
{
    const bool isPath = name[0] == '/' || QarFileAccess(name, 0) == 0;
    isPath ? WritePlace(name) : WriteText(name);
}

void QarDocumentWriter::WritePlace(const QarUnicodeString& path)
{
    const auto missing = document_.MissingFiles().find(path);
    // While a file is still missing, its place is written as it was read, since working it out
    // anew for path_ could lose where it was expected. Once the file is there again, the place is
    // made afresh.
    const bool isAsRead = missing != document_.MissingFiles().end() && QarFileAccess(path, 0) != 0;
    const QarStoredPlace place = isAsRead ? missing->second : QarStoredPlace::Of(path, path_);
    WriteText(place.near);
    Write('\t');
    WriteText(place.whole);
}

// Pieces of a line

template <class Number, class... Format>
void QarDocumentWriter::WriteNumber(Number number, Format... format)
{
    // Long enough for each use: a 32-bit int takes up to 11 characters, a double in its shortest
    // exact form 24, and 64 bits in hexadecimal 16.
    char digits[32];
    text_.append(digits, std::to_chars(digits, std::end(digits), number, format...).ptr);
}

void QarDocumentWriter::Write(int number) { WriteNumber(number); }

void QarDocumentWriter::Write(double number)
{
    if (std::isfinite(number)) return WriteNumber(number);
    // Infinity and NaN are kept by their bits, so sign and payload survive: infinity is
    // #7ff0000000000000.
    Write('#');
    WriteNumber(std::bit_cast<std::uint64_t>(number), 16);
}

void QarDocumentWriter::Write(const QarUuid& uuid)
{
    constexpr char digits[] = "0123456789abcdef";
    for (const unsigned char byte : uuid.bytes) {
        Write(digits[byte >> 4]);
        Write(digits[byte & 15]);
    }
}

void QarDocumentWriter::WriteText(const QarUnicodeString& text)
{
    const std::u16string_view units = text.Units();
    for (std::size_t i = 0; i < units.size();) {
        char32_t code;
        // Joins a surrogate pair into one code and moves i past it. Half a pair comes out as it
        // is, and is escaped below because UTF-8 has no form for it.
        U16_NEXT(units.data(), i, units.size(), code);
        if (code >= ' ' && code < 0x7F && code != '\\') {
            Write(static_cast<char>(code));
        } else if (code == '\n') {
            Write("\\n");
        } else if (code < ' ' || code == '\\' || U_IS_SURROGATE(code)) {
            // Control characters are escaped since tabs and line ends structure the file: a tab
            // becomes \0009, a backslash \005c. Codes here stay below 0xE000, so four digits
            // suffice and the buffer has room to spare.
            char digits[8];
            text_.append(digits, std::snprintf(digits, sizeof digits, "\\%04x", static_cast<unsigned>(code)));
        } else {
            char bytes[U8_MAX_LENGTH];
            int length = 0;
            U8_APPEND_UNSAFE(bytes, length, code);
            text_.append(bytes, length);
        }
    }
}
