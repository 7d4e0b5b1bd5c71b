/*
 * Tests publishing and subscribing between components, from a single callback up to thousands of
 * random changes. An EventObject serves as publisher and Listener objects as subscribers; a
 * dispatch reaches Listener::On, which adds a name to one static log and then runs the action the
 * test has given it. Comparing that log as text shows who was called, how often and in which
 * order. Since the log is shared, it must be emptied before a dispatch whose calls are compared,
 * which the helper Dispatch does itself.
 */
#include "QarCallbackManager.h"
#include "QarEventTable.h"
#include "QarMetaClass.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <functional>
#include <random>
#include <string>
#include <vector>

namespace
{
QAR_INTERFACE(QarITestListener);

class QarITestListener : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITestListener)
};

class EventObject : public QarEventSubscriber
{
    QAR_CLASS(EventObject, QarEventSubscriber)
  public:
    void ChangeComponentState(int from, int to) override
    {
        // Sent before the base class changes the state, while the subscriptions still hold. The
        // two states aren't looked at, so a revival sends it as well.
        GetCallbackManager()->DispatchCallbacks("Ending");
        QarEventSubscriber::ChangeComponentState(from, to);
    }
};

// Notes its name when it is called, then does what the test wants.
class Listener : public QarEventSubscriber, public virtual QarITestListener
{
    QAR_CLASS(Listener, QarEventSubscriber, QarITestListener)
  public:
    void On(const char* event, void*, QarNotification*, void* data, int)
    {
        // Data, if given, must point to a terminated string, which is logged instead of the event.
        // Logging comes before the action, so a nested dispatch or an exception follows the
        // listener's own name.
        log += std::string(data ? static_cast<const char*>(data) : event) + " ";
        if (then) then();
    }
    // Matters when a publisher is ended and revived: subscriptions of a listener that answers true
    // are then gone, the others work again.
    bool IsFeature() const override { return isFeature; }

    static inline std::string log;
    std::function<void()> then;
    bool isFeature = false;
};
QAR_EXTENSION(Listener, "TestListening");

// Returns the names in the order of the calls, with a space after each, or an empty text if nobody
// was called. The publisher must not be null.
std::string Dispatch(const QarBaseUnknown_var& publisher, const char* event)
{
    Listener::log.clear();
    publisher->GetCallbackManager()->DispatchCallbacks(event);
    return Listener::log;
}

// Arrays and not literals, because the data argument is a void pointer to non-const. The addresses
// also tell subscriptions apart when they are removed by data.
char A[] = "a", B[] = "b", C[] = "c";
} // namespace

TEST(Events, CallbackLearnsWhatHappened)
{
    struct Call {
        std::string event;
        void* publisher;
        QarNotification* notification;
        int id;
    } call;
    // The plus sign turns the lambda into a plain function pointer. It can't capture anything, so
    // the result goes out through the data pointer.
    const auto note = +[](const char* event, void* publisher, QarNotification* notification, void* data, int id) {
        *static_cast<Call*>(data) = {event, publisher, notification, id};
    };
    const QarBaseUnknown_var publisher = QarMake<EventObject>(), subscriber = QarMake<EventObject>();
    // Subscribed on the manager of the one, published by that of the other: both mean the publisher named.
    const std::string name = "built from user data, and longer than a short text";
    // The temporary string is gone after this call and the dispatch below passes another address,
    // so events must be matched by their text and the table can't lean on the caller's pointer.
    const int id = subscriber->GetCallbackManager()->AddCallback(
        subscriber, QarBaseUnknown_var(publisher->GetCallbackManager()), std::string(name).c_str(), note, &call);
    QarNotification notification;
    subscriber->GetCallbackManager()->DispatchCallbacks(name.c_str(), &notification, publisher);
    EXPECT_EQ(call.event, name);
    EXPECT_EQ(call.publisher, publisher->GetImpl(0));
    EXPECT_EQ(call.notification, &notification);
    EXPECT_EQ(call.id, id);
    EXPECT_NE(id, 0);
    // Without a publisher nothing is subscribed, and the id 0 says so; that is why a real id must
    // differ from 0.
    EXPECT_EQ(AddCallback(subscriber, NULL_var, "Event", note), 0);

    AddCallback(subscriber, publisher, "QarNotification", note, &call);
    // Without a name, the event is called after the class of the notification.
    publisher->GetCallbackManager()->DispatchCallbacks(notification, publisher);
    EXPECT_EQ(call.event, "QarNotification");
}

TEST(Events, RemovingEndsWhatIsNamed)
{
    using Remove = void (*)(Listener & listener, const QarBaseUnknown_var& publisher, int id);
    // Before a removal, First calls a, b and other, and Second calls c. Id 0 stands for whatever
    // this listener has on the publisher, so it also ends c, while the id of a ends just that one.
    // The other listener must stay in each case.
    const struct {
        const char* what;
        Remove remove;
        std::string first, second; // who is still called for each event
    } cases[] = {
        {"one", [](Listener& l, const QarBaseUnknown_var& p, int id) { l.RemoveCallback(p, id); }, "b other ", "c "},
        {"id 0", [](Listener& l, const QarBaseUnknown_var& p, int) { l.RemoveCallback(p, 0); }, "other ", ""},
        {"event", [](Listener& l, const QarBaseUnknown_var& p, int) { l.RemoveCallbacksOn(p, "First", nullptr); },
         "other ", "c "},
        {"data", [](Listener& l, const QarBaseUnknown_var& p, int) { l.RemoveCallbacksOn(p, "First", B); }, "a other ",
         "c "},
        {"all", [](Listener& l, const QarBaseUnknown_var& p, int) { l.RemoveSubscriberCallbacks(p); }, "other ", ""},
        {"absent", [](Listener& l, const QarBaseUnknown_var& p, int) { l.RemoveCallbacksOn(p, "Third", nullptr); },
         "a b other ", "c "},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.what);
        const QarBaseUnknown_var publisher = QarMake<EventObject>();
        const QarVar<Listener> listener = QarMake<Listener>(), other = QarMake<Listener>();
        const int id = listener->AddCallback(publisher, "First", &Listener::On, A);
        listener->AddCallback(publisher, "First", &Listener::On, B);
        listener->AddCallback(publisher, "Second", &Listener::On, C);
        char name[] = "other";
        other->AddCallback(publisher, "First", &Listener::On, name);
        // The second round removes what is already gone, which must change nothing.
        for (int twice = 0; twice < 2; ++twice) {
            expected.remove(*listener, publisher, id);
            EXPECT_EQ(Dispatch(publisher, "First"), expected.first);
            EXPECT_EQ(Dispatch(publisher, "Second"), expected.second);
        }
    }
}

// What the first of three listeners does while it is called decides who else hears of the event.
TEST(Events, CallbacksMayChangeSubscriptions)
{
    struct Scene {
        QarVar<EventObject> publisher = QarMake<EventObject>();
        QarVar<Listener> a = QarMake<Listener>(), b = QarMake<Listener>(), c = QarMake<Listener>();
        int depth = 0;
    };
    // A running dispatch skips subscriptions that were ended meanwhile and doesn't call new ones:
    // after "subscribe", c is called once now and twice next time. In "dispatch again", a is
    // called, the inner dispatch calls a, b and c, and the outer one goes on with b and c.
    // Dropping the publisher's variable lets the dispatch finish, but EndComponent stops it after
    // a.
    const struct {
        const char* what;
        void (*act)(Scene& scene);
        std::string first, second; // calls of this dispatch and the next one
    } cases[] = {
        {"end its own", [](Scene& s) { s.a->RemoveCallback(s.publisher, 0); }, "a b c ", "b c "},
        {"end the next", [](Scene& s) { s.b->RemoveCallback(s.publisher, 0); }, "a c ", "a c "},
        {"end all",
         [](Scene& s) {
             for (const auto& listener : {s.a, s.b, s.c}) listener->RemoveCallback(s.publisher, 0);
         },
         "a ", ""},
        {"subscribe", [](Scene& s) { s.c->AddCallback(s.publisher, "Event", &Listener::On, C); }, "a b c ", "a b c c "},
        {"dispatch again",
         [](Scene& s) {
             // The count lets only the first call dispatch; without it a would call itself without
             // end.
             if (s.depth++ == 0) s.publisher->GetCallbackManager()->DispatchCallbacks("Event");
         },
         "a a b c b c ", "a b c "},
        {"drop itself", [](Scene& s) { s.a = NULL_var; }, "a b c ", "b c "},
        {"drop the next", [](Scene& s) { s.b = NULL_var; }, "a c ", "a c "},
        {"drop the publisher", [](Scene& s) { s.publisher = NULL_var; }, "a b c ", ""},
        {"delete the publisher", [](Scene& s) { s.publisher->EndComponent(); }, "a ", ""},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.what);
        Scene scene;
        scene.a->AddCallback(scene.publisher, "Event", &Listener::On, A);
        scene.b->AddCallback(scene.publisher, "Event", &Listener::On, B);
        scene.c->AddCallback(scene.publisher, "Event", &Listener::On, C);
        scene.a->then = [&] { expected.act(scene); };
        Listener::log.clear();
        scene.publisher->GetCallbackManager()->DispatchCallbacks("Event");
        EXPECT_EQ(Listener::log, expected.first);

        // The next dispatch should only log, not act again. The variable is empty if the listener
        // dropped itself.
        if (scene.a) scene.a->then = nullptr;
        // With the publisher dropped or ended there is no second dispatch to compare.
        if (!scene.publisher || scene.publisher->IsNull()) continue;
        EXPECT_EQ(Dispatch(scene.publisher, "Event"), expected.second);
    }
}

TEST(Events, DeathEndsSubscriptions)
{
    QarBaseUnknown_var publisher = QarMake<EventObject>();
    for (int i = 0; i < 3; ++i) {
        // Dies at the end of each round. If its subscription stayed behind, the next round would
        // call more than one listener.
        const QarVar<Listener> listener = QarMake<Listener>();
        listener->AddCallback(publisher, "Event", &Listener::On, A);
        EXPECT_EQ(Dispatch(publisher, "Event"), "a ");
    }
    EXPECT_EQ(Dispatch(publisher, "Event"), "");

    const QarVar<Listener> listener = QarMake<Listener>();
    listener->AddCallback(publisher, "Event", &Listener::On, A);
    listener->AddCallback(publisher, "Ending", &Listener::On, B);
    Listener::log.clear();
    // Gives up the publisher, whose change of state sends "Ending" while the listener is still
    // subscribed; hence b is logged, but not a.
    publisher = NULL_var;
    EXPECT_EQ(Listener::log, "b ") << "an object can tell of its end while it exists";
    // The next object may get the same memory.
    EXPECT_EQ(Dispatch(QarMake<EventObject>(), "Event"), "");
}

// Compares with a plain list: few subscriptions are kept in another way than many.
TEST(Events, OfAnyNumberOfSubscribersThoseThatAreLeftAreCalled)
{
    // The model to compare with: live subscriptions in the order they were made, with publisher
    // and listener as indexes into the arrays below.
    struct Subscription {
        int id, publisher, listener;
        const char* event;
    };
    // A fixed seed gives the same steps in each run, so the step named by a failure can be reached
    // again.
    std::mt19937 random(7);
    const auto pick = [&](int count) { return static_cast<int>(random() % count); };
    QarBaseUnknown_var publishers[3];
    QarVar<Listener> listeners[40];
    // Room for two digits and the end of the string, enough for "39". The texts are passed as
    // data, so they must outlive the subscriptions.
    char names[std::size(listeners)][3];
    for (int i = 0; i < 40; ++i) std::snprintf(names[i], sizeof names[i], "%d", i);
    std::vector<Subscription> expected;
    const auto end = [&](auto test) { std::erase_if(expected, test); };
    for (int step = 0; step < 6000; ++step) {
        const int p = pick(3), l = pick(40), action = pick(100);
        // Whatever an earlier step dropped is made anew when it is picked. The model holds no
        // entry for it by then.
        if (!publishers[p]) publishers[p] = QarMake<EventObject>();
        if (!listeners[l]) listeners[l] = QarMake<Listener>();
        listeners[l]->isFeature = l % 2;
        // Steps 0 to 999 subscribe 70 times in 100, steps 1000 to 1999 only 40 times, and so on in
        // turn. The number of subscriptions thus rises and falls, and passes between few and many
        // in both directions.
        if (action < (step / 1000 % 2 ? 40 : 70)) {
            const char* event = pick(30) ? "Event" : "Rare";
            expected.push_back({listeners[l]->AddCallback(publishers[p], event, &Listener::On, names[l]), p, l, event});
        } else if (action < 80 && !expected.empty()) {
            // A copy, because the entry itself is erased two lines further down.
            const auto [id, publisher, listener, event] = expected[pick(static_cast<int>(expected.size()))];
            listeners[listener]->RemoveCallback(publishers[publisher], id);
            end([&](const Subscription& each) { return each.id == id; });
        } else if (action < 94) {
            listeners[l]->RemoveSubscriberCallbacks(publishers[p]);
            end([&](const Subscription& each) { return each.publisher == p && each.listener == l; });
        } else if (action < 99) {
            listeners[l] = NULL_var;
            end([&](const Subscription& each) { return each.listener == l; });
        } else {
            publishers[p]->EndComponent();
            Listener::log.clear();
            // Asks the table directly: an ended publisher must reach nobody, even though its
            // subscriptions may come back.
            QarEventTable::Dispatch(publishers[p], "Event", nullptr);
            ASSERT_EQ(Listener::log, "") << "step " << step;
            const bool isBack = pick(2);
            if (isBack)
                publishers[p]->ReviveComponent();
            else
                publishers[p] = NULL_var;
            // If the publisher is dropped, its subscriptions all go. If it is revived, only those
            // of features go: of listeners 3 and 4, the odd one is a feature and is lost, and 4 is
            // called again.
            end([&](const Subscription& each) {
                return each.publisher == p && (!isBack || listeners[each.listener]->isFeature);
            });
        }
        // Compares the publisher of this step for both events, order included. IsHeard must agree
        // with whether anybody is called. The views come from literals, so their data ends with a
        // zero.
        for (const std::string_view event : {"Event", "Rare"}) {
            std::string called;
            for (const Subscription& each : expected)
                if (each.publisher == p && each.event == event) called += std::string(names[each.listener]) + " ";
            if (!publishers[p]) continue;
            ASSERT_EQ(QarEventTable::IsHeard(publishers[p], event.data()), !called.empty()) << "step " << step;
            ASSERT_EQ(Dispatch(publishers[p], event.data()), called) << "step " << step;
        }
    }
}

TEST(Events, SentAgainAndAgainReachesWhoeverIsThere)
{
    const QarBaseUnknown_var publisher = QarMake<EventObject>();
    const QarVar<Listener> others = QarMake<Listener>(), a = QarMake<Listener>(), b = QarMake<Listener>();
    // Keeps the publisher in use with another event, so that "Event" is sent while only unrelated
    // subscriptions exist.
    for (int i = 0; i < 3; ++i) others->AddCallback(publisher, "Other", &Listener::On);
    EXPECT_EQ(Dispatch(publisher, "Event"), "");
    a->AddCallback(publisher, "Event", &Listener::On, A);
    EXPECT_EQ(Dispatch(publisher, "Event"), "a ");
    others->RemoveSubscriberCallbacks(publisher);
    EXPECT_EQ(Dispatch(publisher, "Event"), "a ");
    b->AddCallback(publisher, "Event", &Listener::On, B);
    EXPECT_EQ(Dispatch(publisher, "Event"), "a b ");
    publisher->EndComponent();
    // Neither listener is a feature, so both subscriptions outlast the end and the revival.
    publisher->ReviveComponent();
    EXPECT_EQ(Dispatch(publisher, "Event"), "a b ");
}

TEST(Events, ErrorOfACallbackReachesWhoeverCausedTheEvent)
{
    const QarBaseUnknown_var publisher = QarMake<EventObject>();
    const QarVar<Listener> listener = QarMake<Listener>();
    listener->AddCallback(publisher, "Event", &Listener::On, A);
    // The exception has to pass through the dispatch to its caller, and the dispatch after it must
    // work as before.
    listener->then = [] { throw 7; };
    EXPECT_THROW(Dispatch(publisher, "Event"), int);
    listener->then = nullptr;
    EXPECT_EQ(Dispatch(publisher, "Event"), "a ");
}

TEST(Events, TaggedSubscriptionsBelongToThePartThatAnswersTheTag)
{
    const QarBaseUnknown_var publisher = QarMake<EventObject>(), feature = QarMake<EventObject>();
    // Listener is the extension registered for this late type, which is how the feature comes to
    // answer QarITestListener.
    feature->SetLateType(QarMetaClass::Declare("TestListening", nullptr));
    const auto subscribe = [&](const char* event, void* data) {
        return QarEventTable::AddTagged(feature, publisher, event, &Listener::On, "QarITestListener", data);
    };
    const auto calls = [&] { return Dispatch(publisher, "First") + Dispatch(publisher, "Second"); };
    subscribe("First", A);
    // Same event and tag as the line before, so b takes the place of a.
    subscribe("First", B);
    subscribe("Second", C);
    EXPECT_EQ(calls(), "b c ") << "one for each event and tag";
    EXPECT_EQ(QarEventTable::AddTagged(feature, publisher, "First", &Listener::On, "QarIUnknown", A), 0);

    Listener* part = QarCast<Listener>(QarITestListener_var(feature)->GetImpl(1));
    part->AddCallback(publisher, "First", &Listener::On, A);
    // A null event stands for any event: b on First and c on Second both end.
    QarEventTable::RemoveTagged(feature, publisher, nullptr, "QarITestListener", nullptr);
    EXPECT_EQ(calls(), "a ") << "that one has no tag";
    subscribe("First", B);
    subscribe("Second", C);
    QarEventTable::RemoveTagged(feature, publisher, "First", "QarITestListener", nullptr);
    EXPECT_EQ(calls(), "c ");
}
