/*
 * Checks that interface queries, handle copies and event dispatch leave the allocation count as it
 * was. The three test interfaces stand for three answers: from the object itself, from an
 * extension of its late type, and none. Each test does its preparations first and takes the count
 * just before the measured calls.
 */
#include "Allocations.h"
#include "QarCallbackManager.h"
#include "QarMetaClass.h"

#include <gtest/gtest.h>

namespace
{
QAR_INTERFACE(QarITestOwn);
QAR_INTERFACE(QarITestExtended);
QAR_INTERFACE(QarITestUnanswered);

class QarITestOwn : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestOwn)
};

class QarITestExtended : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestExtended)
};

class QarITestUnanswered : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestUnanswered)
};

class CountedObject : public virtual QarITestOwn
{
    QAR_CLASS(CountedObject, QarBaseUnknown, QarITestOwn)
};

class CountedExtension : public virtual QarITestExtended
{
    QAR_CLASS(CountedExtension, QarBaseUnknown, QarITestExtended)
};
// Bound to a type name, so that an object answers QarITestExtended once SetLateType has given it
// that type.
QAR_EXTENSION(CountedExtension, "CountedType");

// Enough of them that a table which grows with each query would show.
void Query(const QarBaseUnknown_var& object)
{
    for (int i = 0; i < 1000; ++i) {
        const QarITestOwn_var own = object;
        const QarITestExtended_var extended = own;
        const QarITestUnanswered_var unanswered = extended;
        const QarITestExtended_var copy = extended;
        // `own` and `copy` are handles to different interfaces, one answered by the extension, and
        // still compare equal as one object.
        ASSERT_TRUE(copy && !unanswered && own == copy);
    }
}
} // namespace

TEST(ComponentAllocation, QueriesAndHandleCopiesAllocateNothing)
{
    const QarBaseUnknown_var object = QarMake<CountedObject>();
    object->SetLateType(QarMetaClass::Declare("CountedType", "CountedBase"));
    Query(object);                                       // makes the extension and fills the tables
    QarMetaClass::Declare("CountedType", "CountedBase"); // as each new container does with its type

    const long before = Allocations();
    // A count of 0 would let the comparison below pass without proving anything.
    ASSERT_GT(before, 0) << "nothing is counted";
    Query(object);
    EXPECT_EQ(Allocations(), before);
}

TEST(ComponentAllocation, EventsAllocateNothing)
{
    const QarBaseUnknown_var publisher = QarMake<CountedObject>(), subscriber = QarMake<CountedObject>();
    int calls = 0;
    const auto count = +[](const char*, void*, QarNotification*, void* data, int) { ++*static_cast<int*>(data); };
    AddCallback(subscriber, publisher, "AnEventWithALongName", count, &calls);
    QarCallbackManager* manager = publisher->GetCallbackManager();

    const long before = Allocations();
    manager->DispatchCallbacks("AnEventWithALongName");
    // Nobody has subscribed to this one, so `calls` stays at 1.
    manager->DispatchCallbacks("AnotherEventWithALongName");
    EXPECT_EQ(Allocations(), before);
    EXPECT_EQ(calls, 1);
}
