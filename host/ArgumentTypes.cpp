#include "ArgumentTypes.h"

#include "DocumentActions.h"
#include "ParameterText.h"
#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebLikelySlips.h"
#include "QarZebMajordomeAction.h"
#include "QarZebMeantUnit.h"
#include "QarZebParameterPath.h"
#include "QarZebValueServices.h"
#include "RelationText.h"

#include <algorithm>

// Unlike a Real, it only stands for plain numbers where units are checked.
static const char* const plain = "Ratio";

// Those that an argument may have, the likely ones first.
static std::vector<QarUnicodeString> PossibleTypes(const QarUnicodeString& body, const QarISpecObject_var& root)
{
    std::vector<QarUnicodeString> types = {plain};
    const auto add = [&](const QarIZebType_var& type) {
        if (std::ranges::find(types, type->Name()) == types.end()) types.push_back(type->Name());
    };
    for (std::u16string_view rest = body.Units(); !rest.empty();) {
        const std::size_t length = std::max<std::size_t>(LengthOfWord(rest), 1);
        const QarIZebParm_var named = QarZebFindByPath(root, QarUnicodeString(rest.substr(0, length)));
        if (named) add(named->Type());
        rest.remove_prefix(length);
    }
    using Dictionary = QarParmDictionary;
    for (const QarIZebType_var& type : {Dictionary::StringType, Dictionary::BooleanType, Dictionary::ListType})
        add(type);
    for (const QarIZebType_var magnitude : QarTypeRegistry::Get().Magnitudes()) add(magnitude);
    return types;
}

ArgumentTypes::ArgumentTypes(const std::vector<ForeignHead::Argument>& arguments, const QarUnicodeString& body,
                             const QarISpecObject_var& root)
    : root_(root), body_(body)
{
    for (const auto& [name, type] : arguments) {
        const bool isKnown = type.GetLengthInChar() && !(type == "Real"); // in place of "double" and the like
        arguments_.push_back({name, isKnown ? type : "Real", "#InOut ", isKnown});
    }
    FindTruths();
    if (const std::optional<QarZebParsedBody> text = Read()) body_ = text->text; // needn't be mended for each type
    FindTypes(0, PossibleTypes(body, root));
    FindMeant();
    FindDirections();
    for (Argument& argument : arguments_)
        if (argument.type == plain) argument.type = "Real";
}

QarUnicodeString ArgumentTypes::Signature() const
{
    QarUnicodeString text;
    for (const auto& [name, type, direction, isKnown] : arguments_)
        text += (text.GetLengthInChar() ? ", " : "") + QarZebValueServices::AsWritten(name) + " : " + direction + type;
    return text;
}

std::optional<QarZebParsedBody> ArgumentTypes::Read() const
{
    return ReadMended(QarZebContext::ActionType, body_, root_, ReadSignature(Signature()));
}

QarZebParsedBody ArgumentTypes::Body() const
{
    const std::optional<QarZebParsedBody> text = Read();
    return text ? *text : ReadRelation(QarZebContext::ActionType, body_, root_, NULL_var, ReadSignature(Signature()));
}

bool ArgumentTypes::Fits()
{
    constexpr int mostReadings = 500; // most texts take less than ten
    if (++readings_ > mostReadings) return false;
    const std::optional<QarZebParsedBody> text = Read();
    const auto slips = text ? QarZebFindLikelySlips(*text) : std::nullopt;
    return slips && slips->empty();
}

// Other languages take a number for a condition, too: that would be written b <> 0 here.
void ArgumentTypes::FindTruths()
{
    for (Argument& argument : arguments_) {
        if (argument.isKnown) continue;
        const std::optional<QarZebParsedBody> ofNumber = Read();
        argument.type = "Boolean";
        const std::optional<QarZebParsedBody> ofTruth = Read();
        argument.isKnown = ofNumber && ofTruth && !(ofNumber->text == ofTruth->text);
        if (!argument.isKnown) argument.type = "Real";
    }
}

// Meanwhile, those that follow are of type Real, whose unit isn't checked.
bool ArgumentTypes::FindTypes(std::size_t first, const std::vector<QarUnicodeString>& types)
{
    while (first < arguments_.size() && arguments_[first].isKnown) ++first;
    if (first == arguments_.size()) return true;
    for (const QarUnicodeString& type : types) {
        arguments_[first].type = type;
        if (Fits() && FindTypes(first + 1, types)) return true;
    }
    arguments_[first].type = "Real";
    return false;
}

// Where the units of a text fit with a plain number, or don't fit at all, what stands around an argument may still tell
// what it measures: sin takes plain numbers, too, and many write 0 for 0mm.
void ArgumentTypes::FindMeant()
{
    const std::optional<QarZebParsedBody> text = Read();
    if (!text) return;
    for (const QarIZebFvar_var variable : *text->term->FormalVars()) {
        const int place = QarZebMajordomeAction::PlaceOf(variable->Argument());
        if (!place || arguments_[place - 1].isKnown) continue;
        QarUnicodeString& type = arguments_[place - 1].type;
        const QarIZebMKSUnit_var unit =
            QarZebMeantUnit(*variable->Node().AsVariable(), text->term->GetSubExpr(0)->Node());
        const QarIZebMagnitude_var measured = unit ? QarParmDictionary::FindMagnitude(unit->Name()) : NULL_var;
        if (measured && (type == "Real" || measured == QarParmDictionary::AngleType)) type = measured->Name();
    }
}

void ArgumentTypes::FindDirections()
{
    for (Argument& argument : arguments_) {
        argument.direction = "#In ";
        if (!Read()) argument.direction = "#InOut ";
    }
}
