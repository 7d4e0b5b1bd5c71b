/*
 * Measures one read of a real parameter by property name through the automation interface and
 * expects it to take no memory.
 */
#include "Allocations.h"
#include "QarZebUsrFactory.h"
#include "any.h"

#include <gtest/gtest.h>

TEST(AutomationAllocation, ReadingANumberByNameTakesNone)
{
    const QarIZebParm_var parameter = QarZebUsrFactory::Current()->CreateReal("x", 2.5);
    const QarBaseDispatch_var object = parameter;
    const QarUnicodeString name = "Value";
    any value;
    long before = 0;
    for (int i = 0; i < 3; ++i) {
        // Overwritten in each pass, so that only the third call is measured.
        before = Allocations(); // the first call prepares the queries
        ASSERT_EQ(object->InvokeByName(name, DISPATCH_PROPERTYGET, nullptr, 0, value.Out()), S_OK);
    }
    EXPECT_EQ(Allocations(), before);
    EXPECT_EQ(value->dblVal, 2.5);
}
