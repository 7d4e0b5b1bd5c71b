/*
 * Checks that the version of the known names changes when a noted object is changed, ended,
 * revived or destroyed, and that it then stays until an object is noted again. HasNewVersion
 * compares with its own previous call, so the order of these calls matters.
 */
#include "QarKnownNames.h"

#include <gtest/gtest.h>

namespace
{
class Named : public virtual QarBaseUnknown
{
    QAR_CLASS(Named, QarBaseUnknown)
};

bool HasNewVersion()
{
    static std::uint64_t last = 0;
    // The exchange stores the current version and gives back the one of the previous call.
    return std::exchange(last, QarKnownNames::Version()) != QarKnownNames::Version();
}
} // namespace

TEST(KnownNames, VersionChangesWithWhatWasNoted)
{
    auto object = QarMake<Named>();
    void (*const changes[])(QarVar<Named>&) = {
        [](QarVar<Named>& named) { QarKnownNames::Change(*named); },
        [](QarVar<Named>& named) { named->EndComponent(); },
        [](QarVar<Named>& named) { named->ReviveComponent(); },
        [](QarVar<Named>& named) { named->EndComponent(); },
        [](QarVar<Named>& named) { named = NULL_var; },
    };
    for (const auto change : changes) {
        QarKnownNames::Note(*object);
        // The answer is dropped on purpose: the call only sets the starting point for the next
        // comparison.
        HasNewVersion();
        change(object);
        EXPECT_TRUE(HasNewVersion());
        if (object) QarKnownNames::Change(*object);
        EXPECT_FALSE(HasNewVersion()) << "nobody has read it again";
    }
    {
        Named onStack, unknown;
        QarKnownNames::Note(onStack);
    }
    EXPECT_TRUE(HasNewVersion());
}
