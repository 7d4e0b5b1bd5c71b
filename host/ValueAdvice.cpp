/*
 * Turns an assignment that a command couldn't carry out as written into the commands that would do
 * what was meant. HowToWrite is the widest way in: it tries a mended number, a formula, a choice
 * between values, a table row, the plain value and a new parameter, and an answer from one of them
 * ends the search. An empty string means no advice, and the helpers pass it up so that half a
 * sequence isn't shown. Commands joined by ", then " have to run in that order, since a later one
 * may need what an earlier one deletes or makes. The Tell functions warn directly instead of
 * returning text.
 */
#include "ValueAdvice.h"

#include "DocumentNames.h"
#include "MeantFormula.h"
#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarBlanks.h"
#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIJuxAction.h"
#include "QarIZebLaw.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelation.h"
#include "QarIZebUnit.h"
#include "QarJUXDuvLoopDetected.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarZebContext.h"
#include "QarZebDesignTable.h"
#include "QarZebDrivers.h"
#include "QarZebFindSlip.h"
#include "QarZebInst.h"
#include "QarZebMajordomeDocument.h"
#include "QarZebMeasure.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebParameterPath.h"
#include "QarZebRelationFeat.h"
#include "QarZebSpecKeys.h"
#include "QarZebTakeOutChoice.h"
#include "QarZebValuateParameter.h"
#include "QarZebValueServices.h"
#include "Warn.h"

#include <algorithm>
#include <optional>
#include <vector>

bool CanBeSet(const QarIZebParm_var& parameter) { return !parameter->IsReadOnly() && !QarZebSoleWriterOf(*parameter); }

static bool IsList(const QarIZebType_var& type) { return type->IsaKindOf(QarParmDictionary::ListType); }

// Whether a parameter of the type `held` can take results of the other type.
static bool CanTakeResult(const QarIZebType_var& held, const QarIZebType_var& result)
{
    // Types that aren't both numbers need the result to be of the held kind. Numbers need equal
    // dimensions, and a real result doesn't go into an integer, though an integer goes into a
    // real.
    if (!held->IsaReal() || !result->IsaReal()) return result->IsaKindOf(held);
    return held->MKS()->IsEqual(result->MKS()) && (result->IsaInteger() || !held->IsaInteger());
}

static bool Takes(const QarIZebParm_var& parameter, const QarUnicodeString& value)
{
    return !QarZebValuateParameter(parameter, QarMake<QarZebInst>(Unquoted(value)), 1).IsError();
}

std::string HowToReadAgain(const QarIZebRelationExp_var& relation, const QarISpecObject_var& root)
{
    const QarUnicodeString name = relation->Name();
    // An action is let through though it isn't activated, since giving it a text doesn't switch it
    // on.
    const bool wouldSwitchOn = !relation->IsActivated() && !QarIJuxAction_var(relation);
    // The command names its target, so the name has to lead back to this very relation. Otherwise
    // "modify" would change another one or find nothing.
    if (wouldSwitchOn || !(DocumentRelations::WithText(DocumentRelations(root).Find(name)) == relation)) return "";
    return AsArgument("modify " + InCommand(name) + " = " + relation->Body(QarZeb::True, root));
}

// Relations that use a deleted parameter go on with a copy of it, until they are given their text again. Null when more
// than that would be lost: a reaction to the parameter, a law or symmetric relation with it, or its place in a list.
static std::optional<std::string> HowToFollow(const QarIZebParm_var& parameter, const QarISpecObject_var& root,
                                              const QarIZebRelationExp_var& rewritten)
{
    const QarISpecObject_var feature = parameter;
    std::vector<QarIncomingReferences::Reference> references;
    QarCast<QarSpecObject>(feature)->References().ForEach([&](const auto& found) { references.push_back(found); });
    std::string commands;
    for (const QarIncomingReferences::Reference& reference : references) {
        const QarISpecObject_var user = reference.owner;
        if (user == rewritten && QarIZebLaw_var(rewritten)) return std::nullopt; // it would lose its variable or result
        // The father only holds the parameter. The rewritten relation is the one whose text the
        // user is giving anyway, so it needs no command here.
        if (user == feature->GetFather() || user == rewritten) continue;
        const QarIZebParm_var list = user;
        if (list && QarZebDriverOf(*list)) continue; // which fills it again
        // With any other key the relation stays null, so the command below is empty and the whole
        // advice is given up.
        const bool isInText = reference.key == QARZEB_SPECKEY_relparamin || reference.key == QARZEB_SPECKEY_relparamout;
        const QarIZebRelationExp_var relation = isInText ? user : NULL_var;
        const QarIZebRelation_var driver = reference.key == QARZEB_SPECKEY_relparamout ? user : NULL_var;
        if (driver && QarZebIsFormula(driver) && driver->IsActivated()) continue; // replaced by what is written
        const std::string command = relation ? HowToReadAgain(relation, root) : "";
        // One user of the parameter that can't be brought back is enough to refuse, because the
        // delete would already have cut it off.
        if (command.empty()) return std::nullopt;
        // A relation that refers to the parameter twice, as input and as output, gives the same
        // command both times, and it is written once.
        if (commands.find(command) == commands.npos) commands += ", then " + command;
    }
    return commands;
}

// The commands that make a parameter, and first delete the present one of that name, which may be null. Empty when that
// one has to stay: a quantity, which the user means to keep, or what no command makes, since it lies in a relation or a
// set. Also when something else has the name.
static std::string HowToMake(const QarIZebParm_var& present, const QarUnicodeString& declaration,
                             const QarISpecObject_var& root, const QarIZebRelationExp_var& rewritten = NULL_var)
{
    try {
        // Only a trial: the result is dropped, and the exception tells that the "parameter"
        // command couldn't read the declaration either.
        ReadParameter(declaration);
    } catch (const UnreadableParameter&) {
        return "";
    }
    const std::string make = AsArgument("parameter " + declaration);
    // Without a present parameter there is nothing to delete, but the name must be free in the
    // whole document.
    if (!present) return DocumentNames(root).Find(ReadName(ReadDeclaration(declaration).name)) ? "" : make;
    if (QarIZebMagnitude_var(present->Type()) || !(QarISpecObject_var(present)->GetFather() == root)) return "";
    const std::optional<std::string> follow = HowToFollow(present, root, rewritten);
    // The order matters: "delete" frees the name, "parameter" takes it, and only then can the
    // relations be read again and find the new one. A null from HowToFollow drops all three steps.
    return follow ? AsArgument("delete " + InCommand(present->Name())) + ", then " + make + *follow : "";
}

// Whether the user has declared its type. Else it may just be that of its first value.
static bool HasChosenType(const QarIZebParm_var& parameter) { return parameter && !parameter->IsSet(); }

QarUnicodeString DeclarationOfFit(const QarZebUnfitParameter& unfit)
{
    // The old value goes along only when a plain real is needed and there is one. For other types
    // the declaration ends with the type, as the old value needn't fit.
    const bool keepsValue = unfit.parameter->IsSet() && unfit.neededType == QarParmDictionary::RealType;
    return InCommand(unfit.parameter->Name()) + ": " + unfit.neededType->Name() +
           (keepsValue ? " = " + unfit.parameter->Show() : "");
}

std::string HowToRetype(const RefusedValue& refused, const QarISpecObject_var& root)
{
    // A parameter without a value has its type from a declaration, which isn't overruled. Only a
    // type that may have come from a first value is changed.
    if (HasChosenType(refused.unfit.parameter)) return "";
    return HowToMake(refused.unfit.parameter, DeclarationOfFit(refused.unfit), root, refused.relation);
}

void TellHowToReact(const QarIZebRelationExp_var& relation, const QarISpecObject_var& root)
{
    using OwnResult = QarZebRelationFeat::OwnResult;
    constexpr int mostReactions = 3; // that somebody would type
    const auto* rule = relation ? QarCast<QarZebRelationFeat>(relation) : nullptr;
    const std::vector<OwnResult> read = rule ? rule->OwnResults() : std::vector<OwnResult>();
    const auto canBeCorrected = [](const OwnResult& result) {
        return result.use == OwnResult::Corrected && !QarZebDriverOf(*result.parameter);
    };
    // One result that is used in another way, or that something drives, is enough to say nothing.
    // The empty list is tested first, which also covers a null rule before it is used.
    if (read.empty() || rule->IsActivated() || !std::ranges::all_of(read, canBeCorrected)) return;
    if (relation->InParameters()->Size() > mostReactions) return;
    std::string reactions;
    // Each input gets a reaction with the full body, so a rule on A and B becomes two reactions
    // that do the same, one for A and one for B.
    for (const QarIZebParm_var input : *relation->InParameters()) {
        const QarUnicodeString name = PrintedName(input);
        // The name is looked up without its back quotes and must give the same parameter. One
        // input that fails this ends the advice, since a change of it would go unnoticed.
        if (!(DocumentNames(root).FindParameter(QarZebValueServices::SuppressBackQuote(name)) == input))
            return; // it can't be watched
        reactions += (reactions.empty() ? "" : ", then ") +
                     AsArgument("reaction " + InCommand(name) + " = " + relation->Body(QarZeb::True, root));
    }
    // This comes after the last return, so that the reason isn't shown without the advice, and
    // before Warn, so that the reason is read first.
    QarDuvErrorManager::Instance()->ErrorSettle(QarJUXDuvLoopDetected::ClassName(), QarErrorScope::Show);
    QarZebValueServices::ShowDelayedMessages(); // why it isn't active
    Warn("to do it from the next change on, write " + reactions);
}

// Without what leads to the message behind it: Mass <= 25kg else "use a crane"
static QarUnicodeString ConditionBefore(std::u16string_view text)
{
    constexpr std::u16string_view leads[] = {u" ", u",", u";", u":", u" else", u" otherwise", u" warn", u" warning"};
    const auto isLead = [&](std::u16string_view lead) { return text.ends_with(lead); };
    // Cuts one lead at a time from the end until none fits. From "Mass <= 25kg else " goes the
    // blank, then " else", and "Mass <= 25kg" is left. The words begin with a blank, so the end of
    // a longer word isn't cut.
    for (const auto* lead = leads; lead != std::end(leads);) {
        lead = std::ranges::find_if(leads, isLead);
        if (lead != std::end(leads)) text.remove_suffix(lead->size());
    }
    return QarUnicodeString(text);
}

std::string HowToWarn(const std::string& command, const QarUnicodeString& check, const QarUnicodeString& body,
                      const QarISpecObject_var& root)
{
    constexpr std::u16string_view closing = u"\"'”", opening = u"\"'“";
    const std::u16string_view text = body.Units();
    // The two lists of marks go by position, so the closing mark at the end selects its opening
    // one. The search starts one unit before the end, or a straight quote would find itself. In
    // Mass <= 25kg else "use a crane" the text has 31 units and begin is 18, so the message is the
    // 11 units from 19 on.
    const std::size_t kind = text.size() < 2 ? text.npos : closing.find(text.back()),
                      begin = kind == text.npos ? text.npos : text.rfind(opening[kind], text.size() - 2);
    if (begin == text.npos) return "";
    const std::u16string_view before = text.substr(0, begin), message = text.substr(begin + 1, text.size() - begin - 2);
    const std::optional<QarZebParsedBody> condition =
        ReadMended(QarZebContext::RelationExpCtrType, ConditionBefore(before), root);
    // What stands before the message can't be read as a condition, so the quoted text was no
    // message either.
    if (!condition) return "";
    // The check has to exist before its warning can be set, so the command that makes or modifies
    // it is first.
    return AsArgument(command.c_str() + condition->text) + ", then " +
           AsArgument("set " + InCommand(check + "\\warning") + " = " + QarUnicodeString(message));
}

// The value as a formula needs it: what "set" reads as 5mm or as a text.
static QarUnicodeString InFormula(const QarIZebType_var& type, const QarUnicodeString& value)
{
    // Quotes are taken off before they are put on, so a text that already has them doesn't get
    // them twice. Below, a bare 5 for a length in mm becomes 5mm, while 5mm stays as it is.
    if (type->IsaString()) return "\"" + Unquoted(value) + "\"";
    const QarIZebMagnitude_var magnitude = type;
    return magnitude && IsBareNumber(value) ? value + magnitude->Unit()->Symbol() : value;
}

std::string HowToChooseRowWith(const QarIZebParm_var& parameter, const QarUnicodeString& value,
                               const QarISpecObject_var& root)
{
    const QarIDesignTable_var driver = QarZebDriverOf(*parameter);
    // The wanted value is put into a separate parameter of the same type, so that it can be
    // compared with the cells while the driven one keeps its value.
    const QarIZebParm_var row = driver ? driver->ConfigurationParameter() : NULL_var,
                          wanted = QarParmDictionary::GetVolatileFactory()->CreateParm(parameter->Type(), "");
    if (!row || !CanBeSet(row) || !Takes(wanted, value)) return "";
    wanted->Valuate(Unquoted(value));
    if (!wanted->IsSet()) return "";
    auto& table = *QarCast<QarZebDesignTable>(driver->GetImpl());
    // Zero stands for "none" in both: a table without cells or without this column gives column 0,
    // and then no row is looked for.
    const int column = table.HasCells() ? table.ParameterColumn(parameter) : 0,
              found = column ? table.FindConfiguration(column, wanted) : 0;
    // The second search begins behind the first hit. With the value in rows 2 and 5, found is 2
    // and the search from 3 on gives 5, so nothing is advised, as the user may mean either.
    if (!found || table.FindConfiguration(column, wanted, found + 1)) return "";
    return AsArgument("set " + InCommand(row->Pathname(root)) + " = " + QarNumberText(found));
}

// The command, or the one that changes the formula of a computed parameter. Empty when something else drives it, and
// for what is read-only.
static std::string HowToGive(const QarIZebParm_var& parameter, const QarUnicodeString& text, const std::string& command)
{
    const QarIZebRelation_var driver = QarZebDriverOf(*parameter);
    if (!driver) return CanBeSet(parameter) ? command : "";
    // The command names the formula, not the parameter, and takes the text in the form that a
    // formula reads. Other drivers, such as a rule or a table, have no text that could be replaced
    // for this one parameter.
    return QarZebIsFormula(driver) ? AsArgument("modify " + InCommand(driver->Name()) + " = " + text) : "";
}

static std::string HowToCompute(const MeantFormula& formula, const QarUnicodeString& name,
                                const QarISpecObject_var& root, const char* fill)
{
    // No parameter would help with these units. WhyNotToCompute tells the reason for both cases.
    if (formula.HasUnitWithoutType() || formula.FindWrongUnits().GetLengthInChar()) return "";
    const QarIZebType_var& type = formula.Type();
    const QarIZebParm_var present = QarZebFindByPath(root, name);
    // A present parameter is used only if its type can take the result. Otherwise the formula is
    // tried on one that is made just for this, with the type that a new parameter would have.
    const bool isForPresent = present && CanTakeResult(present->Type(), type);
    if (!formula.Fits(isForPresent ? present : QarParmDictionary::GetVolatileFactory()->CreateParm(type, name)))
        return "";
    // The caller's way of filling is for lists alone; a single value is computed by "formula".
    const std::string compute =
        AsArgument((IsList(type) ? fill : "formula ") + InCommand(name) + " = " + formula.Body());
    if (isForPresent) return HowToGive(present, formula.Body(), compute);
    // From here on the present parameter would have to be replaced, which isn't done to a type
    // that the user chose.
    if (HasChosenType(present)) return "";
    // The new parameter is declared with its type and without a value, which the second command
    // then gives it.
    const std::string make = HowToMake(present, InCommand(name) + ": " + type->Name(), root);
    return make.empty() ? "" : make + ", then " + compute;
}

std::string HowToWriteRule(const QarIZebParm_var& computed, const QarUnicodeString& rule)
{
    const QarIZebRelation_var driver = QarZebDriverOf(*computed);
    const std::string write = AsArgument("rule " + rule);
    if (!driver) return write;
    // The formula has to go first, or it would still drive the parameter when the rule is written.
    return QarZebIsFormula(driver) ? AsArgument("delete " + InCommand(driver->Name())) + ", then " + write : "";
}

// For a value of that type among others.
static std::string HowToChoose(const QarUnicodeString& name, const QarIZebType_var& type, const QarUnicodeString& value,
                               const QarISpecObject_var& root)
{
    const QarIZebParm_var present = QarZebFindByPath(root, name);
    const bool isForPresent = present && CanTakeResult(present->Type(), type);
    const QarIZebParm_var output =
        isForPresent ? present : QarParmDictionary::GetVolatileFactory()->CreateParm(type, name);
    QarListValQarBaseUnknown_var candidates;
    // A parameter that isn't in the document yet can't be found there by the names in the text, so
    // it is handed over as a candidate.
    if (!isForPresent) candidates.Append(output);
    // The text is only tried here, so the scope for its errors has to be open before the parsing
    // below.
    const QarErrorScope errors(QarErrorScope::Forget);
    QarZebMajordomeDocument names(root, NULL_var, &candidates);
    const QarZebParsedBody text(QarZebRelationKind::Of(QarZebContext::RelationExpFctType), names, output, value);
    // Only a text that can be told as a rule is of use, since "rule" gets that wording and not
    // what the user wrote.
    if (!text.isToldAsRule) return "";
    if (isForPresent) return HowToWriteRule(present, text.told);
    const std::string make = HowToMake(present, InCommand(name) + ": " + type->Name(), root);
    return make.empty() ? "" : make + ", then " + AsArgument("rule " + text.told);
}

// For a text that chooses between values or loops, as other languages do. Empty for others, and for a loop where the
// type of the parameter isn't known.
static std::string HowToChoose(const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    const auto [written, typeName, value] = ReadDeclaration(assignment);
    if (!value) return "";
    const QarUnicodeString target = written + (typeName ? ": " + *typeName : QarUnicodeString()) + " = ";
    // The type of the whole is taken from one of its values: each is read as if it were assigned
    // alone, in parentheses, and the first that leads to commands decides.
    for (const QarUnicodeString& chosen : QarZebChosenValues(*value)) {
        const std::optional<MeantFormula> formula = MeantFormula::Read(target + "(" + chosen + ")", root);
        const std::string choose = formula ? HowToChoose(ReadName(written), formula->Type(), *value, root) : "";
        if (!choose.empty()) return choose;
    }
    const QarIZebParm_var present = QarZebFindByPath(root, ReadName(written));
    // No single value told the type, so the written one counts, and after it that of the present
    // parameter. With neither, there is no advice.
    const QarIZebType_var held = present ? present->Type() : QarIZebType_var(),
                          type = typeName ? QarParmDictionary::FindType(*typeName) : held;
    return type ? HowToChoose(ReadName(written), type, *value, root) : "";
}

std::string HowToCompute(const QarUnicodeString& assignment, const QarISpecObject_var& root, const char* fill)
{
    const std::optional<MeantFormula> formula = MeantFormula::Read(assignment, root);
    // A text that can't be read as a formula may still be a choice between values, for which a
    // rule is written.
    return formula ? HowToCompute(*formula, ReadName(ReadDeclaration(assignment).name), root, fill)
                   : HowToChoose(assignment, root);
}

std::string WhyNotToCompute(const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    const std::optional<MeantFormula> formula = MeantFormula::Read(assignment, root);
    if (!formula) return "";
    const std::string wrongUnits = formula->FindWrongUnits().CastToCharPtr(),
                      body = QarInOneLine(formula->Body()).CastToCharPtr();
    // Wrong units come first, because the advice below would repeat a body that can't be computed
    // as it stands.
    if (!wrongUnits.empty()) return ". As a formula: " + wrongUnits;
    if (!formula->HasUnitWithoutType()) return "";
    return "; no parameter can have its unit: write (" + body + ") in the formulas that need it";
}

// A number in another notation, for that parameter or for a new one. Empty for other texts.
static QarUnicodeString MendValue(const QarIZebParm_var& parameter, const std::optional<QarUnicodeString>& typeName,
                                  const QarUnicodeString& value)
{
    const QarIZebType_var type = parameter ? parameter->Type() : QarParmDictionary::FindType(typeName.value_or(""));
    // For a string parameter, a text that looks like an odd number is a value already and must not
    // be changed.
    return type && type->IsaString() ? QarUnicodeString() : QarZebMendValue(type, value);
}

std::string HowToWrite(const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    const auto [written, typeName, value] = ReadDeclaration(assignment);
    const QarUnicodeString name = ReadName(written);
    const QarIZebParm_var parameter = QarZebFindByPath(root, name);
    const bool isOfRelation = name.Units().find(u'\\') != std::u16string_view::npos;
    // A member of a relation, such as the warning of a check, need not exist before it is set, so
    // its absence is no reason to make a parameter.
    if (isOfRelation && !parameter && value) return AsArgument("set " + assignment); // which makes a check's message
    const QarUnicodeString own = value ? MendValue(parameter, typeName, *value) : QarUnicodeString();
    // The mended text takes the whole way again from the start. This ends only if mending gives
    // nothing for a text that it has mended.
    if (own.GetLengthInChar()) return HowToWrite(written + (typeName ? ": " + *typeName : "") + " = " + own, root);
    if (const std::optional<MeantFormula> formula = MeantFormula::Read(assignment, root)) {
        const std::string howToCompute = HowToCompute(*formula, name, root, "set ");
        // For a parameter that exists, an empty answer isn't final: the text may also be a plain
        // value, which is tried below. Without one there is nothing that could take the value.
        if (!howToCompute.empty() || !parameter) return howToCompute;
    } else if (const std::string choose = HowToChoose(assignment, root); !choose.empty()) {
        return choose;
    }
    if (!parameter || !value) return HowToMake(parameter, assignment, root);
    // This goes before the plain value, since a parameter that a table drives can't be set by
    // itself; its row has to be chosen.
    if (const std::string choice = HowToChooseRowWith(parameter, *value, root); !choice.empty()) return choice;
    // The value is passed in two forms: with quotes or unit for the formula that may drive the
    // parameter, and as written for "set".
    if (Takes(parameter, *value))
        return HowToGive(parameter, InFormula(parameter->Type(), *value),
                         AsArgument("set " + InCommand(name) + " = " + *value));
    const QarIZebType_var held = parameter->Type();
    const QarIZebParm_var constant = ReadConstant(*value);
    const bool areNumbers = constant && constant->Type()->IsaReal() && held->IsaReal();
    // A number of the wrong kind, such as 2.5 for an integer, leads to a new parameter that takes
    // its type from the value. A quantity stays as it is, since HowToMake refuses to delete one:
    // 5kg for a length gives no advice.
    return areNumbers && !CanTakeResult(held, constant->Type())
               ? HowToMake(parameter, InCommand(name) + " = " + *value, root)
               : "";
}

QarUnicodeString UnexpectedUnit(const QarIZebType_var& type)
{
    const QarIZebMagnitude_var magnitude = type;
    const QarUnicodeString symbol = magnitude ? magnitude->Unit()->Symbol() : QarUnicodeString();
    constexpr std::string_view expected[] = {"mm", "deg", "kg", "N", "s"};
    // The symbol is compared as a whole, so a unit such as m3 isn't taken for an expected one and
    // is returned.
    const bool isExpected = std::ranges::find(expected, std::string_view(symbol.CastToCharPtr())) != std::end(expected);
    return isExpected ? "" : symbol;
}

bool IsBareNumber(const QarUnicodeString& value)
{
    constexpr std::u16string_view digits = u"0123456789.";
    const std::u16string_view whole = value.Units();
    // The last character settles most cases without asking for the type: 12mm stops here, while 12
    // goes on. A name such as Box2 also gets through, and its type decides below.
    if (whole.empty() || digits.find(whole.back()) == digits.npos) return false; // most values have a unit
    const QarIZebType_var type = QarZebValueServices::TypeOfValue(value);
    return type->IsaInteger() || type == QarParmDictionary::RealType;
}

std::string WithOwnUnit(const QarUnicodeString& number, const QarIZebMagnitude_var& quantity)
{
    // Just puts the symbol behind the number, so the caller has to make sure with IsBareNumber
    // that there is no unit yet.
    return (number + quantity->Unit()->Symbol()).CastToCharPtr();
}

void TellOfUnit(const QarIZebParm_var& parameter, const QarUnicodeString& value, const QarUnicodeString& name)
{
    const QarUnicodeString unit = UnexpectedUnit(parameter->Type()), number = Unquoted(value);
    // Silent when the unit is one that people expect or when the value brings its own, so a bare
    // number for a length in mm gives no message.
    if (!unit.GetLengthInChar() || !IsBareNumber(number)) return;
    const std::string subject = name.GetLengthInChar() ? InQuotes(name) : "this";
    Warn("without unit, " + subject + " is " + WithOwnUnit(number, parameter->Type()));
}

void TellOfPoint(const QarUnicodeString& value, const std::string& place)
{
    // The result is used at once, so the caller may pass only a text that can be read as a
    // measure. The message shows the reading with a decimal point beside the spelling without it,
    // and the user chooses.
    const auto measure = QarZebMeasure::Read(value);
    const QarUnicodeString number = QarZebNumbersDisplay::Text(measure->number) + measure->symbol;
    Warn(InQuotes(value) + ", " + place + ", is " + number.CastToCharPtr() + "; write " +
         QarZebWithoutThousands(value).CastToCharPtr() + " if the point separates thousands");
}
