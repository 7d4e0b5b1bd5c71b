/*
 * Checks which start-ups give instances that answer to QarIJuxPerfo, by making one of each in a
 * new document.
 */
#include "KnownDocument.h"
#include "QarIJuxPerfo.h"
#include "QarStartUps.h"

#include <gtest/gtest.h>

TEST(PerformanceMarker, IsOnWhatOthersLookFor)
{
    const KnownDocument document;
    const auto isMarked = [&](const char* lateType) {
        const QarISpecObject_var start = QarStartUps::Declare(lateType, nullptr);
        // The conversion gives a null handle when the instance lacks the interface, and the double
        // negation turns that into false.
        return !!QarIJuxPerfo_var(start->Instanciate("", document.Get().Containers().front()));
    };
    for (const char* marked : {"RelationExpPg", "RelationExpCtr", "RelationExpFct", "DesignTable", "Literal",
                               "ListType", "QarSpecNewLitt", "Constraint", "MFparameter"})
        EXPECT_TRUE(isMarked(marked)) << marked;
    for (const char* other : {"juxReaction", "juxAction", "ParameterSet"}) EXPECT_FALSE(isMarked(other)) << other;
}
