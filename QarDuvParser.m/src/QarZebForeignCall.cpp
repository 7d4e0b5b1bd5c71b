/*
 * Rewrites a call in the manner of other languages and spreadsheets into the notation of this one,
 * and gives the change as a way out, which is empty where none is found. The constructor finds the
 * extent of the call and its arguments, which all other methods share. Instead first tries the
 * functions that need code of their own and then the table of patterns, which Write fills in. As
 * builds such a pattern from a known signature, while InsteadOfComma looks for a decimal comma
 * among the arguments.
 */
#include "QarZebForeignCall.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarIZebMagnitude.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebForeignCurve.h"
#include "QarZebForeignLookup.h"
#include "QarZebForeignText.h"
#include "QarZebForeignWord.h"
#include "QarZebJoinedText.h"
#include "QarZebMajordome.h"
#include "QarZebMethodDictionary.h"
#include "QarZebPartOfText.h"

#include <algorithm>

using Text = QarUnicodeString;
using View = std::u16string_view;

namespace
{
// WithoutDecimals looks at the last argument, the others behind Always at the first. Holds tells
// AsPlace from OfList in no way; the brackets around the call are tested in Instead.
enum Condition { Always, AsPlace, OfList, OfText, OfAngle, WithoutDecimals };

struct Row {
    View foreign; // in small letters, unless their case tells it from another function; a method has a point
    // A method such as s.substr(1, 4) counts 3, since s is the first argument.
    int count;    // of arguments, with the object of a method; 0 for any
    View own; // $1 is the first argument, $2-1 one less than the second, $+ all of them, added, $# their number, and
              // $/ the last one, which divides the first, with its unit
    Condition condition = Always; // for the first argument, or for the last one, which may be a plain number. AsPlace
                                  // is a list in the place of another, where other languages count from 0, too
    const char* note = nullptr;   // where it does something else in rare cases
};

// The first row that fits wins, so a row with a condition has to stand before the general one of
// the same name and count, and a list in brackets before any other list. A pattern also carries
// the rounding of its origin: MOD takes floor and fmod takes int, so -7 by 3 gives -7 - 3*(-3) = 2
// with the one and -7 - 3*(-2) = -1 with the other.
constexpr Row rows[] = {
    // Numbers
    {u"pow", 2, u"$1**$2"},
    {u"power", 2, u"$1**$2"},
    {u"sqr", 1, u"sqrt($1)"},
    {u"cbrt", 1, u"$1**(1/3)"},
    {u"hypot", 2, u"sqrt($1**2 + $2**2)"},
    {u"Log", 1, u"ln($1)"}, // of Basic
    {u"log", 2, u"ln($1)/ln($2)"},
    {u"log10", 1, u"log($1)"},
    {u"log2", 1, u"ln($1)/ln(2)"},
    {u"clamp", 3, u"max($2, min($1, $3))"},
    {u"fabs", 1, u"abs($1)"},
    {u"fmax", 2, u"max($1, $2)"},
    {u"fmin", 2, u"min($1, $2)"},
    {u"arcsin", 1, u"asin($1)"},
    {u"arccos", 1, u"acos($1)"},
    {u"arctan", 1, u"atan($1)"},
    {u"atn", 1, u"atan($1)"},
    {u"ATAN2", 2, u"atan($2/$1)", Always, "DivisorPositive"},
    {u"atan2", 2, u"atan($1/$2)", Always, "DivisorPositive"},
    {u"radians", 1, u"$1", OfAngle},
    {u"radians", 1, u"$1*1deg"},
    {u"toradians", 1, u"$1", OfAngle},
    {u"toradians", 1, u"$1*1deg"},
    {u"degrees", 1, u"$1/1deg"},
    {u"todegrees", 1, u"$1/1deg"},
    // Rounding
    {u"Int", 1, u"floor($1)"},
    {u"INT", 1, u"floor($1)"},
    {u"fix", 1, u"int($1)"},
    {u"trunc", 1, u"int($1)"},
    {u"trunc", 2, u"int($1)", WithoutDecimals},
    {u"trunc", 2, u"int($1*10**$2)/10**$2"},
    {u"rounddown", 2, u"int($1)", WithoutDecimals},
    {u"rounddown", 2, u"int($1*10**$2)/10**$2"},
    {u"roundup", 2, u"ceil($1)", WithoutDecimals},
    {u"roundup", 2, u"ceil($1*10**$2)/10**$2"},
    {u"ceiling", 1, u"ceil($1)"},
    {u"ceiling", 2, u"ceil($1/$/)*$/"},
    {u"floor", 2, u"floor($1/$/)*$/"},
    {u"mround", 2, u"round($1/$/)*$/"},
    {u"cint", 1, u"round($1)"},
    {u"MOD", 2, u"$1 - $/*floor($1/$/)"},
    {u"fmod", 2, u"$1 - $/*int($1/$/)"},
    {u"quotient", 2, u"int($1/$/)"},
    {u"iseven", 1, u"mod($1, 2) == 0"},
    {u"isodd", 1, u"mod($1, 2) <> 0"},
    {u"product", 2, u"$1*$2"},
    {u"product", 3, u"$1*$2*$3"},
    {u"sumsq", 2, u"$1**2 + $2**2"},
    // Lists
    {u"sum", 1, u"$1.Sum()", OfList},
    {u"sum", 0, u"$+"},
    {u"average", 1, u"$1.Sum()/$1.Size()", OfList},
    {u"average", 0, u"($+)/$#"},
    {u"mean", 1, u"$1.Sum()/$1.Size()", OfList},
    {u"count", 1, u"$1.Size()", OfList},
    {u"len", 1, u"$1.Size()", OfList},
    {u"counta", 1, u"$1.Size()", OfList},
    {u"large", 2, u"$1.Sort(\">\", \"Real\", \"\", \"\").GetItem($2)", OfList},
    {u"small", 2, u"$1.Sort(\"<\", \"Real\", \"\", \"\").GetItem($2)", OfList},
    {u".includes", 2, u"$1.IndexOf($2, 1) > 0", OfList},
    {u".contains", 2, u"$1.IndexOf($2, 1) > 0", OfList},
    {u".indexof", 2, u"$1.IndexOf($2, 1)", AsPlace},
    {u".indexof", 2, u"$1.IndexOf($2, 1) - 1", OfList},
    {u".index", 2, u"$1.IndexOf($2, 1)", AsPlace},
    {u".index", 2, u"$1.IndexOf($2, 1) - 1", OfList},
    {u".index", 2, u"$1.Search($2)", OfText},
    // Texts
    {u"len", 1, u"$1.Length()"},
    {u"strlen", 1, u"$1.Length()"},
    {u"left", 1, u"$1.Extract(0, 1)"},
    {u"left", 2, u"$1.Extract(0, $2)"},
    {u"right", 1, u"$1.Extract($1.Length() - 1, 1)"},
    {u"right", 2, u"$1.Extract($1.Length() - $2, $2)"},
    {u"mid", 2, u"$1.Extract($2-1, $1.Length())"},
    {u"mid", 3, u"$1.Extract($2-1, $3)"},
    {u"find", 2, u"$2.Search($1) + 1"},
    {u"search", 2, u"$2.Search($1) + 1"},
    {u"instr", 2, u"$1.Search($2) + 1"},
    {u"upper", 1, u"ToUpper($1)"},
    {u"ucase", 1, u"ToUpper($1)"},
    {u"lower", 1, u"ToLower($1)"},
    {u"lcase", 1, u"ToLower($1)"},
    {u"substitute", 3, u"ReplaceSubText($1, $2, $3)", Always, "ReplacedOnce"},
    {u"replace", 3, u"ReplaceSubText($1, $2, $3)", Always, "ReplacedOnce"},
    {u"exact", 2, u"$1 == $2"},
    {u"concat", 0, u"\"\" + $+"},
    {u"concatenate", 0, u"\"\" + $+"},
    {u"str", 1, u"\"\" + $+"},
    {u"cstr", 1, u"\"\" + $+"},
    {u"string", 1, u"\"\" + $+"},
    {u"text", 1, u"\"\" + $+"},
    {u"value", 1, u"$1.ToReal()"},
    {u"val", 1, u"$1.ToReal()"},
    {u"float", 1, u"$1.ToReal()", OfText},
    {u"float", 1, u"$1"},
    {u"cdbl", 1, u"$1.ToReal()", OfText},
    {u"cdbl", 1, u"$1"},
    {u".count", 1, u"$1.Size()"},
    {u".upper", 1, u"ToUpper($1)"},
    {u".touppercase", 1, u"ToUpper($1)"},
    {u".lower", 1, u"ToLower($1)"},
    {u".tolowercase", 1, u"ToLower($1)"},
    {u".find", 2, u"$1.Search($2)"},
    {u".indexof", 2, u"$1.Search($2)", OfText},
    {u".substr", 3, u"$1.Extract($2, $3)"},
    {u".substring", 3, u"$1.Extract($2, $3 - $2)"},
    {u".startswith", 2, u"$1.Search($2) == 0"},
    {u".equals", 2, u"$1 == $2"},
    {u".contains", 2, u"$1.Search($2) >= 0"},
    {u".includes", 2, u"$1.Search($2) >= 0"},
    {u".replace", 3, u"ReplaceSubText($1, $2, $3)", Always, "ReplacedOnce"},
    // Constants, which spreadsheets call like functions
    {u"pi", 1, u"PI*$1"},
    {u"pi", 0, u"PI"},
    {u"true", 0, u"true"},
    {u"false", 0, u"false"},
};

// Turns "1" into "0", but "n" into "n - 1". The test for digits keeps a text such as "2*n" or
// "1.5" from being taken for the whole number at its begin.
Text OneLess(const Text& number)
{
    int value = 0;
    const bool isDigits = std::ranges::all_of(number.Units(), QarIsDigit) && number.ConvertToNum("%d", value);
    return isDigits ? QarNumberText(value - 1) : number + " - 1";
}

bool Holds(Condition condition, const std::vector<Text>& arguments, QarZebMajordome& names)
{
    if (condition == Always) return true;
    if (condition == WithoutDecimals) return arguments.back() == "0";
    // There is a first argument here: each row with such a condition has a count of at least 1,
    // and Instead compares the count before it asks.
    const QarZebPartOfText first(names, arguments[0]);
    return condition == OfList || condition == AsPlace ? first.IsList()
           : condition == OfText                       ? first.IsText()
                                                       : first.type == QarParmDictionary::AngleType;
}

// Gives "a + b" for two numbers, and "a.Sum() + b" where a is a list. The sum has no bracket of
// its own, so a pattern that goes on calculating needs one, as in ($+)/$#.
Text Added(const std::vector<Text>& arguments, QarZebMajordome& names)
{
    Text sum;
    for (const Text& argument : arguments)
        sum += (sum.GetLengthInChar() ? " + " : "") + argument +
               (QarZebPartOfText(names, argument).IsList() ? ".Sum()" : "");
    return sum;
}

// With the text that comes behind them.
Text Joined(const std::vector<Text>& arguments, const Text& behind, QarZebMajordome& names)
{
    Text joined;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        // The neighbour of the last argument is the text behind the call. Only a quoted neighbour
        // is handed on; a name or number counts as none.
        const Text next = i + 1 < arguments.size() ? arguments[i + 1] : behind;
        joined += (i ? " + " : "") + QarZebValueInText(arguments[i], next[0] == u'"' ? next : Text(), names);
    }
    return joined;
}

// The argument as it has to stand between these parts. Empty where it can't: only a name, text or call has methods.
Text Between(View before, const Text& argument, View behind)
{
    // Brackets are left out where the argument fills a whole place between brackets or commas, so
    // "a + b" gives sqrt(a + b) but (a + b)**2. An exponent that has a power in it gets them even
    // as one operand, so that the order of the powers doesn't depend on how the language groups
    // them.
    const bool isAlone = (before.empty() || before.ends_with(u'(') || before.ends_with(u", ")) &&
                         (behind.empty() || behind[0] == u')' || behind[0] == u','),
               isOperand = QarZebWords(argument).AreOneOperand(),
               isPowerOfPower = before.ends_with(u"**") && argument.SearchSubString("**") >= 0;
    if (behind.starts_with(u'.') && !isOperand) return {};
    return isAlone || (isOperand && !isPowerOfPower) ? argument : "(" + argument + ")";
}
} // namespace

QarZebForeignCall::QarZebForeignCall(QarZebMajordome& names, int position)
    : names_(names), words_(names.Text()), name_(words_.At(position)), begin_(name_), end_(name_ + 1)
{
    if (words_[name_ - 1].kind == MEMBER) {
        // The call begins with what stands before the point, so that is replaced, too. A module,
        // as in Math.max(a, b), just vanishes, while an object becomes the first argument and
        // thereby $1.
        begin_ = words_.BeginOfOperand(name_ + 1);
        hasObject_ = !QarZebIsModule(words_.Text(begin_, name_ - 1));
        if (hasObject_) arguments_.push_back(words_.Text(begin_, name_ - 1));
    }
    // A name without a bracket is kept as well, with its object as the only argument, so that
    // List.count can fit a row for a method.
    if (words_[end_].kind != '(') return;
    std::ranges::copy(words_.Arguments(end_), std::back_inserter(arguments_));
    end_ = words_.EndOfBracket(end_);
}

// Gives the quoted text that is joined to the call, with its quotes, as for text(a, "0.0") & "
// mm", and an empty one if anything else follows.
Text QarZebForeignCall::TextBehind() const
{
    const bool isJoined = words_[end_].kind == '+' || words_.BindingOf(end_) == QarZebBinding::Joining;
    return isJoined && words_[end_ + 1].kind == STRING ? words_.Text(end_ + 1, end_ + 2) : Text();
}

QarZebWayOut QarZebForeignCall::Instead() const
{
    const bool isPlace = words_[begin_ - 1].kind == '[' && words_[end_].kind == ']'; // Drills[Threads.indexOf(Thread)]
    const auto isMeant = [&](const Row& row) {
        const bool isMethod = row.foreign[0] == u'.';
        const View name = row.foreign.substr(isMethod);
        // A row with a capital in its name has to match letter for letter, which keeps "Log" with
        // one argument apart from "log".
        const bool hasCapitals = std::ranges::any_of(name, [](char16_t c) { return QarSmallLetter(c) != c; });
        const bool isNamedSo = hasCapitals ? words_.Text(name_, name_ + 1) == Text(name) : words_.Is(name_, name);
        return isNamedSo && isMethod == hasObject_ &&
               (row.count == 0 || row.count == static_cast<int>(arguments_.size())) &&
               (row.condition != AsPlace || isPlace) && Holds(row.condition, arguments_, names_);
    };
    // This comes before the table because the table knows less: text(a, "0.0") needs its format
    // read, while text(a) finds no way out here and falls through to its row.
    if (const QarZebWayOut own = hasObject_ ? InsteadOfMethod() : InsteadOfFunction()) return own;
    const auto* row = std::ranges::find_if(rows, isMeant);
    return row == std::end(rows) ? QarZebWayOut() : Write(row->own, row->note);
}

// CONVERT(Inches; "in"; "mm")
static Text Converted(const Text& value, const Text& from, const Text& to, QarZebMajordome& names)
{
    // Takes off the quotes: "mm" has 4 characters with them, so 2 remain from place 1. Anything
    // but a quoted text gives a null unit, which ends the conversion.
    const auto unitIn = [](const Text& quoted) {
        return quoted[0] == u'"' ? QarZebReadUnit(quoted.SubString(1, quoted.GetLengthInChar() - 2))
                                 : QarIZebUnit_var();
    };
    const QarIZebUnit_var given = unitIn(from), wanted = unitIn(to);
    const QarZebPartOfText part(names, value);
    if (!given || !wanted || !part.type || !part.type->IsaReal()) return {};
    // A mere factor can convert only between scales that share their zero.
    const bool haveZero = given->ConvertToMKS(0) == 0 && wanted->ConvertToMKS(0) == 0; // 0degC isn't
    if (!haveZero) return {};
    // A quantity is divided by the wanted unit, so Inches gives Inches/1mm. A plain number gets
    // the given unit instead, so 5 gives 5*1in, and the wanted unit needn't be written because the
    // result is a quantity.
    if (QarIZebMagnitude_var(part.type)) return Between(u"", value, u"/") + "/1" + wanted->Symbol();
    return Between(u"", value, u"*") + "*1" + given->Symbol();
}

QarZebWayOut QarZebForeignCall::InsteadOfMethod() const
{
    // The object of this method is the format itself, hence arguments_[0] below; in the functions
    // it is the second argument.
    const Text own = words_.Is(name_, u"format") ? QarZebForeignText(names_).Formatted(arguments_) : Text();
    return own.GetLengthInChar() ? InsteadOfFormatted(own, arguments_[0]) : QarZebWayOut();
}

QarZebWayOut QarZebForeignCall::InsteadOfFormatted(const Text& own, const Text& format) const
{
    QarZebWayOut wayOut = words_.Instead(begin_, end_, words_.Replacing(begin_, end_, own));
    if (QarZebForeignText::HasDecimals(format.Units())) QarZebAddNote(wayOut, "ZerosLeftOut");
    return wayOut;
}

QarZebWayOut QarZebForeignCall::InsteadOfFunction() const
{
    const QarZebForeignLookup lookup(names_, words_.Text(name_, name_ + 1), arguments_);
    // A query brings its own way out for the whole call, so it goes before the plain texts. Where
    // nothing fits, the empty result sends Instead on to the table.
    if (const auto query = lookup.Query()) return query->Instead(names_, words_, begin_, end_);
    if (words_.Is(name_, u"interp")) return QarZebInsteadOfCurve(names_, {names_, words_, begin_, end_}, arguments_);
    Text own = lookup.Own();
    if (words_.Is(name_, u"convert") && arguments_.size() == 3)
        own = Converted(arguments_[0], arguments_[1], arguments_[2], names_);
    if (own.GetLengthInChar()) return words_.Instead(begin_, end_, words_.Replacing(begin_, end_, own));
    const bool isFormat = words_.Is(name_, u"text") || words_.Is(name_, u"format");
    if (!isFormat || arguments_.size() != 2) return {};
    own = QarZebForeignText(names_).WithZeros(arguments_[0], arguments_[1], TextBehind());
    return own.GetLengthInChar() ? InsteadOfFormatted(own, arguments_[1]) : QarZebWayOut();
}

QarZebWayOut QarZebForeignCall::InsteadOfComma(bool isTooMuch) const
{
    const View text = names_.Text().Units();
    for (std::size_t i = begin_; i < end_; ++i) {
        const int place = words_[i].position;
        // In max(1,5 mm, 2) the comma stands between two digits and the word after next is a unit,
        // so it must be a decimal one and becomes a point. Without a unit, 1,5 may just as well be
        // two arguments, and only a call with too many of them settles that. The first such comma
        // is changed, no further one.
        const bool isInNumber = words_[i].kind == ',' && QarIsDigit(text[place - 1]) && QarIsDigit(text[place + 1]);
        if (isInNumber && (isTooMuch || words_.IsUnit(i + 2)))
            return {QarGetNlsString("QarZebErrors", "CommaRefused"), {{place, 1, "."}}};
    }
    return {};
}

QarZebWayOut QarZebForeignCall::As(const QarIZebSignature_var& called) const
{
    if (!QarZebMethodDictionary::TakesCount(*called, static_cast<int>(arguments_.size()))) return {};
    std::u16string list;
    const bool isFunction = called->Notation() == QarIZebSignature::FunctionMode;
    // For a method the list starts with $2, as its object is written before the point. The places
    // are single characters counted from "1"; even a tenth, which gives ":", is found again, since
    // Write subtracts the same "1".
    for (std::size_t i = isFunction ? 0 : 1; i < arguments_.size(); ++i)
        list += (list.empty() ? u"$" : u", $") + std::u16string(1, static_cast<char16_t>(u'1' + i));
    const std::u16string name(called->Name().Units());
    if (isFunction) return Write(name + u"(" + list + u")");
    return Write(u"$1." + name + (called->Notation() == QarIZebSignature::MethodMode ? u"(" + list + u")" : u""));
}

QarZebWayOut QarZebForeignCall::Write(View pattern, const char* note) const
{
    const bool divides = pattern.find(u"$/") != View::npos;
    const Text divisor = divides ? QarZebDivisorWithUnit(arguments_.back(), arguments_[0], names_) : Text();
    std::u16string own;
    // Moves the pattern piece by piece into own, so that Between sees what is already written
    // before an argument and what is still to come. For pow(a + b, 2) and $1**$2, own grows from
    // "(a + b)" over "(a + b)**" to "(a + b)**2".
    for (std::size_t place; (place = pattern.find(u'$')) != View::npos;) {
        own += pattern.substr(0, place);
        const char16_t sign = pattern[place + 1];
        pattern.remove_prefix(place + 2);
        // Only a "-1" right behind the sign belongs to it; " - 1" with blanks stays part of the
        // pattern.
        const bool isOneLess = pattern.starts_with(u"-1");
        if (isOneLess) pattern.remove_prefix(2);
        // A pattern that begins with a quoted text joins its arguments as texts; otherwise they
        // are added as numbers.
        const bool areTexts = own.starts_with(u'"');
        const Text argument = sign == u'#' ? QarNumberText(static_cast<int>(arguments_.size()))
                              : sign == u'+'
                                  ? (areTexts ? Joined(arguments_, TextBehind(), names_) : Added(arguments_, names_))
                              : sign == u'/' ? Between(own, divisor, pattern)
                                             : Between(own, arguments_[sign - u'1'], pattern);
        // One argument that can't be placed gives up the whole way out, as with sum() without
        // arguments, or a method called on a + b.
        if (!argument.GetLengthInChar()) return {};
        own += (isOneLess ? OneLess(argument) : argument).Units();
    }
    own += pattern;
    const Text written = words_.Replacing(begin_, end_, Text(View(own)));
    QarZebWayOut wayOut = words_.Instead(begin_, end_, written);
    if (note) QarZebAddNote(wayOut, note);
    return wayOut;
}
