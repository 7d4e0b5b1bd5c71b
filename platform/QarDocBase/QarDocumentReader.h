#pragma once

#include "QarDocument.h"

#include <array>
#include <string>
#include <string_view>

struct QarDocumentKind;

// Makes a document from its text, as QarDocumentFile.h tells. The text may contain anything: what doesn't fit raises an
// error with its line.
class QarDocumentReader
{
  public:
    // All but the last line of a file, and where that is.
    QarDocumentReader(const std::string& text, const QarUnicodeString& path);

    QarVar<QarDocument> Read();

  private:
    using Attribute = QarSpecObject::Attribute;

    // An attribute as features have it, still without value.
    struct Declaration {
        QarISpecAttrKey* key;
        std::uint8_t kind, quality;
        bool isList, isRemoved;
        int first;     // declaration of that key
        int user = -1; // the last feature that has the key, kept in the first one
    };
    // References are read when all features are there. Attribute -1: what the feature was copied from.
    struct Links {
        int feature;
        int attribute;
        const char* text;
    };
    // To a feature of another document.
    struct ForeignLink {
        int feature;
        QarISpecAttrKey* key;
        QarVar<QarSpecObject> target;
    };
    // Of texts that come again and again, such as types, features share one.
    struct RepeatedText {
        std::string_view source;
        QarUnicodeString text;
    };
    struct UuidRange {
        QarUuid first, last;
    };

    void ReadAll();
    void ReadKind();
    void ReadDeclaration();
    void ReadContainer();
    void ReadFeature(QarContainer& container);
    QarUuid ReadNextUuid();
    QarUuid ReadUuid();
    QarVar<QarSpecObject> FeatureFor(const QarUuid& uuid, QarMetaClass* type);
    void ReadAttribute(int feature);
    QarSpecEntry ReadValue(int kind);
    QarUnicodeString ReadFileName();
    void ReadLinks(const Links& links);
    QarSpecEntry ReadLink(const Links& links, int index);
    QarVar<QarSpecObject> ReadFeatureLink();
    void ReadDocument();
    QarUnicodeString FindFile(const QarStoredPlace& place);
    QarVar<QarSpecObject> ReadForeignFeature(QarAbsentFeatures* document);
    QarVar<QarSpecObject> FindIn(const QarDocument& document, const QarUuid& uuid);
    const QarVar<QarSpecObject>& Deleted();
    void CheckRoot();
    void CheckUuids();
    void CheckFathers();
    void SpreadMarks();

    // Pieces of a line
    void Expect(bool condition);
    bool Take(char sign);
    bool Take(std::string_view word);
    void SkipLine();
    // Up to the next blank, which it takes, too.
    std::string_view ReadWord();
    template <class Number, class... Format>
    Number ReadNumber(Format... format);
    int ReadInteger() { return ReadNumber<int>(); }
    QarUnicodeString ReadLine();
    // Up to the next tab or the end of the line.
    QarUnicodeString ReadText();
    QarUnicodeString DecodeText();
    char16_t ReadEscape();

    const char *begin_, *at_, *end_;   // the last one follows the end of a line
    QarVar<QarAbsentFeatures> absent_; // from the document, until now
    QarVar<QarAbsentFeatures> nameless_ = QarAbsentFeatures::Of("");
    const QarDocumentKind* kind_ = nullptr;
    QarVar<QarDocument> document_;
    int root_ = 0;
    std::vector<QarVar<QarSpecObject>> startUps_;
    std::vector<Declaration> declarations_;
    std::unordered_map<const QarISpecAttrKey*, int> firstDeclarations_;
    std::vector<QarVar<QarSpecObject>> features_;
    std::vector<QarVar<QarSpecObject>> returned_;      // those that others refer to
    std::vector<QarVar<QarAbsentFeatures>> documents_; // others
    std::unordered_map<const QarDocument*, std::unordered_map<QarUuid, QarSpecObject*, QarUuid::Hash>> byUuid_;
    std::vector<Attribute> attributes_; // of the feature that is being read
    std::vector<Links> links_;
    std::vector<ForeignLink> foreign_;
    std::vector<UuidRange> uuids_;
    QarVar<QarSpecObject> deleted_;     // stands for all that were deleted
    std::unique_ptr<char16_t[]> units_; // room for any text
    std::array<RepeatedText, 256> lastTexts_;
};
