/*
 * Applies random changes to three parts in one product structure and checks after each that the
 * relations still agree with their texts. The constructor builds the parts; Step picks a change by
 * weight, notes it, closes the undo steps of the open documents and returns what Faults finds.
 * Faults works from the outside: it adds up the sums from the displayed text and compares them
 * with the values the relations gave, and compares the publications named in the texts with the
 * recorded inverse links. Parameters are looked up by name there, so new names come from one
 * counter. A part may be closed at any time, but one has to stay open.
 */
#include "ProductStructure.h"
#include "QarDocumentServices.h"
#include "QarErrorScope.h"
#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarIPublicationImpacts.h"
#include "QarIZebCheck.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarPrdTLObject.h"
#include "QarZebContext.h"
#include "QarosProductStructure.h"
#include "QarosPublication.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <functional>
#include <map>
#include <optional>
#include <random>
#include <set>
#include <sstream>

// Parts whose formulas add up their own lengths and those that the others publish, while everything on the way changes
// at random.

namespace
{
using Feature = QarISpecObject_var;

std::string Plain(const QarUnicodeString& text) { return text.CastToCharPtr(); }

class RandomLinks : RandomChoices
{
  public:
    explicit RandomLinks(unsigned seed) : RandomChoices(seed)
    {
        for (Part& part : parts_) {
            part.document = QarDocumentServices::New("QarPart");
            // Products go in in the order of parts_, because Candidates and Publish take
            // Products()[i] for the product of parts_[i].
            plane_.AddProduct(plane_.Root(), part.file);
            for (int i = 0; i < 4; ++i) AddLength(part);
            Save(part);
            // Switched on once the first lengths are in, so that undoing starts from a part that
            // has some.
            part.document->EnableUndo(1);
        }
        plane_.Get().EnableUndo(1);
    }
    // The documents are held by plain pointers and removed in the destructor; a copy would remove
    // them a second time.
    RandomLinks(const RandomLinks&) = delete;
    ~RandomLinks()
    {
        for (const Part& part : OpenParts()) QarDocumentServices::Remove(part.document);
    }

    // Empty when all formulas have followed.
    std::string Step()
    {
        // The weights add up to 93, so about 20 of 93 steps set a value. Open weighs twice as much
        // as Close, which keeps most parts open. Where a name is overloaded, the type of change
        // selects the version without parameters.
        static const struct {
            int weight;
            void (RandomLinks::*change)();
        } changes[] = {
            {20, &RandomLinks::ChangeValue}, {3, &RandomLinks::AddLength},    {8, &RandomLinks::AddFormula},
            {4, &RandomLinks::Modify},       {4, &RandomLinks::Replace},      {2, &RandomLinks::Copy},
            {4, &RandomLinks::Switch},       {4, &RandomLinks::Rename},       {3, &RandomLinks::DeletePublication},
            {4, &RandomLinks::Publish},      {2, &RandomLinks::DeleteLength}, {3, &RandomLinks::DeleteRelation},
            {8, &RandomLinks::Undo},         {4, &RandomLinks::Redo},         {3, &RandomLinks::Reopen},
            {2, &RandomLinks::Close},        {4, &RandomLinks::Open},         {2, &RandomLinks::RenameLength},
            {4, &RandomLinks::AddRule},      {3, &RandomLinks::AddCheck},     {2, &RandomLinks::UndoInPlane},
        };
        const QarErrorScope refusals(QarErrorScope::Forget);
        const auto& [weight, change] = ChooseByWeight(changes, random_);
        // A refused change is a valid outcome: it is noted, and the checks below still run, so a
        // refusal must leave everything consistent. Other exceptions leave Step.
        try {
            (this->*change)();
        } catch (const QarError::ThrowSmartPtr& error) {
            Note("refused: " + Plain(error->GetNLSMessage()));
        }
        // Closed after refused changes as well, so that a later undo takes back the changes of one
        // step and doesn't merge them with the next.
        for (const Part& part : OpenParts()) part.document->CloseUndoStep();
        plane_.Get().CloseUndoStep();
        return Faults();
    }
    const std::string& Steps() const { return steps_; }
    // Restarts the random numbers alone; the parts, the name counter and the notes stay as they
    // are.
    void ChooseFrom(unsigned seed) { random_.seed(seed); }

  private:
    struct Part {
        const char* file;                // and the name of its product, at first
        QarDocument* document = nullptr; // while it is open

        // Needs an open part, since document is null while the part is closed.
        QarIParmPublisher_var Root() const { return document->GetLiteralsRoot(); }
        std::vector<Feature> Children(const char* interfaceName) const
        {
            QarListValQarISpecObject_var children;
            Root()->GetDirectChildren(interfaceName, children);
            return {children.begin(), children.end()};
        }
    };

    // Null when there is none.
    Feature Any(const std::vector<Feature>& features)
    {
        // The empty case comes first because Below(0) would have no number to choose.
        return features.empty() ? Feature() : features[Below(static_cast<int>(features.size()))];
    }
    void Note(const std::string& step) { steps_ += step + "\n"; }
    // One counter serves all kinds, so no two names are alike. The constructor uses up L1 to L12,
    // four lengths for each of three parts, and the next formula would be F13.
    std::string NewName(const char* kind) { return kind + std::to_string(++number_); }

    // What there is

    std::vector<std::reference_wrapper<const Part>> OpenParts() const
    {
        // Holds references rather than copies, because Candidates compares the addresses of parts
        // and Publish works out an index from them.
        std::vector<std::reference_wrapper<const Part>> open;
        std::ranges::copy_if(parts_, std::back_inserter(open), &Part::document);
        return open;
    }
    Part& AnyPart()
    {
        // Draws again until it hits an open part, so it ends only if there is one; Close therefore
        // leaves the last part open.
        Part& part = parts_[Below(std::size(parts_))];
        return part.document ? part : AnyPart();
    }
    Feature AnyLength() { return Any(AnyPart().Children("QarIZebParm")); }
    Feature AnyRelation() { return Any(AnyPart().Children("QarIZebRelation")); }
    std::vector<Feature> Products() const
    {
        std::vector<Feature> all;
        for (const QarosProduct_var& product : QarosProductsOf(plane_.Root())) all.push_back(product);
        return all;
    }
    std::vector<Feature> Publications() const
    {
        std::vector<Feature> all;
        for (const Feature& product : Products())
            for (const QarosPublication_var& publication : QarosPublicationsOf(product)) all.push_back(publication);
        return all;
    }
    // Null when that was deleted.
    static QarIZebParm_var ShownBy(const QarBaseUnknown_var& publication)
    {
        // The status isn't needed: a failure shows as a null result.
        QarBaseUnknown_var shown;
        QarJuxServices::GetParameterFromPublication(shown, publication);
        return shown;
    }
    bool IsPublished(const QarIZebParm_var& length) const
    {
        return std::ranges::any_of(Publications(),
                                   [&](const Feature& publication) { return ShownBy(publication) == length; });
    }
    const Part& PartOf(const Feature& feature) const
    {
        // The feature must belong to an open part, as the result of the search is used without a
        // check for the end. Callers pass relations they took from open parts.
        return *std::ranges::find(parts_, QarILinkableObject_var(feature)->GetDocument(), &Part::document);
    }
    // What a text of the part can name: its own lengths, and what the others publish.
    QarListValQarBaseUnknown_var Candidates(const Part& part) const
    {
        QarListValQarBaseUnknown_var candidates;
        for (const Feature& length : part.Children("QarIZebParm")) candidates.Append(length);
        // Closed parts aren't skipped, because their products and publications remain in the
        // plane.
        for (std::size_t i = 0; i < std::size(parts_); ++i)
            if (&part != &parts_[i]) QarJuxServices::AddPublications(plane_.Root(), Products()[i], &candidates);
        return candidates;
    }
    static std::string TextOf(const Feature& formula)
    {
        return Plain(QarIZebRelationExp_var(formula)->Body(QarZeb::True, NULL_var));
    }
    static std::string NameOf(const QarIZebParm_var& parameter) { return Plain(parameter->Name()); }
    static bool IsCheck(const Feature& relation) { return !!QarIZebCheck_var(relation); }
    // What is neither a check nor a rule is treated as a formula. The text of a formula is the sum
    // alone, while that of a rule also names the output, as in L4 = L1 + L2.
    static bool IsRule(const Feature& relation)
    {
        return QarIZebRelation_var(relation)->Type() == QarZebContext::RelationExpPgType;
    }
    static QarIZebParm_var OutputOf(const QarIZebRelation_var& formula)
    {
        // Takes the parameter itself and not the one that represents a publication, so that Fault
        // can ask it which relation drives it. Lists count from 1.
        return formula->OutParameters()->Size() ? (*formula->OutParameters())[1] : QarBaseUnknown_var();
    }

    // Steps

    void ChangeValue()
    {
        const QarIZebParm_var length = AnyLength();
        // A driven length is left alone, because its value belongs to its relation.
        if (!length || length->Relation()) return;
        // Whole numbers add up without rounding, which lets Fault compare the results exactly.
        const int value = Below(100);
        Note("set " + NameOf(length) + " = " + std::to_string(value));
        length->Valuate(double(value));
    }
    void AddLength(const Part& part)
    {
        const std::string name = NewName("L");
        Note("add " + name + " to " + part.file);
        const QarIZebParmFactory_var factory = part.document->Containers().front();
        part.Root()->Append(factory->CreateLength(name.c_str(), Below(100)));
    }
    void AddLength() { AddLength(AnyPart()); }
    void DeleteLength()
    {
        const std::vector<Feature> lengths = AnyPart().Children("QarIZebParm");
        // Deletes only from three lengths up, so that two remain for the relations to work with.
        if (lengths.size() > 2) Delete(Any(lengths));
    }
    void DeleteRelation() { Delete(AnyRelation()); }
    void Delete(const Feature& feature)
    {
        if (!feature) return;
        // Null for a relation, whose name then has to come from the naming interface. The name is
        // read before the feature is removed.
        const QarIZebParm_var length = feature;
        Note("delete " + (length ? NameOf(length) : Plain(QarIZebNaming_var(feature)->Name())));
        feature->Remove(feature);
    }

    std::string AnySum(const QarListValQarBaseUnknown_var& candidates)
    {
        std::string sum;
        // Gives one to three terms: a draw of 2 runs through i = 2, 1, 0 and puts a plus after the
        // first two. The same length may come up twice. Sum depends on this separator.
        for (int i = Below(3); i >= 0; --i)
            sum += "`" + NameOf(candidates[1 + Below(candidates.Size())]) + (i ? "` + " : "`");
        return sum;
    }
    // Mostly one of its own.
    QarIZebParm_var AnyOutput(const Part& part, const QarListValQarBaseUnknown_var& candidates)
    {
        // Three draws out of four take an own length. The fourth takes any candidate, so a
        // relation can also drive a length that another part publishes.
        if (Below(4)) return Any(part.Children("QarIZebParm"));
        return candidates[1 + Below(candidates.Size())];
    }
    std::string AnyRuleText(const Part& part, const QarListValQarBaseUnknown_var& candidates)
    {
        return "`" + NameOf(AnyOutput(part, candidates)) + "` = " + AnySum(candidates);
    }
    std::string AnyCheckText(const QarListValQarBaseUnknown_var& candidates)
    {
        return AnySum(candidates) + " < " + AnySum(candidates);
    }
    void AddFormula()
    {
        const Part& part = AnyPart();
        QarListValQarBaseUnknown_var candidates = Candidates(part);
        // Nothing here rules out an output that is driven already or stands in its own sum; if the
        // engine refuses it, Step notes that.
        const QarIZebParm_var output = AnyOutput(part, candidates);
        const std::string text = AnySum(candidates), name = NewName("F");
        // Noted before the formula is created, so that the notes show what was tried even if it is
        // refused.
        Note("formula " + name + " in " + part.file + ": " + NameOf(output) + " = " + text);
        const QarIZebRelationFactory_var factory = part.document->Containers().front();
        part.Root()->Append(
            factory->CreateFormula(name.c_str(), "", "", output, &candidates, text.c_str(), part.Root(), QarZeb::True));
    }
    void AddRule()
    {
        const Part& part = AnyPart();
        QarListValQarBaseUnknown_var candidates = Candidates(part);
        // No output is passed to the factory for a rule, as the text itself says what is assigned.
        const std::string text = AnyRuleText(part, candidates), name = NewName("R");
        Note("rule " + name + " in " + part.file + ": " + text);
        const QarIZebRelationFactory_var factory = part.document->Containers().front();
        part.Root()->Append(
            factory->CreateProgram(name.c_str(), "", "", &candidates, text.c_str(), part.Root(), QarZeb::True));
    }
    void AddCheck()
    {
        const Part& part = AnyPart();
        QarListValQarBaseUnknown_var candidates = Candidates(part);
        const std::string text = AnyCheckText(candidates), name = NewName("C");
        Note("check " + name + " in " + part.file + ": " + text);
        const QarIZebRelationFactory_var factory = part.document->Containers().front();
        part.Root()->Append(
            factory->CreateCheck(name.c_str(), "", "", &candidates, text.c_str(), part.Root(), QarZeb::True));
    }
    void Modify()
    {
        const QarIZebRelationExp_var relation = AnyRelation();
        if (!relation) return;
        const Part& part = PartOf(relation);
        QarListValQarBaseUnknown_var candidates = Candidates(part);
        // The new text must have the form of the relation's kind, since a check needs a comparison
        // and a rule an assignment.
        const std::string text = IsCheck(relation)  ? AnyCheckText(candidates)
                                 : IsRule(relation) ? AnyRuleText(part, candidates)
                                                    : AnySum(candidates);
        Note("modify " + Plain(relation->Name()) + ": " + text);
        relation->Modify(&candidates, text.c_str(), part.Root(), QarZeb::True);
        // A relation that was switched off is on after this, and Fault then judges its value
        // again.
        relation->Activate();
    }
    void Replace()
    {
        const QarIZebRelation_var formula = AnyRelation();
        if (!formula || !formula->InParameters()->Size()) return;
        // Inputs are taken with their publications, so that a linked input is replaced as the link
        // it is and not as the length behind it.
        const QarListValQarBaseUnknown_var candidates = Candidates(PartOf(formula)),
                                           inputs = *formula->InParametersAndPubs();
        const QarIZebParm_var old = inputs[1 + Below(inputs.Size())], next = candidates[1 + Below(candidates.Size())];
        Note("replace " + NameOf(old) + " by " + NameOf(next) + " in " + Plain(formula->Name()));
        formula->Replace(old, next);
    }
    void Copy()
    {
        const QarIZebRelation_var formula = AnyRelation();
        if (!formula) return;
        Note("copy " + Plain(formula->Name()));
        const Part& part = PartOf(formula);
        part.Root()->Append(QarIZebRelationFactory_var(part.document->Containers().front())->Copy(formula));
    }
    void Switch()
    {
        const QarIZebRelation_var formula = AnyRelation();
        if (!formula) return;
        Note("switch " + Plain(formula->Name()));
        formula->IsActivated() ? formula->Desactivate() : formula->Activate();
    }

    void Rename()
    {
        // Publications and products are both steps in the name of a linked parameter, so renaming
        // either must show up in the texts of the relations.
        std::vector<Feature> all = Publications();
        for (const Feature& product : Products()) all.push_back(product);
        const Feature renamed = Any(all);
        const std::string name = NewName("N");
        Note("rename " + Plain(renamed->GetName()) + " to " + name);
        ProductStructure::Rename(renamed, name.c_str());
    }
    void RenameLength()
    {
        const QarIZebParm_var length = AnyLength();
        if (!length) return;
        const std::string name = NewName("M");
        Note("rename " + NameOf(length) + " to " + name);
        length->Rename(name.c_str());
    }
    void Publish()
    {
        const Part& part = AnyPart();
        const Feature length = Any(part.Children("QarIZebParm"));
        // A length that is published already gets no second publication here.
        if (!length || IsPublished(length)) return;
        // The name of a deleted publication is used again, once, so that relations whose text
        // still names it can find it back.
        const std::string name = gone_.empty() ? NewName("P") : gone_;
        gone_.clear();
        Note("publish " + NameOf(length) + " as " + name);
        // The distance from the start of the array is the index of the part, and so that of its
        // product.
        plane_.Publish(Products()[&part - parts_], name.c_str(), length);
        Reconnect();
    }
    // Publications are there that were missing.
    void Reconnect() const
    {
        // The list also contains rules and checks, and closed parts are left out because they have
        // no document to search.
        for (const Part& part : OpenParts())
            for (const Feature& formula : part.Children("QarIZebRelation"))
                QarIPublicationImpacts_var(formula)->Reconnect();
    }
    void DeletePublication()
    {
        const Feature publication = Any(Publications());
        if (!publication) return;
        // Read before the deletion and kept, so that Publish can bring the name back.
        gone_ = Plain(publication->GetName());
        Note("delete publication " + gone_);
        ProductStructure::Delete(publication);
    }

    void Undo()
    {
        const Part& part = AnyPart();
        if (!part.document->Undo()) return;
        Note("undo in " + std::string(part.file));
    }
    void Redo()
    {
        const Part& part = AnyPart();
        if (!part.document->Redo()) return;
        Note("redo in " + std::string(part.file));
    }
    void UndoInPlane()
    {
        Note("undo in the plane");
        if (!plane_.Undo()) return;
        // Keeping the name could make Publish use it a second time beside the restored
        // publication.
        gone_.clear(); // it may be back
        Reconnect();
    }

    void Save(const Part& part) { QarDocumentServices::SaveAs(part.document, folder_.Path(part.file)); }
    // The pointer is cleared before the document is removed, so the part already counts as closed
    // while Remove runs.
    void Close(Part& part) { QarDocumentServices::Remove(std::exchange(part.document, nullptr)); }
    void Open(Part& part)
    {
        part.document = QarDocumentServices::Open(folder_.Path(part.file));
        // Switched on for the newly opened document, as the constructor did for the first one.
        part.document->EnableUndo(1);
    }
    // The others live on without it.
    void Close()
    {
        // The last open part stays, or AnyPart would go on drawing without end.
        if (OpenParts().size() == 1) return;
        Part& part = AnyPart();
        Note("close " + std::string(part.file));
        Save(part);
        Close(part);
    }
    void Open()
    {
        // Opens the first closed part it meets and returns; with all parts open it does nothing.
        for (Part& part : parts_) {
            if (part.document) continue;
            Note("open " + std::string(part.file));
            return Open(part);
        }
    }
    void Reopen()
    {
        // All open parts and the plane are saved before anything is closed, so that what is opened
        // again comes from the same state.
        for (const Part& part : OpenParts()) Save(part);
        const QarUnicodeString plane = folder_.Path("plane");
        QarDocumentServices::SaveAs(&plane_.Get(), plane);
        // The bits of which select positions in an order that begins at first. With which = 5 and
        // first = 1 the order is Hull, Tail, Wing; bits 0 and 2 are set, so Hull and then Wing are
        // closed and Tail stays open.
        const int which = Below(1 << std::size(parts_)), first = Below(std::size(parts_));
        const bool isPlaneClosed = Below(2);
        Note("open again " + std::to_string(which) + ", first " + std::to_string(first) +
             (isPlaneClosed ? ", with the plane" : ""));
        const auto order = [&](int i) -> Part& { return parts_[(first + i) % std::size(parts_)]; };
        for (int i = 0; i < 3; ++i)
            if (Part& part = order(i); which & 1 << i && part.document) Close(part);
        if (isPlaneClosed) {
            plane_.Reopen(plane);
            plane_.Get().EnableUndo(1);
        }
        // Also opens parts that an earlier Close left closed, so all three are open afterwards.
        for (Part& part : parts_)
            if (!part.document) Open(part);
        // Has to come after the parts are opened, because Reconnect visits open parts only.
        if (isPlaneClosed) Reconnect();
    }

    // What holds after each step

    using Lengths = std::map<std::string, QarIZebParm_var>;

    std::string Faults() const
    {
        std::string faults;
        // Pairs of displayed relation and publication name: links is read from the texts, recorded
        // from the inverse links. Both must be equal, and each difference is reported in its own
        // direction.
        std::set<std::pair<std::string, std::string>> links, recorded; // relations and publications
        for (const Part& part : OpenParts()) {
            Lengths known;
            // Built anew for each part, since what a text can name depends on the part. Names of
            // deleted lengths are missing from it.
            for (const QarIZebParm_var candidate : Candidates(part)) known[NameOf(candidate)] = candidate;
            for (const Feature& relation : part.Children("QarIZebRelation")) {
                faults += Fault(relation, known);
                // Names contain no blanks, so the text falls apart into names and signs. A known
                // word with a backslash is a linked parameter, and what follows the last backslash
                // is its publication: Wing\P14 gives P14. An output counts as well.
                std::istringstream text(Shown(relation));
                for (std::string word; text >> word;)
                    if (const std::size_t last = word.rfind('\\'); last != word.npos && known.contains(word))
                        links.emplace(Shown(relation), word.substr(last + 1));
            }
        }
        for (const auto& [relation, publication, depth] : QarPrdTLObject::InverseLinks())
            if (ShownBy(publication)) recorded.emplace(Shown(relation), Plain(Feature(publication)->GetName()));
        for (const auto& [relation, publication] : links)
            if (!recorded.contains({relation, publication}))
                faults += relation + " won't hear of " + publication + "\n";
        for (const auto& [relation, publication] : recorded)
            if (!links.contains({relation, publication})) faults += relation + " still hears of " + publication + "\n";
        return faults.empty() ? faults : faults + State();
    }
    std::string State() const
    {
        std::string state;
        for (const Part& part : OpenParts())
            for (const Feature& formula : part.Children("QarIZebRelation"))
                state += (QarIZebRelation_var(formula)->IsActivated() ? "on: " : "off: ") + Shown(formula) + "\n";
        return state;
    }
    static std::string Shown(const Feature& relation)
    {
        const std::string name = Plain(QarIZebNaming_var(relation)->Name()) + ": ";
        if (IsCheck(relation) || IsRule(relation)) return name + TextOf(relation);
        // A formula's text lacks its output, so that is put in front, under the name of its
        // publication where it is linked.
        const QarListValQarBaseUnknown_var& outputs = *QarIZebRelation_var(relation)->OutParametersAndPubs();
        return name + (outputs.Size() ? NameOf(outputs[1]) : "nothing") + " = " + TextOf(relation);
    }
    // Null when a length of the sum isn't there, or has no value.
    static std::optional<double> Sum(std::string_view text, const Lengths& known)
    {
        constexpr std::string_view plus = " + ";
        double sum = 0;
        // Cuts off one term per round. In L1 + L2 the plus is found at 2, so L1 is added and 5
        // characters are removed; no plus follows, L2 is added and the loop ends.
        for (std::size_t end = 0; end != text.npos; text.remove_prefix(end == text.npos ? 0 : end + plus.size())) {
            end = text.find(plus);
            const auto found = known.find(std::string(text.substr(0, end)));
            if (found == known.end() || !found->second->IsSet()) return {};
            sum += found->second->Value()->AsReal();
        }
        return sum;
    }
    static std::string Fault(const QarIZebRelation_var& relation, const Lengths& known)
    {
        const std::string text = TextOf(relation);
        const bool isActive = relation->IsActivated();
        if (const QarIZebCheck_var check = relation) {
            const std::size_t end = text.find(" < ");
            const auto left = Sum(text.substr(0, end), known), right = Sum(text.substr(end + 3), known);
            // A check that is off or lacks a value on either side isn't judged, as nothing says
            // what its result should be.
            if (!isActive || !left || !right) return {};
            const bool holds = check->GetResultParameter()->Value()->AsBoolean();
            return holds == (*left < *right) ? "" : Shown(relation) + (holds ? " holds\n" : " doesn't hold\n");
        }
        const QarIZebParm_var output = OutputOf(relation);
        if (!output) return {};
        // Checked even when the sum can't be worked out: an active relation must be the one that
        // drives its output, and an inactive one must not be.
        const bool drives = output->Relation() == relation;
        if (drives != isActive) return Shown(relation) + (drives ? " still" : " doesn't") + " drive its output\n";
        // For a rule the sum starts after the equals sign: in L4 = L1 + L2 that is found at 2, and
        // the sum begins at 5.
        const auto sum = Sum(IsRule(relation) ? text.substr(text.find(" = ") + 3) : text, known);
        // With an input missing or the relation off, the output has no value that could be
        // expected.
        if (!sum || !isActive) return {};
        const double given = output->Value()->AsReal();
        return given == *sum
                   ? ""
                   : Shown(relation) + " gives " + std::to_string(given) + " for " + std::to_string(*sum) + "\n";
    }

    // Declared first and so destroyed last, which keeps the folder until plane_ is gone.
    const TestFolder folder_;
    ProductStructure plane_{"Plane"};
    // The file name stays the same when the product is renamed, so saving and opening still find
    // the part.
    Part parts_[3] = {{"Wing"}, {"Hull"}, {"Tail"}};
    int number_ = 0;
    std::string gone_; // a publication that may come back
    std::string steps_;
};
} // namespace

// The runner gets the type alone, so it works through the public members: the constructor with a
// seed, Step, Steps and ChooseFrom.
TEST(RandomLinks, AreFollowed) { RunRandomSeries<RandomLinks>({8, 50}, {200, 300}); }
