/*
 * Checks that QarZebSharedServices puts a parameter into a parameter set of a document and takes
 * it out again, and that it passes over arguments it can't use.
 */
#include "KnownDocument.h"
#include "QarIParmPublisher.h"
#include "QarIZebRelationFactory.h"
#include "QarZebSharedServices.h"

#include <gtest/gtest.h>

TEST(SharedServices, MoveElementsOfADocument)
{
    KnownDocument document;
    const QarIZebRelationFactory_var factory = QarIContainer_var(document.Get().Containers().front());
    const QarIParmPublisher_var set = factory->CreateParameterSet("Sizes");
    const QarIZebParm_var width = document.AddLength("width", 1);
    const auto size = [&] {
        QarListValQarISpecObject_var children;
        set->GetDirectChildren(QarIZebParm::ClassName(), children);
        return children.Size();
    };
    QarZebSharedServices::AppendElement(set, width);
    // An object that is no parameter and a missing set are both ignored, so the size stays at 1.
    QarZebSharedServices::AppendElement(set, QarMake<QarBaseUnknown>());
    QarZebSharedServices::AppendElement(NULL_var, width);
    EXPECT_EQ(size(), 1);
    QarZebSharedServices::RemoveElement(set, width);
    EXPECT_EQ(size(), 0);
}
