#include "QarApplicationFrame.h"
#include "QarBlanks.h"
#include "QarDuvErrorManager.h"
#include "QarEnvironment.h"
#include "QarIZebLaw.h"
#include "QarJuxMethodNotLoadableFromIndex.h"
#include "QarJuxServices.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarNameForms.h"
#include "QarUndoHistory.h"
#include "QarZebEquationContext.h"
#include "QarZebFoundObjects.h"
#include "QarZebMajordomeParm.h"
#include "QarZebParsedBody.h"
#include "QarZebProc.h"
#include "QarZebRelationFactory.h"
#include "QarZebRelationFeat.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebSpecKeys.h"
#include "QarZebStream.h"

#include <algorithm>
#include <string_view>

// Another text, and the same one read again after loading.

std::unique_ptr<QarZebMajordomeParm> QarZebRelationFeat::MakeMajordome(const QarListValQarBaseUnknown_var* candidates,
                                                                       const QarZeb::Boolean& named,
                                                                       const QarIParmPublisher_var& publisher,
                                                                       const QarListValQarBaseUnknown_var& others) const
{
    return std::make_unique<QarZebMajordomeParm>(candidates, named, publisher, others);
}

std::unique_ptr<QarZebMajordomeParm> QarZebRelationFeat::NamesFor(const QarListValQarBaseUnknown_var* candidates,
                                                                  const QarZeb::Boolean& named,
                                                                  const QarIParmPublisher_var& publisher) const
{
    QarListValQarBaseUnknown_var own;
    ProduceParametersToCopy(&own, nullptr, publisher);
    return MakeMajordome(candidates, named, publisher, own);
}

QarZebParsedBody QarZebRelationFeat::Parse(const QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                           const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) const
{
    return ReadText(*NamesFor(candidates, named, publisher), body);
}

QarZebParsedBody QarZebRelationFeat::ReadText(QarZebMajordomeParm& names, const QarUnicodeString& body) const
{
    return ReadText(names, body, ShownNames(names.Publisher()));
}

// An unchanged text goes on to mean what it is shown for, whatever is called alike by now.
QarZebParsedBody QarZebRelationFeat::ReadText(QarZebMajordomeParm& names, const QarUnicodeString& body,
                                              QarZebShownNames shown) const
{
    const bool mayBeUnchanged = shown.MayMislead() && names.IsByName() && !IsDeclaredAnew(),
               isUnchanged = mayBeUnchanged && body == Text()->ViewBody(shown.All());
    if (isUnchanged) shown.TellAllApart();
    names.ReadAsShown(shown);
    QarZebParsedBody parsed(Kind(), names, UsedParameters().AsStored(Output()),
                            isUnchanged ? Text()->ViewBody(shown.All()) : body);
    parsed.text = body;
    if (parsed.term && !names.IsClear()) parsed.term = NULL_var;
    return parsed;
}

QarZeb::Boolean QarZebRelationFeat::Modify(QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                           const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named)
{
    if (!Feature()) return QarZeb::False;
    const QarZebParsedBody parsed = Parse(candidates, body, publisher, named);
    const unsigned exchanges = QarUndoHistory::Exchanges();
    bool isTaken = false;
    Rework([&] { isTaken = TakeText(parsed); }, Outcome::Off);
    if (!isTaken || !Feature()) return QarZeb::False;
    // Whoever heard of it may have taken it back.
    return exchanges == QarUndoHistory::Exchanges() || HasText(parsed);
}

bool QarZebRelationFeat::TakeText(const QarZebParsedBody& parsed)
{
    if (!parsed.term) {
        if (QarJuxServices::IsParseForced() && !ComputesOutput()) ClearParameters();
        return false;
    }
    CheckParameters(parsed.term->Signature(), parsed.parameters);
    const bool isFirstText = !Text();
    if (isFirstText) {
        auto* factory = QarZebRelationFactory::Of(GetContainer());
        if (!factory) return false;
        Feature()->SetSpecObject(QARZEB_SPECKEY_relexpr, factory->CreateExpression(Kind().expression, parsed.term));
    } else {
        Text()->Replace(parsed.term);
    }
    TakeUp(&parsed.parameters, isFirstText);
    return true;
}

bool QarZebRelationFeat::HasText(const QarZebParsedBody& parsed) const
{
    if (!parsed.term || !Text() || !(Text()->Body() == QarCast<QarZebProc>(parsed.term)->GetText())) return false;
    QarListValQarBaseUnknown_var parameters;
    ProduceParametersToCopy(&parameters, nullptr, NULL_var);
    return std::ranges::equal(parameters, parsed.parameters, &QarZebRelation::AreSame);
}

bool QarZebRelationFeat::HasText(const QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                                 const QarIParmPublisher_var& publisher, const QarZebShownNames& shown) const
{
    if (!Feature()) return false;
    const QarErrorScope errors(QarErrorScope::Forget);
    const auto names = NamesFor(candidates, QarZeb::True, publisher);
    names->ReadFormerText();
    return HasText(ReadText(*names, body, shown));
}

QarZebParsedBody QarZebRelationFeat::ParseAgain()
{
    const QarIParmPublisher_var root = Root();
    QarListValQarBaseUnknown_var parameters;
    ProduceParametersToCopy(&parameters, nullptr, root);
    // Also those that a law doesn't use yet, since its text didn't parse.
    if (const QarIZebLaw_var law = this)
        for (const QarBaseUnknown_var& formal : QarFormalParametersOf(law)) parameters.Append(formal);
    const auto names = MakeMajordome(&parameters, QarZeb::True, root, {});
    names->ReadFormerText();
    return ReadText(*names, ViewBody(root));
}

HRESULT QarZebRelationFeat::UpgradeExpression()
{
    if (!HasAllParameters()) return E_FAIL;
    if (Text()->CanBeEvaluated()) return S_OK;
    Rework([&] { TakeText(ParseAgain()); });
    return CanBeEvaluated() ? S_OK : E_FAIL;
}

QarZeb::Boolean QarZebRelationFeat::NeedAnUpgrade()
{
    return !CanBeEvaluated() && HasAllParameters() && ParseAgain().term;
}

// After loading

void QarZebRelationFeat::Restore()
{
    if (!Feature()) return;
    if (!LivesForItself(Feature())) return SetSubscribed(false);
    ExpressionHasChanged();
    if (Text()) Text()->Replace(QarIZebTerm_var());
    QarZebRelation::Restore();
    if (!Text()) return;
    if (!Text()->CanBeEdited()) Repair();
    if (HasFoundUnnoted()) {
        SetOutdated();
        HaveTurnOnceRestored();
    }
    AskForLibraries();
}

static bool HasWord(std::u16string_view text, std::u16string_view word) { return QarFindWord(text, word) != text.npos; }

static bool HasCall(std::u16string_view text, std::u16string_view method)
{
    for (std::size_t i = 0; (i = QarFindWord(text, method, i)) != text.npos; ++i)
        if (QarTrimmed(text.substr(i + method.size())).starts_with(u'(')) return true;
    return false;
}

// Older documents don't tell what a text has found by itself, in a search or in a list. So it may have missed changes.
// These are all searches and details that they know.
bool QarZebRelationFeat::HasFoundUnnoted() const
{
    constexpr std::u16string_view searches[] = {u"Query", u"Find", u"Access"},
                                  details[] = {u"Activity", u"Result", u"Severity", u"Warning"};

    if (!IsActivated() || QarZebFoundObjects::HasAny(*Feature())) return false;
    const QarUnicodeString body = Text()->Body();
    const auto searchesBy = [&](std::u16string_view method) { return HasCall(body.Units(), method); };
    const auto reads = [&](std::u16string_view detail) { return HasWord(body.Units(), detail); };
    const bool mayHaveFound =
        std::ranges::any_of(searches, searchesBy) || (std::ranges::any_of(details, reads) && HasListArguments());
    return mayHaveFound && IsRepeatable();
}

// A text that was saved as invalid may only have lacked a library then.
void QarZebRelationFeat::Repair()
{
    const QarErrorScope errors(QarErrorScope::Forget);
    UpgradeExpression();
}

namespace
{
bool wasAskedForLibraries = false;

bool MayAskForLibraries()
{
    constexpr int furtherWanted = 2;
    return !wasAskedForLibraries && QarApplicationFrame::GetFrame() &&
           QarZebEquationContext::GetDictionary()->GetInitMethods() < furtherWanted &&
           !QarZebRelationFeatureFactory::GetDynamicLibrairies();
}

bool WantsLibrary(QarZebExpressionFeat& text)
{
    static const bool asksForAny = QarGetEnv("OldLoadLibraryQuestion") != nullptr;

    const QarErrorScope errors(QarErrorScope::Forget);
    return text.IsBroken() &&
           (asksForAny || QarDuvErrorManager::Instance()->ErrorCount(QarJuxMethodNotLoadableFromIndex::ClassName()));
}
} // namespace

// Only a parse tells whether functions of other libraries are missing. It is left out when the user won't be asked
// anyway.
void QarZebRelationFeat::AskForLibraries()
{
    constexpr const char* catalog = "QarZebRelationFeat";
    constexpr int yes = 3;

    if (!MayAskForLibraries() || !WantsLibrary(*Text())) return;
    wasAskedForLibraries = true;
    if (QarAskQuestion(QarGetNlsString(catalog, "LoadLibrariesQuestion"),
                       QarGetNlsString(catalog, "LoadLibrariesHeader"), "Question") != yes)
        return;
    if (QarZebRelationFeatureFactory::GetLoadLibraryTraces())
        QarZebOStream::out << "> Loading ALL Librairies to avoid syntax error at load time " << myendl;
    QarZebRelationFeatureFactory::SetDynamicLibrairies(1);
    QarZebRelationFeatureFactory::SetLoadLibrary("ALL");
    Text()->Replace(QarIZebTerm_var());
}

// Its text may have been changed back meanwhile.
void QarZebRelationFeat::RestoreEvents()
{
    ExpressionHasChanged();
    if (Text()) Text()->Replace(QarIZebTerm_var());
    QarZebRelation::RestoreEvents();
}
