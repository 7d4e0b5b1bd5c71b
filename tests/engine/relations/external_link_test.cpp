/*
 * Checks that a volatile external link answers from its two ends, a feature and a semantic link. A
 * stub plays the semantic link; it fails for questions such as the owner, so an S_OK there shows
 * that the link has found the answer by itself. The first test asks while both ends exist and
 * again when they are gone, the second one a link that never had any.
 */
#include "QarIDocId.h"
#include "QarISpecObject.h"
#include "QarZebVolatileExternalLink.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

namespace
{
// A semantic link as data management makes it: knows a shape and the document that it lies in.
class TestSemanticLink : public virtual QarIExternalLink, public virtual QarIExternalLinkValuate
{
    QAR_CLASS(TestSemanticLink, QarBaseUnknown, QarIExternalLink, QarIExternalLinkValuate)
  public:
    HRESULT GetOwner(QarBaseUnknown**) override { return E_FAIL; }
    HRESULT GetType(QarUnicodeString&) override { return E_FAIL; }
    // Option 2 gives the shape, others succeed with null, so the result shows whether the option
    // was passed on.
    HRESULT GetPointedElement(QarBaseUnknown** element, int option) override
    {
        *element = QarGive(option == 2 ? shape : QarBaseUnknown_var());
        return S_OK;
    }
    HRESULT GetPointingElement(QarBaseUnknown**) override { return E_FAIL; }
    HRESULT GetPointingAttribute(QarUnicodeString&) override { return E_FAIL; }
    HRESULT GetModelLink(_SEQUENCE_octet& name) override
    {
        name = _SEQUENCE_octet({'p'});
        return S_OK;
    }
    HRESULT VisuStatus(int&) override { return E_FAIL; }
    HRESULT GetRelayLink(QarIExternalLink**) override { return E_FAIL; }

    HRESULT AllowSetDocument(QarUnicodeString&) override { return E_FAIL; }
    // Accepts just the document that was set last. Until then the stored one is null, so a real
    // document is refused. The message is written in either case.
    HRESULT AcceptDocument(QarIDocId* given, QarUnicodeString& message) override
    {
        message = "Take another one.";
        return given == document ? S_OK : E_FAIL;
    }
    HRESULT SetDocument(QarIDocId* given) override
    {
        document = given;
        return S_OK;
    }

    QarBaseUnknown_var shape;
    QarIDocId_var document;
};

class TestDocId : public virtual QarIDocId
{
    QAR_CLASS(TestDocId, QarBaseUnknown, QarIDocId)
  public:
    QarBaseUnknown_var GetEnvironment() override { return NULL_var; }
    QarUnicodeString GetPath() override { return "Plate"; }
};

// What a question gives, and whether it was answered.
template <class Object = QarBaseUnknown, class Ask>
std::pair<HRESULT, QarBaseUnknown_var> Answer(Ask ask)
{
    // Needs the exact interface type, as a pointer to an interface pointer doesn't convert to one
    // for the base class.
    Object* object = nullptr;
    const HRESULT status = ask(&object);
    return {status, QarTake(object)};
}
} // namespace

TEST(ExternalLink, LeadsFromAFeatureToWhatItsSemanticLinkKnows)
{
    const QarISpecObject_var set = MakeStored("TestPart", nullptr, "Set"), shape = MakeStored("TestPart", nullptr, "S"),
                             list = AddChild(set, "parts", MakeStored("TestPart", nullptr, "List"));
    auto semantic = QarMake<TestSemanticLink>();
    semantic->shape = shape;
    const auto link = QarMake<QarZebVolatileExternalLink>(list, semantic);
    using Answered = std::pair<HRESULT, QarBaseUnknown_var>;
    // Each of these asks anew when it is called, so the same questions can be put before and after
    // the ends vanish.
    const auto owner = [&] { return Answer([&](QarBaseUnknown** object) { return link->GetOwner(object); }); };
    const auto from = [&] { return Answer([&](QarBaseUnknown** object) { return link->GetPointingElement(object); }); };
    const auto to = [&] { return Answer([&](QarBaseUnknown** object) { return link->GetPointedElement(object, 2); }); };
    const auto relay = [&] {
        return Answer<QarIExternalLink>([&](QarIExternalLink** object) { return link->GetRelayLink(object); });
    };
    // The owner is the set that holds the list.
    EXPECT_EQ(owner(), Answered(S_OK, set));
    EXPECT_EQ(from(), Answered(S_OK, list));
    EXPECT_EQ(to(), Answered(S_OK, shape));
    EXPECT_EQ(relay(), Answered(S_OK, semantic));
    _SEQUENCE_octet name;
    EXPECT_EQ(link->GetModelLink(name), S_OK);
    EXPECT_EQ(name.length(), 1u);

    const QarIDocId_var document = QarMake<TestDocId>();
    QarUnicodeString message;
    // The stub would refuse this, so the link allows it by itself. AcceptDocument is passed on,
    // together with its message.
    EXPECT_EQ(link->AllowSetDocument(message), S_OK);
    EXPECT_EQ(link->AcceptDocument(document, message), E_FAIL);
    EXPECT_EQ(message, "Take another one.");
    EXPECT_EQ(link->SetDocument(document), S_OK);
    EXPECT_EQ(link->AcceptDocument(document, message), S_OK);

    // The link keeps neither end alive. Without the list its owner can't be found, yet the
    // pointing element is still a success, with null. What needs the semantic link fails.
    set->Remove(list);
    semantic = NULL_var;
    EXPECT_EQ(owner(), Answered(E_FAIL, NULL_var));
    EXPECT_EQ(from(), Answered(S_OK, NULL_var));
    EXPECT_EQ(to(), Answered(E_FAIL, NULL_var));
    EXPECT_EQ(relay(), Answered(E_FAIL, NULL_var));
    EXPECT_EQ(link->GetModelLink(name), E_FAIL);
    EXPECT_EQ(link->SetDocument(document), E_FAIL);
}

TEST(ExternalLink, MayLeadNowhere)
{
    const auto link = QarMake<QarZebVolatileExternalLink>(NULL_var, NULL_var);
    QarBaseUnknown* object = nullptr;
    EXPECT_EQ(link->GetOwner(&object), E_FAIL);
    // Here even this fails, unlike for a link whose feature was removed later.
    EXPECT_EQ(link->GetPointingElement(&object), E_FAIL);
    EXPECT_EQ(link->GetPointedElement(&object, 0), E_FAIL);
    // Without a place for the answer the call has to fail instead of writing to it.
    EXPECT_EQ(link->GetPointedElement(nullptr, 0), E_FAIL);
    QarUnicodeString type;
    int status = 0;
    // Type and status need neither end.
    EXPECT_EQ(link->GetType(type), S_OK);
    EXPECT_EQ(link->VisuStatus(status), S_OK);
    EXPECT_EQ(type, "Knowledge");
    EXPECT_EQ(status, 1);
}
