/*
 * Looks up a text by its key in a catalog and fills the places in it, such as "{1}", with
 * parameters. A catalog or key that isn't found gives a default QarMessage. Counting and building
 * both go through TakeApart, so they agree on what a place is.
 */
#include "QarMsgCatalog.h"

#include "QarCatalog.h"

#include <algorithm>

namespace
{
// The number of the parameter that the text names at its start ("{12}"), and the length of that place; 0 for none.
struct Place {
    int number = 0;
    std::size_t length = 0;
};

Place PlaceAt(std::u16string_view text)
{
    // Leaves room for two digits: "{12}" gives 12 and length 4, while "{123}" and "{}" remain
    // text.
    constexpr std::size_t Longest = 4;
    int number = 0;
    for (std::size_t i = 1; i < std::min(text.size(), Longest); ++i) {
        if (text[i] == u'}' && i > 1) return {number, i + 1};
        if (text[i] < u'0' || text[i] > u'9') break;
        number = 10 * number + (text[i] - u'0');
    }
    return {};
}

// Calls `piece` for each text between parameters, and `parameter` for each number.
template <class Piece, class Parameter>
void TakeApart(std::u16string_view text, Piece piece, Parameter parameter)
{
    std::size_t first = 0;
    for (std::size_t i = text.find(u'{'); i != text.npos; i = text.find(u'{', i)) {
        const Place place = PlaceAt(text.substr(i));
        if (place.number == 0) {
            // `first` stays where it is, so the brace goes into the next piece. "{0}" comes here,
            // too.
            ++i;
            continue;
        }
        piece(text.substr(first, i - first));
        parameter(place.number);
        first = i += place.length;
    }
    piece(text.substr(first));
}
} // namespace

int QarMessage::GetNbParameters() const
{
    // The highest number, not how many places there are: "{3}" alone gives 3.
    int highest = 0;
    TakeApart(
        text_.Units(), [](auto) {}, [&](int number) { highest = std::max(highest, number); });
    return highest;
}

QarUnicodeString QarMessage::BuildMessage(const QarUnicodeString* parameters, int count) const
{
    if (!parameters) count = 0;
    std::u16string built;
    TakeApart(
        text_.Units(), [&](std::u16string_view piece) { built += piece; },
        [&](int number) {
            // A negative count means that there are as many parameters as GetNbParameters() says.
            // Places beyond the count are left out, and braces inside a parameter aren't looked
            // at.
            if (count < 0 || number <= count) built += parameters[number - 1].Units();
        });
    return QarUnicodeString(std::u16string_view(built));
}

int QarMsgCatalog::LoadMsgCatalog(const QarString& name)
{
    catalog_ = QarCatalog::Find(name, ".QarNls");
    return catalog_ != nullptr;
}

QarMessage QarMsgCatalog::GetCatalogMsg(const QarString& key) const
{
    const QarUnicodeString* text = catalog_ ? catalog_->Text(key) : nullptr;
    return text ? QarMessage(*text) : QarMessage();
}

QarUnicodeString QarMsgCatalog::BuildMessage(const QarString& catalog, const QarString& key,
                                             const QarUnicodeString* parameters, int count,
                                             const QarUnicodeString& defaultText)
{
    QarMsgCatalog messages;
    messages.LoadMsgCatalog(catalog);
    const QarUnicodeString text = messages.GetCatalogMsg(key).BuildMessage(parameters, count);
    // The default also replaces a text that was found but ends up empty, such as "{1}" without
    // parameters. No parameters are put into it.
    return text.GetLengthInChar() ? text : defaultText;
}

QarUnicodeString QarGetNlsString(const QarString& catalog, const QarString& key,
                                 std::initializer_list<QarUnicodeString> parameters)
{
    return QarMsgCatalog::BuildMessage(catalog, key, parameters.begin(), static_cast<int>(parameters.size()), "");
}
