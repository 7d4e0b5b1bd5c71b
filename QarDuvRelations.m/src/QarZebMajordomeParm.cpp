/*
 * Binds the names in a formula text to parameters, and derives from them the renamed text, the
 * signature and the parameter list. While parsing, FindParameter asks UseName for a variable,
 * which FindCandidate and Use supply, and Refer notes each place where it stands. Three lists,
 * used_, usedNames_ and usedVariables_, share one index, so Use fills them together and
 * CleanMajordome empties them together. After parsing, OperateRename puts the new names into the
 * text, and DeduceSignature builds the arguments. DeduceParms hands out the parameters that
 * DeduceSignature collected, so it has to come later.
 */
#include "QarZebMajordomeParm.h"

#include "LifeCycleObject.h"
#include "QarDuvErrorManager.h"
#include "QarIContainer.h"
#include "QarIInstance.h"
#include "QarIParmVariable.h"
#include "QarIProxyObject.h"
#include "QarIRelativeParameter.h"
#include "QarISpecObject.h"
#include "QarIZebFeature.h"
#include "QarIZebLaw.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebParmFactory.h"
#include "QarLineEnds.h"
#include "QarParmDictionary.h"
#include "QarSession.h"
#include "QarTellOfFailure.h"
#include "QarZebArg.h"
#include "QarZebAttributesTypeImpl.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebMethodFactory.h"
#include "QarZebParameterPath.h"
#include "QarZebProxy.h"
#include "QarZebRelation.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebSpelling.h"
#include "QarZebStream.h"
#include "QarZebSwitches.h"
#include "QarZebTextUnits.h"
#include "QarZebValueServices.h"
#include "QarZebVariableModes.h"
#include "QarZebWords.h"

#include <algorithm>

namespace
{

QarIZebArg::Mode ModeOf(const QarIZebParm& parameter)
{
    switch (parameter.UserAccess()) {
    case QarIZebParm::ParmRead:
        return QarIZebArg::In;
    case QarIZebParm::ParmWrite:
        return QarIZebArg::Out;
    default:
        return QarIZebArg::InOut;
    }
}

bool MayBeNamed(const QarIZebParm_var& parameter)
{
    return parameter && parameter->UserAccess() != QarIZebParm::ParmInvisible;
}

// A variable that holds an object gets its type from its use.
QarIZebType_var TypeInText(const QarIZebType_var& type)
{
    // Lists and pointers keep their type, even if they are kinds of feature. For other features
    // the undetermined type leaves it to SetExpectedType or SettleType to fill in.
    const bool holdsObject = type->IsaKindOf(QarParmDictionary::FeatureType) &&
                             !(type == QarParmDictionary::ListType) && !QarZebExprServices::IsPointer(type);
    return holdsObject && !QarZebEnhancedParser ? QarZebContext::UndeterminedType : type;
}

void SetType(const QarIZebArg_var& argument, const QarIZebType_var& type)
{
    // Arguments of another class are left as they are.
    if (auto* own = QarCast<QarZebArg>(argument)) own->SetType(type);
}
} // namespace

// Takes the place of a null candidate list, so that the loops and counts need no check for null.
static const QarListValQarBaseUnknown_var none;

QarZebMajordomeParm::QarZebMajordomeParm(const QarListValQarBaseUnknown_var* candidates, QarZeb::Boolean byName,
                                         const QarIParmPublisher_var& publisher,
                                         const QarListValQarBaseUnknown_var& others)
    : candidates_(candidates ? *candidates : none), others_(others), byName_(byName), publisher_(publisher)
{
}

// Readies the object for another parse. The candidates and the publisher stay, but referred_ has
// to go, as it was worked out from the text.
void QarZebMajordomeParm::CleanMajordome()
{
    ForgetParse();
    used_.clear();
    usedNames_.Shorten(0);
    usedVariables_.Shorten(0);
    references_.clear();
    referred_.reset();
    unclearNames_.RemoveAll();
    parameters_.RemoveAll();
    unfit_ = {};
}

void QarZebMajordomeParm::NoteUnfit(const QarIZebFvar_var& variable, const QarIZebType_var& type)
{
    // A variable that didn't come from Use is ignored, and an earlier note stays.
    if (const Used* used = Find(variable)) unfit_ = {used->parameter, type};
}

QarZeb::Boolean QarZebMajordomeParm::IsKanjiAsked() const { return QarZebRelationFeatureFactory::_pathEncadres; }

// Names

namespace
{
// One text after the other names the parameters of the same document.
QarZebCandidateNames& NamesOfCandidates()
{
    // Instances share these names, so callers pass their own candidates and publisher along.
    static QarZebCandidateNames names;
    return names;
}
} // namespace

QarIZebParm_var QarZebMajordomeParm::FindCandidate(const QarUnicodeString& name)
{
    // Without names, parameters can be given only by place, as a1, a2 and so on.
    if (!byName_) return FindPlace(name);
    if (shown_.IsOfVariable(name)) return NULL_var;
    const int place = NamesOfCandidates().Find(name, candidates_, publisher_, Form());
    // What the former text showed by this name comes first, then the candidate, and then the rest
    // of the document.
    const QarIZebParm_var candidate = place ? candidates_[place] : QarBaseUnknown_var(),
                          shown = FindShown(name, candidate), found = shown ? shown : FindMeant(name, candidate);
    // If the text also names this parameter by a reference, the plain name may mean another one.
    return found && IsReferred(found) ? FindBeside(found, name) : found;
}

// Only the law's own text may name these, and means them by their names.
bool QarZebMajordomeParm::IsFormalParameter(const QarISpecObject_var& parameter)
{
    const QarISpecObject_var law = parameter ? parameter->GetFather() : parameter;
    // A child of a law counts as formal unless it is the law's activity. Null gives false.
    return QarIZebLaw_var(law) && !(QarIZebRelation_var(law)->ActivityFacet() == parameter);
}

// The candidate is the first one of that name, or null. Where the document has others, too, its texts show only one of
// them by the mere name.
QarIZebParm_var QarZebMajordomeParm::FindMeant(const QarUnicodeString& name, const QarIZebParm_var& candidate)
{
    // The others are searched only when no candidate has the name.
    const int other = candidate ? 0 : namesOfOthers_.Find(name, others_, publisher_, Form());
    const QarIZebParm_var named = other ? QarIZebParm_var(others_[other]) : candidate;
    // The parameter stands if the name means no other in the document. Otherwise the document is
    // asked, and the parameter is still the answer if that finds nothing.
    if (named && (!QarZebMeansAnother(name, named, publisher_) || IsFormalParameter(named))) return named;
    const QarIZebParm_var meant = FindInDocument(name);
    return meant ? meant : named;
}

// No editor can offer such a parameter. One that was deleted in an open document is another matter: a new one may have
// its name.
static bool IsOfClosedDocument(const QarIZebParm_var& parameter)
{
    if (!QarIsUnloaded(parameter)) return false;
    const QarVar<QarSpecObject> target = QarSpecObject::Of(parameter)->Referred(QarZebProxy::TargetKey());
    // The target has to be absent without the session calling it missing, which tells a closed
    // document from a deletion.
    return target && target->AbsentFrom() && !QarSession::GetPtrSession()->IsMissing(*target);
}

// What the former text shows by that name, and this one may mean. The candidate is the first one of that name, or null.
QarIZebParm_var QarZebMajordomeParm::FindShown(const QarUnicodeString& name, const QarIZebParm_var& candidate)
{
    const std::vector<QarZebShownNames::Argument> shown = shown_.Find(name, Form());
    const bool isAnyClosed = std::ranges::any_of(shown, &IsOfClosedDocument, &QarZebShownNames::Argument::parameter);
    // This limits new texts only. A shown parameter passes if no candidate has the name, if one of
    // those shown is in a closed document, or if it is itself among the candidates.
    const auto isCandidate = [&](const QarIZebParm_var& parameter) {
        const auto isIt = [&](const QarBaseUnknown_var& each) { return QarZebRelation::AreSame(each, parameter); };
        return !candidate || isAnyClosed || isIt(candidate) || std::ranges::any_of(candidates_, isIt);
    };
    QarIZebParm_var found;
    for (const QarZebShownNames::Argument& argument : shown) {
        const QarIZebParm_var& parameter = argument.parameter;
        if (!parameter || (isNewText_ && !isCandidate(parameter))) continue;
        // The first match wins. If A, A and B are shown by one name, A is the result, and B makes
        // the name unclear, which IsClear reports later.
        if (!found)
            found = parameter;
        else if (!QarZebRelation::AreSame(found, parameter))
            unclearNames_.Append(name);
    }
    return found;
}

// Beside "?Width" or "`Width (2)`", "Width" means something else, if there is anything.
QarIZebParm_var QarZebMajordomeParm::FindBeside(const QarIZebParm_var& referred, const QarUnicodeString& name)
{
    // The name is itself a numbered one that leads to this parameter, so it means just that.
    if (QarZebFindNumbered(publisher_, name) == referred) return referred;
    const std::vector<QarUnicodeString>& names = NamesOfCandidates().ReadAll(candidates_, publisher_);
    // Names count from 0 and candidates from 1. The first one of that name that no reference in
    // the text takes is the answer.
    for (int place = 1; place <= candidates_.Size(); ++place)
        if (QarIsSameName(names[place - 1], name, Form()) && !IsReferred(candidates_[place])) return candidates_[place];
    // Null lets the caller go on to a local variable or constant. While declaring, the parameter
    // of a reference is not taken instead.
    return isDeclaring_ || FindLocalParameter(name, 0, 1) ? NULL_var : referred;
}

void QarZebMajordomeParm::CompareNames(QarZebSpelling& spelling)
{
    // Places such as a1 are not offered as spellings; without names only those of the base class
    // are.
    if (byName_) {
        for (const QarUnicodeString& name : NamesOfCandidates().ReadAll(candidates_, publisher_))
            spelling.Compare(name);
        for (const QarUnicodeString& name : namesOfOthers_.ReadAll(others_, publisher_)) spelling.Compare(name);
    }
    QarZebMajordome::CompareNames(spelling);
}

// The names of the candidates hold neither all that lies between, which the user may write, nor the numbers that texts
// show.
QarIZebParm_var QarZebMajordomeParm::FindInDocument(const QarUnicodeString& name)
{
    const QarIZebParm_var parameter = QarZebFindByPath(publisher_, name, Form());
    // Being found by path is not enough: the parameter has to be visible and among the candidates.
    return MayBeNamed(parameter) && candidates_.Locate(parameter) ? parameter : NULL_var;
}

int QarZebMajordomeParm::PlaceNamed(const QarUnicodeString& name)
{
    if (name[0] != 'a') return 0;
    const int place = QarZebContext::AtoI(name.SubString(1, -1));
    // The name has to be exactly what the number gives when written again: a12 is 12, but a05
    // would have to be a5 and gives 0.
    return place > 0 && name == "a" + QarNumberText(place) ? place : 0;
}

QarIZebParm_var QarZebMajordomeParm::FindPlace(const QarUnicodeString& name) const
{
    // Places run on from the candidates to the others: with 3 candidates and 2 others, a4 is the
    // first of the others and a6 is nothing.
    const int place = byName_ ? 0 : PlaceNamed(name), count = candidates_.Size();
    if (!place || place > count + others_.Size()) return NULL_var;
    const QarIZebParm_var parameter = place > count ? others_[place - count] : candidates_[place];
    return MayBeNamed(parameter) ? parameter : NULL_var;
}

namespace
{
// "#1_", "#2_" and so on. All texts share them.
const QarUnicodeString& NewName(int place)
{
    static auto& names = *new std::vector<QarUnicodeString>; // lives as long as any text
    while (place >= static_cast<int>(names.size())) names.push_back("#" + QarNumberText(names.size() + 1) + "_");
    return names[place];
}
} // namespace

// Makes the variable for a name and returns its index in the three lists. It doesn't look for an
// earlier use, so callers do that first where one variable is to be shared. The parameter may be
// null, for a variable that stands for something else.
int QarZebMajordomeParm::Use(const QarUnicodeString& name, const QarIZebType_var& type, QarIZebArg::Mode mode,
                             const QarIZebParm_var& parameter, const QarUnicodeString& newName)
{
    const QarZebExprFactory& factory = *QarZebExprFactory::ExprFactory;
    const QarIZebFvar_var variable =
        factory.CreateFormalVar(factory.CreateArg(type, name, mode), QarZebFvar::Outside, name);
    // Only what stands for a parameter is known to measure nothing.
    if (parameter && type == QarParmDictionary::RealType)
        QarIZebMKS_var(variable->Result())->SetMKS(QarParmDictionary::RealType->MKS());
    if (!parameter) variable->Assign(factory.CreateParm(type, name, QarZebFvar::Outside)); // for messages
    // Taken before the record is added, so that it is the index of that record; the default name
    // is built from it, too.
    const int place = static_cast<int>(used_.size());
    used_.push_back({variable, parameter, newName.GetLengthInChar() ? newName : NewName(place)});
    usedNames_.Add(name);
    usedVariables_.Add(variable->Identity());
    return place;
}

QarIZebFvar_var QarZebMajordomeParm::Refer(int place, const QarUnicodeString& name, int position)
{
    // One entry for each occurrence, with the length as written, so that OperateRename replaces
    // the back quotes together with the name.
    references_.push_back({position, LengthInText(name, position), place});
    return used_[place].variable;
}

QarIZebFvar_var QarZebMajordomeParm::FindParameter(const QarUnicodeString& name, int position, int decoded)
{
    QarUnicodeString key = name;
    if (!decoded) DecodeParameterName(name, position, key);
    // The decoded key serves the lookup, while Refer gets the name as scanned, which has the
    // length that the text has. A negative place means no parameter, and locals and constants
    // follow.
    return FindInForms(key, [&] {
        const int place = UseName(key);
        return place < 0 ? FindLocalParameter(key, position, 1) : Refer(place, name, position);
    });
}

// A text that sets a copy of a deleted parameter goes on with that, though nobody else may.
QarIZebArg::Mode QarZebMajordomeParm::ModeFor(const QarIZebParm_var& parameter) const
{
    const QarIZebArg::Mode mode = ModeOf(*parameter);
    return mode == QarIZebArg::In && shown_.IsSet(parameter) ? QarIZebArg::InOut : mode;
}

int QarZebMajordomeParm::UseName(const QarUnicodeString& name)
{
    // A name keeps the meaning it got at its first use, so the search for candidates runs once for
    // it.
    const int place = FindUsed(name);
    if (place >= 0) return place;
    const QarIZebParm_var parameter = FindCandidate(name);
    if (!parameter) return -1;
    // The same parameter under another form of its name gets the variable it already has, not a
    // second argument.
    const auto known = QarHasOtherForms(name) ? std::ranges::find(used_, parameter, &Used::parameter) : used_.end();
    if (known != used_.end()) return static_cast<int>(known - used_.begin()); // named in another form
    return Use(name, TypeInText(parameter->Type()), ModeFor(parameter), parameter);
}

// New texts

QarIZebFvar_var QarZebMajordomeParm::FindHolder(const QarUnicodeString& name)
{
    // Finds what a new text gives a value to. No reference is noted here, so this call alone
    // doesn't get the name replaced. The setting makes FindBeside give null where it would fall
    // back on a parameter that the text names by reference.
    if (!isNewText_) return NULL_var;
    const QarZebSetting declaring(isDeclaring_, true);
    return FindInForms(name, [&] {
        const int place = UseName(name);
        return place < 0 ? FindLocalVariable(name) : used_[place].variable;
    });
}

QarIZebParm_var QarZebMajordomeParm::ParameterOf(const QarIZebTerm_var& variable)
{
    // For a former text the answer is null, even if the variable stands for a parameter.
    const Used* used = isNewText_ ? Find(variable) : nullptr;
    return used ? used->parameter : QarIZebParm_var();
}

namespace
{
// A feature that is only asked for what it refers to.
class Question
{
  public:
    Question(const QarIZebParmFactory_var& factory, const QarUnicodeString& reference)
        : feature_(factory->CreateRelativeParameter(reference))
    {
    }
    ~Question()
    {
        // An exception that left the destructor would end the program, so the deletion runs inside
        // a guard.
        QarTellOfFailure([&] { QarDelete(feature_); });
    }

    QarIZebParm_var Ask(const QarIParmPublisher_var& publisher) const
    {
        if (!feature_) return NULL_var;
        // The reference is relative to the publisher, so the context has to be set before the
        // parameter is asked for.
        feature_->SetContext(publisher);
        return feature_->GetParameter();
    }

  private:
    QarIRelativeParameter_var feature_;
};
} // namespace

QarIZebParm_var QarZebMajordomeParm::FindRelative(const QarUnicodeString& reference) const
{
    const QarISpecObject_var feature = publisher_;
    // A publisher that isn't a spec object, or has no container, offers no factory, and the result
    // is null.
    const QarIZebParmFactory_var factory = feature ? feature->GetFeatContainer() : QarIContainer_var();
    return factory ? Question(factory, reference).Ask(publisher_) : QarIZebParm_var();
}

QarIZebFvar_var QarZebMajordomeParm::FindRelativeParameter(const QarUnicodeString& name, int position)
{
    // The lead, such as the question mark in ?Width, is split off so that the name behind it can
    // be decoded by its own position.
    const int lead = QarZebLengthOfLead(name.Units());
    QarUnicodeString rest;
    const bool isQuoted = DecodeParameterName(name.SubString(lead, -1), position + lead, rest);
    // A back quote that is left means that the rest is not one quoted name.
    if (rest.Units().find(QarZeb::encadreKanji_) != std::u16string_view::npos) return NULL_var;
    // Quoted and plain spellings give the same key and so share a variable.
    const QarUnicodeString written = name.SubString(0, lead) + rest;
    int place = FindUsed(written);
    if (place < 0) {
        // A quoted name behind a lead of one character is looked up without it: ?`Width` asks for
        // Width. A longer lead stays, as it does before an unquoted name.
        const QarUnicodeString reference = isQuoted && lead == 1 ? rest : written;
        const QarIZebParm_var parameter = FindRelative(reference);
        if (!MayBeNamed(parameter)) {
            const QarIZebFvar_var local = FindLocalParameter(reference, position, 1);
            // If no local variable or constant has the name either, a silent error is reported
            // besides the null result.
            QarJUXError unknown(" ", " ", QarJUXErrorSeverity::Silent);
            if (!local) QarDuvErrorManager::Instance()->ErrorThrow(&unknown);
            return local;
        }
        place = Use(written, parameter->Type(), ModeFor(parameter), parameter);
        // Noted once, when the variable is made; later references find it by its key.
        used_[place].variable->Node().AsVariable()->NoteReference(name.SubString(0, lead) +
                                                                  QarZebValueServices::AsWritten(rest));
    }
    return Refer(place, name, position);
}

// Whether the text names it by a reference, at any place.
bool QarZebMajordomeParm::IsReferred(const QarIZebParm_var& parameter)
{
    // Worked out at the first question and kept until CleanMajordome. The list is created before
    // the early return, so a text without references is not examined again.
    if (!referred_) {
        referred_.emplace();
        // A separate object reads the text, because preprocessing here would reset the literals
        // and quoted names of the parse under way.
        QarZebMajordome reading;
        QarUnicodeString scanned, path;
        const auto has = [this](const char* sign) { return Text().SearchSubString(sign) >= 0; };
        // These signs are quick to look for and spare most of the work. A text that can't be
        // preprocessed counts as one without references.
        const bool mayRefer = has("?") || has("..\\") || has(")`");
        if (!mayRefer || QarTake(reading.PreprocessString(Text(), scanned))) return false;
        const QarZebWords words(scanned);
        for (std::size_t i = QarZebWords::First; i < words.End(); ++i) {
            const auto [kind, position, length] = words[i];
            const QarUnicodeString name = scanned.SubString(position, length);
            const int lead = QarZebLengthOfLead(name.Units());
            reading.DecodeParameterName(name.SubString(lead, -1), position + lead, path);
            // A word that leads to no parameter leaves a null entry, which the comparison below
            // skips.
            referred_->Append(lead ? FindRelative(name.SubString(0, lead) + path)
                                   : QarZebFindNumbered(publisher_, path));
        }
    }
    const auto isIt = [&](const QarBaseUnknown_var& each) { return each && QarZebRelation::AreSame(each, parameter); };
    return std::ranges::any_of(*referred_, isIt);
}

// Results

bool QarZebMajordomeParm::IsClear() const
{
    const auto isUnclear = [&](const Reference& reference) {
        // An unclear name matters only if a reference in the text uses it.
        return unclearNames_.Locate(usedNames_.Keys()[reference.place]) > 0;
    };
    const auto found = std::ranges::find_if(references_, isUnclear);
    if (found == references_.end()) return true;
    const int line = QarLastLine(Text().Units().substr(0, found->position)) - 1; // behind that of the mode
    shown_.RefuseAlike(usedNames_.Keys()[found->place], line);
    return false;
}

QarUnicodeString QarZebMajordomeParm::OperateRename(const QarUnicodeString& text, int prefix)
{
    // The name that gets a value is looked up after the value.
    std::ranges::stable_sort(references_, {}, &Reference::position);
    const std::u16string_view units = text.Units();
    std::u16string renamed;
    renamed.reserve(units.size());
    // What lies before prefix is left out of the result. With prefix 0 and the first variable,
    // Width*2+Width becomes #1_*2+#1_.
    int done = prefix;
    for (const Reference& reference : references_) {
        // This also skips a second entry for the same place, since done already lies behind it.
        if (reference.position < done) continue; // not in the text
        renamed += units.substr(done, reference.position - done);
        renamed += used_[reference.place].newName.Units();
        // Counts in the old text, whose positions the references hold, whatever the length of the
        // new name.
        done = reference.position + reference.length;
    }
    renamed += units.substr(done);
    renamedText_ = QarUnicodeString(std::u16string_view(renamed));
    return renamedText_;
}

const QarZebMajordomeParm::Used* QarZebMajordomeParm::Find(const QarIZebFvar_var& variable) const
{
    // Compares identities, since the same variable may come through another interface. The pointer
    // leads into used_ and should not be kept across a call of Use, which makes that grow.
    const int place = variable ? usedVariables_.Find(variable->Identity()) : -1;
    return place < 0 ? nullptr : &used_[place];
}

void QarZebMajordomeParm::SettleType(const Used& used)
{
    QarZebFvar& variable = *used.variable->Node().AsVariable();
    if (!(variable.ValueType() == QarZebContext::UndeterminedType)) return;
    const QarIZebArg_var argument = variable.Argument();
    // The argument comes first, because the variable then takes its type from it. A type that was
    // settled while parsing is kept.
    if (argument->Type() == QarZebContext::UndeterminedType) SetType(argument, VariableType(used.variable));
    variable.SetValueType(argument->Type());
}

QarIZebSignature_var QarZebMajordomeParm::DeduceSignature(const QarIZebTerm_var& term, const QarIZebType_var& result)
{
    const QarZebFctExpr* expression = term ? term->Node().AsCall() : nullptr;
    // A term that isn't a call gives no signature.
    if (!expression) return NULL_var;
    const QarIZebSignature_var signature = QarZebMethodFactory::myFactory_.CreateExpressionSignature("");
    signature->SetInformation(information_);
    // A second call would otherwise append its parameters to those of the first.
    parameters_.RemoveAll();
    const QarZebVariableModes modes(*expression);
    for (const QarZebVariableModes::Use& use : modes.Uses()) {
        const int place = usedVariables_.Find(use.variable);
        if (place < 0) continue; // a constant or a local variable
        const Used& used = used_[place];
        SettleType(used);
        const QarIZebArg_var argument = used.variable->Argument();
        // The argument has to bear the name that OperateRename puts into the text.
        argument->Rename(used.newName);
        // Only its relation gives a parameter another value, but the items of a list change by themselves.
        const bool isFollowed = use.mayKeepItsValue && QarZebInst::KindOf(argument->Type()) == QarZebInst::Kind::Object;
        argument->SetMode(isFollowed ? QarIZebArg::InOut : use.mode);
        signature->AddArgument(argument);
        // Added in step with the arguments, so entry n belongs to argument n. It is null for a
        // variable without a parameter.
        parameters_.Append(used.parameter);
    }
    signature->SetReturnedArg(QarZebMethodFactory::myFactory_.CreateResult(result));
    return signature;
}

QarListValQarBaseUnknown_var* QarZebMajordomeParm::DeduceParms()
{
    // The caller owns this copy.
    return new QarListValQarBaseUnknown_var(parameters_);
}

// Types of variables that hold an object

QarIZebType_var QarZebMajordomeParm::MainType(const QarIZebFvar_var& variable)
{
    const Used* used = Find(variable);
    if (!used) return NULL_var;
    if (!used->parameter) return used->variable->Argument()->Type();
    // The object that the parameter holds says more than the parameter: its type as a feature
    // comes first, then its type as an instance, and at last the parameter's own.
    const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(used->parameter);
    QarIZebType_var type;
    if (const QarIZebFeature_var feature = object) type = feature->GetType();
    const QarIInstance_var instance = object;
    if (!type && instance) type = QarTake(instance->Type());
    return type ? type : used->parameter->Type();
}

QarIZebType_var QarZebMajordomeParm::VariableType(const QarIZebFvar_var& variable)
{
    const Used* used = Find(variable);
    const QarIParmVariable_var declared = used ? used->parameter : QarIZebParm_var();
    const QarIZebType_var type = declared ? declared->GetVariableType() : QarIZebType_var();
    // A type declared for the variable goes before that of the object it holds now.
    return type ? type : MainType(variable);
}

bool QarZebMajordomeParm::IsCompatible(const Used& used, const QarIZebType_var& type) const
{
    const QarIZebType_var former = used.variable->Argument()->Type();
    // Either type may be the more special one, and an undetermined type goes with anything.
    if (former == QarZebContext::UndeterminedType || former->IsaKindOf(type) || type->IsaKindOf(former)) return true;
    if (QarZebExprFactory::ExprFactory->ParseTrace())
        QarZebOStream::out << "> Usage of a variable with two incompatible types: previous type= " << former->Name()
                           << ", new type= " << type->Name() << myendl;
    return false;
}

int QarZebMajordomeParm::SetExpectedType(const QarIZebFvar_var& variable, const QarIZebType_var& type)
{
    const Used* used = Find(variable);
    if (!used) return 0;
    const QarIZebArg_var argument = used->variable->Argument();
    const QarIZebType_var former = argument->Type(),
                          expected = type == QarZebContext::UndeterminedType ? VariableType(variable) : type;
    // Types get only narrower. With Line as a kind of Curve, Curve followed by Line becomes Line;
    // Line followed by Curve stays Line and succeeds; Line followed by an unrelated type gives 0.
    if (!(former == QarZebContext::UndeterminedType) && !expected->IsaKindOf(former))
        return former->IsaKindOf(expected);
    SetType(argument, expected);
    return 1;
}

QarZeb::Boolean QarZebMajordomeParm::IsSupporting(const QarIZebFvar_var& variable, const QarIZebType_var& type)
{
    const Used* used = Find(variable);
    if (!used || !used->parameter) return QarZeb::False;
    // From version 4 on, the type must fit earlier uses in every case. Before that, this is asked
    // only of an instance that supports several types.
    const bool isNew = QarZebExprServices::LanguageVersion >= 4;
    if (isNew && !IsCompatible(*used, type)) return QarZeb::False;
    const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(used->parameter);
    const QarIInstance_var instance = object;
    if (instance && SupportsMultiType() && QarTake(instance->IsSupporting(QarIType_var(type))))
        return isNew || IsCompatible(*used, type);
    const QarIZebFeature_var feature = object;
    // Answers without changing the type of the variable; SetExpectedType does that.
    return QarZebExprServices::FulfillArgumentType(feature ? feature->GetType() : used->parameter->Type(), type);
}

namespace
{
// The type, or the one above it, that declares the attribute.
QarIAttributesDescription_var FindIn(const QarIType_var& type, const QarUnicodeString& attribute,
                                     QarAttributeInfos*& information)
{
    const QarIAttributesDescription_var description = type;
    const auto* own = description ? QarCast<QarZebAttributesTypeImpl>(description->GetImpl()) : nullptr;
    QarIType_var owner;
    // The result is the type that declares the attribute, not the one asked, and information is
    // filled by the same call.
    return own && own->FindByNameAndExactType(attribute, information, owner) ? QarIAttributesDescription_var(owner)
                                                                             : QarIAttributesDescription_var();
}
} // namespace

QarIAttributesDescription_var QarZebMajordomeParm::FindAttributesDescription(const QarIZebFvar_var& variable,
                                                                             const QarUnicodeString& attribute,
                                                                             QarAttributeInfos*& information)
{
    information = nullptr;
    const Used* used = Find(variable);
    if (!used || !used->parameter) return NULL_var;
    QarBaseUnknown_var object = QarZebExprServices::ObjectIn(used->parameter);
    // A parameter that holds no object can itself be asked for this attribute.
    if (!object && attribute == "Pointed") object = used->parameter;

    QarListValQarIType_var types;
    const QarIInstance_var instance = object;
    if (instance && SupportsMultiType()) instance->ListSupportedTypes(types);
    // The parameter's own type comes last, so a supported type that has the attribute wins.
    types.Append(QarIType_var(used->parameter->Type()));
    QarIAttributesDescription_var found;
    for (const QarIType_var& type : types)
        if ((found = FindIn(type, attribute, information))) break;
    if (!found) return NULL_var;

    if (QarZebExprServices::LanguageVersion < 4 || IsCompatible(*used, found)) {
        // Finding the attribute also narrows the type of the variable, which later uses then have
        // to fit.
        SetExpectedType(variable, found);
        return found;
    }
    // FindIn has already filled information, but the attribute is refused. It is deleted and set
    // to null here; after a success the caller has it.
    delete std::exchange(information, nullptr);
    return NULL_var;
}
