/*
 * Drives real documents and a model of them, ExpectedLists, through the same random changes and
 * compares the two as text. Step draws a change by weight; the change finds places that suit it,
 * works on the real parameter or relation, tells expected_ the same and calls CheckAll. The tables
 * of texts pair what a relation says with a function that computes the same for the model.
 * Differences gather as lines in fault_, and once one is there, CheckAll compares no further. A
 * change that finds nothing suitable returns without touching either side.
 */
#include "DrivingText.h"
#include "ExpectedLists.h"
#include "ModelledDocuments.h"
#include "QarIList.h"
#include "QarIParmValuator.h"
#include "QarIZebCheck.h"
#include "QarIZebRelationFactory.h"
#include "QarZebRelationKind.h"
#include "SumRelation.h"

#include <cstring>
#include <span>

// Lists of a part and of products hold each other's parameters. Relations and a host put them in, relations read them,
// and all are changed, deleted, undone, saved, closed and opened at random. After each call every list must hold, and
// every reader see, what was put in.

namespace
{
using Place = ExpectedLists::Place;
using Content = ExpectedLists::Content;
using Value = ExpectedLists::Value;

// Indexed by Parameter, so the order must be that of the enumeration. The code below also compares
// by order: up to Height are numbers, from List on places can have relations, and Check stands
// last.
constexpr std::array<const char*, ExpectedLists::parameters> names = {"Width", "Height", "List", "Joined",
                                                                      "Outer", "Sum",    "Deep", "Check"};

// The first field stays 0 here. It is the number by which Edit tells whether an item is already
// the one at a position.
Content Number(double value) { return {0, value}; }
template <class... Items>
Value ListOf(const Items&... items)
{
    return Content{0, 0, {items...}};
}
// Takes the items but not the number of the list they come from, so the result counts as a list of
// its own.
Value Copy(const Content& list) { return Content{0, 0, list.items}; }
double SumOf(const Content& list)
{
    double sum = 0;
    for (const Content& item : list.items) sum += item.value;
    return sum;
}
// Duplicates stay: (1 2) and (2 3) give (1 2 2 3), as "+" on two lists is expected to do.
Value Join(std::vector<Content> first, const std::vector<Content>& second)
{
    first.insert(first.end(), second.begin(), second.end());
    return Content{0, 0, first};
}

// Computes "%3" from "%1" and "%2".
struct Text {
    const char* text;
    // A rule writes to %3 itself, so its target has to follow the two inputs as a third one.
    // Otherwise the text is an expression whose value the target gets.
    bool isRule;
    // Does in the model what the text does in the document. An empty Value stands for an error,
    // and CheckAt then compares no content.
    ExpectedLists::Compute compute;
    bool isRefusing = false; // parameters of other documents, in a part
    // Appending is for a text that adds to what the list holds already, where compute gives just
    // the items that are added. With Computing the result is the whole content.
    ExpectedLists::Effect effect = ExpectedLists::Computing;
};

// With 3 and 5 as inputs the first three give (3 5), (3 10) and (5 3 1). The model has no units,
// so 1m counts as 1.
constexpr Text lists[] = {
    {"List(%1, %2)", false, [](const Content& a, const Content& b) { return ListOf(a, b); }},
    {"List(%1, 2*%2)", false, [](const Content& a, const Content& b) { return ListOf(a, Number(2 * b.value)); }},
    {"%3 = List(%2, %1, 1m)", true, [](const Content& a, const Content& b) { return ListOf(b, a, Number(1)); }},
    {"%3.RemoveAll() %3.Append(%1) %3.Append(%2)", true,
     [](const Content& a, const Content& b) { return ListOf(a, b); }, true},
    {"%3.Append(%1)", true, [](const Content& a, const Content&) { return ListOf(a); }, true, ExpectedLists::Appending},
};
// When both lists have the same size, the last text takes the second one, and its function must do
// so too.
constexpr Text joinedLists[] = {
    {"%1 + %2", false, [](const Content& a, const Content& b) { return Join(a.items, b.items); }},
    {"%1", false, [](const Content& a, const Content&) { return Copy(a); }},
    {"if %1.Size() < %2.Size() { %3 = %1 } else { %3 = %2 }", true,
     [](const Content& a, const Content& b) { return Copy(a.items.size() < b.items.size() ? a : b); }},
};
// The items are lists here, so the result has depth 2. The second text leaves out %1, yet %2 still
// means the second input.
constexpr Text outerLists[] = {
    {"List(%1, %2)", false, [](const Content& a, const Content& b) { return ListOf(a, b); }},
    {"%3 = List(%2)", true, [](const Content&, const Content& b) { return ListOf(b); }},
};
// For the list (3 5) and the number 4 these give 12, 8 and 8. For an empty list they give an
// error, 0 and 4.
constexpr Text sums[] = {
    {"%1.Sum() + %2", false,
     [](const Content& a, const Content& b) {
         return a.items.empty() ? Value() : Number(SumOf(a) + b.value); // which is an error
     }},
    {"%1.Size()*%2", false,
     [](const Content& a, const Content& b) -> Value { return Number(double(a.items.size()) * b.value); }},
    {"if %1.Size() > 0 { %3 = %1.Sum() } else { %3 = %2 }", true,
     [](const Content& a, const Content& b) -> Value { return a.items.empty() ? b : Number(SumOf(a)); }},
};
// The text asks for the size first because Sum() of an empty list is an error. ((1 2) () (4)) and
// 10 give 17. The model needs no such test, as SumOf gives 0 for an empty list.
constexpr Text deepSums[] = {
    {"%3 = %2 let l (List) for l inside %1 { if l.Size() > 0 { %3 = %3 + l.Sum() } }", true,
     [](const Content& a, const Content& b) -> Value {
         double sum = b.value;
         for (const Content& list : a.items) sum += SumOf(list);
         return Number(sum);
     }},
};
// The comparison becomes 1 or 0 in the model: two items against 3 give 1, against 2 they give 0.
constexpr Text checks[] = {
    {"%1.Size()*1m < %2", false,
     [](const Content& a, const Content& b) -> Value { return Number(double(a.items.size()) < b.value); }},
};

class RandomItems : public ModelledDocuments<ExpectedLists, ExpectedLists::documents>
{
  public:
    explicit RandomItems(unsigned seed)
        : ModelledDocuments(seed, names, [](auto below) {
              return std::array{false, true, below(2) != 0};
          })
    {
        // The parameters are made in the open documents before any relation, because Relate gives
        // up when it finds nothing to read. Check isn't made as a parameter: the model gets an
        // entry for it, and its real side comes with the relation in MakeRelation.
        for (const int document : OpenDocuments()) {
            for (int parameter = Width; parameter < Check; ++parameter) Make({document, Parameter(parameter)});
            expected_.Make({document, Check}, 0); // shows what its relation finds
        }
        // Goes by parameter first and by document second, so relations of List come in all open
        // documents before those of Joined and Outer, which read lists. About two places in three
        // get one.
        for (int parameter = List; parameter < ExpectedLists::parameters; ++parameter)
            for (const int document : OpenDocuments())
                if (Below(3)) Relate({document, Parameter(parameter)}, NULL_var);
        Begin();
    }

    // Empty when all is as it should be.
    std::string Step()
    {
        // The weights add up to 102, so SetValue comes about 12 times in 102 calls. Opening
        // outweighs closing, 12 to 4, so that the series doesn't run out of open documents for
        // long. Relate and Modify have overloads; the type of the member picks those without
        // arguments.
        static const struct {
            int weight;
            void (RandomItems::*change)();
        } changes[] = {
            {12, &RandomItems::SetValue},    {10, &RandomItems::Edit},
            {8, &RandomItems::AppendByRule}, {5, &RandomItems::DeleteParameter},
            {4, &RandomItems::AddParameter}, {10, &RandomItems::Relate},
            {6, &RandomItems::Modify},       {8, &RandomItems::DeleteRelation},
            {8, &RandomItems::Undo},         {6, &RandomItems::Redo},
            {3, &RandomItems::DropStep},     {4, &RandomItems::SaveOne},
            {4, &RandomItems::CloseOne},     {12, &RandomItems::OpenOne},
            {2, &RandomItems::Update},
        };
        return Try([&] {
            (this->*ChooseByWeight(changes, random_).change)();
            // About one call in four leaves the step open, so that changes of several calls can
            // fall into the same one.
            if (Below(4)) EndStep();
        });
    }

  private:
    using enum ExpectedLists::Parameter;
    using Parameter = ExpectedLists::Parameter;

    // A place that is there and has no relation, so a host can change it without a relation
    // writing over it.
    bool IsFree(Place place) const { return expected_.IsThere(place) && !expected_.IsComputed(place); }

    // Values

    void SetValue()
    {
        const std::vector<Place> places =
            PlacesThat([&](Place place) { return place.parameter <= Height && IsFree(place); });
        if (places.empty()) return;
        const Place place = Any(places);
        const int value = ++value_; // never one that it had before, which may make no step
        Note("set " + NameOf(place) + " = " + std::to_string(value));
        // The document changes first and the model after it, with the comparison last. CheckAll
        // between the two would report a difference that is none.
        ParameterAt(place)->Valuate(double(value));
        expected_.Set(place, value);
        CheckAll();
    }

    // Parameters

    void Make(Place place) { ModelledDocuments::Make(place, ExpectedLists::IsList(place)); }
    // Check is left out, since it comes and goes with its relation and not as a parameter of its
    // own.
    void AddParameter()
    {
        const std::vector<Place> free =
            PlacesThat([&](Place place) { return place.parameter < Check && !expected_.IsThere(place); });
        if (free.empty()) return;
        Make(Any(free));
        CheckAll();
    }
    // But not one that a rule writes, which goes on with another one then.
    void DeleteParameter()
    {
        const std::vector<Place> places = PlacesThat([&](Place place) {
            return place.parameter < Check && expected_.IsThere(place) &&
                   (!expected_.IsComputed(place) || QarZebIsFormula(RelationAt(place)));
        });
        if (places.empty()) return;
        const Place place = Any(places);
        Note("delete " + NameOf(place));
        const QarISpecObject_var parameter = ParameterAt(place);
        parameter->Remove(parameter);
        expected_.Delete(place);
        CheckAll();
    }

    // Items

    // Those that the list can hold.
    std::vector<Place> ItemsFor(Place list) const
    {
        // Outer holds lists and the other lists hold numbers. Places of other documents count too;
        // callers that can't use those sort them out themselves.
        return PlacesThat([&](Place place) {
            const bool fits = list.parameter == Outer ? place.parameter == List || place.parameter == Joined
                                                      : place.parameter <= Height;
            return fits && expected_.IsThere(place);
        });
    }
    std::vector<Place> FreeLists() const
    {
        return PlacesThat([&](Place place) { return ExpectedLists::IsList(place) && IsFree(place); });
    }
    // Edit comes here when the model can't tell the content, as after an error. Once the real list
    // has been emptied, the content is known again on both sides.
    void Empty(Place place)
    {
        const QarIList_var list = ParameterAt(place);
        if (!list->GetSize()) return; // no step
        Note("empty " + NameOf(place));
        list->RemoveAll();
        expected_.Empty(place);
        CheckAll();
    }
    // As a host does it.
    void Edit()
    {
        if (FreeLists().empty()) return;
        const Place place = Any(FreeLists());
        const Value content = expected_.ValueAt(place);
        const std::vector<Place> items = ItemsFor(place);
        const QarIList_var list = ParameterAt(place);
        if (!content) return Empty(place);
        if (items.empty()) return;
        // The model counts positions from 0 and the list from 1. With three items, position runs
        // from 0 to 3, and 3 means InsertItem(4), which puts the item at the end.
        const int size = static_cast<int>(content->items.size()), position = Below(size + 1);
        const std::string where = std::to_string(position + 1) + " of " + NameOf(place);
        const Place item = Any(items);
        const QarIZebParm_var given = ParameterAt(item);
        // A part doesn't take a parameter of another document through SetItem. InsertItem is
        // expected to take it all the same, so this flag matters just for the replacement below.
        const bool isRefused = !expected_.IsProduct(place.document) && item.document != place.document;
        // At the end there is nothing to remove or replace, so an empty list always gets an
        // insertion. Elsewhere two draws in three insert, and the rest is shared evenly between
        // removing and replacing.
        if (position == size || !Below(3)) {
            Note("insert " + NameOf(item) + " at " + where);
            if (FAILED(list->InsertItem(position + 1, given->GetImpl(0)))) fault_ += "it isn't taken\n";
            expected_.Insert(place, position, item);
        } else if (Below(2)) {
            Note("remove item " + where);
            list->RemoveItem(position + 1);
            expected_.Remove(place, position);
        } else if (content->items[position].number != expected_.ValueAt(item)->number) { // else there is no step
            Note("put " + NameOf(item) + " in the place of item " + where);
            // Both sides are true or false together exactly when the outcome is the wrong one:
            // taken although it must be refused, or refused although it must be taken.
            if (SUCCEEDED(list->SetItem(position + 1, given->GetImpl(0))) == isRefused)
                fault_ += isRefused ? "it is taken\n" : "it isn't taken\n";
            // The list must be unchanged after a refusal, so the model isn't told of anything.
            if (isRefused) return;
            expected_.Replace(place, position, item);
        }
        CheckAll();
    }
    // The rule goes again.
    void AppendByRule()
    {
        if (FreeLists().empty()) return;
        const Place place = Any(FreeLists());
        std::vector<Place> items = ItemsFor(place);
        // A rule in a part can't append parameters of other documents, which is what isRefusing
        // marks in the texts above.
        if (!expected_.IsProduct(place.document))
            std::erase_if(items, [&](Place item) { return item.document != place.document; });
        const Value content = expected_.ValueAt(place);
        if (!content || items.empty()) return;
        const Place item = Any(items);
        Note("append " + NameOf(item) + " to " + NameOf(place) + " by a rule that goes again");
        // There is one input here, so the target follows as %2 and not as %3.
        const QarISpecObject_var rule =
            Drive(DocumentOf(place), ParameterAt(place), "%2.Append(%1)", true, {ParameterAt(item)}, "appending");
        expected_.Insert(place, static_cast<int>(content->items.size()), item);
        CheckAll();
        // The item must outlive the rule that put it in. The model isn't told of the removal, and
        // the second CheckAll finds out if the item went with it.
        rule->Remove(rule);
        CheckAll();
    }

    // Relations

    static std::span<const Text> TextsFor(Parameter parameter)
    {
        switch (parameter) {
        case List:
            return lists;
        case Joined:
            return joinedLists;
        case Outer:
            return outerLists;
        case Sum:
            return sums;
        case Deep:
            return deepSums;
        default:
            return checks;
        }
    }
    // Of the same kind as the former relation, if that is given. None when nothing fits.
    std::optional<Text> AnyText(Place place, const QarIZebRelation_var& former, bool hasOwnInputs)
    {
        std::vector<Text> fitting;
        for (const Text& text : TextsFor(place.parameter)) {
            // The two flags have opposite senses, so equal values mean different kinds: a former
            // formula and a text that is a rule, or the reverse.
            const bool isOtherKind = former && QarZebIsFormula(former) == text.isRule;
            // A refusing text is still fine in a part as long as both inputs are its own.
            const bool isTaken = hasOwnInputs || !text.isRefusing || expected_.IsProduct(place.document);
            if (!isOtherKind && isTaken) fitting.push_back(text);
        }
        return fitting.empty() ? std::optional<Text>() : Any(fitting);
    }
    // Whether the place may be computed from it, as first or second input.
    bool CanRead(Place place, int input, Place other) const
    {
        if (!expected_.IsThere(other)) return false;
        switch (place.parameter) {
        case List:
            return other.parameter <= Height;
        case Joined:
            return other.parameter == List;
        case Outer:
            return other.parameter == List || other.parameter == Joined;
        case Deep:
            return input ? other.parameter <= Height : other.parameter == Outer;
        default:
            return input ? other.parameter <= Height : other.parameter == List || other.parameter == Joined;
        }
    }
    // A new relation takes the place of the former one, unless that gets another text.
    void Relate(Place place, const QarIZebRelation_var& former)
    {
        std::array<Place, 2> inputs;
        QarListValQarBaseUnknown_var read;
        bool areOwn = true;
        for (int i = 0; i < 2; ++i) {
            const std::vector<Place> readable = PlacesThat([&](Place other) { return CanRead(place, i, other); });
            if (readable.empty()) return;
            inputs[i] = Any(readable);
            read.Append(ParameterAt(inputs[i]));
            areOwn &= inputs[i].document == place.document;
        }
        const std::optional<Text> text = AnyText(place, former, areOwn);
        if (!text) return;
        // The model must not depend on an input that the text doesn't name, or deleting that input
        // would count as a loss for the relation. The list read keeps both inputs, so that the
        // target still comes third and is %3.
        if (!std::strstr(text->text, "%2")) inputs[1] = inputs[0];
        Note((former ? "modify " : "compute ") + NameOf(place) + " by " + text->text + " from " + NameOf(inputs[0]) +
             " and " + NameOf(inputs[1]));
        if (former)
            Modify(former, *text, place, read);
        else
            MakeRelation(place, *text, read);
        expected_.Relate(place, text->compute, inputs, text->effect);
        CheckAll();
    }
    void Modify(const QarIZebRelationExp_var& relation, const Text& text, Place place,
                QarListValQarBaseUnknown_var inputs)
    {
        // Has to come after the two inputs, since the texts call the target %3.
        if (text.isRule) inputs.Append(ParameterAt(place));
        QarDocument& document = DocumentOf(place);
        const QarUnicodeString body = NameInputs(document, text.text, inputs).c_str();
        if (!relation->Modify(&inputs, body, document.GetLiteralsRoot(), QarZeb::True))
            fault_ += "the text isn't taken\n";
        relation->Activate();
    }
    void MakeRelation(Place place, const Text& text, QarListValQarBaseUnknown_var inputs)
    {
        // The former relation goes first, so that the place never has two that compute it.
        if (const QarISpecObject_var former = RelationAt(place)) former->Remove(former);
        QarDocument& document = DocumentOf(place);
        const std::string name = RelationName(place);
        if (place.parameter != Check) {
            Drive(document, ParameterAt(place), text.text, text.isRule, inputs, name);
            return;
        }
        // A check has no parameter to write to, so Drive doesn't fit. It is created by the factory
        // and put under the root of its document.
        const QarUnicodeString body = NameInputs(document, text.text, inputs).c_str();
        const QarIZebRelationFactory_var factory = document.Containers().front();
        const QarIParmPublisher_var root = RootOf(place);
        root->Append(factory->CreateCheck(name.c_str(), "", "", &inputs, body, root, QarZeb::True));
    }
    void Relate()
    {
        const std::vector<Place> places =
            PlacesThat([&](Place place) { return place.parameter >= List && expected_.IsThere(place); });
        if (!places.empty()) Relate(Any(places), NULL_var);
    }
    void Modify()
    {
        if (Computed().empty()) return;
        const Place place = Any(Computed());
        // Handing over the present relation makes this a change of its text, which must be of the
        // same kind.
        Relate(place, RelationAt(place));
    }
    // A list keeps the items.
    void DeleteRelation()
    {
        if (Computed().empty()) return;
        const Place place = Any(Computed());
        ModelledDocuments::DeleteRelation(place);
    }

    // Steps of documents

    void Undo() { TakeBack("undo", &QarDocument::Undo, &ExpectedLists::Undo); }
    void Redo() { TakeBack("redo", &QarDocument::Redo, &ExpectedLists::Redo); }
    void TakeBack(const char* what, int (QarDocument::*take)(), bool (ExpectedLists::*expect)(int document))
    {
        if (!OpenDocuments().empty()) ModelledDocuments::TakeBack(what, take, expect);
    }
    void DropStep()
    {
        // These two changes come first so that there is likely to be something to drop. Either may
        // find nothing to do, or there may be no open document at all.
        SetValue();
        Edit();
        if (!OpenDocuments().empty()) DropStepOfOne();
    }
    void Update()
    {
        Note("update");
        // The model isn't told of anything, as an update must not alter what the lists hold or the
        // readers see.
        for (const int document : OpenDocuments()) open_[document]->Update();
        CheckAll();
    }

    void CloseOne()
    {
        if (OpenDocuments().empty()) return;
        const int document = Any(OpenDocuments());
        // About one time in three the document closes without being saved here, so closing is
        // tried with unsaved changes too.
        if (Below(3)) Save(document);
        Close(document);
    }

    // What must hold

    // The depth is 0 for a number, 1 for a list, 2 for a list of lists.
    static std::string Shown(const Content& content, int depth)
    {
        // The values set and computed here are whole numbers, so the cast loses nothing and the
        // texts can be compared exactly.
        if (!depth) return std::to_string(static_cast<int>(content.value));
        std::string shown = "(";
        // A size above 1 means that something follows the opening bracket, so a blank is due.
        // Depth 2 gives, for example, "((3 5) ())", while an empty list gives "()".
        for (const Content& item : content.items) shown += (shown.size() > 1 ? " " : "") + Shown(item, depth - 1);
        return shown + ")";
    }
    // Must write exactly as the overload for the model does. It needs no depth, since the
    // parameter itself tells whether it is a list. One without a value gives "-", which no number
    // in the model looks like, so it shows up as a difference.
    static std::string Shown(const QarIZebParm_var& parameter)
    {
        const QarIList_var list = parameter;
        if (!list) return parameter && parameter->IsSet() ? std::to_string(static_cast<int>(ValueOf(parameter))) : "-";
        std::string shown = "(";
        for (int i = 1; i <= list->GetSize(); ++i)
            shown += (i > 1 ? " " : "") + Shown(QarIZebParm_var(QarTake(list->GetItem(i))));
        return shown + ")";
    }
    void CheckAll() override
    {
        QarZebValueServices::ShowDelayedMessages();
        // Stops at the first fault, so that what follows from it doesn't bury it.
        if (!fault_.empty()) return;
        for (const Place place : PlacesThat([](Place) { return true; })) CheckAt(place);
        for (const int document : OpenDocuments()) CheckSteps(document);
    }
    // Compares in turn whether there is a relation, whether the parameter is there, and what it
    // holds. The content is left out when the parameter is missing or the model has no value, as
    // after an error.
    void CheckAt(Place place)
    {
        const QarIZebRelation_var relation = RelationAt(place);
        if (expected_.IsComputed(place) != !!relation)
            fault_ += NameOf(place) + (relation ? " is computed\n" : " isn't computed\n");
        QarIZebParm_var shown;
        if (place.parameter != Check)
            shown = ParameterAt(place);
        else if (const QarIZebCheck_var check = relation)
            shown = check->GetResultParameter();
        if (place.parameter != Check && expected_.IsThere(place) != !!shown)
            fault_ += NameOf(place) + (shown ? " is there\n" : " is gone\n");
        const Value value = expected_.ValueAt(place);
        if (!shown || !value) return;
        const std::string now = Shown(shown),
                          wanted = Shown(*value, ExpectedLists::IsList(place) + (place.parameter == Outer));
        if (now != wanted) fault_ += NameOf(place) + " is " + now + " instead of " + wanted + "\n";
    }
    int value_ = 100; // that was set last
};
} // namespace

TEST(RandomItems, AreSeenByAllWhoReadTheirLists) { RunRandomSeries<RandomItems>({6, 60}, {300, 150}); }
