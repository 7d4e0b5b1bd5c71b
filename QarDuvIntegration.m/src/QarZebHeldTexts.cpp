#include "QarZebHeldTexts.h"

#include "QarAscii.h"
#include "QarIAlias.h"
#include "QarISpecAttrAccess.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarZebParseException.h"
#include "QarZebSheet.h"
#include "QarZebSpecKeys.h"
#include "QarZebTermFactory.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <memory>
#include <string_view>

namespace
{
using View = std::u16string_view;

bool IsNumber(const QarUnicodeString& text)
{
    return QarZebValueServices::TypeOfValue(text) != QarParmDictionary::StringType;
}

// Words with a number behind them at most, such as "Design table.1".
bool IsPlainName(const QarUnicodeString& text)
{
    const View name = text.Units();
    for (std::size_t i = 0; i < name.size(); ++i) {
        const bool isBeforeNumber = name[i] == u'.' && i + 1 < name.size() && QarIsDigit(name[i + 1]);
        if (!isBeforeNumber && !QarIsOfName(name[i]) && name[i] != u' ' && name[i] < 0x80) return false;
    }
    return true;
}

// Whether it only declares arguments, which are shown with their action.
bool IsSignature(const QarUnicodeString& text)
{
    const QarZebTermFactory& parser = QarZebTermFactory::myFactory_;
    QarIZebSignature_var signature;
    const std::unique_ptr<QarZebParseError> mistake(parser.ParseSignature("Action", text, signature));
    return signature && parser.ComputeInternalSignature(signature) == text;
}

struct Place {
    View attribute;     // in which it is stored
    const char* member; // null where no text reads it, or where it is shown as what it is: a name, value or program
    bool (*saysNothing)(const QarUnicodeString& text) = &IsNumber;
};

constexpr Place places[] = {
    {u"paramcomment", "UserInfoComment"},
    {u"relcomment", "UserInfoComment"},
    {u"_Comment", "UserInfoComment"},
    {u"_URLs", "NamedURLs"},
    {u"_URLNames", "NamedURLs"},
    {u"authorizedTexts", "AuthorizedValues"},
    {u"sheetcopy", "SheetCopy"},
    {u"AddedByFormats", "SheetCopy", &IsPlainName},
    {u"signature", "Signature", &IsSignature},
    {u"associations", "Associations", &IsPlainName},
    {u"entryPoint", "EntryPoint", &IsPlainName},
    {u"event", "EventsToReact", &IsPlainName},
    {u"typeSource", "TypeSource", &IsPlainName},
    {u"Alias", nullptr},
    {u"ZebAliasName", nullptr},
    {u"text", nullptr},
    {u"body", nullptr},
    {u"param", nullptr},
    {u"scriptText", nullptr},
    {u"scriptArguments", nullptr},
    {u"bhvmyEvent", nullptr},
    {u"bhvAction", nullptr},
    {u"filepath", nullptr},
    {u"path", nullptr},
    {u"Headers", nullptr},
    {u"GivenDefaults", nullptr},
    {u"RangedColumns", nullptr},
    {u"_ColumnsOfDeleted", nullptr},
};

void Append(const QarUnicodeString& text, QarUnicodeString& all) { all += (all.GetLengthInChar() ? ", " : "") + text; }

// The others hold names of types and the like.
QarZebHeldText Read(const QarSpecObject::Attribute& attribute)
{
    const QarUnicodeString name = attribute.key->GetName();
    const auto* place = std::ranges::find(places, name.Units(), &Place::attribute);
    const bool isKnown = place != std::end(places);
    QarZebHeldText held{isKnown && place->member ? place->member : name, {}};
    if (attribute.isRemoved || (isKnown && !place->member)) return held;
    const auto saysNothing = isKnown ? place->saysNothing : &IsPlainName;
    attribute.value.ForEach([&](const QarSpecEntry& entry) {
        const auto* text = std::get_if<QarUnicodeString>(&entry);
        if (text && text->GetLengthInChar() && !saysNothing(*text)) Append(*text, held.text);
    });
    return held;
}

// Design tables are shown with the file of their sheet. Empty for such a one.
QarUnicodeString FileOfLoneSheet(QarZebSheet& sheet, const QarISpecObject_var& feature)
{
    const QarISpecAttrAccess_var owner = feature->GetFather();
    const bool isOfTable = owner && owner->GetSpecObject(QARZEB_SPECKEY_sheet) == feature;
    return isOfTable ? QarUnicodeString() : sheet.GetSourceFilePath();
}

// Empty where the document keeps them.
QarUnicodeString CellsInFile(QarZebSheet& sheet)
{
    QarUnicodeString texts;
    if (sheet.CopyMode()) return texts;
    const QarZebSheet::Table table = sheet.WholeCopy();
    for (const QarZebFilledCells::Cell& cell : table.cells)
        if (!IsNumber(cell.text)) Append(cell.text, texts);
    return texts;
}
} // namespace

std::vector<QarZebHeldText> QarZebHeldTexts(const QarISpecObject_var& feature)
{
    const QarSpecObject* stored = QarSpecObject::Of(feature);
    if (!stored) return {};
    const QarUnicodeString name = QarAliasOf(feature), id = stored->GetName();
    std::vector<QarZebHeldText> held;
    if (!IsPlainName(name)) held.push_back({"Name", name});
    if (!IsPlainName(id) && id != name) held.push_back({"Id", id});
    for (const QarSpecObject::Attribute& attribute : stored->OwnAttributes()) held.push_back(Read(attribute));
    if (const QarIZebSheet_var source = feature) {
        auto& sheet = *QarCast<QarZebSheet>(source);
        held.push_back({"FilePath", FileOfLoneSheet(sheet, feature)});
        held.push_back({"CellAsString", CellsInFile(sheet)});
    }
    std::erase_if(held, [](const QarZebHeldText& each) { return !each.text.GetLengthInChar(); });
    return held;
}
