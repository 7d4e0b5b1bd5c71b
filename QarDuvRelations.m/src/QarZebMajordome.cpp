/*
 * Prepares a formula text for parsing and answers the parser's questions about literals, names and
 * local variables. PreprocessString has to run first: it masks literals, comments and back-quoted
 * names without changing the length, and records where literals and names stand.
 * GetCurrentConstant then hands out the literals in text order, and GetRealName restores masked
 * names by their position. Names are looked up among the local variables, which EndBlock cuts
 * back, and then among the constants. Signatures and parameter lists are left to derived classes.
 */
#include "QarZebMajordome.h"

#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarZebExprFactory.h"
#include "QarZebHandbookForm.h"
#include "QarZebMethodDictionary.h"
#include "QarZebParseErrors.h"
#include "QarZebRaiseExc.h"
#include "QarZebSpelling.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
constexpr std::size_t missing = std::u16string_view::npos;
constexpr char16_t backQuote = QarZeb::encadreKanji_;
} // namespace

// Reading the text

namespace
{
// The next text literal, comment or quoted name.
std::size_t FindOpaque(std::u16string_view text, std::size_t from)
{
    for (std::size_t i = from; i < text.size(); ++i) {
        if (text[i] == u'"' || text[i] == backQuote) return i;
        // A slash counts only with a star behind it, so the division in a/b is passed over.
        if (text[i] == u'/' && i + 1 < text.size() && text[i + 1] == u'*') return i;
    }
    return missing;
}

// Behind what closes it.
std::size_t EndOfOpaque(std::u16string_view text, std::size_t first)
{
    if (text[first] == u'/') {
        // The search starts behind both opening characters, so that the star of the opening sign
        // can't close the comment as well.
        const std::size_t close = text.find(u"*/", first + 2);
        return close == missing ? missing : close + 2;
    }
    std::size_t close = first + 1;
    if (text[first] == backQuote)
        close = text.find(backQuote, close);
    else
        while (close < text.size() && text[close] != u'"') close += text[close] == u'\\' ? 2 : 1;
    // In a literal a backslash takes the next character with it, so \" doesn't close. A backslash
    // at the very end carries close past the text, which counts as unfinished, like a missing
    // quote.
    return close < text.size() ? close + 1 : missing;
}

// Copied text has others, which only names and literals keep.
QarUnicodeString WithUsualSpacesOutsideQuotes(const QarUnicodeString& text)
{
    if (std::ranges::none_of(text.Units(), QarIsNoBreakSpace)) return text;
    std::u16string usual(text.Units());
    // Each round changes the stretch before the next piece and then jumps over that piece. One
    // unit replaces one unit, so positions stay valid.
    for (std::size_t end = 0; end != missing;) {
        const std::size_t first = FindOpaque(usual, end);
        const auto from = usual.begin() + end, to = first == missing ? usual.end() : usual.begin() + first;
        std::replace_if(from, to, QarIsNoBreakSpace, u' ');
        end = first == missing ? missing : EndOfOpaque(usual, first);
    }
    return QarUnicodeString(std::u16string_view(usual));
}

// Keeps the length, so that a position in the masked text is the same in the original: "ab"
// becomes "__", and `a b` becomes #____, with no blank left in it.
void Mask(std::u16string& text, std::size_t first, std::size_t end)
{
    const bool isComment = text[first] == u'/', isName = text[first] == backQuote;
    const std::size_t open = isComment ? 2 : 1, close = isComment ? 2 : isName ? 0 : 1;
    if (isName) text[first] = u'#';
    std::fill(text.begin() + first + open, text.begin() + end - close, u'_');
}

QarUnicodeString ReadLiteral(std::u16string_view inside)
{
    if (inside.find(u'\\') == missing) return QarUnicodeString(inside);
    std::u16string text;
    for (std::size_t i = 0; i < inside.size(); ++i) {
        const bool isEscape = inside[i] == u'\\' && i + 1 < inside.size();
        if (isEscape && (inside[i + 1] == u'"' || inside[i + 1] == u'\\')) ++i;
        text += inside[i];
    }
    return QarUnicodeString(std::u16string_view(text));
}

// The rest of the text was taken for a part of it, so only its first line is shown.
QarZebParseException* NotFinished(std::u16string_view text, std::size_t first, int line)
{
    if (text[first] == u'/') return new QarZebCommentNotFinished("", line);
    // Without a line end, npos minus first is still longer than the rest, and substr cuts it to
    // what there is.
    const std::u16string_view shown = text.substr(first, text.find_first_of(u"\r\n", first) - first);
    if (text[first] == backQuote) return new QarZebNameNotFinished(QarUnicodeString(shown) + "`", line);
    // A lone quote has nothing behind it to show, so the quote itself is shown.
    return new QarZebStringNotFinished(shown.size() > 1 ? ReadLiteral(shown.substr(1)) : "\"", line);
}
} // namespace

// Null unless a quote stands behind a number, which no text does.
QarZebParseException* QarZebMajordome::RefuseInches(std::size_t quote, int firstTyped)
{
    const std::u16string_view text = text_.Units();
    const bool isBehindNumber = text[quote] == u'"' && quote > 0 && QarIsDigit(text[quote - 1]);
    const auto inches = isBehindNumber ? QarZebHandbookForm(*this).FindInches(quote) : std::nullopt;
    if (!inches) return nullptr;
    auto* error =
        new QarZebNotParsable(inches->wayOut.message, QarLastLine(text.substr(firstTyped, quote - firstTyped)));
    // Positions in the error count from firstTyped: where that is 10, a change at 14 is noted at
    // 4.
    for (const auto& [position, length, own] : inches->wayOut.changes)
        error->GetParseError()->changes.push_back({position - firstTyped, length, own});
    return error;
}

// Returns null on success, else an error that the caller owns. The lists and the literal counter
// start afresh, so one object can read several texts in turn. After an error, scanned holds the
// text unmasked.
QarZebParseException* QarZebMajordome::PreprocessString(const QarUnicodeString& text, QarUnicodeString& scanned,
                                                        int firstTyped)
{
    text_ = scanned = WithUsualSpacesOutsideQuotes(text);
    literals_.clear();
    quotedNames_.clear();
    nextLiteral_ = 0;

    const std::u16string_view units = text_.Units();
    std::u16string masked;
    std::size_t end = 0;
    for (std::size_t first; (first = FindOpaque(units, end)) != missing;) {
        // This comes before the search for the end, because a quote that means inches would
        // otherwise open a literal and swallow what follows.
        if (QarZebParseException* inches = RefuseInches(first, firstTyped)) return inches;
        end = EndOfOpaque(units, first);
        if (end == missing) {
            // For a piece that begins before firstTyped, the minimum makes the stretch empty; the
            // unsigned difference would wrap around otherwise.
            const std::size_t typed = std::min<std::size_t>(firstTyped, first);
            return NotFinished(units, first, QarLastLine(units.substr(typed, first - typed)));
        }
        // The length includes the delimiters: "ab" at 4 is kept as position 4, length 4. Comments
        // are masked but not recorded.
        const Piece piece = {static_cast<int>(first), static_cast<int>(end - first)};
        if (units[first] == u'"') literals_.push_back(piece);
        if (units[first] == backQuote) quotedNames_.push_back(piece);
        if (masked.empty()) masked = units;
        Mask(masked, first, end);
    }
    if (!masked.empty()) scanned = QarUnicodeString(std::u16string_view(masked));
    return nullptr;
}

// Each call moves on to the next literal, so the parser has to ask exactly once for each one, in
// text order. Behind the last one the result is empty.
QarUnicodeString QarZebMajordome::GetCurrentConstant()
{
    if (nextLiteral_ == literals_.size()) return {};
    const Piece& literal = literals_[nextLiteral_++];
    return ReadLiteral(text_.Units().substr(literal.position + 1, literal.length - 2));
}

// Names

const QarZebMajordome::Piece* QarZebMajordome::FindQuotedName(int position) const
{
    // The binary search relies on PreprocessString having stored the names from left to right. It
    // gives the first one at or behind the position, so callers check where it really starts.
    const auto found = std::ranges::lower_bound(quotedNames_, position, {}, &Piece::position);
    return found == quotedNames_.end() ? nullptr : &*found;
}

// The name may have lost its back quotes, but the text still has them: Width takes 5 characters,
// and 7 when quoted.
int QarZebMajordome::LengthInText(const QarUnicodeString& name, int position) const
{
    const Piece* quoted = FindQuotedName(position);
    return quoted && quoted->position == position ? quoted->length : name.GetLengthInChar();
}

QarUnicodeString QarZebMajordome::GetRealName(const QarUnicodeString& name, int position) const
{
    const Piece* quoted = FindQuotedName(position);
    // The quoted part may begin inside the name: for ?#____ at 3 it starts at 4, so the sign is
    // looked for at index 1. Equal lengths then let the original be cut out by the same position
    // and length.
    const bool isPlaceholder = quoted && name[quoted->position - position] == '#';
    return isPlaceholder ? text_.SubString(position, name.GetLengthInChar()) : name;
}

QarZeb::Boolean QarZebMajordome::DecodeParameterName(const QarUnicodeString& name, int position,
                                                     QarUnicodeString& decoded) const
{
    decoded = GetRealName(name, position);
    const std::u16string_view written = decoded.Units();
    // Only a single pair of quotes around the whole name is taken off. `A`.`B` has a quote before
    // its end, so the result is False and decoded keeps the quotes.
    if (written.size() < 2 || written.front() != backQuote || written.find(backQuote, 1) != written.size() - 1)
        return QarZeb::False;
    decoded = QarUnicodeString(written.substr(1, written.size() - 2));
    return QarZeb::True;
}

QarIZebFvar_var QarZebMajordome::FindLocalVariable(const QarUnicodeString& name) const
{
    const int place = localNames_.Find(name, form_);
    // Find counts from 0 and the list from 1.
    return place < 0 ? QarBaseUnknown_var() : locals_[place + 1];
}

QarIZebFvar_var QarZebMajordome::FindLocalParameter(const QarUnicodeString& name, int position, int decoded)
{
    QarUnicodeString key = name;
    if (!decoded) DecodeParameterName(name, position, key);
    // A local variable hides a constant of the same name.
    if (const QarIZebFvar_var variable = FindLocalVariable(key)) return variable;
    const QarIZebParm_var constant = QarZebMethodDictionary::GetMethodDictionary()->FindConstant(key);
    if (!constant) return NULL_var;
    return QarZebExprFactory::ExprFactory->CreateConstant(constant->Value(), key, QarZeb::True);
}

QarIZebFvar_var QarZebMajordome::FindParameter(const QarUnicodeString& name, int position, int decoded)
{
    QarUnicodeString key = name;
    if (!decoded) DecodeParameterName(name, position, key);
    // The 1 says that the key is already decoded, so it isn't decoded a second time.
    return FindInForms(key, [&] { return FindLocalParameter(key, position, 1); });
}

QarIZebFvar_var QarZebMajordome::FindRelativeParameter(const QarUnicodeString&, int) { return NULL_var; }

QarUnicodeString QarZebMajordome::FindMeantName(const QarUnicodeString& unknown)
{
    QarZebSpelling spelling(unknown);
    // Derived classes add their own names here before they call the base.
    CompareNames(spelling);
    return QarZebValueServices::AsWritten(spelling.Found());
}

void QarZebMajordome::CompareNames(QarZebSpelling& spelling)
{
    for (const QarUnicodeString& name : localNames_.Keys()) spelling.Compare(name);
    for (const QarIZebParm_var constant : *QarZebMethodDictionary::GetMethodDictionary()->Constants())
        spelling.Compare(constant->Name());
}

// Local variables

void QarZebMajordome::AddLocalParam(const QarIZebFvar_var& variable)
{
    // Both lists grow and shrink together; otherwise a place found by name would lead to another
    // variable.
    locals_.Append(variable);
    localNames_.Add(variable->Name());
}

void QarZebMajordome::KeepLocals(int count)
{
    while (locals_.Size() > count) locals_.RemovePosition(locals_.Size());
    localNames_.Shorten(count);
}

bool QarZebMajordome::CountsLoop(const QarIZebFvar_var& variable) const
{
    // The blank behind the name keeps i from matching in "for i2 ".
    return text_.SearchSubString("for " + variable->Name() + " ") >= 0;
}

void QarZebMajordome::EndBlock()
{
    if (blocks_.empty()) return;
    // An entry is the number of locals to go back to: with 5 locals and an entry of 3, the last
    // two are dropped.
    KeepLocals(blocks_.back());
    blocks_.pop_back();
}

void QarZebMajordome::ForgetParse()
{
    // The text and its pieces stay; PreprocessString replaces those.
    KeepLocals(0);
    blocks_.clear();
    information_ = QarZebSigInfoInternal;
}

// The signature

void QarZebMajordome::DeduceSignatureInfo(const QarIZebSignature_var& called)
{
    // The flags of the called signatures add up until ForgetParse resets them.
    if (called) information_ |= called->GetInformation();
}

void QarZebMajordome::SetSignature(const QarIZebSignature_var&, QarListValQarBaseUnknown_var*)
{
    QarZebRaiseExc::RaiseNotYetImplemented();
}

QarIZebSignature_var QarZebMajordome::DeduceSignature(const QarIZebTerm_var&, const QarIZebType_var&)
{
    QarZebRaiseExc::RaiseNotYetImplemented();
}

QarListValQarBaseUnknown_var* QarZebMajordome::DeduceParms() { QarZebRaiseExc::RaiseNotYetImplemented(); }

QarUnicodeString QarZebMajordome::OperateRename(const QarUnicodeString& text, int) { return text; }

QarIAttributesDescription_var QarZebMajordome::FindAttributesDescription(const QarIZebFvar_var&,
                                                                         const QarUnicodeString&,
                                                                         QarAttributeInfos*& information)
{
    // Set although nothing is found, so that the caller doesn't go on with an old pointer.
    information = nullptr;
    return NULL_var;
}
