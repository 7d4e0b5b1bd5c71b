#include "LawText.h"

#include "ArgumentTypes.h"
#include "DocumentNames.h"
#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarBlanks.h"
#include "QarIZebArg.h"
#include "QarIZebSignature.h"
#include "QarZebMajordomeAction.h"
#include "QarZebReturnedValue.h"
#include "QarZebValueServices.h"
#include "Refused.h"

#include <algorithm>

using View = std::u16string_view;

static const char* const usage = "write: law VARIABLE, RESULT = BODY";

// "Travel, Load", or the same with an arrow between them.
static bool ReadPair(LawText& law)
{
    // The head's name still holds both names here: "Travel -> Load" becomes the variable Travel
    // and the result Load.
    const View names = law.result.Units();
    for (const View sign : {u",", u"->", u"→", u"↦"}) {
        const std::size_t place = names.find(sign);
        if (place == names.npos) continue;
        law.variables = {ReadName(QarUnicodeString(names.substr(0, place)))};
        law.result = ReadName(QarUnicodeString(names.substr(place + sign.size())));
        return true;
    }
    return false;
}

// "f(Travel) = …" or "Travel -> …" in the body
static void ReadInnerHead(LawText& law)
{
    View body = law.body.Units();
    if (body.starts_with(u"lambda ")) body.remove_prefix(7);
    const std::size_t word = LengthOfWord(body);
    const View behind = QarTrimmed(body.substr(word));
    for (const View arrow : {u"->", u"=>", u"↦", u":"}) {
        if (!word || !behind.starts_with(arrow)) continue;
        law.variables = {QarUnicodeString(body.substr(0, word))};
        law.body = Trimmed(behind.substr(arrow.size()));
        return;
    }
    // For "Load = f(Travel) = 5N_mm*Travel" the body arrives as "f(Travel) = 5N_mm*Travel". The
    // call before "=" gives the variable Travel, and the body shrinks to "5N_mm*Travel"; the name
    // f is dropped.
    const std::size_t equals = FindSign(u"=", body);
    const auto call = behind.starts_with(u'(') && equals != body.npos ? ReadCall(body.substr(0, equals)) : std::nullopt;
    if (!call) return;
    law.variables = SplitAtCommas(call->arguments.Units());
    law.body = Trimmed(body.substr(equals + 1));
}

LawText LawText::Read(const QarUnicodeString& text)
{
    const View whole = text.Units();
    const std::size_t comma = FindSign(u",=", whole);
    const View first = whole.substr(0, comma);
    // Up to its first comma, "Load(Travel, k)" has an open bracket that isn't closed, so that
    // comma separates arguments and not variable and result.
    const bool isCall = std::ranges::count(first, u'(') != std::ranges::count(first, u')'); // Load(Travel, k) = …
    const bool isPair = comma != whole.npos && whole[comma] == u',' && !isCall;
    if (isPair && whole.find(u'=') != whole.npos) {
        const auto [result, body] = ReadAssignment(QarUnicodeString(whole.substr(comma + 1)));
        return {{ReadName(QarUnicodeString(first))}, result, body, true};
    }
    const std::optional<ForeignHead> head = ForeignHead::Read(text);
    if (!head) throw Refused(usage);
    LawText law{{}, head->name, head->body};
    for (const ForeignHead::Argument& argument : head->arguments) law.variables.push_back(argument.name);
    // Looks into the body only when the name wasn't a pair, since both would set the variables.
    if (law.variables.empty() && !ReadPair(law)) ReadInnerHead(law);
    return law;
}

// Looks for a single "=" outside round brackets with something on both sides. "Load = 2*Travel"
// has one; "Travel >= 2mm" and "a == b" don't, since a neighbouring sign makes theirs part of a
// comparison.
bool LawText::HasStatements() const
{
    constexpr View others = u"=<>!:"; // of comparisons
    const View text = body.Units();
    int open = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        open += (text[i] == u'(') - (text[i] == u')');
        const bool isSign = text[i] == u'=' && open == 0 && i > 0 && i + 1 < text.size();
        if (isSign && others.find(text[i - 1]) == View::npos && text[i + 1] != u'=') return true;
    }
    return false;
}

namespace
{
// The names of what a text reads, and of what it changes.
struct Uses {
    QarListValQarUnicodeString inputs, outputs;
};
} // namespace

// The arguments stand for parameters that aren't there yet.
static Uses FindUses(const QarZebParsedBody& text, const std::vector<ArgumentTypes::Argument>& arguments)
{
    Uses uses;
    // A place counts from 1 in the arguments, and 0 stands for a parameter of the document. Those
    // are taken from text.parameters one after another, so that list must keep the order of the
    // prototype. An argument that is both read and changed lands in both lists.
    int next = 1;
    for (const QarIZebArg_var used : *text.term->Signature()->Prototype()) {
        const int place = QarZebMajordomeAction::PlaceOf(used);
        const QarUnicodeString name = place ? arguments[place - 1].name : PrintedName(text.parameters[next++]);
        if (used->GetMode() & QarIZebArg::In) uses.inputs.Append(name);
        if (used->GetMode() & QarIZebArg::Out) uses.outputs.Append(name);
    }
    return uses;
}

// The names that the document doesn't have. A result that nothing assigns can't be one of them.
static std::vector<ForeignHead::Argument> FindNew(const LawText& law, bool assignsResult, const DocumentNames& names)
{
    std::vector<ForeignHead::Argument> added;
    for (const QarUnicodeString& name : law.variables)
        if (!names.FindParameter(name)) added.push_back({name, ""});
    if (assignsResult && !names.FindParameter(law.result)) added.push_back({law.result, ""});
    if (added.size() > 1) throw names.Missing("parameter", added[0].name); // their units depend on each other
    return added;
}

// The commands that make the new parameters, with what stands between them and the next one.
static std::string HowToAdd(const std::vector<ArgumentTypes::Argument>& added, const Uses& uses,
                            const DocumentNames& names)
{
    std::string commands;
    for (const auto& [name, type, direction, isKnown] : added) {
        const bool isUsed = uses.inputs.Locate(name) || uses.outputs.Locate(name);
        // A new parameter is only offered for a name that the body really uses and for which the
        // document has no likely match; otherwise the name is reported as missing.
        if (!isUsed || names.FindMeant(name).GetLengthInChar()) throw names.Missing("parameter", name);
        commands += AsArgument("parameter " + InCommand(name) + ": " + type) + ", then ";
    }
    return commands;
}

std::string LawText::HowToWrite(const QarISpecObject_var& root) const
{
    const DocumentNames names(root);
    const QarUnicodeString own = QarZebValueServices::AsWritten(result), returned = QarZebAssignReturned(body, own);
    // Only the body matters to HasStatements, so the rest stays empty. A bare value gets "RESULT =
    // " in front below, without which the signature would have no output.
    const bool isValue = !LawText{{}, {}, returned}.HasStatements();
    const ArgumentTypes types(FindNew(*this, isValue, names), isValue ? own + " = " + returned : returned, root);
    const QarZebParsedBody text = types.Body();
    Uses uses = FindUses(text, types.Arguments());
    const std::string add = HowToAdd(types.Arguments(), uses, names);

    if (isValue && uses.inputs.Locate(result)) {
        // With "law Load, Travel = 5N_mm*Travel" the body reads the result Travel and not the
        // variable Load, so the two have changed places. The call with both exchanged can't come
        // back here, because its result, Load, isn't read. This must be settled before the inputs
        // are narrowed down to the variable.
        const bool isSwapped = variables.size() == 1 && !uses.inputs.Locate(variables[0]);
        if (!isSwapped) throw Refused("the result of a law can't depend on itself");
        return LawText{{result}, variables[0], body}.HowToWrite(root); // law Load, Travel = 5N_mm*Travel
    }
    // A named variable that the body reads becomes the only input, and the other parameters simply
    // stay in the body. Of several such variables the first one wins, since the list then holds no
    // other. If none is named, two or more inputs end in the refusal below, which lists them.
    for (const QarUnicodeString& variable : variables)
        if (uses.inputs.Locate(variable)) uses.inputs = {variable};
    if (!uses.inputs.Size() || uses.outputs.Size() != 1) throw Refused(usage);
    const QarUnicodeString behind = ", " + InCommand(uses.outputs[1]) + " = " + text.text;
    if (uses.inputs.Size() == 1) return add + AsArgument("law " + InCommand(uses.inputs[1]) + behind);
    throw Refused(("write: law VARIABLE" + behind).CastToCharPtr() +
                  (", where VARIABLE is one of " + InQuotes(uses.inputs)));
}
