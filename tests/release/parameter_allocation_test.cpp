/*
 * Writes and reads an integer, a boolean and a length a thousand times and expects no allocation,
 * whether the length is set from a plain number or from another parameter's value.
 */
#include "Allocations.h"
#include "QarIZebParm.h"
#include "QarZebUsrFactory.h"

#include <gtest/gtest.h>

TEST(ParameterAllocation, ReadingAndWritingNumbersAllocateNothing)
{
    QarZebUsrFactory& factory = *QarZebUsrFactory::Current();
    const QarIZebParm_var width = factory.CreateLength("Width", 0.05), count = factory.CreateInteger("Count", 0),
                          active = factory.CreateBoolean("Active", QarZeb::False);
    const long before = Allocations();
    double sum = 0;
    for (int i = 0; i < 1000; ++i) {
        count->Valuate(i);
        active->Valuate(QarZeb::Boolean(i % 2 == 0));
        width->Valuate(0.001 * i);
        width->Valuate(count->Value());
        if (active->Value()->AsBoolean() && width->PlainValue()) sum += width->PlainValue()->Number();
    }
    EXPECT_EQ(Allocations(), before);
    // Only even i count, and the width then equals i: 0 + 2 + ... + 998 = 249500.
    EXPECT_EQ(sum, 249500);
}
