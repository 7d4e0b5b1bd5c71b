/*
 * Parses the text of a relation to find the objects it names, and works out the type of a formula.
 * The parser asks a NamedObjects for names; it looks them up from the root and appends new finds
 * to the caller's candidates, the same list its base class was built with. For a law, the
 * parameters used in the parse are then sorted into inputs and outputs and checked against the
 * formal ones, so the check needs a parse that succeeded and the same names object. A null error
 * means success.
 */
#include "QarZebNamedObjects.h"

#include "QarErrorScope.h"
#include "QarIZebLaw.h"
#include "QarZebChildParameter.h"
#include "QarZebContext.h"
#include "QarZebMajordomeAction.h"
#include "QarZebParameterPath.h"
#include "QarZebParseErrors.h"
#include "QarZebParserLaw.h"
#include "QarZebRelation.h"
#include "QarZebTermFactory.h"

namespace
{
// Only the law's own text may name these.
bool IsFormalParameter(const QarISpecObject_var& parameter)
{
    // A null parameter is passed on as a null law, which makes the answer false. The activity
    // parameter has the law as its father too, but it isn't a formal one and can be named from
    // outside.
    const QarISpecObject_var law = parameter ? parameter->GetFather() : parameter;
    return QarIZebLaw_var(law) && !(QarIZebRelation_var(law)->ActivityFacet() == parameter);
}

// Finds an object when the parser asks for its name.
class NamedObjects : public QarZebMajordomeAction
{
  public:
    // The signature is that of an action, else null.
    NamedObjects(const QarISpecObject_var& root, QarListValQarBaseUnknown_var& candidates,
                 const QarIZebSignature_var& signature)
        : QarZebMajordomeAction(&candidates, QarZeb::True, root, signature), root_(root), candidates_(candidates)
    {
    }

    // Adds the object to the candidates before the base class resolves the name, as the base class
    // works on that same list. A name that is already used or already a candidate isn't looked up
    // again, so repeating it in the text doesn't append it twice.
    QarIZebFvar_var FindParameter(const QarUnicodeString& name, int position, int decoded) override
    {
        QarUnicodeString key = name;
        // The lookups here need the decoded name. The base class still gets the name as it came,
        // together with the decoded flag.
        if (!decoded) DecodeParameterName(name, position, key);
        if (FindUsed(key) < 0 && !FindCandidate(key))
            if (const QarIZebParm_var parameter = Find(key)) candidates_.Append(parameter);
        return QarZebMajordomeAction::FindParameter(name, position, decoded);
    }

  protected:
    void CompareNames(QarZebSpelling& spelling) override
    {
        // Names are judged by Find, so the comparison uses the same rules as the lookup, which
        // passes over the formal parameters of a law.
        QarZebCompareNames(root_, spelling, [this](const QarUnicodeString& name) { return !!Find(name); });
        QarZebMajordomeAction::CompareNames(spelling);
    }

  private:
    QarIZebParm_var Find(const QarUnicodeString& name) const
    {
        // A path that leads to a formal parameter counts as no match, and the search goes on among
        // the knowledge objects below the root.
        if (const QarIZebParm_var parameter = QarZebFindByPath(root_, name); parameter && !IsFormalParameter(parameter))
            return parameter;
        QarIZebParm_var reference;
        QarZebRelation::ParameterFromSpec(QarZebFindKnowledgeObjectBelow(root_, name), reference);
        return reference;
    }

    // Where both lookups of Find start. The candidates below are a reference to the caller's list,
    // which must outlive this object.
    const QarISpecObject_var root_;
    QarListValQarBaseUnknown_var& candidates_;
};

// For a text that may never have been meant as one of a relation: what is wrong with it isn't told.
class NamesWithoutAdvice : public NamedObjects
{
    using NamedObjects::NamedObjects;
    // Replaces the comparison from the root as well as that of the base class. Names are still
    // found in the same way.
    void CompareNames(QarZebSpelling&) override {}
};

// The caller owns the error returned. The output is used for the kind RelationExpFctType alone and
// must not be null there, since the formula is parsed against its type. Kinds not tested here are
// parsed as rules.
QarZebParseError* Parse(const QarZebTextOfRelation& relation, QarZebMajordomeParm& names, QarIZebTerm_var& term)
{
    const QarZebTermFactory& factory = QarZebTermFactory::myFactory_;
    const auto& [kind, text, root, output, signature, formalParameters] = relation;
    if (kind == QarZebContext::RelationExpFctType) return factory.ParseFormula(names, output->Type(), text, term);
    if (kind == QarZebContext::RelationExpCtrType) return factory.ParseCheck(names, text, term);
    if (kind == QarZebContext::OptConstraintType) return factory.ParseOptConstraint(names, text, term);
    return factory.ParseRule(names, text, term);
}

// Pairs the parameters used with the arguments of the signature by position, counting from 1, so
// both lists must have the same order. The mode is tested bit by bit: an argument with both the In
// and the Out bit goes into both lists.
std::unique_ptr<QarZebParseError> CheckLaw(const QarZebTextOfRelation& law, const QarIZebTerm_var& term,
                                           QarZebMajordomeParm& names)
{
    const std::unique_ptr<const QarListValQarBaseUnknown_var> used(names.DeduceParms());
    const QarListValQarBaseUnknown_var& arguments = *term->Signature()->Prototype();
    QarListValQarBaseUnknown_var inputs, outputs;
    for (int i = 1; i <= used->Size(); ++i) {
        const int mode = QarIZebArg_var(arguments[i])->GetMode();
        if (mode & QarIZebArg::In) inputs.Append((*used)[i]);
        if (mode & QarIZebArg::Out) outputs.Append((*used)[i]);
    }
    return QarZebCheckLaw(inputs, outputs, law.formalParameters);
}
} // namespace

// The candidates found before a parse error stay in the list. A relation counts as a law if it has
// formal parameters, and CheckLaw runs once the parse has set the term.
std::unique_ptr<QarZebParseError> QarZebFindNamedObjects(const QarZebTextOfRelation& relation,
                                                         QarListValQarBaseUnknown_var& candidates)
{
    NamedObjects names(relation.root, candidates, relation.signature);
    QarIZebTerm_var term;
    std::unique_ptr<QarZebParseError> error(Parse(relation, names, term));
    const bool isLaw = relation.formalParameters.Size() != 0;
    return error || !isLaw ? std::move(error) : CheckLaw(relation, term, names);
}

QarIZebType_var QarZebTypeOfFormula(const QarUnicodeString& text, const QarISpecObject_var& root)
{
    // Declared first, so that it is destroyed last and covers the parse and the clean-up of the
    // objects below.
    const QarErrorScope errors(QarErrorScope::Forget);
    QarListValQarBaseUnknown_var candidates;
    NamesWithoutAdvice names(root, candidates, NULL_var);
    QarIZebType_var type;
    QarIZebTerm_var term;
    const std::unique_ptr<QarZebParseError> error(QarZebTermFactory::myFactory_.FormulaType(names, text, type, term));
    // The type is dropped when there is an error, even if the parser had already set it.
    return error ? NULL_var : type;
}
