/*
 * Makes methods and loops from start-up features in catalogs. CreateMethod only retrieves the
 * start-up and leaves the rest to CreateCalled, whereas the other two let the handler instantiate
 * it and return the result as the interface the caller needs.
 */
#include "QarIContainer.h"
#include "QarILoop.h"
#include "QarOsmSUHandler.h"
#include "QarZebRelationFactory.h"

// The factory's operations that make methods and loops.

static constexpr const char *methodType = "juxMethod", *catalog = "Knowledge.feat";

// The third string has no name because nothing here uses it.
QarIZebRelation_var QarZebRelationFactory::CreateMethod(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                        const QarUnicodeString&, const QarIZebSignature_var& signature,
                                                        QarListValQarBaseUnknown_var* candidates,
                                                        const QarUnicodeString& body,
                                                        const QarIParmPublisher_var& publisher,
                                                        const QarZeb::Boolean& named)
{
    const QarISpecObject_var startUp = QarOsmSUHandler(methodType, "", catalog).RetrieveSU();
    return CreateCalled(startUp, name, comment, signature, candidates, body, publisher, named);
}

// The new method goes directly below the factory's own object, GetImpl(0), and has no signature or
// body set here.
QarIZebExpression_var QarZebRelationFactory::CreateInteractiveFunction(const QarUnicodeString& name)
{
    QarISpecObject_var method;
    QarOsmSUHandler(methodType, "", catalog).Instanciate(method, GetImpl(0), name);
    return method;
}

QarILoop_var QarZebRelationFactory::CreateGenerativeLoop(QarIContainer_var& container, const QarUnicodeString&)
{
    QarISpecObject_var made;
    QarOsmSUHandler("Loop", "", "GenerativeKnowledge.feat").Instanciate(made, container, "");
    const QarILoop_var loop = made;
    // Null when the instantiated object isn't a loop, and then null is returned.
    if (loop) loop->SetMode(0);
    return loop;
}
