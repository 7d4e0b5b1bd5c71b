/*
 * Decides whether a relation can start a script, from its texts and its inputs. A text is cut into
 * words and single signs, each is classified, and the last four are remembered to recognise a call
 * or a declaration. If neither the expression's text nor the relation's own one shows any, an
 * input that is itself a script still counts.
 */
#include "QarJuxScriptDetectorAdapter.h"

#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarIJuxVBScript.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecObject.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace
{
// The kinds of words and signs by which a text shows that it can start a script.
enum Token { Sign, Access, Open, Close, Word, StartsScript, StartsResource, Declares, ScriptType };

// These have to be in small letters, because only the piece from the text is converted before the
// comparison. Whole pieces are compared, so "letter" isn't taken for "let".
constexpr struct {
    std::string_view word;
    Token token;
} words[] = {{"launchmacrofromfile", StartsScript},
             {"launchmacrofromdoc", StartsScript},
             {"calljuxvb", StartsScript},
             {"executevbresource", StartsResource},
             {"let", Declares},
             {"vbscript", ScriptType}};

bool IsBlank(char16_t unit) { return unit == ' ' || (unit >= '\t' && unit <= '\r'); }

// Units beyond ASCII count as letters, so a name with accents stays in one piece.
bool IsInWord(char16_t unit) { return QarIsOfName(unit) || unit > 0x7F; }

Token Classify(std::u16string_view piece)
{
    if (IsInWord(piece.front())) {
        const auto known = std::ranges::find_if(
            words, [&](const auto& row) { return std::ranges::equal(piece, row.word, {}, QarSmallLetter); });
        return known == std::end(words) ? Word : known->token;
    }
    switch (piece.front()) {
    case '.':
    case '>':
        return Access;
    case '(':
        return Open;
    case ')':
        return Close;
    default:
        return Sign;
    }
}

// Goes through the text once, since it may be as long as somebody wants it to be.
bool CanStartScript(std::u16string_view text)
{
    // Starts out as four signs, which fit no pattern. Four are enough, as the longest pattern has
    // five tokens with the present one.
    std::array<Token, 4> before{}; // the last one first
    while (!text.empty()) {
        const auto end = IsInWord(text.front()) ? std::ranges::find_if_not(text, IsInWord) : text.begin() + 1;
        const std::u16string_view piece(text.begin(), end);
        text.remove_prefix(piece.size());
        // Blanks aren't remembered, so a gap between a name and its bracket makes no difference.
        if (IsBlank(piece.front())) continue;
        const Token token = Classify(piece);
        // A resource call needs an access sign before its name: "a->ExecuteVBResource(" ends in
        // Access, StartsResource, Open.
        const bool isCall =
            token == Open && (before[0] == StartsScript || (before[0] == StartsResource && before[1] == Access));
        // For "let s (VBScript)" the tokens before the closing bracket are, last first,
        // ScriptType, Open, Word, Declares. The comparison with Word relies on the enum listing
        // all kinds of words from Word on.
        const bool isDeclaration = token == Close && before[0] == ScriptType && before[1] == Open &&
                                   before[2] >= Word && before[3] == Declares; // let NAME (VBScript)
        if (isCall || isDeclaration) return true;
        std::ranges::copy_backward(before.begin(), before.end() - 1, before.end());
        before[0] = token;
    }
    return false;
}

bool ReadsScript(const QarISpecAttrAccess_var& relation)
{
    for (int i = relation->GetListSize(QARZEB_SPECKEY_relparamin); i > 0; --i) {
        const QarISpecObject_var input = relation->GetSpecObject(QARZEB_SPECKEY_relparamin, i);
        if (input && input->FindInterface(IID_QarIJuxVBScript)) return true;
    }
    return false;
}
} // namespace

bool QarCanStartScript(const QarUnicodeString& text) { return CanStartScript(QarWithUsualSpaces(text).Units()); }

unsigned char QarJuxScriptDetectorAdapter::IsOVMContainsUnSafeCalls(const QarIZebRelationExp_var& relation)
{
    const QarISpecAttrAccess_var attributes = relation;
    if (!attributes) return false;
    const QarISpecAttrAccess_var expression = attributes->GetSpecObject(QARZEB_SPECKEY_relexpr);
    for (const QarISpecAttrAccess_var& holder : {expression, attributes}) // a method has a text of its own
        if (holder && QarCanStartScript(holder->GetString(QARZEB_SPECKEY_body))) return true;
    return ReadsScript(attributes);
}
