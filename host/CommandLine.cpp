/*
 * Turns the arguments of the call into a CommandLine, and makes the help text. Read takes a mode
 * from the first argument if it is one. Then come either a file with its commands, which are kept
 * as plain strings, or a text with parameters, which are parsed here one after the other. What
 * can't be used ends in WrongUse, while a value that can be read but looks doubtful only gives a
 * warning. The parameters are objects of the engine, so this has to be started before Read is
 * called.
 */
#include "CommandLine.h"

#include "CallAdvice.h"
#include "CalledProgram.h"
#include "CutLine.h"
#include "ParameterText.h"
#include "StandardInput.h"
#include "ValueAdvice.h"
#include "Warn.h"

#include <algorithm>
#include <iterator>

// The options named here are recognised elsewhere: the long ones through modeOptions, "-h" in
// CommandLine::Read. A new option needs a line here and an entry there.
static const char* const explanation =
    "Evaluates a text of the knowledge language, or works on a document.\n"
    "\n"
    "  --formula   prints the value of the text (the default)\n"
    "  --check     prints true or false\n"
    "  --rule      runs the text, then prints each parameter\n"
    "  --document  carries out commands on a document\n"
    "  --help, -h  shows this help\n"
    "\n"
    "TEXT       a body in the language; - reads it from standard input\n"
    "PARAMETER  NAME=VALUE, NAME:TYPE=VALUE or NAME:TYPE (without value): Width=20mm, Holes=4, Load:Force\n"
    "FILE       the document; a new one where there is no such file\n"
    "COMMAND    one argument for each; without any they are read from standard input, one a line, and Ctrl+C stops\n"
    "           what you have typed\n"
    "\n"
    "  parameter PARAMETER           adds a parameter\n"
    "  set NAME = VALUE              gives it another value\n"
    "  rename NAME = NEW             gives a parameter, relation or script another name\n"
    "  delete NAME                   deletes it\n"
    "  formula NAME = BODY           computes the parameter\n"
    "  rule BODY                     sets parameters, perhaps on conditions\n"
    "  check BODY                    tells whether a condition holds\n"
    "  constraint BODY               the same for an optimiser: a parameter compared with a value\n"
    "  law VARIABLE, RESULT = BODY   a rule that is a function of one parameter\n"
    "  symmetric NAME = A*INPUT + B  ties two parameters by numbers\n"
    "  table FILE                    sets parameters from a row of a text file or workbook\n"
    "  synchronize TABLE             follows its changed file, also with new columns\n"
    "  append TABLE                  adds the present values as a row of the file\n"
    "  import FILE                   makes and changes parameters and formulas from the rows of a sheet\n"
    "  reaction NAME = BODY          runs the body, written like a rule's, each time the parameter has changed\n"
    "  action NAME(ARGUMENTS) = BODY adds a program like a rule, which runs when it is asked to\n"
    "  script NAME(ARGUMENTS) = STATEMENTS\n"
    "                                adds a script; \":\" separates its statements\n"
    "  run NAME(VALUES)              runs it with parameters or values\n"
    "  run FILE                      runs the lines from \"Sub main\" to \"End Sub\" of a text file; a name that ends\n"
    "                                with \")\" stands in quotes: run \"steps (1)\"\n"
    "  allow                         trusts the document: it may start scripts, and read and write any file\n"
    "  refuse                        takes that back\n"
    "  modify NAME = BODY            gives a relation or script another text\n"
    "  relations                     prints all that the document can run: relations, actions, reactions and scripts\n"
    "  print [NAME]                  prints all parameters and checks, or one\n"
    "  how NAME                      prints what computes a parameter or decides a check, and the inputs behind it\n"
    "  what-if NAME                  prints what a change of the parameter would reach, without any change\n"
    "  changes                       prints those that are new or changed since the last \"changes\"\n"
    "  undo                          takes back the last command that changed something\n"
    "  redo                          does it again\n"
    "  update                        updates the document\n"
    "  save [FILE]                   writes the document; nothing else does. FILE becomes its name\n"
    "  record FILE                   when qareval ends, writes a script that changes what the commands from here on\n"
    "                                changed; \"run FILE\" does it again. An error tells what scripts can't do\n"
    "\n"
    "If the terminal closes, unsaved changes go into a new file such as FILE.unsaved. Opening FILE names it until you\n"
    "delete it.\n"
    "\n"
    "Relations are called Formula.1 and so on. They have parameters of their own: set Formula.1\\Activity = false\n"
    "stops one, set Check.1\\warning = TEXT says what its failure means.\n"
    "\n"
    "Texts name relations, sets and tables as well as parameters: Law.1.Evaluate(2), Formula.1.Activity. They follow\n"
    "their changes, but those of a sheet's cells only with update.\n"
    "\n"
    "An action declares its arguments as #In, or as #Out or #InOut if it changes them:\n"
    "action Widen(by : #In Length) = Width = Width + by.\n"
    "\n"
    "A script is a subroutine in VB: script Widen(p) = p = \"25 mm\". Texts run it, too: Widen.Run(Width).\n"
    "A document that was opened may be somebody else's. Until you allow it, it starts no script, writes no file, and\n"
    "reads none but sheets.\n"
    "\n"
    "The first row of a table's file names its columns. Those that are named like a parameter set it:\n"
    "set Design table.1\\Configuration = 2 chooses the second row of values. In a text file, tabs separate the cells.\n"
    "\n"
    "Each row of an imported file names a parameter. Then come its value, a formula if it has one, and a comment.\n"
    "The value also tells the type: in quotes, \"007\" is a text. 10mm;<20mm>;30mm lists all that it can take.\n"
    "Rows that begin with //, such as headings, are left out.\n"
    "\n"
    "A list holds values and parameters: parameter Masses: List, then set Masses = List(3kg, Load).\n"
    "\n"
    "Back quotes keep the blanks and the \"=\" of a name, quotes the blanks of a text: `My = name` = \" text \"\n";

// Puts the name by which the program was called into both forms of the call. The seven blanks
// before the second are as wide as "Usage: ", so that the two names stand below each other.
std::string Usage()
{
    const std::string program = CalledProgram();
    return "Usage: " + program + " [--formula | --check | --rule] TEXT [PARAMETER...]\n       " + program +
           " --document FILE [COMMAND...]\n\n" + explanation;
}

namespace
{
struct ModeOption {
    const char* option;
    CommandLine::Mode mode;
};

// An option has to be written in full, since Read compares whole arguments. "-h" is left out
// because it counts only when it is the sole argument, which a search in this table couldn't tell.
constexpr ModeOption modeOptions[] = {
    {"--formula", CommandLine::Formula},   {"--check", CommandLine::Check}, {"--rule", CommandLine::Rule},
    {"--document", CommandLine::Document}, {"--help", CommandLine::Help},
};

// The arguments are those of the call, which takes the same text from a file.
std::string ReadText(const std::vector<std::string>& arguments)
{
    // The input is read to its end before it is judged, since a cut line may stand anywhere in it.
    const std::string text = StandardInput::ReadAll();
    if (!HasCutLine(text)) return text;
    // The dash remains among the repeated arguments. So the suggested call reads standard input
    // again, but this time the file is behind it, where no terminal cuts lines.
    std::string call = CalledProgram();
    for (const std::string& argument : arguments) call += " " + AsWord(argument.c_str());
    throw WrongUse("a terminal cuts lines of this length; give the text in a file: " + call + " < FILE");
}

// Reads the argument twice: ReadParameter makes the parameter, and ReadDeclaration tells what was
// written, which the finished parameter no longer shows. Both kinds of reading error become
// WrongUse with the argument in front, so that the user sees which of several is meant.
QarIZebParm_var ReadArgument(const std::string& argument, ArgumentAdvice& advice)
{
    const QarUnicodeString text(std::string_view{argument});
    try {
        const QarIZebParm_var parameter = ReadParameter(text);
        const Declaration written = ReadDeclaration(text);
        // In the form NAME:TYPE there is no written value, so an empty text stands for it.
        TellOfUnit(parameter, written.value.value_or(""), parameter->Name());
        // Only a text whose type was not written is doubtful: Name:String=abc says what it wants,
        // while Width=20mmm may have been meant as a length. Advice that comes back empty means
        // that there is nothing to warn of.
        const std::string meant = parameter->Type()->IsaString() && !written.type ? advice.On(text) : "";
        if (!meant.empty()) Warn(InQuotes(parameter->Name()) + " is a text" + meant);
        return parameter;
    } catch (const UnreadableValue& error) {
        // A value that can't be read gets advice as well as the reason. For an argument that fails
        // as a whole, below, there is only the reason.
        throw WrongUse(argument + ": " + error.what() + advice.On(text));
    } catch (const UnreadableParameter& error) {
        throw WrongUse(argument + ": " + error.what());
    }
}

// Names are compared with QarIsSameName instead of by their characters, so that the engine's own
// notion of equal names decides what is a duplicate.
bool HasParameter(const CommandLine& line, const QarIZebParm_var& parameter)
{
    return std::ranges::any_of(
        line.parameters, [&](const QarIZebParm_var& other) { return QarIsSameName(other->Name(), parameter->Name()); });
}
} // namespace

CommandLine CommandLine::Read(const std::vector<std::string>& arguments)
{
    CommandLine line;
    // This iterator moves through the whole function. After the option it stands on FILE or TEXT,
    // and behind that on the parameters.
    auto argument = arguments.begin();
    const auto end = arguments.end();
    if (argument != end) {
        // Only the first argument can be an option. One that comes later is taken for TEXT, a
        // parameter or a command, and without any option the mode stays Formula.
        const auto option = std::ranges::find(modeOptions, *argument, &ModeOption::option);
        if (option != std::end(modeOptions)) {
            line.mode = option->mode;
            ++argument;
        }
    }
    if (arguments == std::vector<std::string>{"-h"}) line.mode = Help; // a formula, if a parameter follows
    // Help needs nothing else, so whatever follows --help is ignored, and a missing TEXT is no
    // error.
    if (line.mode == Help) return line;
    if (line.mode == Document) {
        // The end has to be tested first, since there is no argument to look at then. An empty
        // name counts as a missing one.
        if (argument == end || argument->empty()) throw WrongUse("FILE is missing");
        line.file = QarUnicodeString(std::string_view(*argument));
        // FILE exists here, so argument + 1 is at most the end, and without commands the range is
        // empty. That empty list is the sign to read them from standard input.
        line.commands.assign(argument + 1, end);
        return line;
    }

    if (argument == end) throw WrongUse("TEXT is missing");
    // ReadText gets all arguments, not just the dash, because its message repeats the call. For
    // any other TEXT, standard input is left alone.
    const std::string text = *argument == "-" ? ReadText(arguments) : *argument;
    line.text = QarUnicodeString(std::string_view(text));
    // The advice gets all the parameters at once, before the first of them is read, so it can be
    // built from the whole call and not only from the argument in question.
    const std::vector<std::string> parameters(argument + 1, end);
    ArgumentAdvice advice(parameters);
    // The iterator still stands on TEXT here. The increment in the condition steps over it, and
    // ends the loop at once if no parameter follows.
    while (++argument != end) {
        const QarIZebParm_var parameter = ReadArgument(*argument, advice);
        // Looks among the parameters before this one, so it has to come before push_back, or each
        // would be found as its own duplicate. With Width=2mm Width=3mm, the message names the
        // second.
        if (HasParameter(line, parameter)) throw WrongUse(*argument + ": the name is given twice");
        line.parameters.push_back(parameter);
    }
    return line;
}
