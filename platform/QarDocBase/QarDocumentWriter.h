#pragma once

#include "QarDocument.h"

#include <string>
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
        std::size_t first, end; // of its values
    };
    struct Container {
        const QarContainer* object;
        std::vector<int> numbers; // of the features, by place
        std::size_t first, end;   // of the features
    };

    void Collect(const QarContainer& container);
    void Collect(const QarSpecObject& feature);
    static bool IsAsAtFirst(const QarSpecObject::Attribute& attribute, const QarSpecObject::Attribute* initial);
    int NumberOf(const Declaration& declaration);
    // -1 for a feature that is not in the document.
    int NumberOf(const QarSpecObject& feature) const;

    void WriteStartUps();
    void WriteDeclarations();
    void WriteDocuments(const QarUnicodeString& path);
    void WriteContainer(const Container& container);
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

    const QarAbsentFeatures& own_;
    std::string text_;
    std::vector<Container> containers_;
    std::vector<Feature> features_;
    std::vector<Value> values_;
    std::unordered_map<const QarSpecObject*, int> startUps_;
    std::vector<Declaration> declarations_;
    std::unordered_map<Declaration, int, Hash> declarationNumbers_;
    std::vector<const QarAbsentFeatures*> documents_; // others that features refer to
    QarUuid lastUuid_;
};
