/*
 * Extends the lookup of names from given candidates to what can be found by path below a root
 * object. FindInDocument remembers its hits, while Find merely looks. QarZebUntypedFormula uses
 * this to try a text as a formula: it keeps the mistake, or the type and value, and the parameters
 * that were named.
 */
#include "QarZebMajordomeDocument.h"

#include "QarErrorScope.h"
#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarZebChildParameter.h"
#include "QarZebParameterPath.h"
#include "QarZebParseException.h"
#include "QarZebRelation.h"
#include "QarZebTermFactory.h"
#include "QarZebTypeToKeep.h"

QarZebMajordomeDocument::QarZebMajordomeDocument(const QarISpecObject_var& root, const QarIZebSignature_var& action,
                                                 const QarListValQarBaseUnknown_var* candidates,
                                                 const QarListValQarBaseUnknown_var& others)
    : QarZebMajordomeAction(candidates, QarZeb::True, root, action, others), root_(root)
{
}

QarIZebParm_var QarZebMajordomeDocument::FindInDocument(const QarUnicodeString& name)
{
    const QarIZebParm_var found = Find(name);
    if (found) found_.Append(found);
    return found;
}

QarIZebParm_var QarZebMajordomeDocument::Find(const QarUnicodeString& name) const
{
    const QarIZebParm_var parameter = QarZebFindByPath(root_, name, Form());
    // Invisible and formal parameters are passed over, and the name may still lead to a knowledge
    // object that stands for a parameter.
    if (parameter && parameter->UserAccess() != QarIZebParm::ParmInvisible && !IsFormalParameter(parameter))
        return parameter;
    QarIZebParm_var reference;
    QarZebRelation::ParameterFromSpec(QarZebFindKnowledgeObjectBelow(root_, name, Form()), reference);
    return reference;
}

void QarZebMajordomeDocument::CompareNames(QarZebSpelling& spelling)
{
    // Where unknown names are expected, the suggestions come from the hits so far, without a
    // search of the document. The other branch filters with Find, so that mere suggestions don't
    // end up among the hits.
    if (expectsUnknownNames_)
        for (const QarIZebParm_var found : found_) spelling.Compare(found->Name());
    else
        QarZebCompareNames(root_, spelling, [this](const QarUnicodeString& name) { return !!Find(name); });
    QarZebMajordomeAction::CompareNames(spelling);
}

QarZebUntypedFormula::QarZebUntypedFormula(const QarUnicodeString& text, const QarISpecObject_var& root)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    QarZebMajordomeDocument names(root);
    names.ExpectUnknownNames(); // it may never have been meant as a formula
    // mistake takes over the error, if there is one; type and value are filled by the same call.
    mistake.reset(QarZebTermFactory::myFactory_.FormulaType(names, text, type, value));
    named = names.Found();
    // After a mistake the type is null, whatever the parser had put there. The names found so far
    // are kept all the same.
    if (mistake)
        type = NULL_var;
    else if (const QarIZebType_var kept = QarZebTypeToKeep(value, names))
        type = kept;
}
