/*
 * Checks that new values for integer, boolean and length parameters leave the allocation count
 * unchanged over 1000 rounds.
 */
#include "Allocations.h"
#include "QarDocumentServices.h"
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"

#include <gtest/gtest.h>

TEST(StoredParameterAllocation, WritingNumbersAllocatesNothing)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    {
        // The inner block ends the handles' lives before the document is removed.
        const QarIZebParmFactory_var factory = document->Containers().front();
        const QarIZebParm_var width = factory->CreateLength("Width", 0.05), count = factory->CreateInteger("Count", 0),
                              active = factory->CreateBoolean("Active", QarZeb::False);
        // Read once the parameters exist, because making them may allocate.
        const long before = Allocations();
        for (int i = 0; i < 1000; ++i) {
            count->Valuate(i);
            active->Valuate(QarZeb::Boolean(i % 2 == 0));
            width->Valuate(0.001 * i);
            width->Valuate(count->Value());
        }
        EXPECT_EQ(Allocations(), before);
    }
    QarDocumentServices::Remove(document);
}
