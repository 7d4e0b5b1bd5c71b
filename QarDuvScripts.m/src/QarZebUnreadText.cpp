#include "QarZebUnreadText.h"

#include "QarAscii.h"
#include "QarGlobalFunctions.h"
#include "QarITypeDictionaryInternal.h"
#include "QarJuxScriptDetectorAdapter.h"
#include "QarScriptError.h"
#include "QarScriptWords.h"
#include "QarZebDictionaryIndexVisitor.h"
#include "QarZebSignature.h"

#include <algorithm>
#include <string_view>

namespace
{
template <class Test>
bool HasWord(const QarUnicodeString& script, Test isMeant)
{
    try {
        return std::ranges::any_of(QarReadScriptWords(script), isMeant);
    } catch (const QarScriptError::ThrowSmartPtr&) {
        return false; // it can't run, either
    }
}

// Scripts run no texts, but give them to relations: with these members, as their last argument.
bool TakesText(const QarScriptWord& word)
{
    constexpr std::u16string_view members[] = {
        u"createformula", u"createprogram",        u"createcheck",
        u"createlaw",     u"createsetofequations", u"createconstraintssatisfaction",
        u"modify"};
    return word.kind == QarScriptWord::Name && std::ranges::count(members, word.name.Units());
}

// The last argument behind such a member, if it is a constant. Null as soon as that could be a part of something else:
// `Modify ("a") & b`, `Modify Replace(b, "a", "a")`, or of another such call.
const QarScriptWord* FindLastConstant(const QarScriptWord* member)
{
    using Word = QarScriptWord;
    const int inside = member[1].kind == Word::Open;
    const Word *last = member + 1, *end = last;
    for (int open = 0; !QarEndsScriptStatement(end->kind); ++end) {
        open += (end->kind == Word::Open) - (end->kind == Word::Close);
        if (open < inside) break;
        if (TakesText(*end)) return nullptr;
        if (open == inside && (end->kind == Word::Open || end->kind == Word::Comma)) last = end + 1;
    }
    const bool isInParentheses = inside && end->kind == Word::Close;
    const Word::Kind behind = end[isInParentheses].kind;
    const bool isWhole = QarEndsScriptStatement(behind) || (isInParentheses && (behind == Word::Close || behind == Word::Dot));
    return isWhole && last + 1 == end && last->kind == Word::Constant ? last : nullptr;
}

// That argument may stand there.
bool GivesTextToRelation(const QarScriptWord& word)
{
    if (!TakesText(word)) return false;
    const QarScriptWord* written = FindLastConstant(&word);
    QarUnicodeString text;
    return !written || FAILED(ReadVariant(*written->value, text)) || QarZebMayRunOthers(text);
}
bool ReadsMember(const QarScriptWord& word) { return word.kind == QarScriptWord::Dot; }

// Whether a function or method of that name runs texts, or may make them a part of something that runs.
class RunnerSearch : public QarZebDictionaryIndexVisitor
{
  public:
    explicit RunnerSearch(std::u16string_view name) : name_(name)
    {
        QarITypeDictionaryInternal_var(QarGlobalFunctions::GetTypeDictionary())->VisitIndex(*this);
    }
    bool IsFound() const { return isFound_; }

  private:
    const QarUnicodeString* GetSoughtName() const override { return &name_; }
    void visit(QarZebDictionaryIndexElement& element) override
    {
        const QarIZebSignature_var called = element.GetSignature();
        const auto* signature = QarCast<QarZebSignature>(called);
        isFound_ |= signature && signature->Has(QarZebTrait::RunsText | QarZebTrait::SetsAttribute);
    }

    const QarUnicodeString name_;
    bool isFound_ = false;
};

// Whether a text has such a name. What else it means is only known where it runs.
bool NamesRunner(const QarUnicodeString& text)
{
    for (std::u16string_view rest = text.Units(); !rest.empty();) {
        const std::size_t length = std::ranges::find_if_not(rest, &QarIsOfName) - rest.begin();
        const std::u16string_view name = rest.substr(0, length);
        if (length && (QarZebIsTextOfProgram(QarUnicodeString(name)) || RunnerSearch(name).IsFound())) return true;
        rest.remove_prefix(std::max<std::size_t>(length, 1));
    }
    return false;
}
} // namespace

bool QarZebIsTextOfProgram(const QarUnicodeString& attribute)
{
    constexpr std::u16string_view programs[] = {u"Body", u"Signature", u"ScriptText", u"Arguments"};
    return std::ranges::count(programs, attribute.Units());
}

bool QarZebMayRunOthers(const QarUnicodeString& text)
{
    return QarCanStartScript(text) || NamesRunner(text) || QarZebScriptGivesTexts(text);
}

bool QarZebScriptGivesTexts(const QarUnicodeString& script) { return HasWord(script, &GivesTextToRelation); }

bool QarZebScriptReadsMembers(const QarUnicodeString& script) { return HasWord(script, &ReadsMember); }
