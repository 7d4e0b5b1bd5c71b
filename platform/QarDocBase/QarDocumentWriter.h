#pragma once

#include "QarDocument.h"

#include <deque>
#include <string>
#include <tuple>
#include <unordered_map>

// Makes the text of a document that is to be stored at that path, as QarDocumentFile.h tells. The same state gives the
// same text, however it was reached.
class QarDocumentWriter
{
  public:
    QarDocumentWriter(const QarDocument& document, const QarUnicodeString& path);

    std::string Text() && { return std::move(text_); }

  private:
    // An attribute as features have it. Quality -1: as they don't have it, although their start-up does.
    struct Declaration {
        QarISpecAttrKey* key;
        int quality;

        friend bool operator==(const Declaration&, const Declaration&) = default;
        friend bool operator<(const Declaration& a, const Declaration& b) { return a.Order() < b.Order(); }
        std::tuple<QarUnicodeString, int, int, int> Order() const
        {
            return {key->GetName(), key->GetKind(), key->GetElementKind(), quality};
        }
    };
    struct Hash {
        std::size_t operator()(const Declaration& declaration) const
        {
            return std::hash<const void*>()(declaration.key) + declaration.quality;
        }
    };
    // What a line for an attribute tells.
    struct Value {
        Declaration declaration;
        const QarSpecObject::Attribute* attribute;
        int number; // of the declaration
    };

    static bool IsAsAtFirst(const QarSpecObject::Attribute& attribute, const QarSpecObject::Attribute* initial);
    // -1 for a feature that is not in the document.
    int NumberOf(const QarSpecObject& feature) const;

    void WriteContainer(const QarContainer& container, const std::deque<int>& numbers);
    void WriteFeature(const QarSpecObject& feature);
    int WriteStartUp(const QarSpecObject& startUp);
    void WriteDeclarations();
    void WriteDocuments();
    void WriteFileName(const QarUnicodeString& name);
    void WritePlace(const QarUnicodeString& path);
    void WriteValue(const QarSpecObject& owner, const Value& value);
    void WriteEntry(const QarSpecEntry& entry, const QarSpecObject& owner, const QarSpecObject::Attribute& attribute);
    void WriteLink(const QarSpecObject& feature);

    void Write(std::string_view text) { text_ += text; }
    void Write(char sign) { text_ += sign; }
    template <class Number, class... Format>
    void WriteNumber(Number number, Format... format);
    void Write(int number);
    void Write(double number);
    void Write(const QarUuid& uuid);
    void WriteText(const QarUnicodeString& text);

    const QarDocument& document_;
    const QarUnicodeString path_;
    std::string text_;
    std::vector<std::pair<const QarContainer*, std::deque<int>>> features_; // their numbers, by place
    std::unordered_map<const QarSpecObject*, int> startUps_;
    std::unordered_map<Declaration, int, Hash> declarations_;
    std::vector<Value> values_;                       // of the feature that is being written
    std::vector<const QarAbsentFeatures*> documents_; // others that features refer to
    QarUuid lastUuid_;
};
