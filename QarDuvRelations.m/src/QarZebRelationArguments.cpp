/*
 * Reads and writes a relation's text and its parameters separately, with the parameters numbered
 * a1, a2 and so on in the text. Parameters that don't fit the present text are kept in given_
 * together with it, until SetNumberedBody brings a text that can be read with them. Both setters
 * note beforehand whether the relation was active and activate it again at the end.
 */
#include "QarErrorScope.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParsedBody.h"
#include "QarZebRelationFeat.h"

#include <algorithm>

// The text and its parameters apart, so that each can be read and written without the other.

std::vector<QarZebRelationFeat::Argument> QarZebRelationFeat::GetArguments() const
{
    if (AreGiven()) return given_.arguments;
    std::vector<Argument> arguments;
    const QarListValQarBaseUnknown_var &inputs = *InParametersAndPubs(), &outputs = *OutParametersAndPubs();
    int input = 0, output = 0;
    // An argument that is both read and written moves both counters on and takes the input. With
    // modes In, Out, In, inputs x, y and outputs z, w, the result is x, z, y, and then w from the
    // last loop.
    const auto addNext = [&](QarIZebArg::Mode mode) {
        QarIZebParm_var parameter;
        if (mode & QarIZebArg::Out && output < outputs.Size()) parameter = outputs[++output];
        if (mode & QarIZebArg::In && input < inputs.Size()) parameter = inputs[++input];
        if (parameter) arguments.push_back({parameter, mode});
    };
    const Binding& bound = Bind();
    for (int i = 1; i <= bound.parameters.Size(); ++i)
        if (bound.parameters[i]) addNext(QarIZebArg_var((*bound.signature->Prototype())[i])->GetMode());
    while (input < inputs.Size()) addNext(QarIZebArg::In);
    while (output < outputs.Size()) addNext(QarIZebArg::Out);
    return arguments;
}

void QarZebRelationFeat::SetArguments(const std::vector<Argument>& arguments)
{
    if (!Feature()) return;
    const bool wasActive = IsActivated();
    // Read before the parameters change, so that the same numbers can then be applied to the new
    // ones.
    const QarUnicodeString text = GetNumberedBody();
    const auto parse = [&] {
        const QarErrorScope errors(QarErrorScope::Forget); // the next text is the one that counts
        return ParseNumbered(text, arguments);
    };
    const QarZebParsedBody parsed = parse();
    // TakeText runs only if the text uses exactly the new parameters. Otherwise they are set
    // without it, and the text is merely kept.
    const bool textFits = Text() && Fits(parsed, arguments) && TakeText(parsed);
    if (!textFits) {
        ClearParameters();
        for (const auto& [parameter, mode] : arguments)
            if (mode) Add(parameter, mode);
    }
    given_ = {arguments, text, textFits, Readings()};
    if (wasActive) ActivateAgain();
}

bool QarZebRelationFeat::Fits(const QarZebParsedBody& text, const std::vector<Argument>& arguments) const
{
    if (!text.term) return false;
    std::vector<std::pair<const QarBaseUnknown*, QarIZebArg::Mode>> used, given;
    const QarListValQarBaseUnknown_var prototype = OwnArguments(text.term->Signature());
    for (int i = 1; i <= text.parameters.Size(); ++i) {
        // A parameter beyond the prototype is the result. With two arguments and three parameters,
        // the third is an output.
        const bool isComputed = i > prototype.Size();
        used.emplace_back(text.parameters[i]->Identity(),
                          isComputed ? QarIZebArg::Out : QarIZebArg_var(prototype[i])->GetMode());
    }
    for (const auto& [parameter, mode] : arguments) given.emplace_back(parameter->Identity(), mode);
    // Sorting makes the order irrelevant, but a parameter given twice must also be used twice.
    std::ranges::sort(used);
    std::ranges::sort(given);
    return used == given;
}

QarUnicodeString QarZebRelationFeat::GetNumberedBody() const
{
    if (AreGiven()) return given_.text;
    if (!Text()) return "";
    QarListValQarUnicodeString names;
    ProduceParametersToCopy(nullptr, &names, NULL_var);
    int place = 0;
    // Only bound parameters get numbers: for x, an unbound k and y the names are a1, k, a2. An
    // unbound one whose own name reads as a number takes the name from the signature, so the two
    // can't be confused.
    for (int i = 1; i <= names.Size(); ++i)
        if (Bind().parameters[i])
            names[i] = "a" + QarNumberText(++place);
        else if (QarZebMajordomeParm::PlaceNamed(names[i]))
            names[i] = QarIZebArg_var((*Bind().signature->Prototype())[i])->Name();
    return Text()->ViewBody(names);
}

bool QarZebRelationFeat::SetNumberedBody(const QarUnicodeString& text)
{
    if (!Feature()) return false;
    // Parameters that were set since may give the same text another meaning.
    if (Text() && !AreGiven() && text == GetNumberedBody()) return true;
    const bool wasActive = IsActivated();
    if (!TakeText(ParseNumbered(text, GetArguments()))) return false;
    // Cleared only after the text is taken: GetArguments still needs it above, and a text that
    // can't be read leaves it as it was.
    given_ = {};
    if (wasActive) ActivateAgain();
    return true;
}

QarZebParsedBody QarZebRelationFeat::ParseNumbered(const QarUnicodeString& text, const std::vector<Argument>& arguments)
{
    QarListValQarBaseUnknown_var candidates;
    QarIZebParm_var output;
    for (const auto& [parameter, mode] : arguments) {
        candidates.Append(parameter);
        // If several arguments are written, the last one becomes the output.
        if (mode & QarIZebArg::Out) output = parameter;
    }
    const auto names = MakeMajordome(&candidates, QarZeb::False, Root(), {});
    return {*QarZebRelationKind::Find(ExpressionType()), *names, output, text};
}

// While it has no text that fits, it is only noted as active.
void QarZebRelationFeat::ActivateAgain()
{
    QarErrorScope errors(QarErrorScope::HandOn);
    Activate();
    if (IsActivated() && !CanBeEvaluated()) errors.Close(QarErrorScope::Forget);
}
