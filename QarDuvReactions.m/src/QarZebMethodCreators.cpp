#include "QarIContainer.h"
#include "QarILoop.h"
#include "QarOsmSUHandler.h"
#include "QarZebRelationFactory.h"

// The factory's operations that make methods and loops.

QarIZebExpression_var QarZebRelationFactory::CreateInteractiveFunction(const QarUnicodeString& name)
{
    QarISpecObject_var method;
    QarOsmSUHandler("juxMethod", "", "Knowledge.feat").Instanciate(method, GetImpl(0), name);
    return method;
}

QarILoop_var QarZebRelationFactory::CreateGenerativeLoop(QarIContainer_var& container, const QarUnicodeString&)
{
    QarISpecObject_var made;
    QarOsmSUHandler("Loop", "", "GenerativeKnowledge.feat").Instanciate(made, container, "");
    const QarILoop_var loop = made;
    if (loop) loop->SetMode(0);
    return loop;
}
