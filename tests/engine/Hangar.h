/*
 * Keeps documents by name in one map, from which every access starts, and makes relations in them
 * from texts. The constructor makes three documents and a length in each. Relations find what
 * their text may name through Candidates, which looks at the documents as they are at that moment,
 * so parameters, lists and laws have to be added before the relation that reads them. Close leaves
 * a null entry and Open fills it again from the file in the test folder, so Save has to come
 * before that.
 */
#pragma once

#include "QarDocumentServices.h"
#include "QarIList.h"
#include "QarIParmPublisher.h"
#include "QarIZebCheck.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebChildParameter.h"
#include "QarZebValueServices.h"
#include "ShownBoxes.h"
#include "SumRelation.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <map>

// The plane reads the width of the wing and the length of the body.
class Hangar : public TestFolder
{
  public:
    using Parameters = QarListValQarBaseUnknown_var;

    // Only the body can undo from the start. Width and Length begin with 0.001 and 0.002, so the
    // default text of AddFormula gives 0.003.
    explicit Hangar(const char* typeOfPlane, const char* typeOfWing = "QarPart")
    {
        New("plane", typeOfPlane);
        New("wing", typeOfWing);
        New("body").EnableUndo(1);
        MakeLength(*documents_["wing"], "Width", 0.001);
        MakeLength(*documents_["body"], "Length", 0.002);
        MakeLength(*documents_["plane"], "Sum", 0);
    }
    ~Hangar()
    {
        // Closed documents are still in the map, as null.
        for (const auto& [name, document] : documents_)
            if (document) QarDocumentServices::Remove(document);
    }

    QarDocument& New(const std::string& name, const char* type = "QarPart")
    {
        return *(documents_[name] = QarDocumentServices::New(type));
    }
    QarDocument& Get(const std::string& name) { return *documents_[name]; }
    // Null while the document is closed. An unknown name adds a null entry, which the destructor
    // skips.
    QarIZebParm_var Find(const std::string& document, const char* name)
    {
        const QarDocument* open = documents_[document];
        return open ? QarZebFindChild(open->Root(), name, IID_QarIZebParm) : NULL_var;
    }
    QarIZebParm_var Width() { return Find("wing", "Width"); }
    QarIZebParm_var Length() { return Find("body", "Length"); }
    QarIZebParm_var Sum() { return Find("plane", "Sum"); }

    // The new document doesn't get undo here, not even the body.
    void Open(const std::string& name) { documents_[name] = QarDocumentServices::Open(Path(name.c_str())); }
    // The entry is null before the removal begins, so a lookup while the document closes doesn't
    // reach it.
    void Close(const std::string& name) { QarDocumentServices::Remove(std::exchange(documents_[name], nullptr)); }
    void Save(const std::string& name)
    {
        EXPECT_EQ(QarDocumentServices::SaveAs(documents_[name], Path(name.c_str())), S_OK);
    }

    QarIZebRelationFactory_var Factory() { return Get("plane").Containers().front(); }
    QarIParmPublisher_var Root() { return Get("plane").GetLiteralsRoot(); }
    // What the text of a relation may name: from the wing and the body just the parameters listed
    // here, from the plane all direct ones, and the laws of plane and wing. Whatever is closed or
    // absent is left out.
    Parameters Candidates()
    {
        Parameters all;
        for (const QarIZebParm_var& other : {Width(), Length(), Find("wing", "Sizes")})
            if (other) all.Append(other);
        const auto add = [&](const std::string& document, const char* interfaceName) {
            QarListValQarISpecObject_var own;
            if (documents_[document]) documents_[document]->GetLiteralsRoot()->GetDirectChildren(interfaceName, own);
            for (const QarISpecObject_var& object : own) {
                QarIZebParm_var parameter;
                // A law goes into the list as the parameter that stands for it.
                QarZebRelation::ParameterFromSpec(object, parameter);
                all.Append(parameter);
            }
        };
        add("plane", "QarIZebParm");
        for (const char* document : {"plane", "wing"}) add(document, "QarIZebLaw");
        return all;
    }
    void AddFormula(const char* body = "Width + Length")
    {
        Parameters candidates = Candidates();
        Root()->Append(Factory()->CreateFormula("", "", "", Sum(), &candidates, body, Root(), QarZeb::True));
    }
    QarISpecObject_var AddRule(const char* body)
    {
        Parameters candidates = Candidates();
        const QarISpecObject_var rule = Factory()->CreateProgram("", "", "", &candidates, body, Root(), QarZeb::True);
        Root()->Append(rule);
        return rule;
    }
    // With the Width.
    void AddListToWing()
    {
        const QarIZebParmFactory_var factory = Get("wing").Containers().front();
        const QarIList_var sizes = factory->CreateParm(QarParmDictionary::ListType, "Sizes");
        Get("wing").GetLiteralsRoot()->Append(sizes);
        const QarIZebParm_var width = Width();
        // The list gets the parameter Width itself as its first item, not a number read from it.
        sizes->InsertItem(1, width);
    }
    // A list of the plane, to which the rule appends.
    void AddFilledList(const char* rule)
    {
        const QarIZebParmFactory_var factory = Factory();
        // The list has to be below the root before AddRule collects the candidates, or the text
        // couldn't name it.
        Root()->Append(factory->CreateParm(QarParmDictionary::ListType, "Counts"));
        AddRule(rule);
    }
    int CountAppended() { return QarIList_var(Find("plane", "Counts"))->GetSize(); }
    // Computes the Value from the Place.
    QarIZebRelation_var AddLaw(const char* body, const char* document = "plane")
    {
        const QarIParmPublisher_var root = Get(document).GetLiteralsRoot();
        const QarIZebRelationFactory_var factory = root->GetContainer();
        // Braces evaluate from left to right, so Place is made before Value and the formal
        // parameters keep that order.
        Parameters formal{MakeLength(Get(document), "Place", 0.001), MakeLength(Get(document), "Value", 0)};
        Parameters candidates = Candidates();
        // Candidates takes only certain names from the wing, so a law there would miss its own
        // Place and Value without this.
        for (const QarBaseUnknown_var& parameter : formal) candidates.Append(parameter);
        const QarIZebRelation_var law = factory->CreateLaw("", "", "", &candidates, &formal, body, root, QarZeb::True);
        root->Append(law);
        return law;
    }
    // The result of the plane's first check if there is one, otherwise the Sum. The list counts
    // from 1.
    QarIZebParm_var Result()
    {
        QarListValQarISpecObject_var checks;
        Root()->GetDirectChildren(QarIZebCheck::ClassName(), checks);
        return checks.Size() ? QarIZebCheck_var(checks[1])->GetResultParameter() : Sum();
    }
    QarUnicodeString Shown() { return Result()->Show(); }

  private:
    std::map<std::string, QarDocument*> documents_;
};

// What the user is shown since the last call.
inline std::string Told(ShownBoxes& user)
{
    // Messages that are held back have to come out first, or they would be told by the next call
    // instead. The exchange empties the text for that call.
    QarZebValueServices::ShowDelayedMessages();
    return std::exchange(user.text, "").CastToCharPtr();
}
