#include "QarDocumentWriter.h"

#include "QarDocumentFile.h"
#include "QarSpecAttrKey.h"
#include "QarStartUps.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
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

QarDocumentWriter::QarDocumentWriter(const QarDocument& document)
{
    for (const QarVar<QarContainer>& container : document.Containers()) {
        std::vector<int>& numbers = numbers_.emplace_back(container, std::vector<int>()).second;
        container->ForEach([&](const QarSpecObject& feature) {
            numbers.resize(feature.placeInContainer_ + 1, -1);
            numbers.back() = static_cast<int>(features_.size());
            Collect(feature);
        });
    }
    Write("QarDocument ");
    Write(QarDocumentFile::version);
    Write('\n');
    Write(document.IsA());
    Write(' ');
    Write(NumberOf(*document.Root()));
    Write('\n');
    WriteStartUps();
    WriteDeclarations();

    std::size_t next = 0, value = 0;
    for (const auto& [container, numbers] : numbers_) {
        const auto count = std::ranges::count_if(numbers, [](int number) { return number >= 0; });
        Write("container ");
        Write(static_cast<int>(count));
        Write(' ');
        Write(container->IsA());
        Write('\n');
        for (const std::size_t end = next + count; next < end; ++next) {
            WriteFeature(*features_[next].object);
            for (; value < features_[next].end; ++value) WriteValue(*features_[next].object, values_[value]);
        }
    }
}

// Preparation

void QarDocumentWriter::Collect(const QarSpecObject& feature)
{
    startUps_.emplace(feature.startUp_, 0);
    for (const QarSpecObject::Attribute& attribute : feature.OwnAttributes()) {
        if (!QarSpecAttrKey::IsStored(*attribute.key)) continue;
        if (IsAsAtFirst(attribute, feature.startUp_->Find(attribute.key))) continue;
        const int quality = attribute.isRemoved ? Removed : attribute.quality;
        values_.push_back({NumberOf(Declaration{attribute.key, quality}), &attribute});
    }
    features_.push_back({&feature, values_.size()});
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
    const auto found = std::ranges::find(numbers_, feature.container_, [](const auto& own) { return own.first; });
    return found == numbers_.end() ? -1 : found->second[feature.placeInContainer_];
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
    auto begin = values_.begin();
    for (const Feature& feature : features_) {
        const auto end = values_.begin() + feature.end;
        std::ranges::sort(begin, end, {}, &Value::declaration);
        begin = end;
    }
}

// Features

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
    writeName(':', feature.displayName_);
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
    const int number = NumberOf(feature);
    if (number < 0)
        Write('~');
    else
        Write(number);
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
