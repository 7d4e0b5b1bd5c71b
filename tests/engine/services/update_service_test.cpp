/*
 * Checks three answers QarJuxServices gives about updates: whether a feature could be built and
 * why not, whether the knowledge of a part is up to date, and whether an object is temporarily
 * broken. TestBuilt lets the name of a feature choose how its build ends. The last test sets its
 * mark on the log of the test container, where the service looks it up.
 */
#include "QarContainerLog.h"
#include "QarError.h"
#include "QarIBuild.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarJuxServices.h"
#include "QarZebSpecKeys.h"
#include "TestBox.h"
#include "TestDocument.h"
#include "TestFeature.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace
{
// Its name tells what happens when it is built.
class TestBuilt : public virtual QarIBuild
{
    QAR_CLASS(TestBuilt, QarBaseUnknown, QarIBuild)
  public:
    HRESULT Build() override
    {
        // The name belongs to the feature this object extends, so it is reached through the
        // feature's interface.
        const QarUnicodeString name = QarISpecObject_var(this)->GetName();
        // An error of the engine has a text to pass on, unlike the foreign exception below.
        if (name == "Raises") QarError::Throw((new QarError)->Setup("No place is left.", 0));
        if (name == "Fails") throw std::runtime_error("in another library");
        return name == "Refuses" ? E_FAIL : S_OK;
    }
};
QAR_EXTENSION(TestBuilt, "TestBuilt");
} // namespace

TEST(UpdateService, TellsWhyAFeatureCantBeUpdated)
{
    // A refusal gets a message made from the name of the feature, and an engine error brings its
    // own. A foreign exception is caught too, but like a success it leaves the old message alone.
    const struct {
        const char* name;
        int isUpdated;
        const char* message;
    } cases[] = {
        {"Works", 1, "old"},
        {"Refuses", 0, "Refuses could not be updated."},
        {"Raises", 0, "No place is left."},
        {"Fails", 0, "old"},
    };
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        const QarISpecObject_var feature = MakeStored("TestBuilt", nullptr, row.name);
        QarUnicodeString message = "old";
        EXPECT_EQ(QarJuxServices::Update(feature, &message), row.isUpdated);
        EXPECT_EQ(message, row.message);
        EXPECT_EQ(QarJuxServices::Update(feature), row.isUpdated ? QarZeb::True : QarZeb::False);
        // A feature that is up to date isn't built, so even the failing ones now return 1.
        feature->SetUpToDate(1);
        EXPECT_EQ(QarJuxServices::Update(feature, nullptr), 1) << "nothing to do";
    }
    EXPECT_EQ(QarJuxServices::Update(NULL_var, nullptr), 1);
}

TEST(UpdateService, KnowledgeIsAsUpToDateAsTheExternalParameters)
{
    const QarISpecObject_var part = MakeStored("TestPart", nullptr, "Part");
    EXPECT_TRUE(QarJuxServices::AreKnowledgeObjectUpTodate(part));
    part->AddAttribute("_AttrForLiterals", TCList, TCComponent);
    EXPECT_TRUE(QarJuxServices::AreKnowledgeObjectUpTodate(part));

    const auto add = [&](const char* name) {
        return AddChild(part, "_AttrForLiterals", MakeStored("ParameterSet", nullptr, name));
    };
    // Has the name of the external set but is a literal. It is up to date, so taking it for the
    // set would make the next answer true.
    const QarISpecObject_var parameter = MakeStored("Literal", nullptr, QARZEB_SPEC_ExternalParameterSet);
    AddChild(part, "_AttrForLiterals", parameter)->SetUpToDate(1); // called like the set
    const QarISpecObject_var own = add("Own"), external = add(QARZEB_SPEC_ExternalParameterSet), last = add("Last");
    EXPECT_FALSE(QarJuxServices::AreKnowledgeObjectUpTodate(part));
    external->SetUpToDate(1);
    // Own and Last are still out of date; once there is an external set, it alone decides.
    EXPECT_TRUE(QarJuxServices::AreKnowledgeObjectUpTodate(part));
    external->Remove(external);
    // Without the external set the last one decides. Own stays out of date to the end, yet the
    // final answer is true.
    EXPECT_FALSE(QarJuxServices::AreKnowledgeObjectUpTodate(part));
    last->SetUpToDate(1);
    EXPECT_TRUE(QarJuxServices::AreKnowledgeObjectUpTodate(part));
}

TEST(UpdateService, DataManagementTellsWhatIsBroken)
{
    const QarIInstance_var shape = MakeFeature("TestShape", "Shape");
    EXPECT_FALSE(QarJuxServices::IsTemporarilyBroken(shape));
    const QarIZebMorlanObjectFinder_var log = TestContainer();
    QarCast<QarContainerLog>(log->GetImpl())->SetTemporarilyBroken(shape, 1);
    EXPECT_TRUE(QarJuxServices::IsTemporarilyBroken(shape));
    // The box was never put into a container, so there is no mark to find.
    EXPECT_FALSE(QarJuxServices::IsTemporarilyBroken(QarMake<TestBox>()));
}
