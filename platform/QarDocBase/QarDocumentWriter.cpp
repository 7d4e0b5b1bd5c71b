#include "QarDocumentWriter.h"

#include "QarDocumentFile.h"
#include "QarSpecAttrKey.h"
#include "QarStartUps.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <filesystem>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

namespace
{
constexpr int Removed = -1; // in place of a quality

bool IsSame(const QarSpecEntry& a, const QarSpecEntry& b)
{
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
    : own_(document.Absent())
{
    for (const QarVar<QarContainer>& container : document.Containers()) Collect(*container);
    Write("QarDocument ");
    Write(QarDocumentFile::version);
    Write('\n');
    Write(document.IsA());
    Write(' ');
    Write(NumberOf(*document.Root()));
    Write('\n');
    WriteStartUps();
    WriteDeclarations();
    for (const Container& container : containers_) WriteContainer(container);
    WriteDocuments(path);
}

// Preparation

void QarDocumentWriter::Collect(const QarContainer& container)
{
    std::vector<int> numbers;
    const std::size_t first = features_.size();
    container.ForEach([&](const QarSpecObject& feature) {
        numbers.resize(feature.PlaceInContainer() + 1, -1);
        numbers.back() = static_cast<int>(features_.size());
        Collect(feature);
    });
    containers_.push_back({&container, std::move(numbers), first, features_.size()});
}

void QarDocumentWriter::Collect(const QarSpecObject& feature)
{
    const std::size_t first = values_.size();
    startUps_.emplace(feature.startUp_, 0);
    for (const QarSpecObject::Attribute& attribute : feature.OwnAttributes()) {
        if (!QarSpecAttrKey::IsStored(*attribute.key)) continue;
        if (IsAsAtFirst(attribute, feature.startUp_->Find(attribute.key))) continue;
        const int quality = attribute.isRemoved ? Removed : attribute.quality;
        values_.push_back({NumberOf(Declaration{attribute.key, quality}), &attribute});
    }
    features_.push_back({&feature, first, values_.size()});
}

bool QarDocumentWriter::IsAsAtFirst(const QarSpecObject::Attribute& attribute, const QarSpecObject::Attribute* initial)
{
    if (attribute.isRemoved || !initial) return attribute.isRemoved && !initial;
    return attribute.quality == initial->quality && IsSame(attribute.value, initial->value);
}

int QarDocumentWriter::NumberOf(const Declaration& declaration)
{
    const auto [found, isNew] = declarationNumbers_.emplace(declaration, declarations_.size());
    if (isNew) declarations_.push_back(declaration);
    return found->second;
}

int QarDocumentWriter::NumberOf(const QarSpecObject& feature) const
{
    if (feature.IsNull()) return -1;
    const auto found = std::ranges::find(containers_, feature.Container(), &Container::object);
    return found == containers_.end() ? -1 : found->numbers[feature.PlaceInContainer()];
}

// Tables, in the order of their names

void QarDocumentWriter::WriteStartUps()
{
    std::vector<const QarSpecObject*> sorted;
    for (const auto& [startUp, number] : startUps_) {
        if (QarStartUps::Find(startUp->GetType()) != startUp)
            QarDocumentFile::Fail("StartUpUnknown", {startUp->GetType()});
        sorted.push_back(startUp);
    }
    std::ranges::sort(sorted, {}, [](const QarSpecObject* startUp) { return std::string_view(startUp->IsA()); });
    for (std::size_t i = 0; i < sorted.size(); ++i) {
        startUps_[sorted[i]] = static_cast<int>(i);
        Write("startup ");
        Write(sorted[i]->IsA());
        Write('\n');
    }
}

void QarDocumentWriter::WriteDeclarations()
{
    std::vector<int> sorted(declarations_.size()), places(declarations_.size());
    for (std::size_t i = 0; i < sorted.size(); ++i) sorted[i] = static_cast<int>(i);
    std::ranges::sort(sorted, {}, [&](int i) {
        const auto& [key, quality] = declarations_[i];
        return std::tuple(key->GetName(), key->GetKind(), key->GetElementKind(), quality);
    });
    for (std::size_t i = 0; i < sorted.size(); ++i) {
        const auto& [key, quality] = declarations_[sorted[i]];
        places[sorted[i]] = static_cast<int>(i);
        Write("attribute ");
        for (const int number : {key->GetKind(), key->GetElementKind(), quality}) {
            Write(number);
            Write(' ');
        }
        WriteText(key->GetName());
        Write('\n');
    }
    for (Value& value : values_) value.declaration = places[value.declaration];
    for (const Feature& feature : features_)
        std::ranges::sort(values_.begin() + feature.first, values_.begin() + feature.end, {}, &Value::declaration);
}

// Other documents, in the order in which features refer to them.
void QarDocumentWriter::WriteDocuments(const QarUnicodeString& path)
{
    const std::filesystem::path folder = std::filesystem::path(path.CastToCharPtr()).parent_path();
    for (const QarAbsentFeatures* document : documents_) {
        const std::filesystem::path other = document->Path().CastToCharPtr();
        Write("document ");
        WriteText(other.lexically_relative(folder).c_str());
        Write('\n');
    }
}

// Features

void QarDocumentWriter::WriteContainer(const Container& container)
{
    Write("container ");
    Write(static_cast<int>(container.end - container.first));
    Write(' ');
    Write(container.object->IsA());
    Write('\n');
    for (std::size_t i = container.first; i < container.end; ++i) {
        WriteFeature(*features_[i].object);
        for (std::size_t value = features_[i].first; value < features_[i].end; ++value)
            WriteValue(*features_[i].object, values_[value]);
    }
}

void QarDocumentWriter::WriteFeature(const QarSpecObject& feature)
{
    Write('*');
    Write(startUps_[feature.startUp_]);
    Write(feature.isUpToDate_ ? " 1 " : " 0 ");
    Write(feature.stamp_);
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
    if (feature.displayName_ != feature.name_) writeName(':', feature.displayName_);
    if (feature.reference_ != feature.startUp_) {
        Write('^');
        WriteLink(*feature.reference_);
        Write('\n');
    }
    auto properties = feature.properties_;
    std::ranges::sort(properties);
    for (const auto& [name, value] : properties) {
        if (!value) continue;
        Write('%');
        Write(value);
        Write(' ');
        WriteText(name);
        Write('\n');
    }
}

void QarDocumentWriter::WriteValue(const QarSpecObject& owner, const Value& value)
{
    Write(value.declaration);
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
        WriteText(*text);
    } else if (const auto* feature = std::get_if<QarVar<QarSpecObject>>(&entry)) {
        if (owner.IsChild(*feature, attribute.key)) Write('+');
        WriteLink(**feature);
    } else {
        Write(entry.index() ? '~' : '-');
    }
}

void QarDocumentWriter::WriteLink(const QarSpecObject& feature)
{
    if (const int number = NumberOf(feature); number >= 0) return Write(number);
    const QarAbsentFeatures* place = feature.Container() ? &feature.Container()->Absent() : feature.AbsentFrom();
    if (!place || place == &own_) return Write('~');
    if (place->Path().GetLengthInChar()) {
        auto found = std::ranges::find(documents_, place);
        if (found == documents_.end()) found = documents_.insert(found, place);
        Write(static_cast<int>(found - documents_.begin()));
    }
    Write('@');
    Write(feature.uuid_);
}

// Values

void QarDocumentWriter::Write(int number)
{
    char digits[12];
    text_.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
}

void QarDocumentWriter::Write(double number)
{
    char digits[32];
    if (std::isfinite(number)) {
        text_.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
    } else {
        Write('#');
        text_.append(digits, std::to_chars(digits, std::end(digits), std::bit_cast<std::uint64_t>(number), 16).ptr);
    }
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
        U16_NEXT(units.data(), i, units.size(), code);
        if (code >= ' ' && code < 0x7F && code != '\\') {
            Write(static_cast<char>(code));
        } else if (code == '\n') {
            Write("\\n");
        } else if (code < ' ' || code == '\\' || U_IS_SURROGATE(code)) {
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
