#include "QarIOmiSet.h"
#include "QarISpecAttribute.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarJuxServices.h"
#include "QarZebSpecKeys.h"
#include "QarZebUsrFactory.h"
#include "TestDocument.h"

#include <gtest/gtest.h>

namespace
{
// Designates a parameter that may be out of reach.
class TestLink : public virtual QarIZebKnowledgeMorlanLink
{
    QAR_CLASS(TestLink, QarBaseUnknown, QarIZebKnowledgeMorlanLink)
  public:
    HRESULT GetParameter(QarBaseUnknown_var& object, int) override { return Give(target, object); }
    HRESULT GetHeldParameter(QarBaseUnknown_var& object) override { return Give(standIn, object); }
    void SetListener(const QarIZebKnowledgeMorlanLinkListener_var& told) override { listener = told; }

    QarBaseUnknown_var target, standIn;
    QarIZebKnowledgeMorlanLinkListener_var listener;

  private:
    // Writes the object even when it is null, so a failure also clears what the caller had.
    static HRESULT Give(const QarBaseUnknown_var& own, QarBaseUnknown_var& object)
    {
        object = own;
        return own ? S_OK : E_FAIL;
    }
};

QAR_EXTENSION(TestLink, "TestLink");

// Data management as the object's set of objects.
class TestCluster : public virtual QarIOmiSet, public virtual QarIZebKnowledgeMorlanLinkFactory
{
    QAR_CLASS(TestCluster, QarBaseUnknown, QarIOmiSet, QarIZebKnowledgeMorlanLinkFactory)
  public:
    // The caller gets a raw pointer, so it is handed a reference of its own.
    HRESULT GetAccess(QarBaseUnknown*& object) override
    {
        object = this;
        AddRef();
        return S_OK;
    }
    QarIOmiCluster* GetCluster() override { return nullptr; }
    // The direction becomes the name of the link, where a test can read it back: LinkInput gives
    // "input". The target is filled straight from the atom.
    HRESULT CreateLink(const QarUnicodeString&, const QarUnicodeString&, const QarUnicodeString&,
                       const QarIZebLinkableAtom_var& atom, const QarBaseUnknown_var&, int, QarZebAttrInOut direction,
                       QarIZebKnowledgeMorlanLink_var& link) override
    {
        link = last = MakeStored("TestLink", nullptr, direction == LinkInput ? "input" : "other");
        atom->getComponentObject(QarCast<TestLink>(link->GetImpl())->target);
        return S_OK;
    }
    // Shared by all clusters. It still tells which link was made last when the service returns
    // none.
    static inline QarIZebKnowledgeMorlanLink_var last;
};
// "TestListener" is on the list so that a volatile object, too, can make links.
QAR_EXTENSION(TestCluster, "TestManaged", "TestListener");

// Ignores what it is told. It serves as the listener to register, and as an object that makes
// links but can't store them.
class TestListener : public virtual QarIZebKnowledgeMorlanLinkListener
{
    QAR_CLASS(TestListener, QarBaseUnknown, QarIZebKnowledgeMorlanLinkListener)
  public:
    void OnLinkChanged(const QarIZebKnowledgeMorlanLink_var&) override {}
};
} // namespace

TEST(SemanticLink, GivesItsParameterOrTheStandIn)
{
    const QarIZebParm_var target = QarZebUsrFactory::Current()->CreateReal("", 1);
    const QarIZebParm_var standIn = QarZebUsrFactory::Current()->CreateReal("", 2);
    const QarIZebKnowledgeMorlanLinkListener_var listener = QarMake<TestListener>();
    const auto link = QarMake<TestLink>();
    const auto parameter = [&] { return QarJuxServices::getParmFromSemanticLink(link, listener); };

    link->target = target;
    link->standIn = standIn;
    EXPECT_EQ(parameter(), target);
    // A listener is registered only if the target is out of reach.
    EXPECT_FALSE(link->listener) << "nothing to wait for";
    link->target = NULL_var;
    EXPECT_EQ(parameter(), standIn);
    EXPECT_EQ(link->listener, listener);
    // A null listener must not wipe out the one that is already registered.
    EXPECT_EQ(QarJuxServices::getParmFromSemanticLink(link, NULL_var), standIn);
    EXPECT_EQ(link->listener, listener) << "stays";
    link->standIn = NULL_var;
    EXPECT_FALSE(parameter());

    // A parameter may be passed in place of a link and comes back as it is. An object that is
    // neither gives null, as does null itself.
    EXPECT_EQ(QarJuxServices::getParmFromSemanticLink(target, listener), target);
    EXPECT_FALSE(QarJuxServices::getParmFromSemanticLink(listener, listener));
    EXPECT_FALSE(QarJuxServices::getParmFromSemanticLink(NULL_var, NULL_var));
}

TEST(SemanticLink, BelongsToTheObjectThatGetsIt)
{
    constexpr auto input = QarIZebKnowledgeMorlanLinkFactory::LinkInput;
    const QarIZebParm_var target = QarZebUsrFactory::Current()->CreateReal("", 1);
    const QarIZebLinkableAtom_var atom = QarZebUsrFactory::Current()->CreateLinkableAtom(target);
    const QarISpecObject_var relation = MakeStored("TestManaged", nullptr, "");
    const QarISpecObject_var link = QarJuxServices::CreateSemanticLink(relation, atom, input);
    ASSERT_TRUE(link);
    EXPECT_EQ(link->GetName(), "input");
    EXPECT_EQ(QarJuxServices::getParmFromSemanticLink(link, NULL_var), target);
    const QarISpecObject_var next = QarJuxServices::CreateSemanticLink(relation, atom, input);
    // The list counts from 1 and new links go to its end, so the second link is at 2.
    EXPECT_EQ(QarISpecAttrAccess_var(relation)->GetSpecObject(QARZEB_SPECKEY_semlinks, 2), next);
    EXPECT_EQ(link->GetFather(), relation);

    EXPECT_FALSE(QarJuxServices::CreateSemanticLink(relation, NULL_var, input));
    // No cluster is attached to "TestFree". Neither this call nor the one with the null atom gets
    // as far as making a link, so the last one is unchanged.
    EXPECT_FALSE(QarJuxServices::CreateSemanticLink(MakeStored("TestFree", nullptr, ""), atom, input));
    EXPECT_EQ(TestCluster::last, next);
    EXPECT_FALSE(QarJuxServices::CreateSemanticLink(QarMake<TestListener>(), atom, input))
        << "a volatile object keeps none";
    // Here the cluster did make a link. It must be removed again when it can't be stored, or it
    // would stay behind without an owner.
    EXPECT_TRUE(TestCluster::last->IsNull());
}
