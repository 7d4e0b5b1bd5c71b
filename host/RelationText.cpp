#include "RelationText.h"

#include "Evaluation.h"
#include "QarErrorScope.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebNamedObjects.h"
#include "QarZebParseErrors.h"
#include "Refused.h"

static QarListValQarBaseUnknown_var Read(const QarZebTextOfRelation& relation,
                                         const QarListValQarBaseUnknown_var& present)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    QarListValQarBaseUnknown_var candidates = present;
    if (!QarZebFindNamedObjects(relation, candidates)) return candidates;
    const bool isOfList = relation.output && relation.output->Type()->IsaKindOf(QarParmDictionary::ListType);
    const bool isItemAlone = isOfList && !relation.text.Units().starts_with(u"List(");
    throw Refused(
        (RecordedErrors().Strip(3, '\n') + (isItemAlone ? " Lists are written like this: List(3kg, Width)." : ""))
            .CastToCharPtr());
}

QarListValQarBaseUnknown_var ReadRelation(const QarIZebType_var& kind, const QarUnicodeString& text,
                                          const QarISpecObject_var& root, const QarIZebParm_var& output,
                                          const QarListValQarBaseUnknown_var& present)
{
    return Read({kind, text, root, output, NULL_var}, present);
}

void ReadLaw(const QarIZebParm_var& variable, const QarIZebParm_var& result, const QarUnicodeString& text,
             const QarISpecObject_var& root)
{
    Read({QarZebContext::LawType, text, root, NULL_var, NULL_var, {variable, result}}, {});
}

QarListValQarBaseUnknown_var ReadAction(const QarIZebSignature_var& signature, const QarUnicodeString& text,
                                        const QarISpecObject_var& root, const QarListValQarBaseUnknown_var& present)
{
    return Read({QarZebContext::ActionType, text, root, NULL_var, signature}, present);
}
