/*
 * Builds relations from body texts, from ready expressions and by copying existing relations. The
 * creators for formulas, checks, programs and constraints parse the body first and give up with
 * null when no term came out and named is false. Otherwise the parsed body becomes an expression,
 * and control runs through the CreateRelation overloads down to CreateInactiveRelation, which
 * instantiates the feature, gives it its own parameters and attributes and at last hands it the
 * expression. Activation comes after that, so a relation is filled before it is switched on. Copy
 * enters the same path with a copied expression and then finds a place for the result.
 */
#include "LifeCycleObject.h"
#include "QarAssertion.h"
#include "QarErrorScope.h"
#include "QarIJuxAction.h"
#include "QarIOptConstraint.h"
#include "QarIParmPublisher.h"
#include "QarIParmRestore.h"
#include "QarIProperty.h"
#include "QarIRedrawEvent.h"
#include "QarIRelationAggregation.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebExpression.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarJuxServices.h"
#include "QarZebMajordomeGenerative.h"
#include "QarZebParsedBody.h"
#include "QarZebRaiseExc.h"
#include "QarZebRelationFactory.h"
#include "QarZebRelationFeat.h"
#include "QarZebReportFailure.h"
#include "QarZebSpecKeys.h"

// The factory's operations that make relations from texts.

using Text = QarUnicodeString;
using Parameters = QarListValQarBaseUnknown_var;

// What all have in common

namespace
{
// A parameter that belongs to the relation.
void Add(const QarISpecObject_var& relation, const QarISpecAttrKey_var& key, const QarIZebParm_var& parameter,
         QarIZebParm::UserAccessMode access)
{
    // The parameter is used at once, so a factory that gives null breaks the precondition here.
    // Access is set first, then the parameter goes under its key, by which the relation can find
    // it again, and at last into the relation's publisher.
    QAR_ASSERT(!!parameter);
    parameter->SetUserAccess(access);
    QarISpecAttrAccess_var(relation)->SetSpecObject(key, parameter);
    QarIParmPublisher_var(relation)->Append(parameter);
}

// Checks get Severity and Result, optimization constraints get Satisfaction and Distance, and
// other kinds get nothing. The kind is compared with the two known startups, so a caller's own
// startup that equals neither is left without these parameters.
void AddOwnParameters(const QarISpecObject_var& relation, const QarISpecObject_var& kind)
{
    const QarIZebParmFactory_var factory = relation->GetFeatContainer();
    const auto addResult = [&](const QarISpecAttrKey_var& key, const char* name) {
        // The True merely serves the creation call and doesn't survive the next step, so a new
        // relation counts as neither fulfilled nor violated.
        const QarIZebParm_var result = factory->CreateBoolean(name, QarZeb::True);
        result->Unset(); // until the relation is evaluated
        Add(relation, key, result, QarIZebParm::ParmRead);
    };
    if (kind == QarZebContext::RelationExpCtrType) {
        const QarIZebParm_var severity = factory->CreateParm(QarZebContext::SeverityType, "Severity");
        // A new check starts with severity 1. The user access differs on purpose of use: ParmUser
        // for the severity, ParmRead for the computed result.
        severity->Valuate(1);
        Add(relation, QARZEB_SPECKEY_sever, severity, QarIZebParm::ParmUser);
        addResult(QARZEB_SPECKEY_result, "Result");
    } else if (kind == QarZebContext::OptConstraintType) {
        addResult(QARZEB_SPECKEY_satisfaction, "Satisfaction");
        // Unlike Satisfaction, the distance isn't unset: it keeps the 1 it is created with until
        // another value is written.
        Add(relation, QARZEB_SPECKEY_distance, factory->CreateReal("Distance", 1), QarIZebParm::ParmRead);
    }
}
} // namespace

// Fills the relation first and activates it afterwards; an exception from CreateInactiveRelation
// leaves this method before Activate is reached. The overloads for a type and for a parsed body
// end up here, and so does CopyAction.
QarIZebRelationExp_var QarZebRelationFactory::CreateRelation(const QarISpecObject_var& startup, const Text& name,
                                                             const Text& comment,
                                                             const QarIZebExpression_var& expression,
                                                             Parameters& parameters, QarZeb::Boolean synchronous)
{
    const QarIZebRelationExp_var relation =
        CreateInactiveRelation(startup, name, comment, expression, parameters, synchronous);
    relation->Activate();
    // An optimization constraint ends up asynchronous whatever the caller asked for. It still goes
    // through activation with the value passed in, since the change comes after it.
    if (startup == QarZebContext::OptConstraintType) relation->SetSynchronous(QarZeb::False);
    return relation;
}

// Instantiates the feature and fills it, leaving activation to the caller. The relation returned
// is the same object as the feature, seen through another interface, so deleting one deletes the
// other.
QarIZebRelationExp_var QarZebRelationFactory::CreateInactiveRelation(const QarISpecObject_var& startup,
                                                                     const Text& name, const Text& comment,
                                                                     const QarIZebExpression_var& expression,
                                                                     Parameters& parameters,
                                                                     QarZeb::Boolean synchronous)
{
    static const QarUnicodeString versionKey = "QarZebRelationVersion";
    constexpr int version = 1;

    const QarISpecObject_var feature = InstanciateNamed(startup, name);
    const QarISpecAttrAccess_var attributes = feature;
    // With an empty comment the attribute isn't written at all, and the feature keeps what its
    // instantiation gave it.
    if (comment.GetLengthInChar()) attributes->SetString(QARZEB_SPECKEY_relcomment, comment);
    // This has to come before Restore, which then finds the feature with its own parameters in
    // place.
    AddOwnParameters(feature, startup);
    QarIParmRestore_var(feature)->Restore();
    attributes->SetBoolean(QARZEB_SPECKEY_relsynchrone, synchronous);
    // The version is stamped on features that offer QarIProperty; for others the step is passed
    // over without an error.
    if (const QarIProperty_var properties = feature) properties->SetProperty(versionKey, version);
    QarJuxServices::CreateConfigRepositoryIfNecessary(feature);

    const QarIZebRelationExp_var relation = feature;
    QAR_ASSERT(!!relation);
    try {
        // The feature exists by now, so a failing Update would leave a relation without its
        // expression behind. The handler deletes it and throws the same exception on: the caller
        // gets either a filled relation or the error.
        relation->Update(expression, &parameters, QarZeb::False);
    } catch (...) {
        QarDelete(feature);
        throw;
    }
    return relation;
}

// Finds the startup by the given type instead of taking it from the caller. The third text and the
// last flag have no name here and no influence on the result.
QarIZebRelationExp_var QarZebRelationFactory::CreateRelation(const Text& name, const Text& comment, const Text&,
                                                             Parameters* parameters, const QarIZebType_var& type,
                                                             const QarIZebExpression_var& expression,
                                                             QarZeb::Boolean synchronous, QarZeb::Boolean)
{
    const QarZebRelationKind* kind = QarZebRelationKind::FindHolder(type);
    // The kind is dereferenced below, so an unknown type has to end the method here.
    if (!kind) QarZebRaiseExc::RaiseInvalidType();
    // A null pointer means no parameters and becomes an empty list, because the next overload
    // takes a reference.
    Parameters given = parameters ? *parameters : Parameters();
    return CreateRelation(kind->relation, name, comment, expression, given, synchronous);
}

// Turns a parsed body into an active, synchronous relation. The body comes by value because its
// parameters go on as a non-const reference, while the callers hold theirs as const. A null
// startup falls back to the one that belongs to the body's kind.
QarIZebRelationExp_var QarZebRelationFactory::CreateRelation(const Text& name, const Text& comment,
                                                             QarZebParsedBody text, const QarISpecObject_var& startup)
{
    // What is wrong with the text was told already.
    const QarErrorScope errors(text.term ? QarErrorScope::HandOn : QarErrorScope::Forget);
    // The error scope above lasts to the end of the method, so it also covers the creation of the
    // relation below and not just this call.
    const QarIZebExpression_var expression = CreateExpression(text.kind.expression, text.term);
    if (!text.term) {
        const bool isKept = text.kind.relation == QarZebContext::LawType; // for the user to correct
        // Without a term the expression still needs a body. A law keeps the text as it was
        // written; a named formula whose text gave no term gets an empty body instead, so its
        // faulty text isn't stored.
        expression->SetBody("():#Void", isKept ? text.text : "");
    }
    return CreateRelation(startup ? startup : QarISpecObject_var(text.kind.relation), name, comment, expression,
                          text.parameters, QarZeb::True);
}

// Parses before it creates, so a failed parse leaves no feature to clean up. With a term the
// relation gets the parsed text; without one but with named true it gets a substitute body; with
// neither the result is null, which callers must expect.
QarIZebRelationExp_var QarZebRelationFactory::CreateFromText(const QarIZebType_var& type, const Text& name,
                                                             const Text& comment, const QarIZebParm_var& output,
                                                             QarZebMajordomeParm& names, const Text& body,
                                                             const QarZeb::Boolean& named)
{
    const QarZebParsedBody parsed(QarZebRelationKind::Of(type), names, output, body);
    return parsed.term || named ? CreateRelation(name, comment, parsed) : NULL_var;
}

// One for each kind

QarIZebRelation_var QarZebRelationFactory::CreateFormula(const Text& name, const Text& comment, const Text&,
                                                         const QarIZebParm_var& output, Parameters* candidates,
                                                         const Text& body, const QarIParmPublisher_var& publisher,
                                                         const QarZeb::Boolean& named)
{
    // A formula must have an output, and its absence is raised before anything is parsed or
    // created.
    if (!output) QarZebRaiseExc::RaiseNullPtrAccess();
    QarZebMajordomeParm names(candidates, named, publisher);
    return CreateFromText(QarZebContext::RelationExpFctType, name, comment, output, names, body, named);
}

// Goes the way of CreateFormula, but the names object also receives the inputs and their names, so
// that the text can be parsed with them. A missing output is an assertion here, not a raised
// error.
QarIZebRelation_var QarZebRelationFactory::CreateFormulaWithArgsLoopInput(
    const Text& name, const Text& comment, const Text&, const QarIZebParm_var& output, Parameters* candidates,
    const Text& body, const Parameters* inputs, const QarListValQarUnicodeString& inputNames,
    const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named)
{
    QAR_ASSERT(!!output);
    QarZebMajordomeGenerative names(candidates, named, publisher, inputs, inputNames);
    return CreateFromText(QarZebContext::RelationExpFctType, name, comment, output, names, body, named);
}

// Differs from the loop variant in how the inputs come: a list of specification objects by
// reference here, a pointer to a list of parameters there.
QarIZebRelation_var QarZebRelationFactory::CreateFormulaWithArgsVBScript(
    const Text& name, const Text& comment, const Text&, const QarIZebParm_var& output, Parameters* candidates,
    const Text& body, const QarListValQarISpecObject_var& inputs, const QarListValQarUnicodeString& inputNames,
    const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named)
{
    QAR_ASSERT(!!output);
    QarZebMajordomeGenerative names(candidates, named, publisher, inputs, inputNames);
    return CreateFromText(QarZebContext::RelationExpFctType, name, comment, output, names, body, named);
}

// The parser gets a null output: a check writes its verdict into the Result parameter that
// AddOwnParameters makes for it.
QarIZebRelation_var QarZebRelationFactory::CreateCheck(const Text& name, const Text& comment, const Text&,
                                                       Parameters* candidates, const Text& body,
                                                       const QarIParmPublisher_var& publisher,
                                                       const QarZeb::Boolean& named)
{
    QarZebMajordomeParm names(candidates, named, publisher);
    return CreateFromText(QarZebContext::RelationExpCtrType, name, comment, NULL_var, names, body, named);
}

// Passes a null output as a check does, but the relation gets no parameters of its own, since
// AddOwnParameters has no branch for programs.
QarIZebRelation_var QarZebRelationFactory::CreateProgram(const Text& name, const Text& comment, const Text&,
                                                         Parameters* candidates, const Text& body,
                                                         const QarIParmPublisher_var& publisher,
                                                         const QarZeb::Boolean& named)
{
    QarZebMajordomeParm names(candidates, named, publisher);
    return CreateFromText(QarZebContext::RelationExpPgType, name, comment, NULL_var, names, body, named);
}

// Parses here and not through CreateFromText, because precision and priority must reach the
// overload below together with the parsed text. The rule for null is the same: no term and named
// false.
QarIZebRelation_var QarZebRelationFactory::CreateOptimizationConstraint(const Text& name, const Text& comment,
                                                                        double precision, int priority,
                                                                        Parameters* candidates, const Text& body,
                                                                        const QarIParmPublisher_var& publisher,
                                                                        const QarZeb::Boolean& named)
{
    QarZebMajordomeParm names(candidates, named, publisher);
    const QarZebParsedBody text(QarZebRelationKind::Of(QarZebContext::OptConstraintType), names, NULL_var, body);
    return text.term || named ? CreateOptimizationConstraint(name, comment, precision, priority, text) : NULL_var;
}

QarIZebRelation_var QarZebRelationFactory::CreateOptimizationConstraint(const Text& name, const Text& comment,
                                                                        double precision, int priority,
                                                                        const QarZebParsedBody& text)
{
    const QarIZebRelation_var relation = CreateRelation(name, comment, text);
    // Without a term the relation is returned as it is, and precision and priority are not
    // applied.
    if (!text.term) return relation;
    const QarIOptConstraint_var constraint = relation;
    // CreateRelation has activated the constraint already, so these values arrive on an active
    // relation.
    constraint->SetPrecision(precision);
    constraint->SetPriority(priority);
    constraint->GetDistanceParameter();
    return relation;
}

// Copies

namespace
{
// Beside the first output that knows where its relations are kept.
void Place(const QarIZebRelation_var& relation)
{
    // Null outputs and those without a father or publisher are passed over. If the first output
    // has no father and the second has one with a publisher, the relation goes beside the second
    // and a third isn't looked at.
    for (const QarISpecObject_var output : *relation->OutParameters()) {
        const QarIRelationAggregation_var father = output ? output->GetFather() : QarISpecObject_var();
        const QarIParmPublisher_var publisher = father ? father->GetRelationPublisher() : QarIParmPublisher_var();
        if (!publisher) continue;
        publisher->Append(relation);
        return QarRedraw(publisher);
    }
    // Reached when no output offered a place, which includes a relation without outputs.
    QarJuxServices::AddToCurrentRelationSet(relation, NULL_var);
}
} // namespace

// Actions also have declared arguments, which a copy of the text and the parameters would lack.
static QarIZebRelationExp_var CopyAction(QarZebRelationFactory& factory, const QarISpecObject_var& action,
                                         const QarIZebExpression_var& text, Parameters& parameters,
                                         QarZeb::Boolean synchronous)
{
    // Takes the startup of the action itself and not one found by type, so the copy is of the same
    // kind as its model. Name and comment are left empty.
    const QarIZebRelationExp_var copy =
        factory.CreateRelation(action->GetStartUp(), "", "", text, parameters, synchronous);
    QarISpecAttrAccess_var(copy)->SetString(QARZEB_SPECKEY_signature,
                                            QarISpecAttrAccess_var(action)->GetString(QARZEB_SPECKEY_signature));
    return copy;
}

// Copies the expression and the parameters but neither name nor comment. Null comes back when the
// relation has no expression interface, when its expression can't be copied or when the creation
// fails.
QarIZebRelation_var QarZebRelationFactory::Copy(const QarIZebRelation_var& relation)
{
    const QarIZebRelationExp_var source = relation;
    if (!source) return NULL_var;
    const QarIZebExpression_var expression = CopyExpression(source->Expression());
    if (!expression) return NULL_var;
    const QarISpecObject_var feature = source;
    const bool synchronous = QarISpecAttrAccess_var(feature)->GetBoolean(QARZEB_SPECKEY_relsynchrone);
    Parameters parameters;
    // Sources that are not a QarZebRelationFeat contribute nothing, and the copy is then made with
    // an empty list.
    if (const auto* own = QarCast<QarZebRelationFeat>(source))
        own->ProduceParametersToCopy(&parameters, nullptr, NULL_var);
    QarIZebRelation_var copy;
    try {
        copy = QarIJuxAction_var(source) ? CopyAction(*this, feature, expression, parameters, synchronous)
                                         : CreateRelation("", "", "", &parameters, expression->Type(), expression,
                                                          synchronous, QarZeb::False);
    } catch (const QarError::ThrowSmartPtr&) {
        // Until a relation has taken it, the copied expression belongs to this method, so it is
        // deleted here. The failure is reported against the source, as there is no copy to name.
        // Exceptions of other types pass through.
        QarZebReportFailure(source);
        QarDelete(expression);
        return NULL_var;
    }
    // A source that lies nowhere gives a copy that lies nowhere, and the caller has to place it.
    if (feature->GetFather()) Place(copy);
    return copy;
}
