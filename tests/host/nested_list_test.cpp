/*
 * Writes documents with deeply nested, circular or very wide lists as text, opens them with
 * commands and checks that the commands finish and what they print. Row and Levels lay out the
 * lists, Document turns them into the file's text, and the fixture's Open writes and opens it.
 * Items are numbers of features, so a list may hold a later one, an earlier one or itself further
 * down. The last test builds its lists by commands alone.
 */
#include "QarZebEngine.h"
#include "ReceivedFolder.h"
#include "ScriptSetting.h"
#include "Session.h"

#include <gtest/gtest.h>
#include <numeric>
#include <vector>

// Lists in lists, as commands make them, and as a file may tell of them.
namespace
{
constexpr int n = 1, first = 2; // numbers of features; `first` is the parameter L

struct List {
    std::vector<int> items;
    bool hasMadeThem = false; // then they are shown with it, else by their names
};

std::string Document(const std::vector<List>& lists)
{
    // Puts the sign before each item and a tab between them: 3 and 4 with "+" become "+3", a tab
    // and "+4".
    const auto join = [](const std::vector<int>& items, const char* sign) {
        std::string all;
        for (const int item : items) all += (all.empty() ? sign : std::string("\t") + sign) + std::to_string(item);
        return all;
    };
    std::string text = "QarDocument 2\nQarPart 0\ncontainer " + std::to_string(first + lists.size()) +
                       " QarPrtCont\nstartup MechanicalPart\nattribute 25 26 0 _AttrForLiterals\n"
                       "*0 0 0 00000000000000000000000000000001\n0 +1\t+2\n"
                       "startup Literal\nattribute 18 0 0 type\nattribute 7 0 0 value\n*1 1 1\n.n\n1 Integer\n2 1\n"
                       "startup ListType\nattribute 25 23 0 Values\nattribute 25 26 0 _VolParmList\n";
    // The first list is known by its address and is the only one to get a name, L.
    for (const List& list : lists) {
        text += std::string("*2 1 1\n") + (&list == &lists.front() ? ".L\n" : "") + "3 " + join(list.items, "") + "\n";
        if (list.hasMadeThem) text += "4 " + join(list.items, "+") + "\n";
    }
    return text;
}

// Each holds the next one, and the last one `end`.
std::vector<List> Row(int length, std::vector<int> end, bool haveMadeThem = false)
{
    // For length 3 and an end of {1} this gives {3}, {4}, {1}: feature 2 holds 3, 3 holds 4, and 4
    // holds n. An end that names an earlier list closes a ring.
    std::vector<List> lists;
    for (int next = first + 1; next < first + length; ++next) lists.push_back({{next}, haveMadeThem});
    lists.push_back({end});
    return lists;
}

// All lists of a level hold all of the next one.
std::vector<List> Levels(int levels, int width)
{
    // Levels(10, 8) makes 81 lists. The first holds features 3 to 10, each of these holds 11 to
    // 18, and so on; the last eight keep {n}. That leaves 8^10, over a billion, ways down to n.
    std::vector<List> lists(1 + levels * width, {{n}});
    for (int list = 0, below = first + 1; below < first + static_cast<int>(lists.size()); below += width)
        for (const int end = below - first; list < end; ++list) {
            lists[list].items.resize(width);
            std::iota(lists[list].items.begin(), lists[list].items.end(), below);
            // Just one list of a level has made the next one, as all of them hold the same items.
            // The first list is named apart, since end - width is negative there.
            lists[list].hasMadeThem = list == 0 || list == end - width;
        }
    return lists;
}

std::string Repeat(const std::string& item, int times)
{
    // Needs times to be 1 or more, as it is lowered before it is checked.
    std::string all = item;
    while (--times) all += ", " + item;
    return all;
}

struct NestedLists : testing::Test {
    static void SetUpTestSuite() { QarZebEngine::Init(NULL_var); }
    static void TearDownTestSuite() { QarZebEngine::End(); }

    std::string Open(const std::vector<List>& lists, const char* commands) const
    {
        received.Write("box.qar", Document(lists));
        return received.Open("box.qar", commands, {3});
    }

    const ReceivedFolder received;
};

constexpr const char* tooDeep = "More than 1000 lists lie inside each other.";
} // namespace

TEST_F(NestedLists, TakeNoMoreThanAMomentHoweverDeepAndManyTheyAre)
{
    constexpr const char *whole = "how L\nwhat-if n\n", *part = "what-if n\n";
    // In the fourth row 9,000 lists lead down to a ring of the last 1,000, as feature 9,002 is
    // held by the last one.
    const struct {
        const char* way;
        std::vector<List> lists;
        std::string inspection;
    } cases[] = {
        {"as deep as they may be", Row(1000, {n}), whole},
        {"each made by the one around it", Row(900, {n}, true), whole},
        {"a ring", Row(10'000, {n, first}), part},
        {"lists above a ring", Row(10'000, {n, first + 9'000}), part},
        {"a billion items", Levels(10, 8), "how L\n"},
    };
    for (const auto& [way, lists, inspection] : cases) {
        SCOPED_TRACE(way);
        // Ends with n = 3 undone, redone and saved, so the file opened below must show 3.
        const std::string commands =
            inspection + "print\nset n = 2\nchanges\nrelations\nparameter K: List\nset K = List(L)\ndelete K\n"
                         "delete n\nundo\ndelete L\nundo\nredo\nundo\nupdate\nset n = 3\nundo\nredo\nsave";
        Open(lists, commands.c_str());
        const std::string told = received.Open("box.qar", "print n\nprint L", {3});
        EXPECT_TRUE(told.starts_with("n = 3\nL = List(")) << told.substr(0, 2000);
    }
}

// As what stands for a deleted list shows the items of its copy.
TEST_F(NestedLists, EndNoProcessWhereEachShowsTheItemsOfTheNext)
{
    received.Write("box.qar", Document(Row(20'000, {n})));
    received.Replace("box.qar", "attribute 25 23 0 Values", "attribute 23 0 0 SharedItems");
    EXPECT_EQ(received.Open("box.qar", "set n = 2\ndelete L\nundo\ndelete n\nundo\nsave\nprint n", {3}), "n = 2\n");
}

TEST_F(NestedLists, HaveNoMoreLevelsThanCanBeOpenedAgain)
{
    EXPECT_NE(Open(Row(1001, {n}), "print n").find(tooDeep), std::string::npos);
    // K around a row of 1000 makes 1001 levels, so the first save is refused. Only one complaint
    // is expected, so the save after the undo has to succeed.
    const std::string told = Open(Row(1000, {n}), "parameter K: List\nset K = List(L)\nsave\nundo\nsave");
    EXPECT_EQ(told, "3: box.qar: " + std::string(tooDeep) + "\n");
    EXPECT_EQ(received.Open("box.qar", "print n", {3}), "n = 1\n");
}

TEST_F(NestedLists, AreShownInPartButWithAllOwnItems)
{
    constexpr int many = 60'000;
    const std::vector<int> items(many, n);
    std::vector<int> own(2 * many, n);
    for (const int place : {0, 1, 2}) own[place] = first + 1 + place;
    // Inner lists share 100,000 shown items: the first takes 60,000, the second the other 40,000,
    // and the third gets none. The remaining 119,997 items of L itself are all shown.
    const std::string shown = "L = List(List(" + Repeat("n", many) + "), List(" + Repeat("n", 100'000 - many) +
                              ", ...), List(...), " + Repeat("n", 2 * many - 3) + ")\n";
    std::string text = Document({{own}, {items}, {items}, {std::vector<int>(many + 1, n)}});
    text.replace(text.find("\n*2 1 1\n3 "), 1, "\n"); // the first list has made those in it
    // Added by hand, because hasMadeThem would count every n in the list as made by it too.
    text.insert(text.find("*2 1 1\n", text.find(".L\n")), "4 +3\t+4\t+5\n");
    received.Write("box.qar", text);
    // Compared inside EXPECT_TRUE so that a failure doesn't print these huge texts.
    EXPECT_TRUE(received.Open("box.qar", "print L", {3}) == shown);

    // Also where the change isn't shown.
    constexpr const char* change = R"~(action Add() = L.Apply("List", "if x.Size() > 60000 { x.Append(5) }")
run Add()
changes
undo
changes
changes)~";
    // Only the third inner list has more than 60,000 items, and it is shown as "...". The change
    // and its undo must each bring L up once, and the last command nothing.
    EXPECT_TRUE(received.Open("box.qar", change, {3}) == shown + shown);
}

TEST(NestedList, TellsOfAChangeFarInside)
{
    CheckSession(R"~(parameter L: List
set L = List(List(List(1, 2)), 3)
changes
  L = List(List(List(1, 2)), 3)
action Add() = L.Apply("List", "x.Apply(\"List\", \"x.Append(5)\")")
run Add()
changes
  L = List(List(List(1, 2, 5)), 3)
undo
changes
  L = List(List(List(1, 2)), 3)
)~");
}
