/*
 * Gives scripts what relations have in common: their place, name, comment, text and parameters. A
 * new text goes through two steps: Read parses it against the names it may use, and Take puts the
 * parsed text into the relation and activates it. Modify joins them and leaves out the second if
 * the first gave no term. Read and OwnParameters can be overridden, which is how laws bring in
 * their formal parameters. The context and the parent that scripts see both build on
 * ContextPublisher.
 */
#include "QarosRelationExt.h"

#include "QarCheckNameIsFree.h"
#include "QarErrorScope.h"
#include "QarIAutomationResolution.h"
#include "QarIBaseAccess.h"
#include "QarIJuxAction.h"
#include "QarIZebExpression.h"
#include "QarIZebFunction.h"
#include "QarIZebInst.h"
#include "QarIZebRelationExp.h"
#include "QarJournalCall.h"
#include "QarJuxServices.h"
#include "QarOneChange.h"
#include "QarStatusOf.h"
#include "QarZebContext.h"
#include "QarZebMajordomeDocument.h"
#include "QarZebParameterPath.h"
#include "QarZebParmFunctions.h"
#include "QarZebParserAction.h"
#include "QarZebPlaceRelation.h"
#include "QarZebRelationFeat.h"
#include "QarosProduct.h"

#include <utility>

QAR_EXTENSION(QarosRelationExt, "Relation");

// Formulas, and programs below, add nothing but their interface, by which scripts tell them from
// other relations. What they do comes from the base class.
class QarosFormulaExt : public QarosRelationExt, public virtual QarosFormula
{
    QAR_CLASS(QarosFormulaExt, QarosRelationExt, QarosFormula)
};
QAR_EXTENSION(QarosFormulaExt, "RelationExpFct");

class QarosProgramExt : public QarosRelationExt, public virtual QarosProgram
{
    QAR_CLASS(QarosProgramExt, QarosRelationExt, QarosProgram)
};
QAR_EXTENSION(QarosProgramExt, "RelationExpPg");

// Place

QarIParmPublisher_var QarosRelationExt::DocumentRoot() const
{
    return QarZebParmServices::GetLocalLiteralsRoot(GetImpl(0), NULL_var);
}

QarIParmPublisher_var QarosRelationExt::ContextPublisher() const
{
    const QarISpecObject_var relation = GetImpl(0);
    if (!relation) return NULL_var;
    const QarISpecObject_var top = QarZebParmServices::GetRootFather(relation);
    // A product at the top publishes its parameters itself. For anything else, the root of its
    // local literals does so.
    return QarosProduct_var(top) ? QarIParmPublisher_var(top) : QarZebParmServices::GetLocalLiteralsRoot(top, NULL_var);
}

HRESULT QarosRelationExt::get_Context(QarosBase*& context)
{
    return QarStatusOf(context, [&] {
        const QarIParmPublisher_var publisher = ContextPublisher();
        QarosBase_var found = QarosProduct_var(publisher); // the product itself, not its document
        if (!found) found = QarAutomationObjectOf(publisher);
        context = QarGive(found);
        return context ? S_OK : E_FAIL;
    });
}

// Asks a parent for the trace of an object. A parent with QarIGenTrac answers directly; otherwise
// its resolution is turned into a trace, except for a collection of relations, which gives null
// without being asked. Null also means that the parent has no resolution or fails to give one. The
// caller takes over the reference.
static QarICallTrac2* TraceBy(const QarBaseDispatch_var& parent, QarBaseDispatch* object)
{
    if (const QarIGenTrac_var tracing = parent) return tracing->GiveTrace(object);
    const QarIAutomationResolution_var resolving = QarosRelations_var(parent) ? NULL_var : parent;
    QarIScriptMethodCall* call = nullptr;
    if (!resolving || FAILED(resolving->GetResolution(call, object))) return nullptr;
    return QarGive(QarICallTrac2_var(QarTake(call)));
}

QarICallTrac2* QarosRelationExt::GiveTrace(QarBaseDispatch* object)
{
    QarBaseDispatch* parent = nullptr;
    return SUCCEEDED(get_Parent(parent)) ? TraceBy(QarTake(parent), object) : nullptr;
}

HRESULT QarosRelationExt::get_Parent(QarBaseDispatch*& parent)
{
    return QarStatusOf(parent, [&] {
        const QarIZebRelation_var relation = Relation();
        if (!relation) return E_FAIL;
        QarRethrow(QarosKnowledgeActivableObjectExt::get_Parent(parent));
        // The reference moves into found and leaves null in parent, so it has a single owner until
        // it is handed out again below.
        QarBaseDispatch_var found = QarTake(std::exchange(parent, nullptr));
        const bool isUsers = relation->UserAccess() == QarIZebNaming::AccessFull;
        // The parent found by the base class stays only if users lack full access to the relation
        // and that parent can trace it. Otherwise the collection of the context takes its place,
        // if there is one. The trace is made just to see whether it exists, and QarTake lets go of
        // it at once. GiveTrace can't be used for this, since it calls get_Parent and would never
        // end.
        if (isUsers || !QarTake(TraceBy(found, this)))
            if (const auto relations = QarJuxServices::GetRelationsCollection(ContextPublisher(), 1)) found = relations;
        parent = QarGive(found);
        return parent ? S_OK : E_FAIL;
    });
}

HRESULT QarosRelationExt::GetItem(BSTR name, QarBaseDispatch*& parameter)
{
    return QarStatusOf(parameter, [&] {
        const QarIZebRelation_var relation = Relation();
        const QarIZebParm_var found =
            relation ? QarZebOwnParameter(relation, QarUnicodeString(QarUnitsOf(name))) : QarIZebParm_var();
        // An invisible parameter is treated like one that doesn't exist: the script gets null and
        // E_FAIL.
        const bool isVisible = found && found->UserAccess() != QarIZebParm::ParmInvisible;
        parameter = isVisible ? QarGive(QarosParameter_var(found)) : nullptr;
        return parameter ? S_OK : E_FAIL;
    });
}

// Name and comment

HRESULT QarosRelationExt::get_Comment(BSTR& comment)
{
    return QarStatusOf(comment, [&] {
        const QarIZebRelation_var relation = Relation();
        if (!relation) return E_FAIL;
        comment = relation->Comment().ConvertToBSTR();
        return S_OK;
    });
}

HRESULT QarosRelationExt::put_Comment(BSTR comment)
{
    return QarStatusOf([&] {
        const QarIZebRelation_var relation = Relation();
        QarUnicodeString text;
        if (!relation || FAILED(text.BuildFromBSTR(comment))) return E_FAIL;
        QarJournalCall call(QarosRelation::ClassName(), this, "put_Comment", text);
        relation->SetComment(text);
        return call.End(S_OK);
    });
}

HRESULT QarosRelationExt::Rename(BSTR name)
{
    return QarStatusOf([&] {
        const QarIZebRelation_var relation = Relation();
        QarUnicodeString text;
        if (!relation || FAILED(text.BuildFromBSTR(name))) return E_FAIL;
        // A relation may be given the name it already has. Without this test, its own name could
        // be reported as taken.
        if (!QarIsSameName(relation->Name(), text)) QarTellIfNameIsTaken(text, DocumentRoot());
        QarJournalCall call(QarosRelation::ClassName(), this, "Rename", text);
        relation->Rename(text);
        // The expression carries a name of its own, which has to follow that of the relation.
        if (const QarIZebRelationExp_var withText = relation)
            if (const QarIZebExpression_var expression = withText->Expression()) expression->Rename(text);
        return call.End(S_OK);
    });
}

// The text

HRESULT QarosRelationExt::get_Value(BSTR& body)
{
    return QarStatusOf(body, [&] {
        const QarIZebRelationExp_var relation = GetImpl(0);
        // A relation without a text gives a null BSTR, which scripts see as an empty string, and
        // this is no failure.
        body = relation ? relation->Body(QarZeb::False, NULL_var).ConvertToBSTR() : nullptr;
        return S_OK;
    });
}

// Actions have a parser of their own, so they must be told apart before the general one is
// created.
static std::unique_ptr<QarZebParser> Edit(const QarIZebRelationExp_var& relation, const QarIParmPublisher_var& root)
{
    if (QarIJuxAction_var(relation)) return std::make_unique<QarZebParserAction>(relation, root);
    return QarZebParser::Create(relation, root, 0);
}

// Needs a relation that still exists. Modify has tested this before it gets here through Read.
QarListValQarBaseUnknown_var QarosRelationExt::OwnParameters() const { return *Relation()->Parameters(); }

QarZebParsedBody QarosRelationExt::Read(const QarUnicodeString& text) const
{
    const QarIZebRelation_var relation = Relation();
    const auto* own = QarCast<QarZebRelationFeat>(relation);
    const QarIParmPublisher_var root = DocumentRoot();
    const QarIJuxAction_var action = relation;
    const QarIZebSignature_var signature = action ? QarIZebFunction_var(action)->GetDescription() : NULL_var;
    // The names that the text may use are the relation's own parameters, followed by what the
    // document root publishes. OwnParameters is overridden for laws: if a law has a formal
    // parameter x and also uses another x, only the formal one is added as its own.
    QarListValQarBaseUnknown_var candidates = OwnParameters(), named;
    QarJuxServices::AddPublications(root, root, &candidates);
    own->ProduceParametersToCopy(&named, nullptr, root);
    QarZebMajordomeDocument names(root, signature, &candidates, named);
    return own->ReadText(names, text);
}

// Expects a text that has a term. It has no QarStatusOf, so it has to be called from within one,
// as Modify does.
void QarosRelationExt::Take(const QarZebParsedBody& text)
{
    const QarIZebRelationExp_var relation = GetImpl(0);
    const QarZebRelation_var own = relation;
    QarJournalCall call(QarosRelation::ClassName(), this, "Modify", text.text);
    const QarErrorScope errors(QarErrorScope::HandOn);
    const QarOneChange untilItIsActive; // those that call it run once
    Edit(relation, DocumentRoot())->Take(text);
    QarZebJoinUpdate(relation);
    // An empty relation has nothing to run, and one that others switch on and off keeps the state
    // they gave it.
    if (!relation->IsNull() && !own->IsSwitchedByOthers()) relation->Activate();
    call.End(S_OK);
}

HRESULT QarosRelationExt::Modify(BSTR body)
{
    return QarStatusOf([&] {
        const QarIZebRelationExp_var relation = GetImpl(0);
        QarUnicodeString text;
        if (!relation || FAILED(text.BuildFromBSTR(body))) return E_FAIL;
        // A formula whose output is gone has nothing left to compute, so it is refused before its
        // text is parsed.
        const bool isOutputDeleted = QarZebIsFormula(relation) && !relation->OutParameters()->Size();
        if (isOutputDeleted) return E_FAIL;

        const QarErrorScope errors(QarErrorScope::HandOn);
        const QarZebParsedBody read = Read(text);
        // Without a term the text couldn't be read, and the relation keeps the one it has.
        if (read.term) Take(read);
        return S_OK;
    });
}

// Parameters

static HRESULT Count(const QarListValQarBaseUnknown_var* parameters, int& count)
{
    count = parameters ? parameters->Size() : 0;
    return parameters ? S_OK : E_FAIL;
}

// Positions count from 1. With 3 parameters, 1 to 3 are valid, while 0 and 4 give null instead of
// reaching outside the list.
static QarIZebParm_var At(const QarListValQarBaseUnknown_var* parameters, int position)
{
    return parameters && position >= 1 && position <= parameters->Size() ? (*parameters)[position] : NULL_var;
}

HRESULT QarosRelationExt::get_NbInParameters(int& count)
{
    return QarStatusOf([&] {
        const QarIZebRelation_var relation = Relation();
        return Count(relation ? relation->InParameters() : nullptr, count);
    });
}

HRESULT QarosRelationExt::get_NbOutParameters(int& count)
{
    return QarStatusOf([&] {
        const QarIZebRelation_var relation = Relation();
        return Count(relation ? relation->OutParameters() : nullptr, count);
    });
}

HRESULT QarosRelationExt::GetInParameter(int position, QarosBase*& parameter)
{
    return QarStatusOf(parameter, [&] {
        const QarIZebRelation_var relation = Relation();
        const QarIZebParm_var input = At(relation ? relation->InParameters() : nullptr, position);
        // A volatile input only carries an object, so the script gets that object if it has an
        // automation form. In all other cases it gets the parameter itself.
        const QarIZebInst_var value = input && QarZeb_IsVolatile(input) ? input->Value() : QarIZebInst_var();
        QarosBase_var seen = QarAutomationObjectOf(value ? value->AsObject() : QarBaseUnknown_var());
        if (!seen) seen = input;
        parameter = QarGive(seen);
        return parameter ? S_OK : E_FAIL;
    });
}

HRESULT QarosRelationExt::GetOutParameter(int position, QarosParameter*& parameter)
{
    return QarStatusOf(parameter, [&] {
        const QarIZebRelation_var relation = Relation();
        parameter = QarGive(QarosParameter_var(At(relation ? relation->OutParameters() : nullptr, position)));
        return parameter ? S_OK : E_FAIL;
    });
}
