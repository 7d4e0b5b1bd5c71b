/*
 * Hands out a relation's parameters as one ordered list and its text with these numbered as a1, a2
 * and so on, and takes both back. What SetArguments was given is remembered and returned unchanged
 * while the relation's count of Readings stays what it was then; after that, GetArguments and
 * GetBody work both out from the relation again. Both setters parse the new combination first and
 * touch the relation only within Rework.
 */
#include "QarZebNumberedText.h"

#include "QarErrorScope.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParsedBody.h"
#include "QarZebRelationFeat.h"

#include <algorithm>

bool QarZebNumberedText::AreGiven() const { return readings_ == relation_.UsedParameters().Readings(); }

// Arguments

QarZebNumberedText::Arguments QarZebNumberedText::GetArguments() const
{
    if (AreGiven()) return arguments_;
    Arguments arguments;
    const QarListValQarBaseUnknown_var &inputs = *relation_.InParametersAndPubs(),
                                       &outputs = *relation_.OutParametersAndPubs();
    int input = 0, output = 0;
    // A mode with both bits advances in both lists and keeps the input, so that neither list falls
    // behind the signature. Where a list is used up the parameter stays null and nothing is added.
    // The lists count from 1, hence the increment before the access.
    const auto addNext = [&](QarIZebArg::Mode mode) {
        QarIZebParm_var parameter;
        if (mode & QarIZebArg::Out && output < outputs.Size()) parameter = outputs[++output];
        if (mode & QarIZebArg::In && input < inputs.Size()) parameter = inputs[++input];
        if (parameter) arguments.push_back({parameter, mode});
    };
    // The signature tells how inputs and outputs mix: modes In, Out, In give input 1, output 1,
    // input 2. Parameters that it doesn't cover follow behind, inputs before outputs.
    const QarZebRelationFeat::Binding& bound = relation_.Bind();
    for (int i = 1; i <= bound.parameters.Size(); ++i)
        if (bound.parameters[i]) addNext(QarIZebArg_var((*bound.signature->Prototype())[i])->GetMode());
    while (input < inputs.Size()) addNext(QarIZebArg::In);
    while (output < outputs.Size()) addNext(QarIZebArg::Out);
    return arguments;
}

void QarZebNumberedText::SetArguments(const Arguments& arguments)
{
    if (!relation_.Feature()) return;
    // Fetched before Rework, because the numbering depends on the parameters that are replaced
    // there.
    const QarUnicodeString body = GetBody();
    const auto parse = [&] {
        const QarErrorScope errors(QarErrorScope::Forget); // the next text is the one that counts
        return Parse(body, arguments);
    };
    const QarZebParsedBody parsed = parse();
    Rework([&] {
        // TakeText stands last because it acts on the relation, which may only happen with a text
        // that fits. Otherwise the parameters are replaced one by one; those with mode 0 are
        // passed over, but arguments_ still remembers them.
        const bool fits = relation_.Text() && Fits(parsed, arguments) && relation_.TakeText(parsed);
        if (!fits) {
            relation_.ClearParameters();
            for (const auto& [parameter, mode] : arguments)
                if (mode) relation_.Add(parameter, mode);
        }
        arguments_ = arguments;
        body_ = body;
        fits_ = fits;
        // Read after the changes above, since an earlier count could already be outdated and
        // AreGiven would then fail.
        readings_ = relation_.UsedParameters().Readings();
    });
}

bool QarZebNumberedText::Fits(const QarZebParsedBody& text, const Arguments& arguments) const
{
    if (!text.term) return false;
    std::vector<std::pair<const QarBaseUnknown*, QarIZebArg::Mode>> used, given;
    const QarListValQarBaseUnknown_var prototype = relation_.OwnArguments(text.term->Signature());
    for (int i = 1; i <= text.parameters.Size(); ++i) {
        // If the prototype has two arguments, a third parameter of the text is its result and
        // counts as Out.
        const bool isComputed = i > prototype.Size();
        used.emplace_back(text.parameters[i]->Identity(),
                          isComputed ? QarIZebArg::Out : QarIZebArg_var(prototype[i])->GetMode());
    }
    for (const auto& [parameter, mode] : arguments) given.emplace_back(parameter->Identity(), mode);
    // Sorting makes the order irrelevant, while modes and duplicates still have to agree.
    std::ranges::sort(used);
    std::ranges::sort(given);
    return used == given;
}

// Text

QarUnicodeString QarZebNumberedText::GetBody() const
{
    if (AreGiven()) return body_;
    if (!relation_.Text()) return "";
    const QarZebRelationFeat::Binding& bound = relation_.Bind();
    QarListValQarUnicodeString names;
    relation_.ProduceParametersToCopy(nullptr, &names, NULL_var);
    // Only bound parameters use up a number: if the second of three is unbound, the first and
    // third become a1 and a2. An unbound one whose name reads like such a place gets its name from
    // the signature, or it could be mistaken for an argument.
    int place = 0;
    for (int i = 1; i <= names.Size(); ++i)
        if (bound.parameters[i])
            names[i] = "a" + QarNumberText(++place);
        else if (QarZebMajordomeParm::PlaceNamed(names[i]))
            names[i] = QarIZebArg_var((*bound.signature->Prototype())[i])->Name();
    return relation_.Text()->ViewBody(names);
}

bool QarZebNumberedText::SetBody(const QarUnicodeString& text)
{
    if (!relation_.Feature()) return false;
    // Parameters that were set since may give the same text another meaning.
    if (relation_.Text() && !AreGiven() && text == GetBody()) return true;
    const QarZebParsedBody parsed = Parse(text, GetArguments());
    bool isTaken = false;
    Rework([&] {
        isTaken = relation_.TakeText(parsed);
        // Gives up the remembered arguments and body, which the new text replaces. After a refusal
        // they stay as they were.
        if (isTaken) readings_ = 0;
    });
    return isTaken;
}

QarZebParsedBody QarZebNumberedText::Parse(const QarUnicodeString& text, const Arguments& arguments) const
{
    QarListValQarBaseUnknown_var candidates;
    QarIZebParm_var output;
    for (const auto& [parameter, mode] : arguments) {
        candidates.Append(parameter);
        // With several outputs, the last one counts.
        if (mode & QarIZebArg::Out) output = parameter;
    }
    const auto names = relation_.MakeMajordome(&candidates, QarZeb::False, relation_.Root(), {});
    if (text == GetBody()) names->ReadFormerText();
    return {relation_.Kind(), *names, output, text};
}

// An active relation without a text that fits is only noted as active.
void QarZebNumberedText::Rework(const std::function<void()>& change)
{
    QarErrorScope errors(QarErrorScope::HandOn);
    relation_.Rework(change);
    if (relation_.IsActivated() && !relation_.CanBeEvaluated()) errors.Close(QarErrorScope::Forget);
}
