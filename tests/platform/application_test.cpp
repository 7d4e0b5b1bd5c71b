/*
 * Checks that idle callbacks and timeouts end with their command, and what it takes to
 * unsubscribe. The callback appends its data to `calls`, and the checks before the last one empty
 * that again.
 */
#include "QarApplication.h"

#include <gtest/gtest.h>

#include <string>
#include <utility>

static std::string calls;

TEST(Application, CallsACommandWhileItIsThere)
{
    QarApplication application;
    const auto note = [](QarCommand*, int, void* data) { calls += static_cast<const char*>(data); };
    char stays[] = "stays ", ends[] = "ends ";
    QarVar<QarCommand> staying = QarMake<QarCommand>(nullptr, "staying"),
                       ending = QarMake<QarCommand>(nullptr, "ending");
    for (const auto& [command, name] : {std::pair(&*staying, stays), std::pair(&*ending, ends)}) {
        application.Subscribe(QarApplication::IdleMoment, command, name, note);
        application.AddTimeOut(100, command, name, note);
        application.AddTimeOut(300, command, name, note);
    }
    application.Idle();
    application.Advance(100);
    EXPECT_EQ(std::exchange(calls, ""), "stays ends stays ends ");
    // From here on the timeout at 300, reached by 100 + 200, has one command left to call.
    ending = NULL_var;
    application.Idle();
    application.Advance(200);
    EXPECT_EQ(std::exchange(calls, ""), "stays stays ");
    // The data differs from that given to Subscribe, so the subscription stays.
    application.RemoveSubscribe(QarApplication::IdleMoment, staying, ends);
    application.Idle();
    EXPECT_EQ(std::exchange(calls, ""), "stays ");
    application.RemoveSubscribe(QarApplication::IdleMoment, staying);
    application.Idle();
    EXPECT_EQ(calls, "");
}
