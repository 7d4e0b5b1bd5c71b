#include "QarDocumentServices.h"
#include "QarISpecAttribute.h"
#include "QarMetaClass.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <memory>
#include <random>

namespace
{
// Changes a document at random, as its users and the engine do.
class RandomSteps
{
  public:
    explicit RandomSteps(unsigned seed) : random_(seed)
    {
        startUp_->AddAttribute("size", TCReal);
        startUp_->AddAttribute("texts", TCList, TCText);
        startUp_->AddAttribute("inputs", TCList, TCReference, 1);
        startUp_->AddAttribute("outputs", TCList, TCReference, 2);
        startUp_->AddAttribute("parts", TCList, TCComponent);
        startUp_->AddAttribute("axis", TCComponent);
        document_->EnableUndo(1);
        for (int i = 0; i < 10; ++i) Make();
    }
    RandomSteps(const RandomSteps&) = delete;
    ~RandomSteps() { QarDocumentServices::Remove(document_); }

    QarDocument& Document() { return *document_; }

    // No step leaves the document as it was.
    void Step()
    {
        document_->Root()->SetDisplayName(QarUnicodeString::BuildFromNum(++number_, "%d"));
        for (int changes = Below(4); changes >= 0; --changes) Change();
        document_->CloseUndoStep();
    }

    // All that can be read of the document.
    std::string Text() const
    {
        std::string text;
        for (const QarISpecObject_var feature : Features()) {
            text += Name(feature) + " in " + Name(feature->GetFather()) + (feature->IsUpToDate() ? "" : " old");
            const QarISpecAttrAccess_var access = feature;
            const std::unique_ptr<QarListValQarBaseUnknown_var> attributes(feature->ListAttributes());
            for (const QarISpecAttribute_var attribute : *attributes) text += Text(access, attribute);
            text += "\n";
        }
        return text;
    }

  private:
    int Below(int end) { return std::uniform_int_distribution(0, end - 1)(random_); }

    static std::string Name(const QarISpecObject_var& feature)
    {
        return feature ? std::string(feature->GetDisplayName().CastToCharPtr()) : "-";
    }

    static std::string Text(const QarISpecAttrAccess_var& access, const QarISpecAttribute_var& attribute)
    {
        const QarISpecAttrKey_var key = attribute->GetKey();
        const int size = access->GetListSize(key);
        std::string text = " " + std::string(key->GetName().CastToCharPtr()) + std::to_string(attribute->GetQuality());
        for (int i = 1; i <= size; ++i)
            text += std::string(access->GetString(key, i).CastToCharPtr()) + "," +
                    std::to_string(access->GetReal(key, i)) + "," + Name(access->GetSpecObject(key, i)) + ";";
        return text;
    }

    QarListValQarBaseUnknown_var Features() const
    {
        QarListValQarBaseUnknown_var features;
        document_->Containers().front()->ListMembers("QarISpecObject", features);
        return features;
    }

    QarISpecObject_var Any()
    {
        const QarListValQarBaseUnknown_var features = Features();
        return features[2 + Below(features.Size() - 1)]; // the root feature stays
    }

    QarISpecObject_var Make()
    {
        const QarISpecObject_var source = Below(4) ? startUp_ : QarISpecObject_var(last_);
        const QarISpecObject_var made = (source ? source : startUp_)->Instanciate("", document_->Containers().front());
        made->SetName(QarUnicodeString::BuildFromNum(++number_, "%d"));
        last_ = made;
        return made;
    }

    void Change()
    {
        if (Features().Size() < 3) Make();
        const QarISpecObject_var feature = Any(), other = Any();
        const QarISpecAttrAccess_var access = feature;
        const auto key = [&](const char* name) { return access->GetKey(name); };
        const int place = Below(4);
        switch (Below(14)) {
        case 0:
            Make();
            break;
        case 1:
            if (Features().Size() > 3) feature->Remove(feature);
            break;
        case 2:
            feature->SetDisplayName(QarUnicodeString::BuildFromNum(++number_, "%d"));
            break;
        case 3:
            access->SetReal(key("size"), Below(1000));
            break;
        case 4:
            access->SetString(key("texts"), QarUnicodeString::BuildFromNum(Below(1000), "%x"), place);
            break;
        case 5:
            access->SetStrings(key("texts"), {"one", "two"});
            break;
        case 6:
        case 7:
            access->SetSpecObject(key("parts"), other, place);
            break;
        case 8:
            access->SetSpecObject(key("axis"), other);
            break;
        case 9:
            access->SetSpecObject(key(place ? "inputs" : "outputs"), other, place);
            break;
        case 10:
            access->MoveSpecObject(key("parts"), access->GetSpecObject(key("parts"), 1), place);
            break;
        case 11:
            access->RemoveElement(key(place ? "inputs" : "parts"), place);
            break;
        case 12:
            place ? void(feature->AddAttribute("own", TCInteger, 0, place)) : feature->RemoveAttribute("own");
            break;
        default:
            place ? feature->SetUpToDate(place % 2) : access->ClearValue(key("parts"));
        }
    }

    std::mt19937 random_;
    QarISpecObject_var startUp_ = QarMake<QarSpecObject>(QarMetaClass::Declare("TestThing", nullptr));
    QarDocument* document_ = QarDocumentServices::New("QarPart");
    QarISpecObject_var last_;
    int number_ = 0;
};
} // namespace

// QAR_LONG_TESTS makes it a long series.
TEST(Undo, GivesBackEachStateOfADocument)
{
    const int series = std::getenv("QAR_LONG_TESTS") ? 1000 : 10;
    for (int seed = 1; seed <= series; ++seed) {
        RandomSteps steps(seed);
        std::vector<std::string> states;
        std::mt19937 random(seed);
        QarDocument& document = steps.Document();
        std::vector<std::string> undone; // what can be done again, the nearest last
        document.CloseUndoStep();
        states.push_back(steps.Text());
        for (int i = 0; i < 300; ++i) {
            const unsigned choice = random() % 5;
            if (choice == 0 && states.size() > 1) {
                ASSERT_TRUE(document.Undo());
                undone.push_back(states.back());
                states.pop_back();
            } else if (choice == 1 && !undone.empty()) {
                ASSERT_TRUE(document.Redo());
                states.push_back(undone.back());
                undone.pop_back();
            } else {
                steps.Step();
                states.push_back(steps.Text());
                undone.clear();
            }
            ASSERT_EQ(steps.Text(), states.back()) << "seed " << seed << ", step " << i;
        }
    }
}
