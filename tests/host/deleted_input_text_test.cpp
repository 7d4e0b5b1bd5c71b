/*
 * Checks that the text of a relation stays usable after one of its inputs was deleted. The first
 * test combines each kind of input with each kind of relation in a new session: it deletes the
 * input, types the relation again, once changed and once as shown, and compares texts and values
 * with those after the deletion. The second follows a rule that sets the copies itself, also after
 * the document was opened again.
 */
#include "DirectSession.h"
#include "Session.h"
#include "TestFolder.h"

#include <fstream>
#include <gtest/gtest.h>

// A text goes on with a copy of what was deleted. Whoever types it as it is shown, or changes another part of it, keeps
// that copy.

namespace
{
const struct {
    const char *command, *name, *condition; // "#" stands for the folder, then for the name
} inputs[] = {
    {"parameter X = 3", "X", "# > 2"},
    {"parameter X = 3mm", "X", "# > 2mm"},
    {"parameter X = abc", "X", "# == \"abc\""},
    {"parameter X = true", "X", "# == true"},
    {"set Items = List(3, 4)", "Items", "#.Size() == 2 and #[1] == 3"},
    {"constraint Other < 5", "Optimisation constraint.1", "#.Activity == true"},
    {"action Do() = Other = 1.0", "Do", "#.Name == \"Do\""},
    {"table #/sizes.txt", "Design table.1", "#.Sheet.RowsNb > 0"},
};

const struct {
    const char *command, *name, *text; // "#" stands for the condition
} relations[] = {
    {"formula ok = true", "Formula.1", "#"},
    {"rule ok = true", "Rule.1", "if # { ok = true } else { ok = false }"},
    {"check ok", "Check.1", "#"},
    {"law a, c = c = a", "Law.1", "if # { c = 2*a } else { c = a }"},
    {"action Judge() = ok = true", "Judge", "ok = #"},
    {"reaction a = ok = true", "Reaction.1", "ok = #"},
};

// Skips what it has filled in, so a "#" in the filling would stay. Nested calls build a text from
// inside out: "X" gives "X > 2", which then gives "if X > 2 { ok = true } else { ok = false }".
std::string Fill(std::string text, const std::string& filling)
{
    for (std::size_t i = 0; (i = text.find('#', i)) != text.npos; i += filling.size()) text.replace(i, 1, filling);
    return text;
}

// With the quotes that a blank needs.
std::string Written(const std::string& name) { return name.find(' ') == name.npos ? name : "`" + name + "`"; }
} // namespace

TEST(DeletedInputText, IsTypedAgain)
{
    const Engine engine;
    const TestFolder folder;
    std::ofstream(folder.folder / "sizes.txt") << "Other\n3\n4\n";
    for (const auto& input : inputs)
        for (const auto& relation : relations) {
            DirectSession session(folder.Path("box.qar"));
            // What the relation should read after the deletion. The quotes go around the whole
            // name of the copy, prefix included, as in `DeletedInput_Design table.1`.
            const std::string modify = std::string("modify ") + relation.name + " = ",
                              copy = Written(std::string("DeletedInput_") + input.name),
                              shown = Fill(relation.text, Fill(input.condition, copy));
            for (const char* parameter : {"a = 1.0", "b = 1.0", "c = 1.0", "Other = 1.0", "ok = false", "Items: List"})
                session.Run(std::string("parameter ") + parameter);
            // The relation starts with a simple body, because "modify" needs it to exist and the
            // input is only made by the next command.
            session.Run(relation.command);
            session.Run(Fill(input.command, folder.folder));
            session.Run(modify + Fill(relation.text, Fill(input.condition, Written(input.name))));
            session.Run(std::string("delete ") + input.name);
            const std::string texts = session.Run("relations"), values = session.Run("print");
            EXPECT_NE(texts.find(shown), texts.npos) << shown << "\n" << texts;
            // First another part is changed, then the shown text is typed. As a is 1, "a < 5 and"
            // doesn't change the result. The shown text must come last, because the comparisons
            // below expect the relation as it was.
            for (const std::string& text : {Fill(relation.text, "a < 5 and " + Fill(input.condition, copy)), shown}) {
                session.Run(modify + text);
                // Other complaints may come; only those that point to a line of the text count
                // here.
                EXPECT_EQ(session.Complaints().find("Line"), std::string::npos) << text << session.Complaints();
            }
            const bool isOfObject = !session.Complaints().empty(); // which has no value that could stay
            EXPECT_EQ(session.Run("relations"), texts);
            if (!isOfObject) {
                EXPECT_EQ(session.Run("print"), values) << shown;
            }
        }
}

TEST(DeletedInputText, GoesOnToSetTheCopy)
{
    // With a = 2 the changed rule gives 6*2 = 12 and a list of two items, so Result is 14. After
    // reopening, a = 3 gives 18 + 2 = 20, which shows that the rule still sets its copies. They
    // don't appear in "print".
    CheckSession(R"~(parameter a = 2
parameter Sum = 1
parameter Items: List
parameter Result = 0
rule Sum = 5*a Items = List(a, Sum) Result = Items.Size() + Sum
delete Sum
  ! Deleted parameter: A parameter that the relation "Rule.1" uses was deleted. A copy takes its place.
delete Items
  ! Deleted parameter: A parameter that the relation "Rule.1" uses was deleted. A copy takes its place.
relations
  Rule.1: DeletedInput_Sum = 5*a DeletedInput_Items = List(a, DeletedInput_Sum) Result = DeletedInput_Items.Size() + DeletedInput_Sum
modify Rule.1 = DeletedInput_Sum = 6*a DeletedInput_Items = List(a, DeletedInput_Sum) Result = DeletedInput_Items.Size() + DeletedInput_Sum
print
  a = 2
  Result = 14
reopen
set a = 3
print Result
  Result = 20
)~");
}
