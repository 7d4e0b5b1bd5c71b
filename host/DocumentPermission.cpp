/*
 * Turns the refusals collected by QarZebRefusals into sentences for the user, and passes his
 * answer on to the document. Both telling methods take the collected refusals and hand them to
 * Tell; they differ in where the sentences go, to warnings at opening and to errors after a
 * command. Allow has to trust the texts before it makes up for what was refused, since what is
 * made up needs that trust.
 */
#include "DocumentPermission.h"

#include "ParameterText.h"
#include "QarDocument.h"
#include "QarIJuxScriptDetector.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarMessageBoxes.h"
#include "QarZebRefusals.h"
#include "Warn.h"

#include <algorithm>
#include <vector>

namespace
{
using Refusal = QarZebRefusals::Refusal;

constexpr const char* wayOut = ", since this document may be somebody else's. If you trust it, add 'allow'";

std::string TextOf(const Refusal& refusal)
{
    // StartScripts must not come here, since a deed that isn't listed reads as "can't write into";
    // Tell words that one itself.
    const auto isOneOf = [&](auto... deeds) { return ((refusal.deed == deeds) || ...); };
    const char* deed = isOneOf(Refusal::ReadFile)                                 ? " can't read "
                       : isOneOf(Refusal::ChangeObject, Refusal::ChangeElsewhere) ? " can't change "
                                                                                  : " can't write into ";
    const std::string text = InQuotes(refusal.feature) + deed + InQuotes(refusal.target);
    // The two deeds that reach elsewhere also name the other document, because it is that one
    // which has to be trusted.
    if (!isOneOf(Refusal::WriteTextElsewhere, Refusal::ChangeElsewhere)) return text + wayOut;
    return text + " in " + InQuotes(refusal.document) +
           ", since its own document may be somebody else's. If you trust that one, add 'allow'";
}

// Tells each refusal, but only the first one to start a script, with the number of others.
void Tell(const std::vector<Refusal>& refusals, void (*tell)(const std::string& text))
{
    const auto wantedScripts = [](const Refusal& refusal) { return refusal.deed == Refusal::StartScripts; };
    for (const Refusal& refusal : refusals)
        if (!wantedScripts(refusal)) tell(TextOf(refusal));
    const auto first = std::ranges::find_if(refusals, wantedScripts);
    if (first == refusals.end()) return;
    // With three such refusals, others is 2, and the text has the first feature's name and then
    // "and 2 more can't start scripts".
    const auto others = std::count_if(first + 1, refusals.end(), wantedScripts);
    const std::string more = others ? " and " + std::to_string(others) + " more" : "";
    tell(InQuotes(first->feature) + more + " can't start scripts" + wayOut);
}
} // namespace

void DocumentPermission::TellAtOpening() const
{
    std::vector<Refusal> refusals = QarZebRefusals::Take();
    // Dropped because the security manager's list below gives the features that could start
    // scripts; with both, a feature could be counted twice.
    std::erase_if(refusals, [](const Refusal& refusal) { return refusal.deed == Refusal::StartScripts; });
    // Holds a copy from before the loop: a feature already told for a file or a change isn't told
    // again for scripts, and what the loop adds doesn't count.
    const auto isTold = [told = refusals](const QarUnicodeString& feature) {
        return std::ranges::count(told, feature, &Refusal::feature) != 0;
    };
    QarListValQarBaseUnknown_var couldStartScripts;
    QarJuxScriptSecurityManager::GetObjectW()->GetUnsafeFeatures(couldStartScripts);
    for (const QarBaseUnknown_var& record : couldStartScripts) {
        Refusal refusal{"", Refusal::StartScripts};
        QarCast<QarJuxScriptSecurityData>(record)->GetFeatureName(refusal.feature);
        if (!isTold(refusal.feature)) refusals.push_back(refusal);
    }
    Tell(refusals, &Warn);
}

void DocumentPermission::TellOfRefusals()
{
    Tell(QarZebRefusals::Take(), [](const std::string& text) { QarShowError(text.c_str(), "", ""); });
}

void DocumentPermission::Allow() const
{
    document_.TrustTexts();
    QarZebRefusals::MakeUp();
}

void DocumentPermission::Refuse() const { document_.SetScriptMode(QarIJuxScriptDetector::Refused); }
