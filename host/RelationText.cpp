#include "RelationText.h"

#include "Evaluation.h"
#include "QarErrorScope.h"
#include "QarZebChildParameter.h"
#include "QarZebMajordomeAction.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParameterPath.h"
#include "QarZebRelation.h"
#include "QarZebTermFactory.h"
#include "Refused.h"

#include <memory>

namespace
{
// Finds a parameter when the parser asks for its name, else an object of the document, to which a new one refers.
class NamedParameters : public QarZebMajordomeAction
{
  public:
    // The signature is that of an action, else null.
    NamedParameters(const QarISpecObject_var& root, QarListValQarBaseUnknown_var& candidates,
                    const QarIZebSignature_var& signature)
        : QarZebMajordomeAction(&candidates, QarZeb::True, root, signature), root_(root), candidates_(candidates)
    {
    }

    QarIZebFvar_var FindParameter(const QarUnicodeString& name, int position, int decoded) override
    {
        QarUnicodeString key = name;
        if (!decoded) DecodeParameterName(name, position, key);
        if (FindUsed(key) < 0)
            if (const QarIZebParm_var parameter = Find(key)) candidates_.Append(parameter);
        return QarZebMajordomeAction::FindParameter(name, position, decoded);
    }

  private:
    QarIZebParm_var Find(const QarUnicodeString& name) const
    {
        if (const QarIZebParm_var parameter = QarZebFindByPath(root_, name)) return parameter;
        QarIZebParm_var reference;
        QarZebRelation::ParameterFromSpec(QarZebFindKnowledgeObjectBelow(root_, name), reference);
        return reference;
    }

    const QarISpecObject_var root_;
    QarListValQarBaseUnknown_var& candidates_;
};

QarZebParseError* Parse(const QarIZebType_var& kind, const QarUnicodeString& text, const QarIZebParm_var& output,
                        QarZebMajordomeParm& names)
{
    const QarZebTermFactory& factory = QarZebTermFactory::myFactory_;
    QarIZebTerm_var term;
    if (kind == QarZebContext::RelationExpFctType) return factory.ParseFormula(names, output->Type(), text, term);
    if (kind == QarZebContext::RelationExpCtrType) return factory.ParseCheck(names, text, term);
    if (kind == QarZebContext::OptConstraintType) return factory.ParseOptConstraint(names, text, term);
    return factory.ParseRule(names, text, term);
}

QarListValQarBaseUnknown_var Read(const QarIZebType_var& kind, const QarUnicodeString& text,
                                  const QarISpecObject_var& root, const QarIZebParm_var& output,
                                  const QarListValQarBaseUnknown_var& present, const QarIZebSignature_var& signature)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    QarListValQarBaseUnknown_var candidates = present;
    NamedParameters names(root, candidates, signature);
    const std::unique_ptr<QarZebParseError> error(Parse(kind, text, output, names));
    if (error) throw Refused(RecordedErrors().Strip(3, '\n').CastToCharPtr());
    return candidates;
}
} // namespace

QarListValQarBaseUnknown_var ReadRelation(const QarIZebType_var& kind, const QarUnicodeString& text,
                                          const QarISpecObject_var& root, const QarIZebParm_var& output,
                                          const QarListValQarBaseUnknown_var& present)
{
    return Read(kind, text, root, output, present, NULL_var);
}

QarListValQarBaseUnknown_var ReadAction(const QarIZebSignature_var& signature, const QarUnicodeString& text,
                                        const QarISpecObject_var& root, const QarListValQarBaseUnknown_var& present)
{
    return Read(QarZebContext::ActionType, text, root, NULL_var, present, signature);
}
