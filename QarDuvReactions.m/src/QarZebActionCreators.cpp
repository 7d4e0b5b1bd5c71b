/*
 * Makes the features behind actions, reactions, methods and loops. For actions and methods, Read
 * first parses the body, and the shorter CreateAction then makes the relation from the result and
 * stores the signature. A method differs from an action by the start-up that it is made from,
 * which comes from a catalog. Reactions, loops and interactive functions are instantiated without
 * any text.
 */
#include "QarIContainer.h"
#include "QarIJuxActivable.h"
#include "QarILoop.h"
#include "QarISpecAttrAccess.h"
#include "QarOsmSUHandler.h"
#include "QarZebContext.h"
#include "QarZebMajordomeAction.h"
#include "QarZebRelationFactory.h"
#include "QarZebSpecKeys.h"
#include "QarZebTermFactory.h"

// The factory's operations that make actions, reactions, methods and loops.

static QarZebParsedBody Read(const QarIZebSignature_var& signature, const QarListValQarBaseUnknown_var* candidates,
                             const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                             const QarZeb::Boolean& named)
{
    QarZebMajordomeAction names(candidates, named, publisher, signature);
    // Methods are read by this too, so their bodies follow the same language as those of actions.
    return {QarZebRelationKind::Of(QarZebContext::ActionType), names, NULL_var, body};
}

QarIZebRelation_var QarZebRelationFactory::CreateAction(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                        const QarUnicodeString&, const QarIZebSignature_var& signature,
                                                        QarListValQarBaseUnknown_var* candidates,
                                                        const QarUnicodeString& body,
                                                        const QarIParmPublisher_var& publisher,
                                                        const QarZeb::Boolean& named)
{
    const QarZebParsedBody text = Read(signature, candidates, body, publisher, named);
    // A body that yields no term makes nothing and gives null, unless `named` is true: then the
    // action is made all the same.
    return text.term || named ? CreateAction(name, comment, signature, text) : NULL_var;
}

QarIZebRelation_var QarZebRelationFactory::CreateAction(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                        const QarIZebSignature_var& signature,
                                                        const QarZebParsedBody& text, const QarISpecObject_var& startup)
{
    const QarIZebRelation_var made = CreateRelation(name, comment, text, startup);
    // Without a signature the attribute isn't written. Otherwise it holds the internal form, not
    // the shown one.
    if (signature)
        QarISpecAttrAccess_var(made)->SetString(QARZEB_SPECKEY_signature,
                                                QarZebTermFactory::myFactory_.ComputeInternalSignature(signature));
    return made;
}

QarISpecObject_var QarZebRelationFactory::CreateReaction()
{
    const QarISpecObject_var reaction = Instanciate("juxReaction", "");
    // The reaction starts out active, but its sources, event and action are left for the caller to
    // set.
    if (const QarIJuxActivable_var activity = reaction) activity->SetActivationStatus(1);
    return reaction;
}

// Methods and loops

static constexpr const char *methodType = "juxMethod", *catalog = "Knowledge.feat";

QarIZebRelation_var QarZebRelationFactory::CreateMethod(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                        const QarUnicodeString&, const QarIZebSignature_var& signature,
                                                        QarListValQarBaseUnknown_var* candidates,
                                                        const QarUnicodeString& body,
                                                        const QarIParmPublisher_var& publisher,
                                                        const QarZeb::Boolean& named)
{
    const QarISpecObject_var startUp = QarOsmSUHandler(methodType, "", catalog).RetrieveSU();
    // Without the start-up there is nothing to make a method from, so the body isn't even parsed.
    if (!startUp) return NULL_var;
    const QarZebParsedBody text = Read(signature, candidates, body, publisher, named);
    // The same rule as for an action. Passing the start-up is what makes the result a method.
    return text.term || named ? CreateAction(name, comment, signature, text, startUp) : NULL_var;
}

// Makes a method in the factory's own container, with neither body nor signature, for the caller
// to fill in.
QarIZebExpression_var QarZebRelationFactory::CreateInteractiveFunction(const QarUnicodeString& name)
{
    QarISpecObject_var method;
    QarOsmSUHandler(methodType, "", catalog).Instanciate(method, GetContainer(), name);
    return method;
}

// The loop goes into the container that the caller gives, not into the factory's own, and is made
// with an empty name.
QarILoop_var QarZebRelationFactory::CreateGenerativeLoop(QarIContainer_var& container, const QarUnicodeString&)
{
    QarISpecObject_var made;
    QarOsmSUHandler("Loop", "", "GenerativeKnowledge.feat").Instanciate(made, container, "");
    const QarILoop_var loop = made;
    // The loop is null when the instantiation gave none, and the caller then gets that null.
    if (loop) loop->SetMode(0);
    return loop;
}
