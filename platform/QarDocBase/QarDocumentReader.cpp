/*
 * Builds a document from its text in one pass forward, then ties its features together. The
 * reading methods share the cursor at_: Take moves it only when the expected piece is there, and
 * Expect raises an error with the line where it stands. References are noted in links_ during the
 * pass, since they may name features that come later; ReadLinks goes back to them when features_
 * is complete. The checks run as soon as their data is there, and doubt about outdated features
 * crosses documents last. An object serves for one Read.
 */
#include "QarDocumentReader.h"

#include "QarDocumentFile.h"
#include "QarDocumentKind.h"
#include "QarFileId.h"
#include "QarKnownPlaces.h"
#include "QarListLevels.h"
#include "QarSession.h"
#include "QarSpecAttrKey.h"
#include "QarSpecUpdate.h"
#include "QarStartUps.h"

#include <bit>
#include <charconv>
#include <cstring>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

namespace
{
int DigitOf(char sign)
{
    if (sign >= '0' && sign <= '9') return sign - '0';
    return sign >= 'a' && sign <= 'f' ? sign - 'a' + 10 : -1;
}
} // namespace

// Keeps pointers into `text`, so the string must outlive the reader. A unit for each byte is
// enough room: 4 bytes of UTF-8 give at most 2 units, shorter characters give one, and so does an
// escape sequence of 2 or 5 characters.
QarDocumentReader::QarDocumentReader(const std::string& text, const QarUnicodeString& path)
    : begin_(text.data()),
      at_(begin_),
      end_(begin_ + text.size()),
      absent_(QarAbsentFeatures::Of(path)),
      units_(std::make_unique_for_overwrite<char16_t[]>(text.size()))
{
}

QarVar<QarDocument> QarDocumentReader::Read()
{
    try {
        ReadAll();
    } catch (...) {
        features_.clear();
        if (document_) document_->Discard();
        throw;
    }
    return document_;
}

void QarDocumentReader::ReadAll()
{
    // SkipLine and the loops that look for the end of a line don't test for end_, but rely on this
    // one.
    Expect(begin_ != end_ && end_[-1] == '\n');
    SkipLine(); // format and version
    ReadKind();
    while (Take("container ")) ReadContainer();
    while (Take("document ")) ReadDocument();
    Expect(at_ == end_);
    CheckRoot();
    CheckUuids();
    for (const Links& links : links_) ReadLinks(links);
    // Fathers are set by ReadLinks, so a loop can show only after it.
    CheckFathers();
    QarCheckListLevels(*document_);
    for (const QarVar<QarSpecObject>& feature : returned_) nameless_->GiveWay(*feature);
    QarKnownPlaces::ChangeMany();
    SpreadMarks();
}

void QarDocumentReader::ReadKind()
{
    kind_ = QarDocumentKind::Find(ReadWord());
    Expect(kind_);
    document_ = QarMake<QarDocument>(kind_->type, absent_);
    // Checked in CheckRoot, when the features are there.
    root_ = ReadInteger();
    Expect(Take('\n'));
}

void QarDocumentReader::ReadDeclaration()
{
    const int kind = ReadInteger();
    Expect(Take(' '));
    const int elementKind = ReadInteger();
    Expect(Take(' '));
    const int quality = ReadInteger();
    Expect(Take(' '));
    const bool isList = kind == TCList;
    // What the entries are decides how a list is read; isList keeps the difference.
    const int content = isList ? elementKind : kind;
    Expect(QarSpecContent::Of(content) != QarSpecContent::Unknown && quality >= -1 && quality <= UINT8_MAX);
    const QarISpecAttrKey_var key = QarSpecAttrKey::Get(ReadText(), kind, elementKind);
    Expect(QarSpecAttrKey::IsStored(*key) && Take('\n'));
    const bool isRemoved = quality < 0;
    // A key may be declared again, for instance with another quality. With the same key at 3 and
    // at 7, both have 3 as first, and ReadAttribute finds there whether a feature repeats it.
    const int first = firstDeclarations_.try_emplace(key, declarations_.size()).first->second;
    declarations_.push_back({key, static_cast<std::uint8_t>(content),
                             static_cast<std::uint8_t>(isRemoved ? 0 : quality), isList, isRemoved, first});
}

void QarDocumentReader::ReadContainer()
{
    const int count = ReadInteger();
    // A feature takes more than one byte, so a count above the bytes left is wrong, and must not
    // reach reserve.
    Expect(count >= 0 && count <= end_ - at_ && Take(' '));
    const QarUnicodeString name = ReadLine();
    Expect(!document_->FindContainer(name) && QarContainer::DeclareType(name.CastToCharPtr()));
    QarContainer& container = document_->AddContainer(name);
    features_.reserve(features_.size() + count);
    for (int i = 0; i < count; ++i) ReadFeature(container);
}

// Features

void QarDocumentReader::ReadFeature(QarContainer& container)
{
    // Declarations stand before the first feature that uses them. Their numbers run on from one
    // container to the next, as the lists are never cleared.
    while (Take("startup ")) {
        startUps_.push_back(QarStartUps::Find(ReadLine()));
        Expect(bool(startUps_.back()));
    }
    while (Take("attribute ")) ReadDeclaration();
    Expect(Take('*'));
    const int startUp = ReadInteger();
    Expect(startUp >= 0 && startUp < static_cast<int>(startUps_.size()) && Take(' '));
    const int state = ReadInteger();
    Expect(state >= 0 && state <= static_cast<int>(QarSpecState::InDoubt) && Take(' '));
    const auto stamp = ReadNumber<unsigned>();
    const QarUuid uuid = ReadNextUuid();

    const QarVar<QarSpecObject> feature = FeatureFor(uuid, startUps_[startUp]->GetMetaObject());
    // The number by which references name the feature, counted from 0 through all containers.
    const int number = static_cast<int>(features_.size());
    features_.push_back(feature);
    // The reference stays the start-up unless a line with ^ follows.
    feature->startUp_ = feature->reference_ = startUps_[startUp];
    feature->state_ = static_cast<QarSpecState>(state);
    feature->stamp_ = stamp;
    container.Enter(*feature);
    if (Take('.')) feature->name_ = ReadLine();
    if (Take(':')) feature->displayName_ = ReadLine();
    if (Take('^')) {
        links_.push_back({number, -1, at_});
        SkipLine();
    }
    while (Take('%')) {
        const int value = ReadInteger();
        Expect(Take(' '));
        const QarUnicodeString name = ReadLine();
        // Not kept as a property: it turns Outdated into Failed and is dropped in any other state.
        if (name != QarDocumentFile::hasFailed)
            feature->OwnProperty(name).value = value;
        else if (feature->state_ == QarSpecState::Outdated)
            feature->state_ = QarSpecState::Failed;
    }
    while (*at_ >= '0' && *at_ <= '9') ReadAttribute(number); // after the end there is a zero
    // Keeps the order, since links_ refers to attributes by index.
    feature->attributes_.assign(std::move_iterator(attributes_.begin()), std::move_iterator(attributes_.end()));
    attributes_.clear();
}

// The feature with that id: the one to which other documents refer already, or a new one.
QarVar<QarSpecObject> QarDocumentReader::FeatureFor(const QarUuid& uuid, QarMetaClass* type)
{
    QarVar<QarSpecObject> known = absent_->Find(uuid);
    if (!known) known = nameless_->Find(uuid);
    if (!known) {
        const auto made = QarMake<QarSpecObject>(type);
        made->uuid_ = uuid;
        return made;
    }
    // The object stays the same, so references from other documents hold. Its names, properties
    // and place are cleared here, its state and attributes overwritten by ReadFeature. The
    // incoming references stay, as SpreadMarks walks them.
    known->SetLateType(type);
    known->name_ = known->displayName_ = "";
    known->properties_.clear();
    known->father_ = nullptr;
    known->placeInContainer_ = -1;
    known->isListed_ = known->isLeftBehind_ = false;
    returned_.push_back(known);
    return known;
}

QarUuid QarDocumentReader::ReadNextUuid()
{
    // An entry of uuids_ is a run of ids: after 14, a feature without id gets 15 and only moves
    // the end of the run. A written id starts a new run.
    if (Take('\n')) {
        if (uuids_.empty()) uuids_.emplace_back(); // the writer counts from 0, too
        uuids_.back().last.CountOn();
    } else {
        Expect(Take(' '));
        const QarUuid uuid = ReadUuid();
        uuids_.push_back({uuid, uuid});
        Expect(Take('\n'));
    }
    return uuids_.back().last;
}

QarUuid QarDocumentReader::ReadUuid()
{
    QarUuid uuid;
    for (unsigned char& byte : uuid.bytes) {
        // The second digit is read only after a good first one, so at_ gets at most one past end_.
        // The digits 8d give 8 << 4 | 13, which is 141.
        const int high = DigitOf(*at_++), low = high < 0 ? high : DigitOf(*at_++);
        Expect(low >= 0);
        byte = static_cast<unsigned char>(high << 4 | low);
    }
    return uuid;
}

void QarDocumentReader::ReadAttribute(int feature)
{
    const int number = ReadInteger();
    Expect(number < static_cast<int>(declarations_.size()));
    const Declaration& declaration = declarations_[number];
    // Fails when the feature has the key already, even through another declaration.
    Expect(std::exchange(declarations_[declaration.first].user, feature) != feature);
    attributes_.push_back(
        {declaration.key, declaration.kind, declaration.isList, declaration.isRemoved, declaration.quality, 0, {}});
    QarSpecValue& value = attributes_.back().value;
    // Without a blank there is no value. A blank with nothing behind it gives an empty text, or a
    // list with one empty text.
    if (Take('\n')) return;
    Expect(!declaration.isRemoved && Take(' '));
    if (QarSpecContent::Of(declaration.kind) == QarSpecContent::Object) {
        links_.push_back({feature, static_cast<int>(attributes_.size()) - 1, at_});
        SkipLine();
    } else if (!declaration.isList) {
        const bool isFile = QarStoredPlace::IsNamedBy(*features_[feature], *declaration.key);
        value = isFile ? ReadFileName() : ReadValue(declaration.kind);
        Expect(Take('\n'));
    } else {
        do value.Insert(value.Size(), ReadValue(declaration.kind));
        while (Take('\t'));
        Expect(Take('\n'));
    }
}

QarSpecEntry QarDocumentReader::ReadValue(int kind)
{
    switch (QarSpecContent::Of(kind)) {
    case QarSpecContent::Number:
        return ReadInteger();
    case QarSpecContent::Real:
        // Hexadecimal digits after # are the bits of the double, so nothing gets lost in rounding:
        // #3ff0000000000000 is 1.
        return Take('#') ? std::bit_cast<double>(ReadNumber<std::uint64_t>(16)) : ReadNumber<double>();
    default:
        return ReadText();
    }
}

// References

void QarDocumentReader::ReadLinks(const Links& links)
{
    // Back to the noted place, so that an error gets the line of the reference.
    at_ = links.text;
    QarSpecObject& owner = *features_[links.feature];
    ++owner.version_;
    if (links.attribute < 0) {
        owner.reference_ = ReadFeatureLink();
    } else if (Attribute& attribute = owner.attributes_[links.attribute]; !attribute.isList) {
        attribute.value = ReadLink(links, 0);
    } else {
        int index = 0;
        // An entry without feature takes a place, too: with +1, - and +3, feature 1 gets place 0
        // and feature 3 place 2.
        do attribute.value.Insert(index, ReadLink(links, index));
        while (++index, Take('\t'));
    }
    Expect(Take('\n'));
}

QarSpecEntry QarDocumentReader::ReadLink(const Links& links, int index)
{
    if (Take('-')) return {};
    QarSpecObject& owner = *features_[links.feature];
    const Attribute& attribute = owner.attributes_[links.attribute];
    const bool isChild = Take('+');
    // Read to its end before the next return, so that the cursor stands at the tab or line end
    // that ReadLinks looks for.
    const QarVar<QarSpecObject> feature = ReadFeatureLink();
    // Whoever made the file wants the feature to change or delete something that isn't its own.
    if (feature->GetDocument() != document_ && QarSpecAttrKey::HoldsOwn(*attribute.key)) return {};
    if (isChild) {
        // A child has one father, in the same document. Loops are still possible here;
        // CheckFathers finds them.
        Expect(attribute.kind == TCComponent && !feature->father_ && feature->GetDocument() == document_);
        feature->father_ = &owner;
        feature->fatherKey_ = attribute.key;
        feature->placeInFather_ = index;
    }
    // A list of children holds nothing else: walks down the tree could go round for ever.
    Expect(isChild || !attribute.isList || attribute.kind != TCComponent || feature->IsNull());
    feature->references_.Add(&owner, attribute.key, attribute.quality);
    // A target without a document is left out. When its file is read later and FeatureFor finds it
    // again, that reader's SpreadMarks meets this reference from the other side.
    if (feature->GetDocument() && feature->GetDocument() != document_)
        foreign_.push_back({links.feature, attribute.key, feature});
    return feature;
}

QarVar<QarSpecObject> QarDocumentReader::ReadFeatureLink()
{
    if (Take('~')) return Deleted();
    if (Take('@')) return ReadForeignFeature(nullptr);
    const int number = ReadInteger();
    const bool isForeign = Take('@');
    // The @ decides what the number counts: 0 with @ and an id looks in documents_[0], 0 alone is
    // features_[0].
    Expect(number >= 0 && number < static_cast<int>(isForeign ? documents_.size() : features_.size()));
    return isForeign ? ReadForeignFeature(documents_[number]) : features_[number];
}

// Other files

QarUnicodeString QarDocumentReader::FindFile(const QarStoredPlace& place)
{
    const QarUnicodeString found = place.Find(absent_->Path());
    if (found.GetLengthInChar()) return found;
    const QarUnicodeString path = place.NearPath(absent_->Path());
    // Noted only when the whole path is known. The near path is returned either way, so that
    // references have a document to name.
    if (place.whole.GetLengthInChar()) document_->NoteMissingFile(path, place);
    return path;
}

// Without a tab, it is a whole path or the name that data management gave.
QarUnicodeString QarDocumentReader::ReadFileName()
{
    const QarUnicodeString name = ReadText();
    return Take('\t') ? FindFile({name, ReadText()}) : name;
}

void QarDocumentReader::ReadDocument()
{
    QarStoredPlace place{ReadText(), ""};
    if (Take('\t')) place.whole = ReadText();
    Expect(Take('\n'));
    // Added even when no file was found, because references count these lines. ReadForeignFeature
    // tells documents apart by the address of this object.
    documents_.push_back(QarAbsentFeatures::Of(QarFileId::RealPath(FindFile(place))));
}

// `document` null: looks for the feature in all open documents, first in those that have it, then in those that had it.
QarVar<QarSpecObject> QarDocumentReader::ReadForeignFeature(QarAbsentFeatures* document)
{
    const QarUuid uuid = ReadUuid();
    std::vector<QarVar<QarDocument>> open = QarSession::GetPtrSession()->Documents();
    open.push_back(document_); // a copy of it may refer to it
    for (const QarVar<QarDocument>& other : open) {
        if (document && document != &other->Absent()) continue;
        if (const QarVar<QarSpecObject> feature = FindIn(*other, uuid)) return feature;
    }
    if (document) return document->Get(uuid);
    for (const QarVar<QarDocument>& other : open)
        if (const QarVar<QarSpecObject> feature = other->Absent().Find(uuid)) return feature;
    return nameless_->Get(uuid);
}

QarVar<QarSpecObject> QarDocumentReader::FindIn(const QarDocument& document, const QarUuid& uuid)
{
    // Built at the first search in a document and then kept, so that further references don't walk
    // through all its features again. For document_ itself this needs all features to be read
    // before the first link.
    const auto [index, isNew] = byUuid_.try_emplace(&document);
    if (isNew)
        for (const QarVar<QarContainer>& container : document.Containers())
            container->ForEach([&](QarSpecObject& feature) { index->second.emplace(feature.uuid_, &feature); });
    const auto found = index->second.find(uuid);
    return found == index->second.end() ? NULL_var : QarVar<QarSpecObject>(found->second);
}

const QarVar<QarSpecObject>& QarDocumentReader::Deleted()
{
    if (!deleted_) {
        deleted_ = QarMake<QarSpecObject>(QarSpecObject::MetaObject());
        deleted_->EndComponent();
    }
    return deleted_;
}

// Checks

void QarDocumentReader::CheckRoot()
{
    // Fails without features, too, so there is a first container below.
    Expect(root_ >= 0 && root_ < static_cast<int>(features_.size()));
    const QarVar<QarSpecObject>& root = features_[root_];
    const QarContainer* container = document_->Containers().front();
    Expect(root->Container() == container && root->GetType() == kind_->root);
    Expect(container->IsA() == std::string_view(kind_->container));
    document_->SetRoot(root);
}

// No two features may have the same id.
void QarDocumentReader::CheckUuids()
{
    // Sorting puts the latest run out of its last place, so no id may be read after this.
    // Comparing runs is enough: 10 to 14 and 14 to 20 share an id, since 14 < 14 is false. A run
    // that ends below its start has counted past the highest id.
    std::ranges::sort(uuids_, {}, &UuidRange::first);
    for (std::size_t i = 0; i < uuids_.size(); ++i)
        Expect(uuids_[i].first <= uuids_[i].last && (i == 0 || uuids_[i - 1].last < uuids_[i].first));
}

// No feature may lie in a loop of fathers, or too deep.
void QarDocumentReader::CheckFathers()
{
    // In a loop the climb never ends by itself, but exceeds the limit and fails. Exactly `deepest`
    // fathers are still allowed.
    for (const QarSpecObject* feature : features_)
        for (int depth = 0; feature->father_; feature = feature->father_) Expect(++depth <= QarSpecObject::deepest);
}

// Puts in doubt what depends on an outdated feature of another document: either may have changed without the other.
void QarDocumentReader::SpreadMarks()
{
    // An input makes the owner depend on the feature, an output the feature on the owner, so the
    // doubt goes in opposite directions.
    const auto spread = [](QarSpecObject& owner, const QarISpecAttrKey_var& key, QarSpecObject& feature) {
        const int quality = owner.GetQuality(key);
        if (quality == QarSpecUpdate::Input && !QarSpecUpdate::IsUpToDate(feature)) QarSpecUpdate::Doubt(owner);
        if (quality == QarSpecUpdate::Output && !QarSpecUpdate::IsUpToDate(owner)) QarSpecUpdate::Doubt(feature);
    };
    // These are the references out of this document; the returned features have those into it.
    // References within it are left as the file tells.
    for (const auto& [owner, key, feature] : foreign_) spread(*features_[owner], key, *feature);
    for (const QarVar<QarSpecObject>& feature : returned_)
        feature->references_.ForEach([&](const QarIncomingReferences::Reference& reference) {
            const QarDocument* other = reference.owner->GetDocument();
            if (other && other != document_) spread(*reference.owner, reference.key, *feature);
        });
}

// Pieces of a line

void QarDocumentReader::Expect(bool condition)
{
    if (condition) return;
    // With at_ in the third line, two line ends lie before it, which gives 3. ReadUuid may have
    // left at_ one past end_, hence the limit.
    const auto line = std::count(begin_, std::min(at_, end_), '\n') + 1;
    QarDocumentFile::Fail("FileWrong", {QarNumberText(line)});
}

bool QarDocumentReader::Take(char sign)
{
    // Leaves the cursor alone when another sign is there, so callers can try one after the other.
    if (at_ == end_ || *at_ != sign) return false;
    ++at_;
    return true;
}

bool QarDocumentReader::Take(std::string_view word)
{
    if (!std::string_view(at_, end_).starts_with(word)) return false;
    at_ += word.size();
    return true;
}

// Needs a line end from at_ on. Callers are at the start of the text or behind a sign that can't
// be its last.
void QarDocumentReader::SkipLine() { at_ = static_cast<const char*>(std::memchr(at_, '\n', end_ - at_)) + 1; }

std::string_view QarDocumentReader::ReadWord()
{
    Expect(at_ != end_);
    const char* begin = at_;
    while (*at_ != '\n' && *at_ != ' ') ++at_;
    const std::string_view word(begin, at_);
    if (*at_ == ' ') ++at_;
    return word;
}

template <class Number, class... Format>
Number QarDocumentReader::ReadNumber(Format... format)
{
    Number number = 0;
    // Takes no leading blank or +, and reports what is out of range: 2147483648 fails as an int.
    const auto [end, error] = std::from_chars(at_, end_, number, format...);
    Expect(error == std::errc());
    at_ = end;
    return number;
}

QarUnicodeString QarDocumentReader::ReadLine()
{
    const QarUnicodeString text = ReadText();
    Expect(Take('\n'));
    return text;
}

QarUnicodeString QarDocumentReader::ReadText()
{
    const std::string_view source(at_, std::find_if(at_, end_, [](char sign) { return sign == '\n' || sign == '\t'; }));
    if (source.empty()) return {};
    // For "parts" the slot is (5 * 7 + 112 * 5 + 115) % 256 = 710 % 256 = 198. Texts with the same
    // slot replace each other, which costs only another decoding. An unused slot has an empty
    // source, which can't match here.
    RepeatedText& last = lastTexts_[(source.size() * 7 + source.front() * 5 + source.back()) % lastTexts_.size()];
    if (last.source == source)
        at_ += source.size();
    else
        last = {source, DecodeText()};
    return last.text;
}

QarUnicodeString QarDocumentReader::DecodeText()
{
    char16_t* unit = units_.get();
    for (; *at_ != '\n' && *at_ != '\t'; ++at_) {
        if (*at_ == '\\') {
            *unit++ = ReadEscape();
        } else if (static_cast<unsigned char>(*at_) < 0x80) {
            *unit++ = *at_;
        } else {
            int length = 0;
            UChar32 code = 0;
            U8_NEXT(at_, length, end_ - at_, code);
            Expect(code >= 0);
            int units = 0;
            U16_APPEND_UNSAFE(unit, units, code);
            unit += units;
            // The loop adds the last byte itself.
            at_ += length - 1;
        }
    }
    return QarUnicodeString(std::u16string_view(units_.get(), unit));
}

// Leaves `at_` on the last character of the escape sequence.
char16_t QarDocumentReader::ReadEscape()
{
    int unit = 0;
    // A backslash can't be the last character of the text, so there is one behind it.
    if (at_[1] == 'n') {
        ++at_;
        return u'\n';
    }
    for (int i = 0; i < 4; ++i) {
        // Four digits give one unit: 0009 is a tab, which would end the text if it stood there
        // unescaped. The end of the line is no digit, so a short sequence fails before the cursor
        // leaves the line.
        const int digit = DigitOf(*++at_);
        Expect(digit >= 0);
        unit = unit << 4 | digit;
    }
    return static_cast<char16_t>(unit);
}
