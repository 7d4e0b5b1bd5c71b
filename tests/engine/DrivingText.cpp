/*
 * Makes relations from texts with places such as "%1". Drive removes the relation that the output
 * has, puts the parameters' names into the text and lets the document's factory create a rule or a
 * formula, which it appends to the root.
 */
#include "DrivingText.h"

#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarIZebRelationFactory.h"
#include "QarZebExprServices.h"

std::string NameInputs(QarDocument& document, std::string text, const QarListValQarBaseUnknown_var& named)
{
    // The list counts from 1, as the places do.
    for (int i = 1; i <= named.Size(); ++i) {
        const std::string shown = QarZebExprServices::NameInText(named[i], document.GetLiteralsRoot()).CastToCharPtr();
        const std::string place = "%" + std::to_string(i);
        // Goes on behind the inserted name, so a name that contains the place itself isn't
        // replaced without end.
        for (std::size_t at = 0; (at = text.find(place, at)) != text.npos; at += shown.size())
            text.replace(at, place.size(), shown);
    }
    return text;
}

QarIZebRelation_var Drive(QarDocument& document, const QarIZebParm_var& output, const std::string& text, bool isRule,
                          QarListValQarBaseUnknown_var inputs, const std::string& name)
{
    if (const QarISpecObject_var former = output->Relation()) former->Remove(former);
    // Has to come before the names are put in: behind two inputs, the output becomes the "%3" of
    // "%3 = %1 - %2". A formula gets its output as an argument of its own.
    if (isRule) inputs.Append(output);
    const QarUnicodeString body = NameInputs(document, text, inputs).c_str();
    const QarIParmPublisher_var root = document.GetLiteralsRoot();
    const QarIZebRelationFactory_var factory = document.Containers().front();
    const QarIZebRelation_var relation =
        isRule ? factory->CreateProgram(name.c_str(), "", "", &inputs, body, root, QarZeb::True)
               : factory->CreateFormula(name.c_str(), "", "", output, &inputs, body, root, QarZeb::True);
    root->Append(relation);
    return relation;
}
