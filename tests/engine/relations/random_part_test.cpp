/*
 * Each step picks a random change and carries it out twice: on the real documents through the
 * engine, and on the model in expected_. CheckAll then compares both place by place, a place being
 * a part and a parameter, and gathers differences in fault_. A change therefore has to update the
 * model before it calls CheckAll. Inputs are drawn only from places with a smaller parameter, so
 * relations across parts can't form a cycle. The tables of texts at the end pair each text with
 * the function by which the model computes it.
 */
#include "DrivingText.h"
#include "ExpectedParts.h"
#include "ModelledDocuments.h"
#include "QarIParmValuator.h"
#include "QarIZebCheck.h"
#include "QarIZebRelationFactory.h"
#include "QarZebRelation.h"
#include "QarZebRelationKind.h"
#include "SumRelation.h"

// Three parts and products read each other's parameters while their users change, undo, save, close and open them at
// random. After each call all values must be what their texts say, without an update, and nobody may be told of
// anything that is in order.

namespace
{
using Place = ExpectedParts::Place;

// The size is fixed by the model, so a surplus name wouldn't compile, while a missing one would
// leave a null pointer at the end.
constexpr std::array<const char*, ExpectedParts::parameters> names = {
    "Width", "Height", "Total", "Second", "Sent", "Received", "Law", "Called", "List", "Joined", "Sum", "Check"};

class RandomParts : public ModelledDocuments<ExpectedParts, ExpectedParts::parts>
{
  public:
    // Each of the three flags is true only when below(4) gives 0, which is one case in four.
    explicit RandomParts(unsigned seed)
        : ModelledDocuments(seed, names, [](auto below) {
              return std::array{!below(4), !below(4), !below(4)};
          })
    {
        // Sent, Law and Check are left out because they stand for relations: nothing of their own
        // has to exist before the relation is made.
        for (const int part : OpenDocuments()) {
            for (const int parameter : {Width, Height, Total, Second, Received, Called, List, Joined, Sum})
                Make({part, Parameter(parameter)});
            for (const char* formal : {"Argument", "Result"}) MakeLength(*open_[part], formal, 0);
        }
        // The parameter is the outer loop, so all parts have their List before any Joined or Sum
        // looks for lists that aren't empty, and their Law before any Called. Received isn't in
        // the row because the relation at Sent writes it.
        for (const int parameter : {Total, Second, Sent, Law, Called, List, Joined, Sum, Check})
            for (const int part : OpenDocuments()) Relate({part, Parameter(parameter)}, NULL_var);
        for (const int part : OpenDocuments()) Save(part); // the next files tell where the others are
        Begin();
    }

    // Empty when all is as it should be.
    std::string Step()
    {
        // The weights add up to 93, so 20 for SetValue means about every fifth step. Relate and
        // Modify are overloaded, and the type of the member pointer selects the versions without
        // arguments.
        static const struct {
            int weight;
            void (RandomParts::*change)();
        } changes[] = {
            {20, &RandomParts::SetValue},    {6, &RandomParts::SetSeveral},     {8, &RandomParts::DeleteParameter},
            {3, &RandomParts::AddParameter}, {6, &RandomParts::Relate},         {6, &RandomParts::Modify},
            {3, &RandomParts::Extend},       {3, &RandomParts::DeleteRelation}, {10, &RandomParts::Undo},
            {8, &RandomParts::Redo},         {4, &RandomParts::DropStep},       {4, &RandomParts::SaveOne},
            {4, &RandomParts::CloseOne},     {8, &RandomParts::OpenOne},
        };
        // Errors are counted over the whole step, which may call CheckAll several times, whereas
        // the expected warnings start again with each check.
        errors_ = 0;
        expected_.ForgetEvents();
        return Try([&] {
            (this->*ChooseByWeight(changes, random_).change)();
            EndStep();
        });
    }

  private:
    using enum ExpectedParts::Parameter;
    using Parameter = ExpectedParts::Parameter;

    // Where the relation at a place writes its value. It is the place itself except for Sent,
    // whose relation belongs to one part and writes to the receiver of that part.
    Place OutputOf(Place place) const override
    {
        return place.parameter == Sent ? ExpectedParts::ReceiverOf(place.part) : place;
    }
    // The other three stand for relations: Sent writes elsewhere, Law is called by others, and
    // Check has its result in a parameter of the relation.
    static bool IsParameter(Place place)
    {
        return place.parameter != Sent && place.parameter != Law && place.parameter != Check;
    }
    // Lists have no number to compare, so CheckAt passes over them and their content shows only in
    // the sums that read them.
    static bool IsList(Place place) { return place.parameter == List || place.parameter == Joined; }

    // Values

    void Set(Place place)
    {
        // Values lie between 1 and 99. Zero is never set, as CanRead takes a list with the sum 0
        // for an empty one.
        const int value = 1 + Below(99);
        if (ValueOf(ParameterAt(place)) == value) return; // no step
        Note("set " + NameOf(place) + " = " + std::to_string(value));
        ParameterAt(place)->Valuate(double(value));
        // The model must follow before CheckAll, which would otherwise report the new value as a
        // difference.
        expected_.Set(place, value);
        CheckAll();
    }
    std::vector<Place> Settable() const
    {
        // The comparison relies on the order of the parameters and leaves Width, Height, Total and
        // Second. Computed ones are left out because their relation decides their value.
        return PlacesThat([&](Place place) {
            return place.parameter < Sent && expected_.IsThere(place) && !expected_.IsComputed(place);
        });
    }
    void SetValue()
    {
        if (const std::vector<Place> places = Settable(); !places.empty()) Set(Any(places));
    }
    void SetSeveral()
    {
        // The places are gathered once, before the first is set. That is enough, since setting
        // values makes no place computed and removes none. Each Set checks everything, so a
        // difference shows up right after the value that caused it.
        for (const Place place : Settable())
            if (Below(2)) Set(place);
    }

    // Parameters

    void Make(Place place) { ModelledDocuments::Make(place, IsList(place)); }
    void AddParameter()
    {
        // When nothing is missing, the change does nothing and the step ends as it is.
        const std::vector<Place> free = PlacesThat([&](Place place) { return !expected_.IsThere(place); });
        if (free.empty()) return;
        const Place place = Any(free);
        Make(place);
        // Checked before a new list gets its relation, so the state with the bare parameter is
        // compared as well.
        CheckAll();
        if (IsList(place)) Relate(place, NULL_var); // an empty list has no sum
    }
    // But not one that a rule writes, which goes on with another one then.
    void DeleteParameter()
    {
        // Received is ruled out altogether, because AnyText gives Sent nothing but rules. Other
        // computed parameters may go if a formula computes them.
        const std::vector<Place> places = PlacesThat([&](Place place) {
            return IsParameter(place) && place.parameter != Received && expected_.IsThere(place) &&
                   (!expected_.IsComputed(place) || QarZebIsFormula(RelationAt(place)));
        });
        if (places.empty()) return;
        const Place place = Any(places);
        Note("delete " + NameOf(place));
        const QarISpecObject_var parameter = ParameterAt(place);
        parameter->Remove(parameter);
        // The readers must be counted while the model still has the parameter. CheckWhatIsTold
        // then expects one warning for each of them.
        warnings_ = expected_.CountReaders(place);
        expected_.Delete(place);
        CheckAll();
    }

    // Relations

    // Of the same kind, if that is given.
    DrivingText AnyText(Parameter parameter, const QarIZebRelation_var& former)
    {
        // Sum and Check have a single text, so there is nothing to draw, and the test for the kind
        // below isn't needed.
        if (parameter == Sum) return sum;
        if (parameter == Check) return check;
        const DrivingText text = parameter == Law      ? Any(laws)
                                 : parameter == Called ? Any(calls)
                                 : parameter == List   ? Any(lists)
                                 : parameter == Joined ? Any(joinedLists)
                                                       : Any(drivingTexts);
        // For a former formula a rule is the other kind, as both sides are true then; for a former
        // rule a formula is, as both are false.
        const bool isOtherKind = former && QarZebIsFormula(former) == text.isRule;
        // Draws again until the text fits. For calls and lists this comes to an end because their
        // tables hold one formula and one rule each.
        return isOtherKind || (parameter == Sent && !text.isRule) ? AnyText(parameter, former) : text;
    }
    // Whether the place may be computed from it, as first or second input.
    bool CanRead(Place place, int input, Place other) const
    {
        // Inputs come strictly before the place in the order of parameters, whatever their part.
        // Second may read the Total of another part, but no Total may read a Second, so there is
        // never a loop.
        if (other.parameter >= place.parameter || !expected_.IsThere(other)) return false;
        // The first input of a call is the law and the second its argument, which follows the
        // general rule at the end.
        if (place.parameter == Called && !input) return other.parameter == Law;
        // Joined can get only List here, as it doesn't come before itself, while Sum can get List
        // and Joined.
        if (place.parameter == Joined || place.parameter == Sum)
            return IsList(other) && expected_.ValueAt(other) != 0; // an empty one has no sum
        return IsParameter(other) && !IsList(other);
    }
    // What texts can name there.
    QarIZebParm_var InputAt(Place place) const
    {
        // A law has no parameter among the names, so texts name the one that belongs to the
        // relation itself, which the call below hands out through its second argument.
        if (place.parameter != Law) return ParameterAt(place);
        QarIZebParm_var law;
        QarZebRelation::ParameterFromSpec(RelationAt(place), law);
        return law;
    }
    // Those that a rule names beside its inputs.
    QarListValQarBaseUnknown_var NamedByRule(Place place) const
    {
        // A rule assigns its output in its text and so has to name it. With two inputs before it
        // the output is %3, as in "%3 = %1.Evaluate(3*%2)". In a law %3 is Argument and %4 is
        // Result.
        if (place.parameter != Law) return {ParameterAt(OutputOf(place))};
        const QarIParmPublisher_var root = RootOf(place);
        return {QarZebFindChildParameter(root, "Argument"), QarZebFindChildParameter(root, "Result")};
    }
    // A new relation takes the place of the former one, unless that gets another text.
    void Relate(Place place, const QarIZebRelation_var& former)
    {
        const Place output = OutputOf(place);
        std::array<std::vector<Place>, 2> readable;
        // The two inputs are gathered separately because a call wants a law first and a number
        // second. For other places both lists are the same, and the same input may be drawn twice.
        for (int i = 0; i < 2; ++i) readable[i] = PlacesThat([&](Place other) { return CanRead(place, i, other); });
        // The part that receives the value must be open too, which matters for Sent, whose output
        // lies in another part than its relation.
        if (readable[0].empty() || readable[1].empty() || !expected_.IsOpen(output.part)) return;
        const std::array<Place, 2> inputs = {Any(readable[0]), Any(readable[1])};
        QarListValQarBaseUnknown_var read;
        // The order decides the placeholders: the first input becomes %1 and the second %2.
        for (const Place& input : inputs) read.Append(InputAt(input));
        const DrivingText text = AnyText(place.parameter, former);
        // With the same text and the same inputs there is nothing to modify. The compute function
        // stands for the text in this comparison.
        if (former && expected_.IsComputedBy(place, text.compute, inputs)) return;
        Note((former ? "modify " : "compute ") + NameOf(place) + " by " + text.text + " from " + NameOf(inputs[0]) +
             " and " + NameOf(inputs[1]));
        // A former relation is modified in place, also a law or a check. Only without one is a new
        // relation made, in the way its kind needs.
        if (former)
            Modify(former, text, place, read);
        else if (place.parameter == Law)
            MakeLaw(place, text, read);
        else if (place.parameter == Check)
            MakeCheck(place, read);
        else
            Drive(*open_[place.part], ParameterAt(output), text.text, text.isRule, read, RelationName(place));
        expected_.Relate(place, text.compute, inputs);
        CheckAll();
    }
    void Modify(const QarIZebRelationExp_var& relation, const DrivingText& text, Place place,
                QarListValQarBaseUnknown_var inputs)
    {
        // The named outputs go behind the inputs, or the numbers in the text would point to the
        // wrong parameters. The list is passed by value, so that of the caller stays as it is.
        if (text.isRule)
            for (const QarBaseUnknown_var& named : NamedByRule(place)) inputs.Append(named);
        QarDocument& document = *QarILinkableObject_var(relation)->GetDocument();
        const QarUnicodeString body = NameInputs(document, text.text, inputs).c_str();
        if (!relation->Modify(&inputs, body, document.GetLiteralsRoot(), QarZeb::True))
            fault_ += "the text isn't taken\n";
        relation->Activate();
    }
    void MakeLaw(Place place, const DrivingText& law, QarListValQarBaseUnknown_var inputs)
    {
        QarListValQarBaseUnknown_var formal = NamedByRule(place);
        // Argument and Result are needed twice: as formal parameters of the law and, behind the
        // inputs, as the names for %3 and %4.
        for (const QarBaseUnknown_var& named : formal) inputs.Append(named);
        const QarUnicodeString text = NameInputs(*open_[place.part], law.text, inputs).c_str();
        const QarIZebRelationFactory_var factory = open_[place.part]->Containers().front();
        const QarIParmPublisher_var root = RootOf(place);
        root->Append(
            factory->CreateLaw(RelationName(place).c_str(), "", "", &inputs, &formal, text, root, QarZeb::True));
    }
    void MakeCheck(Place place, QarListValQarBaseUnknown_var inputs)
    {
        // The former check is removed here, before another one gets the same relation name. When
        // Modify chose the place, this isn't reached, because Relate changes the check in place.
        if (const QarISpecObject_var former = RelationAt(place)) former->Remove(former);
        const QarUnicodeString text = NameInputs(*open_[place.part], check.text, inputs).c_str();
        const QarIZebRelationFactory_var factory = open_[place.part]->Containers().front();
        const QarIParmPublisher_var root = RootOf(place);
        root->Append(factory->CreateCheck(RelationName(place).c_str(), "", "", &inputs, text, root, QarZeb::True));
    }
    void Relate()
    {
        // Width and Height stay free to be set, and Received is left to the relation at Sent.
        const std::vector<Place> places = PlacesThat([&](Place place) {
            return place.parameter >= Total && place.parameter != Received && expected_.IsThere(place);
        });
        if (places.empty()) return;
        const Place place = Any(places);
        Relate(place, place.parameter == Law ? RelationAt(place) : QarIZebRelation_var()); // others call the law
    }
    void Modify()
    {
        if (Computed().empty()) return;
        const Place place = Any(Computed());
        // Passing the former relation makes AnyText keep to its kind and Relate change it rather
        // than make a new one.
        Relate(place, RelationAt(place));
    }
    // A formula whose text goes on with the copies of deleted parameters keeps them for good.
    void Extend()
    {
        // Lists are left out because a length can't simply be added to their text. Completeness is
        // required so that the text names no copies of deleted parameters.
        const std::vector<Place> formulas = PlacesThat([&](Place place) {
            const QarIZebRelation_var relation = RelationAt(place);
            return place.parameter < List && relation && QarZebIsFormula(relation) && expected_.IsComplete(place);
        });
        if (formulas.empty()) return;
        const Place place = Any(formulas);
        Note("add 1m to the text of " + NameOf(place));
        const QarIZebRelationExp_var formula = RelationAt(place);
        const QarIParmPublisher_var root = RootOf(place);
        // The inputs stay the same, but Modify wants them together with the whole new text, so
        // they are read from the formula first.
        QarListValQarBaseUnknown_var inputs = *formula->InParameters();
        const QarUnicodeString text = formula->Body(QarZeb::True, root) + " + 1m";
        if (!formula->Modify(&inputs, text, root, QarZeb::True))
            fault_ += text.CastToCharPtr() + std::string(" isn't taken\n");
        formula->Activate();
        expected_.Extend(place);
        CheckAll();
    }
    void DeleteRelation()
    {
        // Laws are kept because calls may still read them.
        const std::vector<Place> places =
            PlacesThat([&](Place place) { return place.parameter != Law && expected_.IsComputed(place); });
        if (places.empty()) return;
        const Place place = Any(places);
        // Needs the qualified name, since the method without arguments hides that of the base
        // class.
        ModelledDocuments::DeleteRelation(place);
    }

    // Steps of documents

    void Undo() { TakeBack("undo", &QarDocument::Undo, &ExpectedParts::Undo); }
    void Redo() { TakeBack("redo", &QarDocument::Redo, &ExpectedParts::Redo); }
    void TakeBack(const char* what, int (QarDocument::*take)(), bool (ExpectedParts::*expect)(int part))
    {
        if (OpenDocuments().empty()) return;
        // In one case of four, values are set first and the step is left open, so undo and redo
        // also meet changes that no step holds yet.
        if (!Below(4)) SetSeveral(); // in a step that isn't closed yet
        ModelledDocuments::TakeBack(what, take, expect);
    }
    // Also in a part that has only followed.
    void DropStep()
    {
        if (OpenDocuments().empty()) return;
        // Gives the documents something to drop, though it may happen that no value is chosen.
        SetSeveral();
        DropStepOfOne();
    }
    void CloseOne()
    {
        if (OpenDocuments().empty()) return;
        const int part = Any(OpenDocuments());
        // Without saving, the changes since the last save are lost, so the model has to go back to
        // what the file holds.
        if (Below(2)) Save(part);
        Close(part);
    }

    // What must hold

    static std::string Shown(ExpectedParts::Value value) { return value ? std::to_string(*value) : "nothing"; }
    void CheckAll() override
    {
        // Stops at the first fault, so what follows from it doesn't hide the cause.
        if (!fault_.empty()) return;
        for (const Place place : PlacesThat([](Place) { return true; })) CheckAt(place);
        for (const int part : OpenDocuments()) {
            CheckSteps(part);
            if (open_[part]->CanRedo() != expected_.CanRedo(part))
                fault_ += Letter(part) +
                          std::string(expected_.CanRedo(part) ? " has nothing to redo\n" : " has something to redo\n");
        }
        // Comes last, as it also uses up the warnings and losses that were expected for this
        // change.
        CheckWhatIsTold();
    }
    void CheckAt(Place place)
    {
        const QarIZebRelation_var relation = RelationAt(place);
        // The message says what is found, not what is expected: "is computed" means that the
        // engine has a relation where the model has none.
        if (expected_.IsComputed(place) != !!relation)
            fault_ += NameOf(place) + (relation ? " is computed\n" : " isn't computed\n");
        // For a check this becomes its result parameter. For Sent and Law the conversion to a
        // check gives null, so only the presence of their relation is compared.
        QarIZebParm_var shown;
        if (IsParameter(place))
            shown = ParameterAt(place);
        else if (const QarIZebCheck_var check = relation)
            shown = check->GetResultParameter();
        if (IsParameter(place) && expected_.IsThere(place) != !!shown)
            fault_ += NameOf(place) + (shown ? " is there\n" : " is gone\n");
        if (!shown || IsList(place)) return;
        // Where the model gives no value, anything the engine shows is accepted.
        const ExpectedParts::Value value = ValueOf(shown), expected = expected_.ValueAt(place);
        if (expected && value != expected)
            fault_ += NameOf(place) + " is " + Shown(value) + " instead of " + Shown(expected) + "\n";
    }
    // Relations tell once of each change that they can't follow, because another input isn't there, and of each deleted
    // one. Of others that are missing they may tell.
    void CheckWhatIsTold()
    {
        // Messages may be held back, so they are called up before the text is read.
        QarZebValueServices::ShowDelayedMessages();
        // Taking the text and emptying it in one go keeps messages from being counted again at the
        // next check.
        const std::string told = std::exchange(user_.text, "").CastToCharPtr();
        errors_ += Count(told, "Error|");
        const int losses = expected_.TakeLosses();
        const int warnings = Count(told, "Warning|"), expected = std::exchange(warnings_, 0) + losses;
        const auto& [missedChanges, isOneMissing] = expected_.SinceLastStep();
        // Too few warnings are always a fault. Too many, or more errors than missed changes, count
        // only when no input is missing. With 2 deleted readers and 1 loss, 3 warnings are
        // expected: 2 are a fault in any case, 4 only if nothing is missing.
        if (warnings < expected || (!isOneMissing && (warnings > expected || errors_ > missedChanges)))
            fault_ += "told instead of " + std::to_string(expected) + " warnings: " + told + "\n";
    }
    static int Count(std::string_view text, std::string_view part)
    {
        int count = 0;
        // Goes on behind each match, so matches don't overlap. The part must not be empty, or the
        // search would stay where it is.
        for (std::size_t at = 0; (at = text.find(part, at)) != text.npos; at += part.size()) ++count;
        return count;
    }
    // The functions give the result without the argument, which each law simply adds. For inputs 3
    // and 4 the first law is worth 3 + 2*4 = 11 and the second 2*3 = 6.
    static constexpr DrivingText laws[] = {
        {"%4 = %3 + %1 + 2*%2", true, [](double a, double b) { return a + 2 * b; }},
        {"if %1 < %2 { %4 = %3 + 2*%1 } else { %4 = %3 + %2 }", true,
         [](double a, double b) { return a < b ? 2 * a : b; }},
    };
    // The model adds the argument here. A law worth 11 called with 5 gives 16 by the formula and
    // 11 + 3*5 = 26 by the rule.
    static constexpr DrivingText calls[] = {
        {"%1.Evaluate(%2)", false, [](double law, double argument) { return law + argument; }},
        {"%3 = %1.Evaluate(3*%2)", true, [](double law, double argument) { return law + 3 * argument; }},
    };
    // The model keeps only the sum of a list and counts 1m as 1. For 3 and 4 the formula gives 7
    // and the rule 9 + 8 + 1 = 18.
    static constexpr DrivingText lists[] = {
        {"List(1*%1, 1*%2)", false, [](double a, double b) { return a + b; }},
        {"%3 = List(3*%1, 2*%2, 1m)", true, [](double a, double b) { return 3 * a + 2 * b + 1; }},
    };
    // Adding two lists joins them, so their sums add up. The rule takes the list with the smaller
    // sum, and when both are equal it doesn't matter which.
    static constexpr DrivingText joinedLists[] = {
        {"%1 + %2", false, [](double a, double b) { return a + b; }},
        {"if %1.Sum() < %2.Sum() { %3 = %1 } else { %3 = %2 }", true,
         [](double a, double b) { return std::min(a, b); }},
    };
    static constexpr DrivingText sum = {"%1.Sum() + %2.Sum()", false, [](double a, double b) { return a + b; }};
    // True is 1 and false is 0, so CheckAt can compare the result like any other value.
    static constexpr DrivingText check = {"%1 < %2", false, [](double a, double b) { return double(a < b); }};

    int warnings_ = 0; // that the user gets now, of deleted parameters
    int errors_ = 0;   // that the user was told in this step
};
} // namespace

TEST(RandomParts, ShowWhatTheirTextsSay) { RunRandomSeries<RandomParts>({3, 40}, {300, 200}); }
