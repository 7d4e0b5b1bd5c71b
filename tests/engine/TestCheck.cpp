/*
 * Makes the late type first, then an instance of it in the document's first container.
 */
#include "TestCheck.h"

#include "TestDocument.h"

QAR_EXTENSION(TestCheck, "TestCheck");

QarISpecObject_var TestCheck::Make(QarDocument* document)
{
    const QarIContainer_var container = document->Containers().front();
    return MakeStored("TestCheck", nullptr, "")->Instanciate("", container);
}
