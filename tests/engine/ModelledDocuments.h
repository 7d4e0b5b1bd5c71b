/*
 * Runs each step twice, on real documents and on the Expected model, and collects every difference
 * as text. A step notes itself, changes the document, changes the model the same way and ends with
 * CheckAll, which the derived series defines. The series first makes parameters and relations,
 * then calls Begin, then passes its steps to Try, which returns the faults found so far. Documents
 * are numbers from 0; the number selects the letter, the file and the entry in open_, which is
 * null exactly while the document is closed.
 */
#pragma once

#include "QarDocumentServices.h"
#include "QarError.h"
#include "QarIParmPublisher.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarParmDictionary.h"
#include "QarZebChildParameter.h"
#include "QarZebValueServices.h"
#include "RandomSeries.h"
#include "ShownBoxes.h"
#include "TestFolder.h"

#include <array>
#include <string>
#include <vector>

// Documents that a random series changes as their users do, beside a plain model of what these expect. The series
// chooses the steps, makes the relations, and tells what must hold after each call.
template <class Expected, int count>
class ModelledDocuments : protected RandomChoices
{
  public:
    ModelledDocuments(const ModelledDocuments&) = delete;

    // Restarts the choices for the same documents. What is a product was drawn in the constructor
    // and stays.
    void ChooseFrom(unsigned seed) { random_.seed(seed); }
    const std::string& Steps() const { return steps_; }

  protected:
    using Place = typename Expected::Place; // a document and one of its parameters
    using Parameter = decltype(Place::parameter);
    using Names = std::array<const char*, Expected::parameters>; // behind the letter of the document

    // `areProducts` chooses that for each document, by the function that it is given.
    template <class Choice>
    ModelledDocuments(unsigned seed, const Names& names, Choice areProducts)
        : RandomChoices(seed), names_(names), expected_(areProducts([this](int end) { return Below(end); }))
    {
        // The model exists by now and decides the type of each document.
        for (int document = 0; document < count; ++document)
            open_[document] = QarDocumentServices::New(expected_.IsProduct(document) ? "QarProduct" : "QarPart");
    }
    virtual ~ModelledDocuments()
    {
        for (QarDocument* document : open_)
            if (document) QarDocumentServices::Remove(document);
        // Needs user_, which lives until this body has ended.
        QarZebValueServices::ShowDelayedMessages(); // the next series has its own
    }

    virtual void CheckAll() = 0;
    // What the relation at that place computes.
    virtual Place OutputOf(Place place) const { return place; }

    // Called once all is made. Undo begins here.
    void Begin()
    {
        for (const int document : OpenDocuments()) Save(document); // so that each file knows where the others are
        // With a and b, the first pass saves a while b has no file yet. The second pass writes a
        // again when both have one.
        for (const int document : OpenDocuments()) {
            Save(document);
            open_[document]->EnableUndo(1);
            // Undo and model are set as in OpenOne, so a document starts the same way whether it
            // was just made or opened later.
            expected_.Open(document);
        }
        // Making and saving are left out of the report, which starts with the types of the
        // documents instead.
        steps_.clear();
        for (const int document : OpenDocuments())
            if (expected_.IsProduct(document)) Note(Letter(document) + std::string(" is a product"));
    }
    // Empty when all is as it should be.
    template <class Change>
    std::string Try(Change change)
    {
        // Only errors of the kernel become faults; other exceptions pass through. After one, the
        // rest of the change is skipped, so document and model may differ from then on.
        try {
            change();
        } catch (const QarError::ThrowSmartPtr& error) {
            fault_ += std::string("raised: ") + error->GetNLSMessage().CastToCharPtr() + "\n";
        }
        // Faults are never cleared here, so after the first one every later call returns text too.
        return fault_.empty() ? fault_ : fault_ + Texts();
    }

    void Note(const std::string& step) { steps_ += step + "\n"; }
    // 0 gives a, 2 gives c.
    static char Letter(int document) { return static_cast<char>('a' + document); }
    std::string NameOf(Place place) const
    {
        // With "Width" as the first name, document 1 and parameter 0 give "bWidth".
        const auto [document, parameter] = place;
        return Letter(document) + std::string(names_[parameter]);
    }
    // RelationAt searches by this name, so the series has to give it to the relations it makes.
    std::string RelationName(Place place) const { return "for " + NameOf(place); }

    // What there is

    std::vector<int> DocumentsThat(bool areOpen) const
    {
        std::vector<int> found;
        for (int document = 0; document < count; ++document)
            if (expected_.IsOpen(document) == areOpen) found.push_back(document);
        return found;
    }
    std::vector<int> OpenDocuments() const { return DocumentsThat(true); }
    template <class Condition>
    std::vector<Place> PlacesThat(Condition condition) const
    {
        // Filled document by document in a fixed order, so that the same seed picks the same place
        // again.
        std::vector<Place> found;
        for (const int document : OpenDocuments())
            for (int parameter = 0; parameter < Expected::parameters; ++parameter)
                if (const Place place{document, Parameter(parameter)}; condition(place)) found.push_back(place);
        return found;
    }
    std::vector<Place> Computed() const
    {
        return PlacesThat([&](Place place) { return expected_.IsComputed(place); });
    }
    // Only for open documents, as the pointer is followed without a test. This holds for all that
    // is looked up by place.
    QarDocument& DocumentOf(Place place) const
    {
        const auto [document, parameter] = place;
        return *open_[document];
    }
    QarIParmPublisher_var RootOf(Place place) const { return DocumentOf(place).GetLiteralsRoot(); }
    QarIZebParm_var ParameterAt(Place place) const
    {
        return QarZebFindChildParameter(RootOf(place), NameOf(place).c_str());
    }
    QarIZebRelation_var RelationAt(Place place) const
    {
        return QarZebFindChild(RootOf(place), RelationName(place).c_str(), IID_QarIZebRelation);
    }

    // Parameters and relations

    void Make(Place place, bool isList)
    {
        // A list draws no number, and the model gets 0 for it.
        const int value = isList ? 0 : 1 + Below(99);
        Note("make " + NameOf(place) + (isList ? "" : " = " + std::to_string(value)));
        const QarIZebParmFactory_var factory = DocumentOf(place).Containers().front();
        const QarUnicodeString name = NameOf(place).c_str();
        RootOf(place)->Append(isList ? factory->CreateParm(QarParmDictionary::ListType, name)
                                     : factory->CreateLength(name, value));
        expected_.Make(place, value);
    }
    void DeleteRelation(Place place)
    {
        Note("delete what computes " + NameOf(place));
        const QarISpecObject_var relation = RelationAt(place);
        // The place must have a relation, as those from Computed do in the model.
        relation->Remove(relation);
        expected_.DeleteRelation(place);
        CheckAll();
    }

    // Steps of documents

    void TakeBack(const char* what, int (QarDocument::*take)(), bool (Expected::*expect)(int document))
    {
        // One method serves for any pair of functions that take back a step, one of the document
        // and one of the model. Both tell whether there was a step.
        const int document = Any(OpenDocuments());
        Note(what + std::string(" in ") + Letter(document));
        const bool isTaken = (open_[document]->*take)();
        // The model takes its step inside this condition, so the call has to stay even if the
        // comparison changes.
        if (isTaken != (expected_.*expect)(document))
            fault_ += isTaken ? "it has taken back a step\n" : "there was no step\n";
        CheckAll();
    }
    void DropStepOfOne()
    {
        const int document = Any(OpenDocuments());
        Note(std::string("drop the step in ") + Letter(document));
        open_[document]->DropUndoStep();
        expected_.DropStep(document);
        CheckAll();
    }
    void EndStep()
    {
        // Every document closes its step before CheckAll looks at them, since one change may reach
        // several documents. A document with a step that the model lacks has recorded something
        // its user didn't do.
        for (const int document : OpenDocuments()) {
            const bool isStep = open_[document]->CloseUndoStep();
            if (isStep != expected_.EndStep(document))
                fault_ += Letter(document) +
                          std::string(isStep ? " has a step that its user hasn't made\n" : " has no step\n");
        }
        CheckAll();
    }
    // Neither notes a step nor calls CheckAll, so an implementation of CheckAll may use it.
    void CheckSteps(int document)
    {
        const std::size_t steps = open_[document]->UndoSteps(), expected = expected_.UndoSteps(document);
        if (steps != expected)
            fault_ += Letter(document) + std::string(" has ") + std::to_string(steps) + " steps instead of " +
                      std::to_string(expected) + "\n";
    }

    // Files

    QarUnicodeString FileOf(int document) const { return folder_.Path(std::string(1, Letter(document)).c_str()); }
    void Save(int document)
    {
        Note(std::string("save ") + Letter(document));
        if (QarDocumentServices::SaveAs(open_[document], FileOf(document)) != S_OK) fault_ += "it can't be saved\n";
        expected_.Save(document);
        CheckAll();
    }
    void SaveOne()
    {
        // Any needs something to choose from.
        if (!OpenDocuments().empty()) Save(Any(OpenDocuments()));
    }
    void Close(int document)
    {
        Note(std::string("close ") + Letter(document));
        // The entry is null before the removal starts, so nothing finds the document through open_
        // while it closes.
        QarDocumentServices::Remove(std::exchange(open_[document], nullptr));
        expected_.Close(document);
        CheckAll();
    }
    void OpenOne()
    {
        const std::vector<int> closed = DocumentsThat(false);
        if (closed.empty()) return;
        const int document = Any(closed);
        Note(std::string("open ") + Letter(document));
        // The file has to be saved before; Begin does that for the documents open at that time.
        open_[document] = QarDocumentServices::Open(FileOf(document));
        open_[document]->EnableUndo(1);
        expected_.Open(document);
        CheckAll();
    }

    // The texts that lead to the faults.
    std::string Texts() const
    {
        // Collects the relations behind a fault. If a fault names aThird, its text is added, for
        // example "aThird: aSecond + bOwn"; the search covers the added texts too, so aSecond is
        // now found and its relation follows. Going from the last parameter to the first makes one
        // pass enough where relations read only parameters before their own.
        std::string texts;
        for (int parameter = Expected::parameters; parameter--;)
            for (const int document : OpenDocuments()) {
                const Place place{document, Parameter(parameter)};
                const QarIZebRelationExp_var relation = RelationAt(place);
                // The search is for the output, since a relation may be kept at one place and
                // compute another.
                if (!relation || (fault_ + texts).find(NameOf(OutputOf(place))) == texts.npos) continue;
                texts += "  " + NameOf(place) + ": " + relation->Body(QarZeb::True, NULL_var).CastToCharPtr() + "\n";
            }
        return texts;
    }

    const TestFolder folder_;
    // Just a reference, so the array given to the constructor has to outlive this object.
    const Names& names_;
    ShownBoxes user_;
    Expected expected_;
    std::array<QarDocument*, count> open_ = {}; // null while it is closed
    std::string steps_, fault_;
};
