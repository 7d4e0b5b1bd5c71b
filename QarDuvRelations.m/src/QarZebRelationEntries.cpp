/*
 * Keeps the stored entries of a relation in step with what hangs on them: callbacks, proxy
 * references, publications and watched documents. Add turns a parameter into something storable
 * and appends it per side, while Suppress and Replace both go through Exchange, which changes one
 * entry and repairs the callbacks. Adding, suppressing and clearing run inside Rework and begin
 * with StandBack, after which feature_ is tested again. Proxy references are taken and released
 * under one owner name, once per entry.
 */
#include "QarZebRelation.h"

#include "QarDocument.h"
#include "QarDuvEvaluationError.h"
#include "QarIList.h"
#include "QarIPrdPLMPersistency.h"
#include "QarIProxyObject.h"
#include "QarIRelativeParameter.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarIZebRelationExp.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarSwitchGuard.h"
#include "QarZebDrivers.h"
#include "QarZebParmFunctions.h"
#include "QarZebProxiesServices.h"
#include "QarZebRaiseExc.h"
#include "QarZebReaders.h"
#include "QarZebRelationOrder.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarZebSwitches.h"

#include <algorithm>
#include <string_view>
#include <tuple>

// The entries of the relation's inputs and outputs: adding, removing, replacing. Whoever hears of that may delete the
// relation.

namespace
{
// References are taken and released under this name, so both must use the same one.
constexpr const char* proxyOwner = "Knowledge Relation";

// A managed product that is not in the vault yet.
bool IsUnsaved(const QarILinkableObject_var& object)
{
    QarDocument* document = object ? object->GetDocument() : nullptr;
    // The comparison through string_view is by content; two plain character pointers would be
    // compared by address.
    if (!document || document->IsA() != std::string_view("QarProduct")) return false;
    const QarIPrdPLMPersistency_var product = document;
    int managed = 0, vault = 0;
    if (!product) return false;
    // Both numbers start at 0, so a state that isn't filled in counts as not unsaved.
    product->GetProductState(managed);
    product->GetVaultState(vault);
    return managed && vault == 1;
}

// Through which a relation reaches a parameter of another document; null for one that needs none.
QarIZebParm_var ProxyFor(QarSpecObject* feature, const QarIZebParm_var& parameter)
{
    const bool needsOne = !QarZebProxyParameters && QarJuxServices::IsProxyiable(feature, parameter);
    return needsOne ? QarJuxServices::CreateProxyFromParameter(feature, parameter) : QarIZebParm_var();
}

// What is stored for the parameter: its proxy, when it lies in another document, or a link of data management. Null
// when it can't be used; the user is told why.
QarBaseUnknown_var Storable(QarSpecObject* feature, const QarIZebParm_var& parameter, bool isParameter,
                            const QarBaseUnknown_var& stored, QarIZebArg::Mode mode)
{
    // Reports the refusal under the parameter's name. The null at its end is what Add tests for
    // before it changes an entry.
    const auto refuse = [&](const char* key) {
        const QarUnicodeString text = QarGetNlsString("QarDuvEvaluationErrors", key, {parameter->Name()});
        QarDuvSLCreationError(QarIZebNaming_var(feature), text).Throw();
        return QarBaseUnknown_var();
    };
    // Links come before the vault test, so an object that needs one isn't refused as unsaved. The
    // mode is a set of bits: In alone gives LinkInput, whereas Out or In and Out together give
    // LinkOther.
    if (SUCCEEDED(QarZebParmServices::IsAExternalLink(feature, stored))) {
        const auto direction = mode == QarIZebArg::In ? QarIZebKnowledgeMorlanLinkFactory::LinkInput
                                                      : QarIZebKnowledgeMorlanLinkFactory::LinkOther;
        const QarBaseUnknown_var link = QarJuxServices::CreateSemanticLinkTo(stored, feature, direction);
        return link ? link : refuse("SemLinkNotSupported");
    }
    if (IsUnsaved(stored)) return refuse("PointedDocumentNotSavedInVault");
    // Objects that aren't parameters, and those QarZeb_IsTechno accepts, are stored directly
    // without asking for a proxy.
    if (!isParameter || QarZeb_IsTechno(parameter)) return stored;
    const QarIZebParm_var proxy = ProxyFor(feature, parameter);
    return proxy ? QarBaseUnknown_var(proxy) : stored;
}
} // namespace

// Stores the parameter on the sides that mode names and begins to listen to it. A null parameter
// is ignored, and one that can't be stored leaves the entries as they are.
void QarZebRelation::Add(const QarIZebParm_var& parameter, QarIZebArg::Mode mode)
{
    if (!parameter) return;
    const auto add = [&] {
        StandBack();
        // StandBack can cost the relation its feature, so the pointer is tested again before use.
        if (!feature_) return;
        QarBaseUnknown_var object;
        const bool isParameter = UnderlyingSpec(parameter, object);
        const QarBaseUnknown_var stored = Storable(feature_, parameter, isParameter, object, mode);
        if (!stored) return;
        // Subscribes with the first entry. The test has to precede the appending, after which the
        // lists are no longer both empty.
        if (!InParameters()->Size() && !OutParameters()->Size()) SetSubscribed(true);
        for (const auto& [side, reason] :
             {std::pair(QarIZebArg::In, "QarZebRelation Add In"), {QarIZebArg::Out, "QarZebRelation Add Out"}}) {
            // With In and Out both set the loop appends the object twice and takes two proxy
            // references, which Exchange later gives back one by one.
            if (!(mode & side)) continue;
            parameters_.Append(side, stored);
            if (QarIProxyObject_var(stored)) QarZebProxiesServices::AddRefProxy(stored, proxyOwner, reason);
        }
        if (QarIRelativeParameter_var(stored)) feature_->SetSpecObject(QARZEB_SPECKEY_relcomp, stored);
        WatchDocumentOf(QarZebBehindLink(parameter));
        // What is stored may be a link, but the callback belongs on the parameter it leads to;
        // without a link the given parameter is used.
        const QarIZebParm_var behindLink = QarJuxServices::getParmFromSemanticLink(stored, feature_);
        InsertCB(QarZebBehindLink(behindLink ? behindLink : parameter), mode, isParameter, stored);
        TellPublicationOf(parameter);
    };
    Rework(add, Outcome::Off);
}

// Removing

// The same parameter may stand in another place, too.
void QarZebRelation::Exchange(QarIZebArg::Mode mode, int position, const QarBaseUnknown_var& successor,
                              const char* occasion)
{
    // The former parameter and what is stored for it must be read before the entry changes, since
    // the position then holds the successor or another entry.
    const QarIZebParm_var former =
        mode == QarIZebArg::In ? parameters_.InputAt(position) : parameters_.OutputAt(position);
    QarBaseUnknown_var stored;
    const bool isParameter = UnderlyingSpec(former, stored);
    if (successor)
        parameters_.Replace(mode, position, successor);
    else
        parameters_.Remove(mode, position);
    RemoveCB(former, mode, isParameter, stored);
    // RemoveCB may take away more than this entry's share. If a parameter was both input and
    // output and its input goes, Locate still finds it among the outputs and the callback is set
    // again for Out.
    for (const QarIZebArg::Mode other : {QarIZebArg::In, QarIZebArg::Out})
        if (parameters_.Locate(other, former)) InsertCB(former, other, isParameter, stored);
    // Comes last, as the proxy may go with its final reference while the lines above still use
    // stored.
    QarZebProxiesServices::ReleaseProxy(stored, proxyOwner, occasion);
}

void QarZebRelation::Suppress(const QarIZebParm_var& parameter)
{
    if (!parameter || !feature_) return;
    Rework([&] {
        StandBack();
        if (!feature_) return;
        // Positions count from 1 and 0 means not found, so a side that lacks the parameter is
        // passed over. One call removes at most one entry per side.
        for (const auto& [mode, occasion] :
             {std::pair(QarIZebArg::In, "Suppress In"), {QarIZebArg::Out, "Suppress Out"}})
            if (const int position = parameters_.Locate(mode, parameter)) Exchange(mode, position, NULL_var, occasion);
        EmptyLists();
        RenewPublications();
    });
}

// Empties both sides. Outputs, callbacks and proxies are let go while the entries still stand,
// because ReleaseProxies reads from them what to release; clearing the values first would leave it
// nothing to find.
void QarZebRelation::ClearParameters()
{
    const auto clear = [&] {
        StandBack();
        if (!feature_) return;
        SetOutParameters(QarZeb::False, QarZeb::True);
        GereCBSurParameters(QarZeb::False);
        ReleaseProxies("Clear");
        for (const QarIZebArg::Mode mode : {QarIZebArg::In, QarIZebArg::Out})
            feature_->ClearValue(parameters_.KeyOf(mode));
        EmptyLists();
        LeavePublications();
        ClearRelativeParameters();
        // Keeps messages off until the lambda ends, so the removal of the attribute goes by
        // quietly.
        const QarSwitchGuard quiet(QarJUXMessages, 0);
        feature_->RemoveAttribute(QARZEB_SPECATTR_semlinks);
    };
    Rework(clear, Outcome::Off);
}

void QarZebRelation::ReleaseProxies(const char* occasion)
{
    // Walks both sides from position 1 and releases once per entry, so an object stored as input
    // and output is released twice, as it was taken. The occasion reads "Clear In" or "Clear Out".
    for (const auto& [mode, side] : {std::pair(QarIZebArg::In, " In"), {QarIZebArg::Out, " Out"}})
        for (int position = 1; position <= parameters_.CountEntries(mode); ++position)
            if (const QarBaseUnknown_var stored = feature_->GetObject(parameters_.KeyOf(mode), position))
                QarZebProxiesServices::ReleaseProxy(stored, proxyOwner, QarUnicodeString(occasion) + side);
}

// Relative parameters

void QarZebRelation::ClearRelativeParameters()
{
    QarListValQarISpecObject_var relative;
    QarZebDescendants::GetDirectChildren(QarIRelativeParameter::ClassName(), relative);
    // The children are gathered beforehand, so the removal doesn't disturb the search for them.
    for (const QarISpecObject_var& parameter : relative) feature_->RemoveSpecObject(QARZEB_SPECKEY_relcomp, parameter);
}

// They are found from where the first output lies.
void QarZebRelation::RestoreRelativeParameters()
{
    QarListValQarISpecObject_var relative;
    QarZebDescendants::GetDirectChildren(QarIRelativeParameter::ClassName(), relative);
    if (!relative.Size() || !OutParameters()->Size()) return;
    // The list counts from 1, so this is the first output. Without an output, or with a father
    // that is no publisher, the contexts stay as they were.
    const QarIParmPublisher_var place = QarZeb_GetFather((*OutParameters())[1]);
    if (!place) return;
    for (const QarIRelativeParameter_var parameter : relative) parameter->SetContext(place);
}

// Replacing

void QarZebRelation::Replace(const QarIZebParm_var& replaced, const QarIZebParm_var& replacement)
{
    if (!replaced || !replacement || !feature_) return;
    const QarIZebParm_var old = QarZebBehindLink(replaced);
    if (!FitsInPlaceOf(old, replacement)) QarZebRaiseExc::RaiseInvalidType();
    const bool wasActive = IsActivated();
    const QarIParmValuator_var driver = QarZebDriverOf(*replacement);
    // An active relation may not take over an output that another one drives already. An inactive
    // relation passes, as does a replacement that this relation drives itself.
    if (wasActive && driver && driver != this && IsOutput(*this, old)) QarZebRaiseExc::RaiseUnderlyingError();

    if (wasActive) SetOutParameters(QarZeb::False, QarZeb::True); // it stays switched on for those that read that
    PutInPlaceOf(old, replacement);
    if (feature_->FindInterface(IID_QarIDesignTable)) Restore();
    // The entries have changed by now, so lists and publications are renewed before the outputs
    // are taken again.
    EmptyLists();
    RenewPublications();
    if (wasActive)
        TakeOutputs();
    else if (place_.isAsleep)
        QarZebRelationOrder::Sleep(*this); // before those that read the new output
    // While a copy is being taken over, neither the update state is touched nor the readers told.
    if (isTakingCopy_) return;
    SetNotUpdated(replacement);
    if (DoCallersRead(replacement)) QarZebTellReaders(feature_, QarZebNews::Text);
}

// Listeners may change other inputs meanwhile, which it follows afterwards.
void QarZebRelation::TakeCopy(const std::function<void()>& replace)
{
    // The relation is held because listeners may delete it during the call. Locals end in reverse
    // order: the setting first, then others, and this hold last, so the relation outlives what
    // they do on leaving.
    const QarVar<QarZebRelation> untilTheEnd(this);
    const QarOneChange others;
    const QarZebSetting taking(isTakingCopy_, true);
    replace();
}

bool QarZebRelation::FitsInPlaceOf(const QarIZebParm_var& old, const QarIZebParm_var& replacement)
{
    QarBaseUnknown_var object;
    const bool isParameter = UnderlyingSpec(replacement, object);
    if (!object) return false; // a mere value can't be stored
    if (replacement->Type()->IsaKindOf(old->Type())) return true;
    // With an unrelated type, a plain parameter is refused at once. Lists and objects that aren't
    // parameters get a second chance: the expression is checked with the replacement in it.
    const bool mayFit = !isParameter || QarIList_var(replacement);
    return mayFit && QarJuxServices::CheckExpressionForReplace(this, replacement, old);
}

// One that is read and written is one argument of the text.
void QarZebRelation::PutInPlaceOf(const QarIZebParm_var& old, const QarIZebParm_var& replacement)
{
    QarBaseUnknown_var stored;
    const bool isParameter = UnderlyingSpec(replacement, stored);
    // A stored proxy is first led back to its target, and then this relation's own proxy is
    // sought, so no proxy points to another proxy.
    if (!QarZebProxyParameters)
        if (const QarIZebParm_var target = QarTargetOf<QarIZebParm>(stored)) stored = target;
    if (const QarIZebParm_var proxy = ProxyFor(feature_, stored)) stored = proxy;
    QarIZebParm_var heard;
    ParameterFromSpec(stored, heard);
    for (const auto& [mode, taken, given] :
         {std::tuple(QarIZebArg::In, "QarZebRelation Replace In New", "QarZebRelation Replace In Old"),
          {QarIZebArg::Out, "QarZebRelation Replace Out New", "QarZebRelation Replace Out Old"}}) {
        const int position = parameters_.Locate(mode, old);
        if (!position) continue;
        // The new reference is taken before Exchange releases the former one. If both entries
        // share a proxy, its count goes from 1 to 2 and back to 1 and doesn't touch 0.
        QarZebProxiesServices::AddRefProxy(stored, proxyOwner, taken);
        Exchange(mode, position, stored, given);
        // Exchange takes care of the callbacks of the former parameter; the one for the new
        // parameter has to be set here, and for this side.
        InsertCB(QarZebBehindLink(heard), mode, isParameter, stored);
        WatchDocumentOf(QarZebBehindLink(replacement));
        TellPublicationOf(replacement);
    }
}
