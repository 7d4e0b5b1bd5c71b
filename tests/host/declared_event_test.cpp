/*
 * Declares an event right after the engine has started and checks that the type dictionary lists
 * it.
 */
#include "OwnProcess.h"
#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarIZebSignature.h"
#include "QarZebEngine.h"
#include "QarZebExprServices.h"

#include <algorithm>

// Nothing has needed the language by then.
TEST(DeclaredEvent, IsKnownFromTheStart)
{
    // The rest is run only where this returns false.
    if (HasRunInOwnProcess()) return;
    QarZebEngine::Init(NULL_var);
    EXPECT_EQ(QarZebExprServices::CreateEventW("Arrival", {"feature"}, {"Feature"}), S_OK);
    QarListValQarBaseUnknown_var events;
    QarGlobalFunctions::GetTypeDictionary()->ListSignatures("QarPackageEvents", events);
    const auto isIt = [](const QarIZebSignature_var& event) { return event->Name() == "Arrival"; };
    // Counting also finds an event that was entered twice.
    EXPECT_EQ(std::ranges::count_if(events, isIt), 1);
    QarZebEngine::End();
}
