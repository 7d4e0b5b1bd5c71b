/*
 * Checks that a list knows which rules write it, through QarZebWritersOf(). RandomWriters keeps
 * two documents whose rules share a list of the first one, applies a random change per step, and
 * compares the known writers with those that the rule texts imply. Steps share the documents, the
 * random generator and a log of what was done. A separate test replaces one list by another in
 * existing rules, where reading and writing change hands.
 */
#include "KnownDocument.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIParmPublisher.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarZebChildParameter.h"
#include "QarZebRelation.h"
#include "QarZebRelationNeighbours.h"
#include "RandomSeries.h"
#include "SumRelation.h"
#include "TestFolder.h"

#include <set>

// Rules of two documents that use a list of the first one. Their texts tell which of them write it.
namespace
{
struct Text {
    const char* body;
    int weight;
};
// The last three texts write the list and hold 4 of the 14 weight units. Compare() recognises them
// by fragments of their text, so a new way of writing the list needs a fragment there as well.
constexpr Text texts[] = {{"total = Items.Size()", 8},
                          {"total = 1.0", 2},
                          {"Items.Append(total)", 2},
                          {"Items.RemoveAll() total = Items.Size()", 1},
                          {"Items = List(total)", 1}};

class RandomWriters
{
  public:
    explicit RandomWriters(unsigned seed) : random_(seed)
    {
        constexpr int readers = 40;

        const QarErrorScope errors(QarErrorScope::Forget);
        const QarIZebParmFactory_var factory = places_[0].document->Containers().front();
        // The list has to be there before the first AddRule(), which offers it to the rules of
        // both documents.
        places_[0].document->GetLiteralsRoot()->Append(factory->CreateList("Items"));
        for (Place& place : places_) {
            const QarIZebParmFactory_var own = place.document->Containers().front();
            place.document->GetLiteralsRoot()->Append(own->CreateReal("total", 0));
            for (int i = 0; i < readers; ++i) AddRule(place, texts[0]);
            QarDocumentServices::SaveAs(place.document, place.file);
            // Switched on after the setup, so that undo has only the random changes to take back.
            place.document->EnableUndo(1);
        }
    }
    // A copy would remove the same two documents a second time.
    RandomWriters(const RandomWriters&) = delete;
    ~RandomWriters()
    {
        for (const Place& place : places_)
            if (place.document) QarDocumentServices::Remove(place.document);
    }

    // Reseeds the choices only; documents and log stay as they are.
    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    const std::string& Steps() const { return steps_; }
    // Empty when the list knows its writers.
    std::string Step()
    {
        const struct {
            const char* name;
            void (RandomWriters::*change)(Place&);
            int weight;
        } kinds[] = {{"add", &RandomWriters::Add, 3},
                     {"modify", &RandomWriters::Modify, 4},
                     {"switch", &RandomWriters::Switch, 2},
                     {"delete", &RandomWriters::Delete, 2},
                     {"undo", &RandomWriters::Undo, 4},
                     {"redo", &RandomWriters::Redo, 2},
                     {"close or open", &RandomWriters::CloseOrOpen, 1}};
        // Random rules can make total depend on the list and the list on total, so errors are
        // expected on the way.
        const QarErrorScope errors(QarErrorScope::Forget);
        const auto& kind = ChooseByWeight(kinds, random_);
        Place& place = places_[random_() % 2];
        // Logged before the change runs, and also when it is skipped, so the log ends with the
        // step that failed.
        steps_ += std::string(kind.name) + " in " + (&place == places_ ? "the first\n" : "the second\n");
        // A closed document can only be opened again; the other changes would use its null
        // pointer.
        if (place.document || kind.change == &RandomWriters::CloseOrOpen) (this->*kind.change)(place);
        return Compare();
    }

  private:
    // The document is created along with the place and is null while closed.
    struct Place {
        QarUnicodeString file;
        QarDocument* document = QarDocumentServices::New("QarProduct");
    };

    // Null while the first document is closed, since the list lives there.
    QarIZebParm_var List() const
    {
        return places_[0].document ? QarZebFindChildParameter(places_[0].document->GetLiteralsRoot(), "Items")
                                   : QarIZebParm_var();
    }
    static std::vector<QarIZebRelationExp_var> Rules(const Place& place)
    {
        QarListValQarISpecObject_var features;
        if (place.document)
            place.document->GetLiteralsRoot()->GetDirectChildren(QarIZebRelation::ClassName(), features);
        return {features.begin(), features.end()};
    }
    QarIZebRelationExp_var AnyRule(const Place& place)
    {
        const std::vector<QarIZebRelationExp_var> rules = Rules(place);
        // The empty case is handled first because the remainder by a size of zero is undefined.
        return rules.empty() ? QarIZebRelationExp_var() : rules[random_() % rules.size()];
    }
    QarListValQarBaseUnknown_var Candidates(const Place& place) const
    {
        // Each document has its own total, but the list always comes from the first. That is how
        // rules of the second document reach across.
        QarListValQarBaseUnknown_var candidates{QarZebFindChildParameter(place.document->GetLiteralsRoot(), "total")};
        if (const QarIZebParm_var list = List()) candidates.Append(list);
        return candidates;
    }

    void AddRule(Place& place, const Text& text)
    {
        const QarIZebRelationFactory_var factory = place.document->Containers().front();
        const QarIParmPublisher_var root = place.document->GetLiteralsRoot();
        QarListValQarBaseUnknown_var candidates = Candidates(place);
        root->Append(factory->CreateProgram("", "", "", &candidates, text.body, root, QarZeb::True));
    }
    void Add(Place& place)
    {
        // No rule is added while the list is out of reach, as the texts need it.
        if (List()) AddRule(place, ChooseByWeight(texts, random_));
        place.document->CloseUndoStep();
    }
    void Modify(Place& place)
    {
        const QarIZebRelationExp_var rule = AnyRule(place);
        if (!rule || !List()) return;
        QarListValQarBaseUnknown_var candidates = Candidates(place);
        const Text& text = ChooseByWeight(texts, random_);
        rule->Modify(&candidates, text.body, place.document->GetLiteralsRoot(), QarZeb::True);
        // Left to chance, so that modified rules are also compared without an explicit activation.
        if (random_() % 2) rule->Activate();
        place.document->CloseUndoStep();
    }
    void Switch(Place& place)
    {
        const QarIZebRelationExp_var rule = AnyRule(place);
        if (!rule) return;
        rule->IsActivated() ? rule->Desactivate() : rule->Activate();
        place.document->CloseUndoStep();
    }
    void Delete(Place& place)
    {
        if (const QarIZebRelationExp_var rule = AnyRule(place)) place.document->GetLiteralsRoot()->RemoveChild(rule);
        place.document->CloseUndoStep();
    }
    // Closes no step, unlike the changes above: it goes back over the steps they have closed.
    void Undo(Place& place) { place.document->Undo(); }
    void Redo(Place& place) { place.document->Redo(); }
    void CloseOrOpen(Place& place)
    {
        if (!place.document) {
            place.document = QarDocumentServices::Open(place.file);
            // The reopened document needs undo enabled again, as the constructor did for the first
            // one.
            return place.document->EnableUndo(1);
        }
        QarDocumentServices::SaveAs(place.document, place.file);
        // The pointer is already null when Remove() runs, so the place counts as closed from then
        // on.
        QarDocumentServices::Remove(std::exchange(place.document, nullptr));
    }

    std::string Compare() const
    {
        const QarIZebParm_var list = List();
        // Without the list there is nothing to ask, and the step passes.
        if (!list) return {};
        // Multisets, so that a writer known twice doesn't pass for one known once. Identities are
        // compared because the rules and the writers are held through different types.
        std::multiset<const QarBaseUnknown*> expected, found;
        for (const Place& place : places_)
            for (const QarIZebRelationExp_var& rule : Rules(place)) {
                const std::string text = rule->Body(QarZeb::False, NULL_var).CastToCharPtr();
                const auto has = [&](const char* part) { return text.find(part) != std::string::npos; };
                // Whether the rule is active plays no part: a switched-off rule that writes the
                // list is still expected among its writers.
                if (has(".Append(") || has(".RemoveAll(") || has("Items = ")) expected.insert(rule->Identity());
            }
        for (const QarZebRelation* writer : QarZebWritersOf(list)) found.insert(writer->Identity());
        if (found == expected) return {};
        // Equal numbers here mean that the count is right but the rules are not the same ones.
        return std::to_string(found.size()) + " writers instead of " + std::to_string(expected.size()) + "\n";
    }

    // Declared before the places, whose file names come from it, and therefore destroyed after
    // them.
    const TestFolder folder_;
    Place places_[2] = {{folder_.Path("list.product")}, {folder_.Path("other.product")}};
    std::mt19937 random_;
    std::string steps_;
};
} // namespace

TEST(RandomWriters, AreKnownToTheListWhateverHappens) { RunRandomSeries<RandomWriters>({3, 100}, {50, 300}); }

// The rule has read the list, or filled it, before that.
TEST(Writers, AreKnownWhenAListTakesThePlaceOfAnotherOne)
{
    KnownDocument document;
    const QarIParmPublisher_var root = document.Get().GetLiteralsRoot();
    const QarIZebParmFactory_var factory = document.Get().Containers().front();
    for (const char* name : {"items", "others"}) root->Append(factory->CreateList(name));
    const QarIZebParm_var items = document.Find("items"), others = document.Find("others");
    document.AddReal("size", 0);
    document.AddReal("total", 0);

    // At first this rule fills only the other list and merely reads items, so items has no writer.
    // The replacement turns the same rule into one that does both.
    const QarIZebRelation_var writer = document.AddRule("others.Append(1) size = items.Size()");
    EXPECT_TRUE(QarZebWritersOf(items).empty());
    writer->Replace(others, items);
    EXPECT_EQ(QarZebWritersOf(items).size(), 1u);

    // The opposite case: the rule already fills items and gets its total from the other list.
    // After the replacement, total depends on items.
    const QarIZebRelation_var reader = document.AddRule("items.Append(2) total = others.Size()");
    document.AddRule("items.Append(3)"); // finds out that the other one only fills the list
    reader->Replace(others, items);
    const QarErrorScope errors(QarErrorScope::Forget);
    // Reads total and fills items, which closes the circle from items to total and back. The
    // refusal shows that the replaced list is known as an input of total.
    EXPECT_FALSE(document.AddRule("if total < 50 { items.Append(total) }")->IsActivated()) << "depends on itself";
}
