#include "QarDocumentServices.h"
#include "QarIAllowUserInfo.h"
#include "QarIEnumere.h"
#include "QarIParmAsStored.h"
#include "QarIParmManipulator.h"
#include "QarIParmTolerance.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "TestDocument.h"

#include <array>
#include <gtest/gtest.h>
#include <tuple>

namespace
{
// One for each option, in their order.
constexpr std::array aspects = {"value",      "set",    "constancy", "access",    "visibility", "range",
                                "authorised", "second", "first",     "tolerance", "user info"};
using Options = std::array<unsigned char, aspects.size()>;
constexpr Options all = {1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1};

Options Only(std::size_t i)
{
    Options options{};
    options[i] = 1;
    return options;
}

HRESULT Copy(const QarIZebParm_var& source, const QarIZebParm_var& target, const Options& options = all)
{
    return std::apply([&](auto... on) { return QarJuxServices::CopyContentOfParm(source, target, on...); }, options);
}

bool Differ(const QarIZebParm_var& a, const QarIZebParm_var& b, const Options& options)
{
    unsigned char different = 2;
    const auto compare = [&](auto... on) { return QarJuxServices::CompareContentOfParm(a, b, different, on...); };
    EXPECT_EQ(std::apply(compare, options), S_OK);
    return different != 0;
}

// The aspects that differ, one after the other.
std::string Differences(const QarIZebParm_var& a, const QarIZebParm_var& b)
{
    std::string found;
    for (std::size_t i = 0; i < aspects.size(); ++i)
        if (Differ(a, b, Only(i))) found += (found.empty() ? "" : ", ") + std::string(aspects[i]);
    EXPECT_EQ(Differ(a, b, all), !found.empty());
    return found;
}

QarIZebParmFactory_var Stored() { return TestContainer(); }
QarIZebParmFactory_var Volatile() { return QarParmDictionary::GetVolatileFactory(); }

void AddLink(const QarIZebParm_var& parameter, const char* url, const char* name)
{
    if (const QarIAllowUserInfo_var info = parameter) info->SetURL(url, name, 0);
}

// Another content than a new parameter has, in every aspect.
void Fill(const QarIZebParm_var& parameter)
{
    parameter->SetConst(QarZeb::True);
    parameter->SetUserAccess(QarIZebParm::ParmRead);
    parameter->SetVisibility(3);
    const double value = QarIParmAsStored_var(parameter)->ValueStored();
    const QarIParmManipulator_var manipulator = parameter->CreateManipulator();
    manipulator->SetRange(value, 1, value + 5, 1);
    if (parameter->Type()->IsaString())
        manipulator->SetAuthorizedValues(QarListValQarUnicodeString{"other", parameter->Content()});
    else
        manipulator->SetAuthorizedValues(QarRawColldouble{value + 1, value});
    manipulator->AddFirstValue(1);
    manipulator->AddFirstValue(2);
    manipulator->AddSecondValue(3);
    const QarIParmTolerance_var tolerance = parameter;
    tolerance->SetMinimumTolerance(-0.1);
    tolerance->SetMaximumTolerance(0.2);
    if (const QarIAllowUserInfo_var info = parameter) info->SetComment("measured twice");
    AddLink(parameter, "file:a", "A");
    AddLink(parameter, "file:b", "B");
}

QarIZebParm_var MakeFilledLength()
{
    const QarIZebParm_var length = Stored()->CreateLength("Length", 0.02);
    Fill(length);
    return length;
}

const char* const filled = "value, set, constancy, access, visibility, range, authorised, second, first, tolerance";
} // namespace

TEST(ParameterCopy, OfAnyTypeEqualsItsSource)
{
    for (const auto& from : {Stored(), Volatile()}) {
        const QarIZebParm_var sources[] = {
            from->CreateLength("Length", 0.02),
            from->CreateReal("Real", 1.5),
            from->CreateInteger("Integer", 7),
            from->CreateString("String", "text"),
            from->CreateBoolean("Boolean", QarZeb::True),
            from->CreateEnumeration("Severity", QarZebContext::SeverityType, 2),
        };
        for (const QarIZebParm_var& source : sources) {
            Fill(source);
            for (const auto& to : {Stored(), Volatile()}) {
                SCOPED_TRACE(source->Name().CastToCharPtr());
                const QarIZebParm_var copy = to->CreateParm(source->Type(), "Copy");
                const bool haveUserInfo = from == Stored() && to == Stored();
                EXPECT_EQ(Differences(source, copy), filled + std::string(haveUserInfo ? ", user info" : ""));
                EXPECT_EQ(Copy(source, copy), S_OK);
                EXPECT_EQ(Differences(source, copy), "");
            }
        }
    }
}

TEST(ParameterCopy, OfAListHasEqualItems)
{
    const QarIZebParm_var width = Stored()->CreateLength("Width", 0.02), same = Stored()->CreateLength("Same", 0.02);
    const auto make = [](const QarIZebParmFactory_var& factory, std::initializer_list<QarBaseUnknown_var> items) {
        const QarIZebParm_var list = factory->CreateParm(QarParmDictionary::ListType, "List");
        for (const QarBaseUnknown_var& item : items) QarIList_var(QarZebExprServices::ObjectIn(list))->SetItem(0, item);
        return list;
    };
    const auto inner = [&](double last) {
        return make(Volatile(), {Volatile()->CreateReal("", last), Volatile()->CreateString("", "text")});
    };
    const QarIZebParm_var number = Volatile()->CreateReal("", 0.02);
    for (const auto& from : {Stored(), Volatile()}) {
        const QarIZebParm_var source = make(from, {width, number, inner(1)});
        for (const auto& to : {Stored(), Volatile()}) {
            const QarIZebParm_var copy = make(to, {number});
            EXPECT_TRUE(Differ(source, copy, Only(0)));
            EXPECT_EQ(Copy(source, copy), S_OK);
            EXPECT_EQ(Differences(source, copy), "");
            for (const auto& [position, other] : std::initializer_list<std::pair<int, QarBaseUnknown_var>>{
                     {1, same}, {1, number}, {2, Volatile()->CreateLength("", 0.02)}, {3, inner(2)}, {4, number}}) {
                Copy(source, copy);
                QarIList_var(QarZebExprServices::ObjectIn(copy))->SetItem(position, other);
                EXPECT_TRUE(Differ(source, copy, Only(0))) << position;
                EXPECT_TRUE(Differ(copy, source, Only(0))) << position;
            }
        }
    }
}

TEST(ParameterCopy, TakesOnlyWhatIsAsked)
{
    const QarIZebParm_var source = MakeFilledLength();
    for (std::size_t i = 0; i < aspects.size(); ++i) {
        const QarIZebParm_var copy = Stored()->CreateParm(source->Type(), "Copy");
        std::string expected;
        for (std::size_t other = 0; other < aspects.size(); ++other) {
            const bool isTaken = other == 1 ? i == 0 : other == i; // what is set gets set by its value
            if (!isTaken) expected += (expected.empty() ? "" : ", ") + std::string(aspects[other]);
        }
        Copy(source, copy, Only(i));
        EXPECT_EQ(Differences(source, copy), expected) << aspects[i];
    }
}

TEST(ParameterCopy, ReplacesWhatWasThere)
{
    const QarIZebParm_var source = Stored()->CreateLength("Length", 0.02),
                          target = Stored()->CreateLength("Target", 0.001);
    AddLink(source, "file:new", "New");
    const QarIParmManipulator_var old = target->CreateManipulator();
    old->SetRange(0, 1, 5, 1);
    old->SetAuthorizedValues(QarRawColldouble{1, 2});
    AddLink(target, "file:a", "A");
    AddLink(target, "file:b", "B");
    EXPECT_EQ(Differences(source, target), "value, range, authorised, user info");
    Copy(source, target);
    EXPECT_EQ(Differences(source, target), "");
    EXPECT_TRUE(QarZebValueServices::DelayedMessages().empty()) << "the old limits refuse nothing";

    Copy(Stored()->CreateLength("Without links", 0.02), target);
    EXPECT_EQ(Differences(source, target), "user info");
}

TEST(ParameterCopy, TellsOfAValueThatTheTargetRefuses)
{
    const QarIZebParm_var source = MakeFilledLength(), target = Stored()->CreateLength("Target", 0.001);
    target->CreateManipulator()->SetRange(0, 1, 5, 1);
    Options options = all;
    options[5] = options[6] = 0; // the target's limits stay
    EXPECT_EQ(Copy(source, target, options), E_FAIL);
    EXPECT_EQ(Differences(source, target), "value, range, authorised");
}

TEST(ParameterCopy, OntoItselfChangesNothing)
{
    const QarIZebParm_var parameter = MakeFilledLength(), before = Stored()->CreateParm(parameter->Type(), "Before");
    Copy(parameter, before);
    const QarDocument* product = QarDocumentServices::New("QarProduct");
    const QarIZebParm_var proxy = QarJuxServices::CreateProxyFromParameter(product->Root(), parameter);
    ASSERT_TRUE(proxy);

    const QarIZebParm_var pairs[][2] = {{parameter, parameter}, {proxy, parameter}, {parameter, proxy}};
    for (const auto& [source, target] : pairs) {
        EXPECT_EQ(Differences(source, target), "");
        EXPECT_EQ(Copy(source, target), S_OK);
        EXPECT_EQ(Differences(parameter, before), "");
        EXPECT_EQ(QarJuxServices::CopyManipulatorInformation(source->CreateManipulator(), target->CreateManipulator()),
                  S_OK);
        EXPECT_EQ(Differences(parameter, before), "");
    }
}

TEST(ParameterCopy, OfAParameterWithoutValueHasNone)
{
    const QarIZebParm_var unset = Stored()->CreateParm(QarParmDictionary::LengthType, "Unset"),
                          alsoUnset = Volatile()->CreateParm(QarParmDictionary::LengthType, "Also unset"),
                          set = Stored()->CreateLength("Set", 0);
    EXPECT_EQ(Differences(unset, alsoUnset), "");
    EXPECT_EQ(Differences(unset, set), "value, set");
    EXPECT_EQ(Differences(set, unset), "value, set");
    Copy(set, unset, Only(1));
    EXPECT_FALSE(unset->IsSet());
    Copy(unset, set, Only(1));
    EXPECT_FALSE(set->IsSet());
}

TEST(ParameterCopy, NeedsATargetThatTakesEveryValue)
{
    const QarIZebParm_var real = Stored()->CreateReal("Real", 1.5), length = Stored()->CreateLength("Length", 0.02),
                          text = Stored()->CreateString("Text", "1mm");
    const struct {
        QarIZebParm_var source, target;
    } refused[] = {{length, real}, {text, length}, {length, text}, {NULL_var, length}, {length, NULL_var}};
    for (const auto& [source, target] : refused) {
        const QarUnicodeString before = target ? target->Content() : "";
        unsigned char different = 1;
        EXPECT_EQ(Copy(source, target), E_FAIL);
        EXPECT_EQ(target ? target->Content() : "", before);
        EXPECT_EQ(QarJuxServices::CompareContentOfParm(target, source, different, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1),
                  E_FAIL);
        EXPECT_EQ(different, 0);
    }
    EXPECT_EQ(Copy(real, length), S_OK);
    EXPECT_EQ(length->Content(), "1500mm");
}

TEST(ParameterCopy, FailsWhenTheTargetIsGone)
{
    QarDocument *part = QarDocumentServices::New("QarPart"), *product = QarDocumentServices::New("QarProduct");
    const QarIZebParm_var source = MakeFilledLength(),
                          target = QarIZebParmFactory_var(part->Containers().front())->CreateLength("Target", 0.001),
                          proxy = QarJuxServices::CreateProxyFromParameter(product->Root(), target);
    QarDocumentServices::Remove(part);
    for (const QarIZebParm_var& gone : {target, proxy}) {
        EXPECT_EQ(Copy(source, gone), E_FAIL);
        EXPECT_EQ(gone->Content(), "1mm");
    }
    QarDocumentServices::Remove(product);
}

TEST(ManipulatorCopy, LeavesWhatTheSourceDoesNotRestrict)
{
    const auto make = [](const char* name) {
        return Volatile()->CreateEnumeration(name, QarZebContext::SeverityType, 2);
    };
    const QarIZebParm_var plain = make("plain"), restricted = make("restricted"), target = make("target");
    const QarIParmManipulator_var from = restricted->CreateManipulator(), to = target->CreateManipulator();
    from->SetRange(0, 0, 3, 1);
    from->SetFirstNumber(6);
    from->SetSecondNumber(11);
    from->SetAuthorizedValues(QarRawColldouble{2, 3});
    from->AddFirstValue(4);
    from->AddSecondValue(5);
    for (const QarIZebParm_var& source : {restricted, plain}) {
        EXPECT_EQ(QarJuxServices::CopyManipulatorInformation(source->CreateManipulator(), to), S_OK);
        EXPECT_EQ(Differences(restricted, target), "");
        EXPECT_EQ(to->GetFirstNumber(), 6);
        EXPECT_EQ(to->GetSecondNumber(), 11);
    }
    EXPECT_EQ(QarJuxServices::CopyManipulatorInformation(NULL_var, to), E_FAIL);
}

TEST(Manipulator, TellsWhetherItsParameterIsVolatile)
{
    const auto test = [](const QarIParmManipulator_var& manipulator) {
        return QarJuxServices::IsManipulatorVolatile(manipulator, 0);
    };
    EXPECT_EQ(test(Volatile()->CreateReal("", 1)->CreateManipulator()), S_OK);
    EXPECT_EQ(test(Stored()->CreateReal("", 1)->CreateManipulator()), S_FALSE);
    EXPECT_EQ(test(NULL_var), E_FAIL);
}
