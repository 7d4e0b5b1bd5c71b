#pragma once

#include "QarDocument.h"

#include <string>
#include <unordered_map>

// Makes the text of a document, as QarDocumentFile.h tells. The same state gives the same text, however it was reached.
class QarDocumentWriter
{
  public:
    explicit QarDocumentWriter(const QarDocument& document);

    std::string Text() && { return std::move(text_); }

  private:
    // An attribute as features have it. Quality -1: as they don't have it, although their start-up does.
    struct Declaration {
        QarISpecAttrKey* key;
        int quality;

        friend bool operator==(const Declaration&, const Declaration&) = default;
    };
    struct Hash {
        std::size_t operator()(const Declaration& declaration) const
        {
            return std::hash<const void*>()(declaration.key) + declaration.quality;
        }
    };
    // What a line for an attribute tells.
    struct Value {
        int declaration;
        const QarSpecObject::Attribute* attribute;
    };
    struct Feature {
        const QarSpecObject* object;
        std::size_t end; // of its values
    };

    void Collect(const QarSpecObject& feature);
    static bool IsAsAtFirst(const QarSpecObject::Attribute& attribute, const QarSpecObject::Attribute* initial);
    int NumberOf(const Declaration& declaration);
    // -1 for a feature that is not in the document.
    int NumberOf(const QarSpecObject& feature) const;

    void WriteStartUps();
    void WriteDeclarations();
    void WriteFeature(const QarSpecObject& feature);
    void WriteValue(const QarSpecObject& owner, const Value& value);
    void WriteEntry(const QarSpecEntry& entry, const QarSpecObject& owner, const QarSpecObject::Attribute& attribute);
    void WriteLink(const QarSpecObject& feature);

    void Write(std::string_view text) { text_ += text; }
    void Write(char sign) { text_ += sign; }
    void Write(int number);
    void Write(double number);
    void Write(const QarUuid& uuid);
    void WriteText(const QarUnicodeString& text);

    std::string text_;
    std::vector<Feature> features_;
    std::vector<Value> values_;
    std::vector<std::pair<const QarContainer*, std::vector<int>>> numbers_; // of the features, by place
    std::unordered_map<const QarSpecObject*, int> startUps_;
    std::vector<Declaration> declarations_;
    std::unordered_map<Declaration, int, Hash> declarationNumbers_;
    QarUuid lastUuid_;
};
