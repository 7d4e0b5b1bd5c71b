#include "QarIZebKnowledgeMorlanLink.h"
#include "QarJuxServices.h"
#include "QarZebUsrFactory.h"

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
    static HRESULT Give(const QarBaseUnknown_var& own, QarBaseUnknown_var& object)
    {
        // Set on failure too, so that the caller finds null there and no leftover from before.
        object = own;
        return own ? S_OK : E_FAIL;
    }
};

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
    EXPECT_FALSE(link->listener) << "nothing to wait for";
    link->target = NULL_var;
    EXPECT_EQ(parameter(), standIn);
    EXPECT_EQ(link->listener, listener);
    EXPECT_EQ(QarJuxServices::getParmFromSemanticLink(link, NULL_var), standIn);
    EXPECT_EQ(link->listener, listener) << "stays";
    link->standIn = NULL_var;
    EXPECT_FALSE(parameter());

    // A parameter passed in place of a link comes back as it is; an object that is neither, or
    // none at all, gives null.
    EXPECT_EQ(QarJuxServices::getParmFromSemanticLink(target, listener), target);
    EXPECT_FALSE(QarJuxServices::getParmFromSemanticLink(listener, listener));
    EXPECT_FALSE(QarJuxServices::getParmFromSemanticLink(NULL_var, NULL_var));
}
