/*
 * Applies random changes to a part and a product document and checks after each change that the
 * relations in them still agree with their own texts. Step() picks one change by weight, runs it,
 * closes the undo step in both documents and then calls Check(), which has Computed parse and
 * evaluate the shown text of each relation over copies of its parameters. Changes that should
 * leave no trace, such as a refused text, undo with redo, or saving with reopening, are checked by
 * taking State() before and after and giving both to Compare(). Findings gather in fault_, which
 * Step() returns together with the state, while steps_ keeps the log of the whole run. The part
 * comes before the product in places_, and several methods rely on that order.
 */
#include "QarDocumentServices.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarErrorScope.h"
#include "QarIParmPublisher.h"
#include "QarIProxyObject.h"
#include "QarIReplace.h"
#include "QarIZebCheck.h"
#include "QarIZebEvaluator.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebExprServices.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParseException.h"
#include "QarZebRelationFeat.h"
#include "QarZebSignature.h"
#include "QarZebTermFactory.h"
#include "RandomSeries.h"
#include "SumRelation.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <random>
#include <set>
#include <sstream>

// Relations of all kinds, made from random texts, in documents that change at random. What each relation has done is
// compared with what its text gives when it is computed alone.

namespace
{
using Parameters = QarListValQarBaseUnknown_var;
using Feature = QarISpecObject_var;

std::string Plain(const QarUnicodeString& text) { return text.CastToCharPtr(); }

// The language. "%L" stands for any phrase that gives a length, "#L" for a parameter of that type.
constexpr struct {
    // The letter of what the phrase yields: one of the six parameter types in Types(), or C, P or
    // O for a condition, a statement or a bound, which have no parameters of their own.
    char gives;
    // The character after "%" or "#" is read as a letter, so neither sign can stand for itself
    // here. Each of the six parameter types needs at least one text without "%", because Phrase()
    // has only those left when its depth is used up.
    const char* text;
} phrases[] = {
    {'R', "2.5"},
    {'R', "%I"},
    {'R', "(%R + %R)"},
    {'R', "%R * %R"},
    {'R', "%R - (%R)"},
    {'R', "%R / (%R)"},
    {'R', "%L / 2mm"},
    {'R', "max(%R, %R)"},
    {'R', "sqrt(%R)"},
    {'R', "sin(%A)"},
    {'I', "3"},
    {'I', "(%I + %I)"},
    {'I', "int(%R)"},
    {'I', "%I * %I"},
    {'L', "5mm"},
    {'L', "(%L + %L)"},
    {'L', "%R * (%L)"},
    {'L', "max(%L, %L)"},
    {'A', "30deg"},
    {'A', "(%A - %A)"},
    {'A', "acos(%R / 9)"},
    {'B', "true"},
    {'B', "(%C)"},
    {'B', "not (%C)"},
    {'S', "\"a \\\"b\\\"\""},
    {'S', "%S + (%R)"},
    {'S', "ToUpper(%S)"},
    // Conditions
    {'C', "%R < %R"},
    {'C', "%L >= %L"},
    {'C', "%S <> %S"},
    {'C', "(%C) and (%C)"},
    {'C', "%C or (%B) == false"},
    // Statements
    {'P', "#R = %R"},
    {'P', "#L = %L"},
    {'P', "#B = %B"},
    {'P', "#S = %S"},
    {'P', "if %C { %P }"},
    {'P', "if %C { %P } else { %P }"},
    {'P', "%P\n%P"},
    // Bounds
    {'O', "%L <= 7mm"},
    {'O', "%R >= 2.2"},
    {'O', "%A < 40deg"},
};

// Ties a letter of the phrases to a parameter type and to texts that Valuate() is given for it.
struct Type {
    char letter;
    QarIZebType_var type;
    std::vector<const char*> values;
};

const std::vector<Type>& Types()
{
    using Known = QarParmDictionary;
    // A local static is built at the first call, so the types of QarParmDictionary are read then
    // and not while this file's own statics are initialised. The constructor of RandomRelations
    // takes entries by i % 6, so it counts on six of them.
    static const std::vector<Type> types = {
        {'R', Known::RealType, {"0", "1", "2.5", "-3"}},       {'I', Known::IntegerType, {"0", "1", "7"}},
        {'L', Known::LengthType, {"0mm", "1mm", "5mm", "2m"}}, {'A', Known::AngleType, {"0deg", "30deg", "1rad"}},
        {'B', Known::BooleanType, {"true", "false"}},          {'S', Known::StringType, {"", "a", "a \"b\"", "2mm"}},
    };
    return types;
}

// The letter must be in Types(), as the result of the search is used without a test for the end.
// C, P and O are not in it.
const QarIZebType_var& TypeOf(char letter) { return std::ranges::find(Types(), letter, &Type::letter)->type; }

// As users write them. Many parameters get one of the first four.
constexpr const char* names[] = {
    "inner width", "Activity", "a+b",  "sin",   "max",  "größe", "長さ", "if",   "true", "PI",   "mm",
    "5mm",         "1st",      "p.q",  "p\\q",  "a1",   "#1_",   "x",    "y",    "not",  "a=b",  "a<=b",
    "\"q\"",       "(c)",      "Real", "x y z", "-z",   ",",     "a/b",  "Show", "r&d",  "50 %", "?",
    "é",           "let",      "and",  "_",     "NULL", "{b}",   ";",    "//",   "/*",
};

// Joins the messages that the error manager holds at this moment, one to a line. It has to be
// called while the error scope that received them is still open.
std::string Told()
{
    std::string all;
    for (const QarJUXError* error : QarDuvErrorManager::Instance()->ErrorList("QarJUXError"))
        all += Plain(error->ToString()) + "\n";
    return all;
}

// A text that is computed apart from its relation, over copies of the parameters that it names.
struct Computed {
    // One constructor serves three kinds of text: with an output it is parsed as a formula of that
    // output's type, otherwise as a check or as a rule. The candidates come by value because the
    // majordome takes a pointer to a list that can be changed.
    Computed(const QarUnicodeString& text, const QarIZebParm_var& output, bool isCheck, Parameters candidates,
             const QarIParmPublisher_var& publisher)
    {
        const QarErrorScope errors(QarErrorScope::Forget);
        const QarZebTermFactory& factory = QarZebTermFactory::myFactory_;
        QarZebMajordomeParm majordome(&candidates, QarZeb::True, publisher);
        QarIZebTerm_var term;
        // Holds the returned parse error only to delete it. Whether the text was accepted is read
        // from term, and the reason for a refusal from the error manager.
        const std::unique_ptr<QarZebParseError> error(output
                                                          ? factory.ParseFormula(majordome, output->Type(), text, term)
                                                      : isCheck ? factory.ParseCheck(majordome, text, term)
                                                                : factory.ParseRule(majordome, text, term));
        if (!term) {
            refusal = Told();
            return;
        }
        used = *std::unique_ptr<Parameters>(majordome.DeduceParms());
        // Copies are appended in the order of used, so copies[i] belongs to used[i]. Check()
        // relies on this when it compares the outputs of a rule. The evaluator works on the
        // copies, so the documents keep their values.
        for (const QarIZebParm_var parameter : used) copies.Append(Copy(parameter));
        const QarIZebSignature_var signature = term->Signature();
        const QarIZebEvaluator_var evaluator = QarCast<QarZebSignature>(signature)->Evaluator();
        const QarZebEvalContextSimple context(QarZebEvalContext::SourceExpression);
        const QarErrorScope evaluation(QarErrorScope::Forget, &context);
        // A formula writes into a copy of its output and a check into a fresh boolean. For a rule
        // result stays null, and what it computes is found in copies.
        if (output) result = Copy(output);
        if (isCheck) result = QarParmDictionary::GetVolatileFactory()->CreateBoolean("", QarZeb::False);
        const auto run = [&] {
            try {
                evaluator->Do(&copies, result, &context);
            } catch (const QarError::ThrowSmartPtr&) {
                isSettled = false; // a rule ends where a condition has no value
            }
        };
        run();
        hasFailed = QarDuvErrorManager::Instance()->ErrorCount(QarDuvEvaluationError::ClassName());
        // After a failed evaluation the copy may still hold the value that it took from the real
        // output, so it is unset. The comparison then expects an output without a value.
        if (hasFailed && output) result->Unset();
        // Formulas and checks end here. Only a rule, which has no result, is run a second time.
        if (result) return;
        const std::string once = Values();
        run();
        // The second run starts from what the first one wrote. With x at 1, "x = (x + 2.5)" gives
        // 3.5 and then 6, so the rule isn't settled; "x = 2.5" gives 2.5 twice and is. The &=
        // keeps a false that a raised error has already set.
        isSettled &= Values() == once;
    }
    std::string Values() const
    {
        std::string values;
        for (const QarIZebParm_var copy : copies) values += Plain(copy->Content()) + "\n";
        return values;
    }
    static QarIZebParm_var Copy(const QarIZebParm_var& parameter)
    {
        const QarIZebParm_var copy =
            QarParmDictionary::GetVolatileFactory()->CreateParm(parameter->Type(), parameter->Name());
        // A parameter without a value gives a copy without one, so evaluation meets the same gap
        // as the relation does.
        if (parameter->IsSet()) copy->Valuate(parameter->Value());
        return copy;
    }

    // Empty when the text was parsed. Otherwise the other members keep their defaults and say
    // nothing about the text.
    std::string refusal;
    Parameters used, copies;
    QarIZebParm_var result;
    bool hasFailed = false;
    bool isSettled = true; // gives the same again
};

// A part, and a product whose relations use the parameters of both.
class RandomRelations : RandomChoices
{
  public:
    // All choices draw on the generator seeded here, so one draw more or less in any step changes
    // all the choices that follow for the same seed.
    explicit RandomRelations(unsigned seed) : RandomChoices(seed)
    {
        for (Place& place : places_) {
            place.document = QarDocumentServices::New(place.type);
            // Twelve parameters over six types make two of each type in both documents: R1 to S12
            // in the part and R13 to S24 in the product, as number_ runs on from one to the other.
            for (int i = 0; i < 12; ++i) MakeParameter(place, Types()[i % 6]);
            Save(place);
            place.document->EnableUndo(1);
        }
    }
    RandomRelations(const RandomRelations&) = delete;
    ~RandomRelations()
    {
        // A document is null here when Reopen() was interrupted between closing it and opening it
        // again.
        for (const Place& place : places_)
            if (place.document) QarDocumentServices::Remove(place.document);
    }

    // Empty when all relations have done what they should.
    std::string Step()
    {
        // The weights add up to 89. Changing a value has the largest, 20, and undo comes next with
        // 8, so that the relations have new input to follow between the rarer changes to their
        // structure.
        static const struct {
            int weight;
            void (RandomRelations::*change)();
        } changes[] = {
            {20, &RandomRelations::ChangeValue},   {3, &RandomRelations::AddParameter},
            {6, &RandomRelations::AddFormula},     {3, &RandomRelations::AddRule},
            {3, &RandomRelations::AddCheck},       {3, &RandomRelations::AddConstraint},
            {2, &RandomRelations::AddLaw},         {2, &RandomRelations::Tie},
            {6, &RandomRelations::Rename},         {6, &RandomRelations::Modify},
            {6, &RandomRelations::Switch},         {4, &RandomRelations::Replace},
            {2, &RandomRelations::CopyRelation},   {3, &RandomRelations::DeleteParameter},
            {2, &RandomRelations::DeleteRelation}, {8, &RandomRelations::Undo},
            {4, &RandomRelations::Redo},           {3, &RandomRelations::Update},
            {3, &RandomRelations::Reopen},
        };
        // Stays open for the whole step, so that Told() can still read the messages of a refusal
        // after the call that caused it.
        const QarErrorScope refusals(QarErrorScope::Forget);
        fault_.clear();
        // Only UpdateAll() sets this again. Check() compares the result of an optimization
        // constraint only in a step that has updated the documents.
        isUpdated_ = false;
        const auto& [weight, change] = ChooseByWeight(changes, random_);
        try {
            (this->*change)();
            // Closed before the check, so that what one change did in a document makes one undo
            // step there.
            for (const Place& place : places_)
                if (place.document) place.document->CloseUndoStep();
            Check();
        } catch (const QarError::ThrowSmartPtr& error) {
            // An error that a change lets through is a finding in itself. Replace() catches its
            // own, because there a refusal is allowed.
            fault_ += "raised: " + Plain(error->GetNLSMessage()) + "\n";
        }
        return fault_.empty() ? fault_ : fault_ + State();
    }
    const std::string& Steps() const { return steps_; }

  private:
    // The entries of places_ live as long as the object and are known by their address: given_,
    // PlaceOf() and State() hold or compare pointers to them. Only the document inside changes,
    // when it is reopened, so root and container are fetched anew at each call.
    struct Place {
        const char *type, *file;
        QarDocument* document = nullptr;

        QarIParmPublisher_var Root() const { return document->GetLiteralsRoot(); }
        QarIContainer_var Container() const { return document->Containers().front(); }
    };

    void Note(const std::string& step) { steps_ += step + "\n"; }

    // What there is

    // With those that belong to relations.
    std::vector<Feature> All(const char* interfaceName) const
    {
        // One list is handed to both roots in turn, so GetAllChildren() has to add to it and not
        // replace what it holds.
        QarListValQarISpecObject_var all;
        for (const Place& place : places_) place.Root()->GetAllChildren(interfaceName, all);
        return {all.begin(), all.end()};
    }
    static Parameters ParametersOf(const Place& place)
    {
        QarListValQarISpecObject_var found;
        // Direct children only, unlike All(): parameters that sit below a relation are not offered
        // to texts or as targets.
        place.Root()->GetDirectChildren("QarIZebParm", found);
        Parameters parameters;
        for (const Feature& parameter : found) parameters.Append(parameter);
        return parameters;
    }
    const Place& PlaceOf(const Feature& feature) const
    {
        // The feature must belong to one of the two open documents. The result refers to the entry
        // itself and not to a copy, since callers compare its address.
        const QarDocument* document = QarILinkableObject_var(feature)->GetDocument();
        return *std::ranges::find(places_, document, &Place::document);
    }
    // What texts in a place may name: the product knows the part.
    Parameters Candidates(const Place& place) const
    {
        Parameters candidates;
        for (const Place& known : places_) {
            for (const QarBaseUnknown_var& parameter : ParametersOf(known)) candidates.Append(parameter);
            // Stops after the place itself. For the part this gives its own parameters alone, for
            // the product those of the part followed by its own.
            if (known.document == place.document) break;
        }
        return candidates;
    }
    QarIZebParm_var AnyParameter() { return Any(All("QarIZebParm")); }
    QarIZebRelation_var AnyRelation()
    {
        const auto relations = All("QarIZebRelation");
        return relations.empty() ? Feature() : Any(relations);
    }
    // Null when there is none.
    QarIZebParm_var AnyOfType(const Parameters& parameters, const QarIZebType_var& type)
    {
        std::vector<QarIZebParm_var> fitting;
        for (const QarIZebParm_var parameter : parameters)
            if (parameter->Type() == type) fitting.push_back(parameter);
        return fitting.empty() ? QarIZebParm_var() : Any(fitting);
    }
    static std::string Shown(const QarIZebParm_var& parameter, const Place& place)
    {
        // The name is the one to use when reading from this place, so the same parameter may be
        // written differently in a text of the part and in one of the product.
        return Plain(QarZebExprServices::NameForReader(parameter, place.Root()));
    }
    std::string Shown(const Feature& feature) const
    {
        if (!feature) return "nothing";
        const Place& place = PlaceOf(feature);
        const QarIZebParm_var parameter = feature;
        return (parameter ? Shown(parameter, place) : Plain(QarIZebNaming_var(feature)->Name())) + " of " + place.file;
    }
    std::string Text(const QarIZebRelation_var& relation) const
    {
        const QarIZebRelationExp_var expression = relation;
        // A tie has no expression interface, so its text comes from Show(). The others give their
        // body, with the names as seen from their own place.
        return Plain(expression ? expression->Body(QarZeb::True, PlaceOf(relation).Root()) : relation->Show());
    }
    static QarIZebParm_var OutputOf(const QarIZebRelation_var& relation)
    {
        const Parameters& outputs = *relation->OutParameters();
        // Positions in these lists start at 1, so Size() is the position of the last output. Null
        // when there are no outputs.
        return outputs.Size() ? outputs[outputs.Size()] : QarBaseUnknown_var();
    }
    // A tie that lost one of its parameters.
    static bool IsUntied(const QarIZebRelation_var& relation)
    {
        return !QarIZebRelationExp_var(relation) && relation->Parameters()->Size() < 2;
    }
    // What a proxy stands for.
    static QarIZebParm_var Standing(const QarIZebParm_var& parameter)
    {
        return QarIProxyObject_var(parameter) ? QarTargetOf<QarIZebParm>(parameter) : parameter;
    }
    // Each once.
    static Parameters Standing(const Parameters& parameters)
    {
        Parameters standing;
        for (const QarIZebParm_var parameter : parameters)
            if (!standing.Locate(Standing(parameter))) standing.Append(Standing(parameter));
        return standing;
    }
    static QarIZebRelationFactory_var Factory(const Place& place) { return place.Container(); }
    // Of that type; a new one when there is none.
    QarIZebParm_var Target(const Place& place, char type)
    {
        // May add a parameter to the document. Callers therefore collect their candidates after
        // this call, or the new parameter would be missing from the list that the text is parsed
        // with.
        const QarIZebParm_var found = AnyOfType(ParametersOf(place), TypeOf(type));
        return found ? found : MakeParameter(place, *std::ranges::find(Types(), type, &Type::letter));
    }

    // Texts

    std::string Phrase(const Place& place, char type, int depth = 3)
    {
        // True for the six types that parameters can have. For these a parameter's name is tried
        // first about half of the time, and a phrase is built when that fails.
        const bool hasParameters = std::ranges::count(Types(), type, &Type::letter);
        if (hasParameters && Below(2))
            if (const QarIZebParm_var parameter = AnyOfType(Candidates(place), TypeOf(type)))
                return Shown(parameter, place);
        std::vector<const char*> fitting;
        // Once the depth is used up, an R can only become "2.5", but a P may still become "#R =
        // %R", as only phrases with "%P" are barred for it. Conditions may go on nesting; this
        // ends because the five texts for C hold three "%C" between them, fewer than one on
        // average.
        for (const auto& [gives, text] : phrases)
            if (gives == type && (depth > 0 || !std::strstr(text, hasParameters ? "%" : "%P"))) fitting.push_back(text);
        std::string said;
        // "%L / 2mm" asks for an L with one level less and, if that says "5mm", becomes "5mm /
        // 2mm". Only the phrase is scanned and not what has been put in, so a parameter named "50
        // %" does no harm.
        for (const char* text = Any(fitting); *text; ++text) {
            if (*text == '%')
                said += Phrase(place, *++text, depth - 1);
            else if (*text == '#')
                said += Shown(Target(place, *++text), place);
            else
                said += *text;
        }
        return said;
    }

    // Steps

    QarIZebParm_var MakeParameter(const Place& place, const Type& type)
    {
        // The counter is shared by both documents and never goes back, so the name made here is
        // not made twice in a run, even after a deletion.
        const std::string name = type.letter + std::to_string(++number_);
        const QarIZebParm_var parameter =
            QarIZebParmFactory_var(place.Container())->CreateParm(type.type, name.c_str());
        place.Root()->Append(parameter);
        parameter->Valuate(QarUnicodeString(Any(type.values)));
        return parameter;
    }
    void AddParameter()
    {
        const Place& place = Any(places_);
        Note("add " + Shown(Feature(MakeParameter(place, Any(Types())))));
    }
    void ChangeValue()
    {
        const QarIZebParm_var parameter = AnyParameter();
        const auto type = std::ranges::find(Types(), parameter->Type(), &Type::type);
        // All() also yields parameters that belong to relations, so some may be of a type for
        // which there are no values here.
        if (parameter->IsReadOnly() || type == Types().end()) return;
        const char* value = Any(type->values);
        Note(Shown(parameter) + " = " + value);
        parameter->Valuate(QarUnicodeString(value));
    }
    void Keep(const Place& place, const std::string& step, const QarIZebRelation_var& relation)
    {
        Note("add to " + std::string(place.file) + ": " + step);
        place.Root()->Append(relation);
        // A text that could not be parsed shows up as a relation with an empty text. Phrase() is
        // meant to make only valid texts, so this is a finding.
        if (Text(relation).empty()) fault_ = "the text isn't taken: " + Told();
    }
    void AddFormula()
    {
        const Place& place = Any(places_);
        const Type type = Any(Types());
        const QarIZebParm_var output = Target(place, type.letter);
        const std::string text = Phrase(place, type.letter);
        Parameters candidates = Candidates(place);
        Keep(place, "formula " + Shown(output, place) + " = " + text,
             Factory(place)->CreateFormula("", "", "", output, &candidates, text.c_str(), place.Root(), QarZeb::True));
    }
    // CreateProgram and CreateCheck have to share one signature, as both are passed through this
    // pointer type.
    void Add(const std::string& kind, char type, decltype(&QarIZebRelationFactory::CreateCheck) create)
    {
        const Place& place = Any(places_);
        const std::string text = Phrase(place, type);
        // Collected after Phrase(), because a "#" in a rule may just have created the parameter
        // that it names.
        Parameters candidates = Candidates(place);
        const QarIZebRelationFactory_var factory = Factory(place);
        Keep(place, kind + " " + text,
             (factory->*create)("", "", "", &candidates, text.c_str(), place.Root(), QarZeb::True));
    }
    void AddRule() { Add("rule", 'P', &QarIZebRelationFactory::CreateProgram); }
    void AddCheck() { Add("check", 'C', &QarIZebRelationFactory::CreateCheck); }
    void AddConstraint()
    {
        constexpr double precision = 1e-8; // as other comparisons have
        const Place& place = Any(places_);
        const std::string text = Phrase(place, 'O');
        Parameters candidates = Candidates(place);
        Keep(place, "constraint " + text,
             Factory(place)->CreateOptimizationConstraint("", "", precision, 0, &candidates, text.c_str(), place.Root(),
                                                          QarZeb::True));
    }
    void AddLaw()
    {
        const Place& place = Any(places_);
        const QarIZebParm_var variable = Target(place, 'R'), result = Target(place, 'R');
        // The text starts with the result and ends with the variable, as in "y = 2.5 + x", so both
        // formal parameters occur in it whatever the phrase between them says.
        const std::string text = Shown(result, place) + " = " + Phrase(place, 'R') + " + " + Shown(variable, place);
        Parameters candidates = Candidates(place), formal = {variable, result};
        Keep(place, "law " + text,
             Factory(place)->CreateLaw("", "", "", &candidates, &formal, text.c_str(), place.Root(), QarZeb::True));
    }
    void Tie()
    {
        const Place& place = Any(places_);
        const char type = Any(std::string("RL"));
        // The input may come from the part while the output is always of the place itself. An
        // input is always found, since the output is among the candidates too.
        const QarIZebParm_var output = Target(place, type), input = AnyOfType(Candidates(place), output->Type());
        const double coefficient = Any(std::vector{1., -1., 2., 0.5}), offset = Any(std::vector{0., 0.5, -2.});
        const std::string name = "Tie." + std::to_string(++number_);
        Keep(place, "tie " + Shown(output, place) + " to " + Shown(input, place),
             Factory(place)->CreateSymetricalRelation(name.c_str(), "", "", input, output, coefficient, offset));
    }
    void Rename()
    {
        const QarIZebParm_var parameter = AnyParameter();
        const Place& place = PlaceOf(parameter);
        const char* name = names[Below(Below(2) ? 4 : std::size(names))];
        // The name is entered with the place that first got it, and it stays there even when that
        // parameter is deleted. If "sin" went to the product first, the product may use it again
        // and the part may not; if it went to the part first, nobody gets it again. In the test
        // below, places_ stands for the address of the part.
        const auto [given, isNew] = given_.emplace(name, &place);
        // Texts of the product tell its own parameters apart, but not those of the part, which may be deleted by now.
        if (!isNew && (given->second != &place || &place == places_)) return;
        Note("rename " + Shown(parameter) + ": " + name);
        parameter->Rename(name);
    }
    // 0 for a law: its texts need its own parameters.
    static char TypeOfText(const QarIZebRelation_var& relation)
    {
        const std::string kind = Plain(Feature(relation)->GetType());
        if (kind == "ZebLaw") return 0;
        if (kind != "RelationExpFct") return kind == "RelationExpPg" ? 'P' : kind == "RelationExpCtr" ? 'C' : 'O';
        // The new text of a formula has to give the type of its output, so the letter is looked up
        // from that.
        return std::ranges::find(Types(), OutputOf(relation)->Type(), &Type::type)->letter;
    }
    void Modify()
    {
        const QarIZebRelationExp_var relation = AnyRelation();
        if (!relation) return;
        const Place& place = PlaceOf(relation);
        const char type = TypeOfText(relation);
        if (!type) return;
        // One time in four a dangling "+" is added, which no text may end with. Modify() has to
        // refuse it and leave the relation as it was.
        const bool isWrong = !Below(4);
        // The order of the two matters: Phrase() may create a parameter, and State() must already
        // include it, or a refused text would seem to have added it.
        const std::string text = Phrase(place, type) + (isWrong ? " +" : ""), before = State();
        Note("modify " + Shown(Feature(relation)) + ": " + text);
        Parameters candidates = Candidates(place);
        const bool isDone = relation->Modify(&candidates, text.c_str(), place.Root(), QarZeb::True);
        // Equal values mean the wrong outcome: either a bad text was taken or a good one was
        // refused.
        if (isDone == isWrong) fault_ = isWrong ? "a wrong text is taken\n" : "the text isn't taken: " + Told();
        if (isDone)
            Activate(relation);
        else
            Compare("a refused text", before);
    }
    void Switch()
    {
        const QarIZebRelation_var relation = AnyRelation();
        if (!relation) return;
        if (!relation->IsActivated()) return Activate(relation);
        Note("switch off " + Shown(Feature(relation)));
        relation->Desactivate();
    }
    void Activate(const QarIZebRelation_var& relation)
    {
        Note("switch on " + Shown(Feature(relation)));
        const std::string before = State();
        relation->Activate();
        // A relation may refuse to be switched on, but then nothing may have changed. After a
        // success there is nothing to compare here, as Check() looks at the values.
        if (!relation->IsActivated()) Compare("a refused activation", before);
    }
    void Replace()
    {
        const QarIZebRelation_var relation = AnyRelation();
        if (!relation || !relation->Parameters()->Size()) return;
        const Place& place = PlaceOf(relation);
        const QarIZebParm_var old = Any(*relation->Parameters());
        const bool isOutput = relation->OutParameters()->Locate(old);
        // An output may only be replaced by a parameter of the relation's own document, an input
        // by anything that its text could name.
        const QarIZebParm_var replacement = AnyOfType(isOutput ? ParametersOf(place) : Candidates(place), old->Type());
        if (!replacement) return;
        Note("replace " + Shown(old, place) + " by " + Shown(replacement, place) + " in " + Shown(Feature(relation)));
        const std::string before = State();
        QarBaseUnknown_var element = replacement;
        try {
            QarIReplace_var(relation)->Replace("", element, old);
        } catch (const QarError::ThrowSmartPtr&) {
            Note("refused");
            // The replacement may be refused, but not half done.
            Compare("a refused replacement", before);
        }
    }
    void CopyRelation()
    {
        const QarIZebRelation_var relation = AnyRelation();
        if (!relation) return;
        Note("copy " + Shown(Feature(relation)));
        Factory(PlaceOf(relation))->Copy(relation);
    }
    void Delete(const Feature& feature)
    {
        if (!feature) return;
        // Noted before the removal, since Shown() needs the document that the feature is still in.
        Note("delete " + Shown(feature));
        feature->Remove(feature);
    }
    void DeleteParameter() { Delete(AnyParameter()); }
    void DeleteRelation() { Delete(AnyRelation()); }
    // To and fro: both states must come back.
    void Undo()
    {
        // Has to refer to the entry of places_ itself, because State() compares its address to
        // tell which document was taken back.
        const Place& place = Any(places_);
        const std::string before = State(&place);
        if (!place.document->Undo()) return;
        Note("undo in " + std::string(place.file));
        const std::string undone = State(&place);
        place.document->Redo();
        Compare("undo and redo", before, &place);
        // The second undo leaves the document one step back, as the log says. The net effect of
        // the whole method is a single undo.
        place.document->Undo();
        Compare("redo and undo", undone, &place);
        // The other document still holds values from before the undo, so both are updated before
        // Check() looks at them.
        UpdateAll();
    }
    void Redo()
    {
        const Place& place = Any(places_);
        if (!place.document->Redo()) return;
        Note("redo in " + std::string(place.file));
        UpdateAll();
    }
    void Update()
    {
        Note("update");
        UpdateAll();
    }
    // The product last: it reads what the part computes.
    void UpdateAll()
    {
        for (const Place& place : places_)
            if (place.document->Update() != S_OK) fault_ += "an update failed\n";
        isUpdated_ = true;
    }
    void Reopen()
    {
        Note("save and open again");
        // Brings the documents up to date first, so that no pending computation can make the saved
        // state differ from the reopened one.
        UpdateAll();
        const std::string saved = State();
        for (const Place& place : places_) Save(place);
        const int which = 1 + Below(3);
        // The shift binds more strongly than the "&". With which at 1 only the part is closed, at
        // 2 only the product, at 3 both. The exchange leaves a null, by which the next loop finds
        // what it has to open, the part before the product.
        for (int i = 0; i < 2; ++i)
            if (which & 1 << i) QarDocumentServices::Remove(std::exchange(places_[i].document, nullptr));
        for (Place& place : places_) {
            if (place.document) continue;
            place.document = QarDocumentServices::Open(folder_.Path(place.file));
            // This is a new document object, so undo has to be enabled again, as in the
            // constructor.
            place.document->EnableUndo(1);
        }
        Compare("to save and open", saved);
    }
    void Save(const Place& place)
    {
        if (QarDocumentServices::SaveAs(place.document, folder_.Path(place.file)) != S_OK) fault_ = "can't be saved\n";
    }

    // Notes the lines that one of the states has alone.
    void Compare(const std::string& what, const std::string& before, const Place* takenBack = nullptr)
    {
        // Sorted multisets are what set_difference needs. They also make the order of the lines
        // irrelevant while still counting repeats: two equal lines before and one now leave one
        // line gone.
        const auto lines = [](const std::string& state) {
            std::istringstream stream(state);
            std::multiset<std::string> lines;
            for (std::string line; std::getline(stream, line);) lines.insert(line);
            return lines;
        };
        // takenBack must be the same as in the call that made before, or lines left out of one
        // state would look like changes.
        const auto former = lines(before), now = lines(State(takenBack));
        std::vector<std::string> gone, come;
        std::ranges::set_difference(former, now, std::back_inserter(gone));
        std::ranges::set_difference(now, former, std::back_inserter(come));
        if (gone.empty() && come.empty()) return;
        fault_ += what + " has changed\n";
        for (const std::string& line : gone) fault_ += "- " + line + "\n";
        for (const std::string& line : come) fault_ += "+ " + line + "\n";
    }
    // All that the user sees. Where a document is taken back, rules of others follow it, but may leave their outputs as
    // these are: nothing tells which values they then have.
    std::string State(const Place* takenBack = nullptr) const
    {
        std::string state;
        for (const Feature& feature : All("QarIZebParm")) {
            const QarIZebParm_var parameter = feature;
            if (parameter->InternalRole() == "Activity") continue; // made again when it is missing
            const Feature driving = parameter->Relation();
            const bool isByRule = driving && driving->GetType() == "RelationExpPg";
            // Leaves out only parameters that a rule drives in the other document. Those driven by
            // formulas or ties are still compared there.
            if (takenBack && isByRule && &PlaceOf(feature) != takenBack) continue;
            state += Shown(feature) + " = " + Plain(parameter->Content());
            if (const QarIZebNaming_var driver = driving) state += " by " + Plain(driver->Name());
            state += "\n";
        }
        for (const Feature& feature : All("QarIZebRelation")) {
            const QarIZebRelation_var relation = feature;
            state += Shown(feature) + (relation->IsActivated() ? " on: " : " off: ") + Text(relation) + "\n";
        }
        return state;
    }

    void Check()
    {
        // Maps each parameter, by its identity, to the active relation that has it as an output.
        // Relations that are switched off and ties with a missing side drive nothing and are left
        // out.
        std::map<const QarBaseUnknown*, Feature> drivers;
        for (const Feature& feature : All("QarIZebRelation")) {
            const QarIZebRelation_var relation = feature;
            if (const std::string fault = Check(relation); !fault.empty()) fault_ += Shown(feature) + fault + "\n";
            if (!relation->IsActivated() || IsUntied(relation)) continue;
            for (const QarIZebParm_var output : *relation->OutParameters())
                if (drivers.emplace(output->Identity(), feature).first->second != feature)
                    fault_ += Shown(Feature(output)) + " is driven twice\n";
        }
        for (const Feature& feature : All("QarIZebParm")) {
            const auto driver = drivers.find(feature->Identity());
            // Checked both ways: a driven parameter must name its driver, and one without a driver
            // must name none.
            if (Feature(QarIZebParm_var(feature)->Relation()) != (driver == drivers.end() ? Feature() : driver->second))
                fault_ += Shown(feature) + " doesn't know what drives it\n";
        }
    }
    // Empty when the relation shows a text that can be typed again, and has done what that says.
    std::string Check(const QarIZebRelation_var& relation) const
    {
        const auto wasDeleted = [](const QarIZebParm_var& output) {
            return output->UserAccess() == QarIZebParm::ParmRead;
        };
        // Comes first, because the code below uses these parameters without testing them for null.
        for (const QarIZebParm_var parameter : *relation->Parameters())
            if (!parameter) return " holds a deleted parameter";
        // A relation whose output can only be read counts as one that has lost it, so neither its
        // text nor its value is judged.
        if (IsUntied(relation) || std::ranges::any_of(*relation->OutParameters(), wasDeleted)) return {};
        const Place& place = PlaceOf(relation);
        const std::string kind = Plain(Feature(relation)->GetType()), text = Text(relation);
        const bool isFormula = kind == "RelationExpFct" || kind == "RelationSymetric";
        const QarIZebParm_var output = isFormula ? OutputOf(relation) : QarIZebParm_var();
        const QarIZebCheck_var check = relation;
        Parameters candidates = Candidates(place);
        for (const QarBaseUnknown_var& own : *relation->Parameters()) // that stand for deleted ones
            if (!candidates.Locate(own)) candidates.Append(own);

        // Computed even when the relation is switched off, since its text must still be readable
        // and name the right parameters.
        const Computed computed(text.c_str(), output, !!check, candidates, place.Root());
        if (!computed.refusal.empty()) return " shows \"" + text + "\": " + computed.refusal;
        if (const auto* feature = QarCast<QarZebRelationFeat>(relation)) {
            Parameters parameters;
            feature->ProduceParametersToCopy(&parameters, nullptr, NULL_var);
            // Computed does not list the output of a formula among the used parameters, so it is
            // taken off here. This relies on the output being last in the list.
            if (output) parameters.RemovePosition(parameters.Size());
            if (Standing(parameters) != Standing(computed.used)) return " uses other parameters than \"" + text + "\"";
        }
        // From here on values are compared, which makes sense only for a relation that is switched
        // on and, for an optimization constraint, after an update.
        if (!relation->IsActivated() || (kind == "OptimizationConstraint" && !isUpdated_)) return {};
        if (output) return Difference(output, computed.result);
        if (check) return computed.hasFailed ? "" : Difference(check->GetResultParameter(), computed.result);
        if (!computed.isSettled) return {}; // a branch reads what another one writes
        std::string fault;
        // The copies were taken after the relation had run and then went through the rule again.
        // As the rule is settled, they must equal the real outputs; parameters that are only read
        // are skipped.
        for (int i = 1; i <= computed.used.Size(); ++i)
            if (relation->OutParameters()->Locate(computed.used[i]))
                fault += Difference(computed.used[i], computed.copies[i]);
        return fault;
    }
    static std::string Difference(const QarIZebParm_var& given, const QarIZebParm_var& expected)
    {
        if (!given || given->Content() == expected->Content()) return {};
        // Numbers whose texts differ may still agree within 1e-9 times one more than their size:
        // about 3e-9 at 2 and about 1e-6 at 1000. If only one side has a value, this doesn't apply
        // and the difference is reported.
        const bool areNumbers = given->IsSet() && expected->IsSet() && given->Type()->IsaReal();
        if (areNumbers && std::abs(ValueOf(given) - ValueOf(expected)) < 1e-9 * (1 + std::abs(ValueOf(given))))
            return {};
        return " gives " + Plain(given->Content()) + " instead of " + Plain(expected->Content());
    }

    // Holds the saved files. The destructor closes the documents in its body, before this member
    // goes.
    const TestFolder folder_;
    // The part must stay first: Candidates(), Rename(), UpdateAll() and Reopen() depend on it, and
    // Reopen() also counts on there being two.
    Place places_[2] = {{"QarPart", "part"}, {"QarProduct", "product"}};
    int number_ = 0;
    std::map<std::string, const Place*> given_;
    bool isUpdated_ = false;
    // steps_ grows over the whole run, while fault_ starts empty in each step.
    std::string steps_, fault_;
};
} // namespace

TEST(RandomRelations, DoWhatTheirTextsSay) { RunRandomSeries<RandomRelations>({8, 50}, {200, 300}); }
