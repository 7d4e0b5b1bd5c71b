/*
 * Checks how typed commands name, print, change and report parameters that lie in nested sets. The
 * sets are built through the object interfaces, the commands run in a DirectSession on the same
 * current document, and their answers are compared as text. The fixed tests begin with a small
 * tree in which names repeat. The random series adds, moves, changes, deletes, undoes and redoes
 * at will, and after each step compares what `changes` tells with the difference between two
 * answers of `print`. Engine, folder and session must exist before the first parameter is made.
 */
#include "DirectSession.h"
#include "QarDocument.h"
#include "QarIParmPublisher.h"
#include "QarIZebRelationFactory.h"
#include "QarSpecObject.h"
#include "QarZebChildParameter.h"
#include "QarZebParmServices.h"
#include "QarZebSpecKeys.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <chrono>
#include <fstream>
#include <map>
#include <sstream>

// Other programs put parameters in sets, and sets in each other. No command does.
namespace
{
// Shared by the fixture and the random series, which build different trees but need the same
// running engine, open document and way to give commands.
class Sets
{
  public:
    static QarIParmPublisher_var Root() { return CurrentDocument().GetLiteralsRoot(); }
    // The factory is taken from the container of the place, so that the new set belongs to the
    // same document; Append then puts it in that place.
    static QarIParmPublisher_var MakeSet(const char* name, const QarIParmPublisher_var& place)
    {
        const QarIZebRelationFactory_var factory = place->GetContainer();
        const QarIParmPublisher_var set = factory->CreateParameterSet(name);
        place->Append(set);
        return set;
    }
    static QarIZebParm_var Make(const char* type, const char* name, const char* value,
                                const QarIParmPublisher_var& place)
    {
        return QarZebParmServices::BasicParameterCreation(type, name, value, place);
    }

    // Answer and complaints come back as one text, so a test can demand "" of a command that has
    // to succeed silently, and sees a complaint it didn't expect.
    std::string Do(const std::string& command) { return session_.Run(command) + session_.Complaints(); }

  private:
    // Members are built from top to bottom and destroyed the other way round: the session, whose
    // document lies in the folder and which runs on the engine, goes first.
    const Engine engine_;

  protected:
    const TestFolder folder_;

  private:
    DirectSession session_{folder_.Path("box.qar")};
};

class ParameterSets : protected Sets, public testing::Test
{
  protected:
    // Built in the order of declaration, after the base class has opened the session: inner needs
    // frame, and the parameters need both. N exists twice, in Frame and in the root, and the bare
    // name means the one in the root.
    const QarIParmPublisher_var frame = MakeSet("Frame", Root()), inner = MakeSet("Inner", frame);
    const QarIZebParm_var depth = Make("Length", "Depth", "1mm", inner), width = Make("Length", "Width", "2mm", frame),
                          count = Make("Integer", "N", "3", frame), other = Make("Integer", "N", "4", Root());
};
} // namespace

TEST_F(ParameterSets, ShowInPathsThatCommandsTake)
{
    // Brackets, commas and colons could be mistaken for parts of a command, so these names show
    // whether a printed path can be read back. Far, in the set named by
    // QARZEB_SPEC_ExternalParameterSet, must not be printed.
    const QarIParmPublisher_var odd = MakeSet("a (b)", Root()),
                                copies = MakeSet(QARZEB_SPEC_ExternalParameterSet, Root());
    Make("Length", "c, d", "5mm", odd);
    Make("Length", "Bolt: a (2)", "8mm", frame);
    Make("Length", "Width", "9mm", frame);
    Make("Length", "Far", "6mm", copies);
    QarZebParmServices::AddToCurrentParameterSet(Make("Length", "Last", "7mm", Root()), Root());
    Do("formula Last = 2*Frame\\Width");
    Do("check Last > 3mm");
    // Frame has two parameters called Width. The first is printed with its path, the second as
    // "Width (2)" without one, so that each can be addressed. Last is 2*2mm = 4mm, which also
    // makes the check true.
    const std::string printed = "N = 4\nFrame\\Width = 2mm\nFrame\\N = 3\nFrame\\Bolt: a (2) = 8mm\nWidth (2) = 9mm\n"
                                "Frame\\Inner\\Depth = 1mm\na (b)\\c, d = 5mm\nLast = 4mm\nCheck.1 = true\n";
    EXPECT_EQ(Do("print"), printed);

    std::istringstream lines(printed);
    // Takes each printed line as input again. "Frame\Width = 2mm" is cut into the name
    // "Frame\Width" and the rest " = 2mm"; printing the name has to show that rest, and setting
    // the line has to be silent.
    for (std::string line; std::getline(lines, line);) {
        const std::string name = line.substr(0, line.rfind(" = "));
        EXPECT_NE(Do("print " + name).find(line.substr(name.size())), std::string::npos) << line;
        if (name == "Last" || name == "Check.1") continue; // computed
        EXPECT_EQ(Do("set " + line), "");
    }
    // The lines gave the parameters the values they had, so a difference here means that a path
    // led to the wrong one.
    EXPECT_EQ(Do("print"), printed);
}

TEST_F(ParameterSets, PrintAtOnceHoweverManyAreCalledAlike)
{
    constexpr int many = 2000;
    // Equal paths arise in two ways: 2000 parameters of one name in one set, and 2000 sets of one
    // name with a parameter in each. Comparing each with all others of its kind would take about 4
    // million comparisons.
    const QarIParmPublisher_var bolts = MakeSet("Bolts", Root());
    for (int i = 0; i < many; ++i) {
        Make("Integer", "Number", "1", bolts);
        Make("Integer", "Size", "1", MakeSet("Nuts", Root()));
    }
    // Started once the document is built, so that only the answers are measured.
    const auto start = std::chrono::steady_clock::now();
    const std::string printed = Do("print");
    EXPECT_NE(printed.find("\nBolts\\Number = 1\nNumber (2) = 1\n"), std::string::npos);
    EXPECT_NE(printed.find("\nNuts\\Size = 1\nSize (2) = 1\n"), std::string::npos);
    EXPECT_NE(printed.find("\nSize (2000) = 1\n"), std::string::npos);
    for (const char* command : {"set Nubmer = 2", "set Szie = 2"}) EXPECT_NE(Do(command), "");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10)); // far less, but not minutes
}

TEST_F(ParameterSets, ChangesComeInTheOrderOfPrint)
{
    // The deepest parameter is set first, so an answer in the order of the commands would differ
    // from the expected one. 5 and 6 lack a unit and are taken as mm.
    for (const char* command :
         {"set Frame\\Inner\\Depth = 5", "set Frame\\Width = 6", "set N = 7", "parameter Late = 8"})
        Do(command);
    EXPECT_EQ(Do("changes"), "N = 7\nLate = 8\nFrame\\Width = 6mm\nFrame\\Inner\\Depth = 5mm\n");
    // Removing the set takes its parameters out of `print`, but `changes` tells only values that
    // are there, so it stays silent. Undo brings all three back, and Frame\N is told although no
    // command set it, since it was missing at the last `changes`.
    QarISpecObject_var(Root())->Remove(frame);
    EXPECT_EQ(Do("print"), "N = 7\nLate = 8\n");
    EXPECT_EQ(Do("changes"), "");
    Do("undo");
    EXPECT_EQ(Do("changes"), "Frame\\Width = 6mm\nFrame\\N = 3\nFrame\\Inner\\Depth = 5mm\n");
}

TEST_F(ParameterSets, AreMeantByNamesThatLackAPlaceOrAreMisspelt)
{
    // Answers are compared whole. The path is suggested where a single parameter fits but for its
    // place or the case of its letters. In the last row 7mm/2mm is 3.5, which no Integer can take.
    const struct {
        const char *command, *answer;
    } cases[] = {
        {"print Depth", "there is no parameter \"Depth\"; write: Frame\\Inner\\Depth\n"},
        {"print frame\\width", "there is no parameter \"frame\\width\"; write: Frame\\Width\n"},
        {"Depth = 5", "there is no command \"Depth\"; write 'set Frame\\Inner\\Depth = 5'\n"},
        // It can't be made anew in its set, and the other N is none of its business.
        {"set Frame\\N = 3.5", "Frame\\N = 3.5: this is no value of type Integer; only whole numbers fit\n"},
        {"formula Frame\\N = 7mm/2mm",
         "This gives a value of type Real, but Integer is expected. int() cuts off its decimals.\n"},
    };
    for (const auto& [command, answer] : cases) EXPECT_EQ(Do(command), answer);
    Make("Length", "Depth", "1mm", MakeSet("Inner", MakeSet("Second", Root())));
    EXPECT_EQ(Do("print Depth"), "there is no parameter \"Depth\"\n") << "either might be meant";
}

TEST_F(ParameterSets, AreToldApartFromOthersOfTheirName)
{
    // The stream is a temporary that closes at the end of the statement, so the file is complete
    // before `table` reads it.
    std::ofstream(folder_.folder / "sizes.txt") << "Frame\\Width (mm)\n10\n20\n";
    Do("table " + std::string(folder_.Path("sizes.txt").CastToCharPtr()));
    // The rule depends on the number of rows, so appending one makes its result outdated. The
    // complaint must say Frame\N, as a plain N would mean the parameter in the root.
    EXPECT_EQ(Do("rule Frame\\N = `Design table.1`.Sheet.RowsNb"), "");
    EXPECT_EQ(Do("append Design table.1"), ": \"Frame\\N\" is out of date; to compute it, write 'update'\n");
}

namespace
{
// Others move, change and delete parameters and sets, and the user takes that back. What `changes` tells is what
// differs between the answers of `print`: a parameter that is only in another place hasn't changed.
class RandomSets : RandomChoices, Sets
{
  public:
    // Result brings in a formula, which AnyPlace offers as a place. `changes` comes last, so that
    // what it tells later counts from the same state as known_.
    explicit RandomSets(unsigned seed) : RandomChoices(seed)
    {
        for (const char* command : {"parameter Result = 1", "formula Result = 2", "changes"}) Do(command);
        known_ = Printed();
    }

    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    // Empty when all is as it should be.
    std::string Step()
    {
        // The weights add up to 39. Adding has 12 of them and deleting 3, so that there is usually
        // something to move or change.
        static const struct {
            int weight;
            void (RandomSets::*change)();
        } changes[] = {
            {8, &RandomSets::Add},    {4, &RandomSets::AddSet}, {6, &RandomSets::Change}, {8, &RandomSets::Move},
            {3, &RandomSets::Delete}, {6, &RandomSets::Undo},   {4, &RandomSets::Redo},
        };
        // Runs once more than Below(3) says, so that a step tries at least one change.
        for (int i = Below(3); i >= 0; --i) {
            (this->*ChooseByWeight(changes, random_).change)();
            Do("print"); // its end closes the step
        }
        const Values former = std::exchange(known_, Printed());
        Values changed = known_;
        // What remains is new or has another value. If p1 goes from 1 to 2 and p2 is deleted, that
        // is p1 alone: a deleted parameter isn't in known_, and a moved one keeps its key.
        std::erase_if(changed, [&](const auto& value) {
            return former.contains(value.first) && former.at(value.first) == value.second;
        });
        const Values told = Read(Do("changes"));
        return told == changed
                   ? ""
                   : "told: " + testing::PrintToString(told) + "\nchanged: " + testing::PrintToString(changed) + "\n";
    }
    const std::string& Steps() const { return steps_; }

  private:
    using Values = std::map<std::string, std::string>; // by names without places

    // Turns "Set1\p2 = 1" into the key "p2" and the value " = 1". Without a backslash rfind gives
    // npos, and npos + 1 is 0, so the whole name is kept. Each line must have " = ", or the last
    // substr throws.
    static Values Read(const std::string& answer)
    {
        Values values;
        std::istringstream lines(answer);
        for (std::string line; std::getline(lines, line);) {
            const std::size_t equals = line.find(" = ");
            const std::string path = line.substr(0, equals);
            values[path.substr(path.rfind('\\') + 1)] = line.substr(equals);
        }
        return values;
    }
    Values Printed() { return Read(Do("print")); }

    void Note(const std::string& act) { steps_ += act + "\n"; }
    static std::string NameOf(const QarISpecObject_var& feature)
    {
        return feature == Root() ? "the root" : feature->GetDisplayName().CastToCharPtr();
    }
    // The parameters and sets that this has made.
    static std::vector<QarISpecObject_var> Made()
    {
        std::vector<QarISpecObject_var> made;
        CurrentDocument().Containers().front()->ForEach([&](QarSpecObject& feature) {
            const std::string name = NameOf(&feature);
            // These are the beginnings that Add and AddSet give to NewName; Result and Formula.1
            // don't match.
            if (name.starts_with("p") || name.starts_with("Set")) made.emplace_back(&feature);
        });
        return made;
    }
    // Nothing is printed that lies below the formula.
    QarIParmPublisher_var AnyPlace()
    {
        // The root is in the list from the start, so Any has something to choose from even when
        // nothing has been made.
        std::vector<QarIParmPublisher_var> places = {Root()};
        if (const QarIParmPublisher_var formula = QarZebFindKnowledgeObjectBelow(Root(), "Formula.1"))
            places.push_back(formula);
        // The conversion gives null for a feature that can't hold others, and such a one is
        // skipped.
        for (const QarIParmPublisher_var place : Made())
            if (place) places.push_back(place);
        return Any(places);
    }
    // The counter never goes back, not even on undo, so no name is given twice. Read relies on
    // this, as its map has one entry for each name.
    std::string NewName(const char* kind) { return kind + std::to_string(++count_); }

    void Add()
    {
        const std::string name = NewName("p");
        const QarIParmPublisher_var place = AnyPlace();
        Note("add " + name + " to " + NameOf(place));
        Make("Integer", name.c_str(), "1", place);
    }
    void AddSet()
    {
        const std::string name = NewName("Set");
        const QarIParmPublisher_var place = AnyPlace();
        Note("add " + name + " to " + NameOf(place));
        MakeSet(name.c_str(), place);
    }
    void Change()
    {
        std::vector<QarISpecObject_var> made = Made();
        // The argument type of the lambda converts each feature, and those that are no parameters
        // become null and are dropped.
        std::erase_if(made, [](const QarIZebParm_var& parameter) { return !parameter; });
        if (made.empty()) return;
        const QarIZebParm_var parameter = Any(made);
        // This may be the value that the parameter has already, and then `changes` must not tell
        // it.
        const int value = Below(3);
        Note("set " + NameOf(parameter) + " = " + std::to_string(value));
        parameter->Valuate(value);
    }
    void Move()
    {
        const std::vector<QarISpecObject_var> made = Made();
        if (made.empty()) return;
        const QarISpecObject_var feature = Any(made);
        const QarIParmPublisher_var place = AnyPlace();
        // A set can't go into something that lies within itself, so such a choice is dropped
        // without a note.
        if (QarZebLiesBelow(place, feature)) return;
        Note("move " + NameOf(feature) + " to " + NameOf(place));
        place->Append(feature);
    }
    void Delete()
    {
        const std::vector<QarISpecObject_var> made = Made();
        if (made.empty()) return;
        const QarISpecObject_var feature = Any(made);
        Note("delete " + NameOf(feature));
        feature->GetFather()->Remove(feature);
    }
    void Undo()
    {
        Note("undo");
        Do("undo");
    }
    void Redo()
    {
        Note("redo");
        Do("redo");
    }

    // One line for each act that was attempted, so that a failing series can be followed.
    std::string steps_;
    int count_ = 0;
    Values known_;
};
} // namespace

TEST(RandomParameterSets, ChangesAreThoseBetweenTwoPrints) { RunRandomSeries<RandomSets>({30, 40}, {3000, 100}); }
