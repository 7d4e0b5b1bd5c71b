/*
 * Words the errors that the parser reports. Each constructor picks a catalog, a key and the
 * parameters of the message, and the common base looks the text up and stores it. Some
 * constructors then append a hint on how to convert one type to another, or replace the text
 * altogether. As the base has already set the text when their bodies run, they can build on it.
 */
#include "QarZebLanguageErrors.h"

#include "QarIZebType.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"

using Text = QarUnicodeString;
using Base = QarZebCatalogParseError;

namespace
{
constexpr const char* Errors = "QarJuxParseErrors";
constexpr const char* OtherErrors = "QarZebErrors";

} // namespace

// The error is created without a text, since the message is only looked up in the body.
QarZebCatalogParseError::QarZebCatalogParseError(const QarString& catalog, const QarString& key,
                                                 std::initializer_list<Text> parameters, int line)
    : QarZebParseException(new QarZebParseError("", line, QarZeb::True), QarJUXErrorSeverity::Error)
{
    // The message refers to its parameters by their order, so the lists below can't be rearranged
    // without the catalog.
    SetText(QarGetNlsString(catalog, key, parameters));
}

// Tells how to convert a value of the given type to the expected one. Empty when no way is known.
static Text HowToConvert(const Text& givenType, const Text& expectedType)
{
    using Types = QarParmDictionary;
    // The errors get the names that users see, not the types, so the comparison goes by these
    // names.
    const auto wants = [&](const QarIZebType_var& type) { return expectedType == type->UserName(); };
    const auto gives = [&](const QarIZebType_var& type) { return givenType == type->UserName(); };
    const auto tell = [](const char* key, const char* function = "") {
        return QarGetNlsString(OtherErrors, key, {function});
    };
    const bool wantsText = wants(Types::StringType), wantsNumber = wants(Types::RealType) || wants(Types::IntegerType);
    // Text is asked for first and decides which of the two messages is told.
    if (gives(Types::BooleanType) && (wantsText || wantsNumber))
        return tell(wantsText ? "TextForTruth" : "NumberForTruth");
    if (gives(Types::StringType) && wants(Types::RealType)) return tell("Conversion", "a.ToReal()");
    const QarIZebType_var given = Types::FindType(givenType);
    // A name that belongs to no type gives null here, and then no hint.
    return wantsText && given && given->IsaReal() ? tell("Conversion", "ToString()") : Text();
}

void QarZebCatalogParseError::TellConversion(const Text& givenType, const Text& expectedType)
{
    // With an empty hint the text stays as it was.
    SetText(GetParseError()->text + HowToConvert(givenType, expectedType));
}

// The overloads differ only in the order and kinds of their arguments, so a call with two of them
// swapped may still compile and choose another message. This one takes the given type before the
// expected one, but the message wants them the other way round.
QarZebBadKindOfArg::QarZebBadKindOfArg(const Text& kind, const Text& name, int position, const Text& given,
                                       const Text& expected, int line)
    : Base(Errors, "QarZebBadKindOfArg1", {QarNumberText(position), kind, name, expected, given}, line)
{
    TellConversion(given, expected);
}
QarZebBadKindOfArg::QarZebBadKindOfArg(const Text& first, const Text& second, int position, const Text& last, int line)
    : Base(Errors, "QarZebBadKindOfArg2", {first, second, QarNumberText(position), last}, line)
{
}
QarZebBadKindOfArg::QarZebBadKindOfArg(int line, const Text& left, const Text& right)
    : Base(Errors, "QarZebBadKindOfArg3", {left, right}, line)
{
}
QarZebBadKindOfArg::QarZebBadKindOfArg(const Text& target, const Text& value, int line)
    : Base(Errors, "QarZebBadKindOfArg4", {target, value}, line)
{
    // What the target holds is the expected type here, so the arguments change places.
    TellConversion(value, target);
}
// An empty right type means an operator with a single operand, which has its own message.
QarZebBadKindOfArg::QarZebBadKindOfArg(const Text& name, int line, const Text& left, const Text& right)
    : Base(Errors, right.GetLengthInChar() ? "QarZebBadKindOfArg5" : "QarZebBadKindOfArg6", {name, left, right}, line)
{
    const Text text = QarParmDictionary::StringType->UserName();
    // The operand that isn't a text is the one to convert. If both are texts, right is passed,
    // which yields no hint.
    if (name == "+" && (left == text || right == text)) TellConversion(left == text ? right : left, text);
    if (name != "and" && name != "or") return;
    const Text truth = QarParmDictionary::BooleanType->UserName();
    // A text beside a number counts as an attempt to join, a text beside a truth value doesn't:
    // then the hint is about comparisons.
    const bool areTexts =
        (left == text || right == text) && left != truth && right != truth; // joined with "&" elsewhere
    SetText(GetParseError()->text + " " +
            QarGetNlsString(OtherErrors, areTexts ? "TextsJoined" : "ComparisonRefused", {name}));
}

QarZebBadNbArg::QarZebBadNbArg(const Text& kind, const Text& name, int given, int expected, int line)
    : Base(Errors, "QarZebBadNbArg1", {kind, name, QarNumberText(given), QarNumberText(expected)}, line)
{
}
QarZebBadNbArg::QarZebBadNbArg(const Text& kind, const Text& name, int line)
    : Base(Errors, "QarZebBadNbArg2", {kind, name}, line)
{
}

QarZebInvalidExpression::QarZebInvalidExpression(const Text& givenType, const Text& expectedType, int line)
    : Base(Errors, "QarZebInvalidExpression2", {givenType, expectedType}, line)
{
    // A value of no type has nothing to convert, so the message about two types gives way to one
    // that names the reason. This has to happen before the hint is appended, as SetText replaces
    // what was there.
    const bool isNothing = givenType == QarParmDictionary::VoidType->UserName();
    if (isNothing)
        SetText(
            QarGetNlsString(Errors, "QarZebInvalidExpression", {QarGetNlsString(OtherErrors, "FunctionalExpression")}));
    TellConversion(givenType, expectedType);
}
QarZebInvalidExpression::QarZebInvalidExpression(const Text& reason, int line)
    : Base(Errors, "QarZebInvalidExpression", {reason}, line)
{
}

QarZebNonExistingMethod::QarZebNonExistingMethod(const Text& kind, const Text& name, int line)
    : Base(Errors, "QarZebNonExistingMethod", {kind, name}, line)
{
}
QarZebNonExistingMethod::QarZebNonExistingMethod(const Text& kind, const Text& name, int line, const Text& given,
                                                 const Text& expected)
    : Base(Errors, "QarZebNonExistingMethod2", {kind, name, expected, given}, line)
{
}

// Nonzero when the type exists but may not be used here, zero when the name is unknown.
QarZebNonExistingType::QarZebNonExistingType(const Text& name, int line, int forbidden)
    : Base(Errors, forbidden ? "QarZebBadType" : "QarZebNonExistingType", {name}, line)
{
}

// An empty type selects the message that does without it.
QarZebTypeNeeded::QarZebTypeNeeded(const Text& function, const Text& type, int line)
    : Base(OtherErrors, type.GetLengthInChar() ? "QarZebTypeNeeded" : "QarZebTypeNeeded2", {function, type}, line)
{
}

// The key is what ClassName() gives, so the catalog needs an entry of the same name for each of
// these three. They are told no line and pass 0.
QarZebBadLawNbFormal::QarZebBadLawNbFormal() : Base(OtherErrors, ClassName(), {}, 0) {}
QarZebLawBadFormalName::QarZebLawBadFormalName(const Text& name) : Base(OtherErrors, ClassName(), {name}, 0) {}
QarZebNotFormalLawOutput::QarZebNotFormalLawOutput() : Base(OtherErrors, ClassName(), {}, 0) {}
