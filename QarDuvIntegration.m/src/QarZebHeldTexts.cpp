#include "QarZebHeldTexts.h"

#include "QarAscii.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIDesignTable.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarZebParseException.h"
#include "QarZebSheet.h"
#include "QarZebTermFactory.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <memory>
#include <string_view>

namespace
{
using View = std::u16string_view;

// Numbers, and words with a number behind them at most, such as "Design table.1".
bool SaysNothing(const QarUnicodeString& text)
{
    if (QarZebValueServices::TypeOfValue(text) != QarParmDictionary::StringType) return true;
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
    const QarErrorScope errors(QarErrorScope::Forget);
    const QarZebTermFactory& parser = QarZebTermFactory::myFactory_;
    QarIZebSignature_var signature;
    const std::unique_ptr<QarZebParseError> mistake(parser.ParseSignature("Action", text, signature));
    return signature && parser.ComputeInternalSignature(signature) == text;
}

// Where texts are stored that other texts read under another name.
constexpr struct {
    View attribute;
    const char* member;
} members[] = {
    {u"paramcomment", "UserInfoComment"}, {u"relcomment", "UserInfoComment"},
    {u"_Comment", "UserInfoComment"},     {u"_URLs", "NamedURLs"},
    {u"_URLNames", "NamedURLs"},          {u"sheetcopy", "SheetCopy"},
    {u"associations", "Associations"},    {u"authorizedTexts", "AuthorizedValues"},
    {u"signature", "Signature"},
};

// These are shown as what they are, a name, a value or a program, or no text reads them.
constexpr View shownElsewhere[] = {
    u"Alias",           u"GivenDefaults", u"Headers", u"RangedColumns", u"ZebAliasName", u"_ColumnsOfDeleted",
    u"bhvAction",       u"bhvmyEvent",    u"body",    u"filepath",      u"param",        u"path",
    u"scriptArguments", u"scriptText",    u"text"};

void Append(const QarUnicodeString& text, QarUnicodeString& all)
{
    if (!SaysNothing(text) && !IsSignature(text)) all += (all.GetLengthInChar() ? ", " : "") + text;
}

QarZebHeldText Read(const QarSpecObject::Attribute& attribute)
{
    const QarUnicodeString name = attribute.key->GetName();
    QarZebHeldText held{name, ""};
    if (attribute.isRemoved || std::ranges::count(shownElsewhere, name.Units())) return held;
    for (const auto& [stored, member] : members)
        if (stored == name.Units()) held.member = member;
    attribute.value.ForEach([&](const QarSpecEntry& entry) {
        if (const auto* text = std::get_if<QarUnicodeString>(&entry)) Append(*text, held.text);
    });
    return held;
}

// Empty where the document keeps them.
QarUnicodeString CellsInFile(QarZebSheet& sheet)
{
    QarUnicodeString texts;
    if (sheet.CopyMode()) return texts;
    const QarZebSheet::Table table = sheet.WholeCopy();
    for (const QarZebFilledCells::Cell& cell : table.cells) Append(cell.text, texts);
    return texts;
}
} // namespace

std::vector<QarZebHeldText> QarZebHeldTexts(const QarISpecObject_var& feature)
{
    const QarSpecObject* stored = QarSpecObject::Of(feature);
    if (!stored) return {};
    const QarUnicodeString name = QarAliasOf(feature), id = stored->GetName();
    std::vector<QarZebHeldText> held;
    if (!SaysNothing(name)) held.push_back({"Name", name});
    if (!SaysNothing(id) && id != name) held.push_back({"Id", id});
    for (const QarSpecObject::Attribute& attribute : stored->OwnAttributes()) held.push_back(Read(attribute));
    if (const QarIZebSheet_var source = feature) {
        auto& sheet = *QarCast<QarZebSheet>(source);
        const QarIDesignTable_var table = feature->GetFather(); // which is shown with its file
        if (!table || !(table->Sheet() == source)) held.push_back({"FilePath", sheet.GetSourceFilePath()});
        held.push_back({"CellAsString", CellsInFile(sheet)});
    }
    std::erase_if(held, [](const QarZebHeldText& each) { return !each.text.GetLengthInChar(); });
    return held;
}
