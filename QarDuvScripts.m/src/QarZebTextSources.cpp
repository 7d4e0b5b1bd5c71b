#include "QarZebTextSources.h"

#include "QarContainer.h"
#include "QarDocument.h"
#include "QarIJuxAction.h"
#include "QarIJuxReaction.h"
#include "QarIJuxScriptDetector.h"
#include "QarIJuxVBScript.h"
#include "QarIList.h"
#include "QarIProxyObject.h"
#include "QarIZebArg.h"
#include "QarIZebExpression.h"
#include "QarIZebInst.h"
#include "QarIZebRelationExp.h"
#include "QarIZebType.h"
#include "QarJuxScriptSecurityManager.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarZebExprAttr.h"
#include "QarZebExpressionFeat.h"
#include "QarZebFctExpr.h"
#include "QarZebItemText.h"
#include "QarZebParmServices.h"
#include "QarZebRelationFeat.h"
#include "QarZebRelationNeighbours.h"
#include "QarZebSignature.h"
#include "QarZebSpecKeys.h"
#include "QarZebTreeWalk.h"
#include "QarZebUnreadText.h"

#include <algorithm>
#include <memory>
#include <optional>
#include <string_view>
#include <unordered_set>
#include <vector>

namespace
{
// Of a text itself, or of a list that may have some.
bool IsOfText(const QarIZebType_var& type)
{
    return type && !QarZebIsNumber(type) && !type->IsaKindOf(QarParmDictionary::FeatureType);
}
bool IsText(const QarBaseUnknown_var& object)
{
    const QarIZebParm_var parameter = object;
    return parameter && IsOfText(parameter->Type());
}

// Whether an attribute or method may give a text, such as the comment of a number, a cell of a sheet, or what another
// text finds.
bool GivesText(const QarIZebSignature& member)
{
    const QarIZebType_var result = member.ReturnedArg()->Type();
    return (!QarZebIsNumber(result) && result != QarParmDictionary::VoidType) ||
           std::ranges::any_of(*member.Prototype(),
                               [](const QarIZebArg_var& argument) { return argument->Type()->IsaString(); });
}

// False for a text that can't be understood.
template <class Test>
bool HasTerm(const QarIZebExpression_var& expression, Test isMeant)
{
    auto* text = QarCast<QarZebExpressionFeat>(expression); // that of a constraint shows no tree to others
    const QarIZebTerm_var root = text ? text->ParsedTree() : NULL_var;
    return root && QarZebHasTerm(root->GetSubExpr(0)->Node(), isMeant);
}

bool ReadsTextOfMember(const QarZebTerm& term)
{
    const QarIZebSignature_var called = term.Signature();
    const int notation = called ? called->Notation() : 0;
    const bool isMember = notation == QarIZebSignature::AttributeMode || notation == QarIZebSignature::MethodMode;
    return isMember && GivesText(*called);
}

bool IsGivenText(QarZebTerm& term)
{
    const QarZebFvar* variable = term.AsVariable();
    return variable && !variable->IsConst() && IsOfText(term.ValueType());
}

// Whether a method runs texts that it is given, be it in a list.
bool IsGivenTextToRun(const QarZebFctExpr& method)
{
    const QarListValQarBaseUnknown_var& declared = *method.Prototype()->Prototype();
    const auto isResult = [&](int i) {
        return i < declared.Size() && QarIZebArg_var(declared[i + 1])->GetMode() == QarIZebArg::Out;
    };
    for (int i = 1; i < method.SubExpressions()->Size(); ++i)
        if (!isResult(i) && QarZebHasTerm(method.Operand(i), &IsGivenText)) return true;
    return QarZebHasTerm(method.Operand(0), &IsGivenText) && QarZebMayRunItems(method);
}

// Whether the method sets a text as the attribute that it names.
bool SetsText(const QarZebFctExpr& method)
{
    return method.Prototype()->Has(QarZebTrait::SetsAttribute) && IsOfText(method.Operand(2).ValueType());
}

// Whether it runs a text that isn't written there, or may make one a part of something that runs.
bool RunsGivenText(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    if (!call) return false;
    if (const QarZebExprAttr* attribute = QarZebExprAttr::WrittenBy(*call)) return IsOfText(attribute->ValueType());
    if (SetsText(*call)) return true;
    const QarZebSignature& called = *call->Prototype();
    if (!called.Has(QarZebTrait::RunsText)) return false;
    return called.Notation() == QarIZebSignature::MethodMode ? IsGivenTextToRun(*call)
                                                             : QarZebHasTerm(term, &IsGivenText);
}

// Nothing for a text that is computed.
std::optional<QarUnicodeString> AsWritten(QarZebTerm& text)
{
    const QarZebFvar* variable = text.AsVariable();
    if (!variable || !variable->IsConst()) return {};
    return variable->CurrentParameter()->Value()->AsString();
}

// Whether a text may run others, since it is computed, or says so.
bool MayRunOthers(QarZebTerm& program)
{
    const auto text = AsWritten(program);
    return !text || QarZebMayRunOthers(*text);
}

// Whether the call may give a relation, action or script such a text.
bool WritesProgram(const QarZebFctExpr& call)
{
    if (const QarZebExprAttr* attribute = QarZebExprAttr::WrittenBy(call))
        return QarZebIsTextOfProgram(attribute->Prototype()->Name()) && MayRunOthers(call.Operand(1));
    if (!SetsText(call)) return false;
    const auto name = AsWritten(call.Operand(1));
    return (!name || QarZebIsTextOfProgram(*name)) && MayRunOthers(call.Operand(2));
}

// Whether it may run a text that isn't written there, wherever that comes from. Actions and scripts that it runs count
// themselves.
bool RunsAnyText(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    if (!call) return false;
    if (WritesProgram(*call)) return true;
    const QarZebSignature& called = *call->Prototype();
    if (!called.Has(QarZebTrait::RunsText)) return false;
    if (called.Notation() == QarIZebSignature::MethodMode)
        return QarZebItemTextHas(*call, &RunsAnyText).value_or(false);
    return MayRunOthers(call->Operand(0));
}

// Whether it finds a text. Methods of texts and lists only take parts of these, unless they run a text themselves.
bool FindsText(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    const bool isMethod = call && call->Prototype()->Notation() == QarIZebSignature::MethodMode;
    const bool takesPart =
        isMethod && !call->Prototype()->Has(QarZebTrait::RunsText) && IsOfText(call->Operand(0).ValueType());
    return ReadsTextOfMember(term) && !takesPart;
}

// Empty for a feature without one.
QarUnicodeString ScriptOf(QarSpecObject& feature)
{
    QarUnicodeString text = feature.GetString(QARZEB_SPECKEY_bhvAction);
    if (const QarIJuxVBScript_var script = &feature) script->GetCompleteScriptText(text);
    return text;
}

// Whether a text of the language has such a term, or a script passes the other test.
template <class TermTest, class ScriptTest>
bool HasText(const QarDocument& document, TermTest isTerm, ScriptTest isScript)
{
    bool isFound = false;
    for (const QarVar<QarContainer>& container : document.Containers())
        container->ForEach([&](QarSpecObject& feature) {
            isFound = isFound || HasTerm(&feature, isTerm) || isScript(ScriptOf(feature));
        });
    return isFound;
}

bool WritesText(const QarZebRelation& relation)
{
    const auto isText = [](const QarBaseUnknown_var& output) { return IsText(output); };
    return std::ranges::any_of(*relation.OutParameters(), isText) || relation.ChangedLists().Size();
}

// Goes from what a text reads to whoever writes it, and on to what these read.
class Sources
{
  public:
    void AddReadBy(const QarBaseUnknown_var& reader)
    {
        if (const QarIZebRelationExp_var relation = reader)
            areMembersRead_ = areMembersRead_ || HasTerm(relation->Expression(), &ReadsTextOfMember);
        if (const QarIZebRelation_var relation = reader)
            for (const QarBaseUnknown_var& input : *relation->InParameters()) Add(input);
        QarListValQarBaseUnknown_var* watched = nullptr;
        if (const QarIJuxReaction_var reaction = reader) reaction->GetSourceList(watched);
        const std::unique_ptr<const QarListValQarBaseUnknown_var> owned(watched);
        if (watched)
            for (const QarBaseUnknown_var& source : *watched) Add(source);
    }

    int StrictestMode()
    {
        const auto takeLast = [](auto& list) {
            const auto last = list.back();
            list.pop_back();
            return last;
        };
        while (!waiting_.empty() || !writers_.empty())
            if (writers_.empty())
                Judge(takeLast(waiting_));
            else
                JudgeWriter(takeLast(writers_));
        return strictest_;
    }

  private:
    void Add(const QarBaseUnknown_var& object)
    {
        if (!object || (!IsText(object) && !areMembersRead_)) return;
        if (known_.insert(object->Identity()).second) waiting_.push_back(object);
    }

    void Judge(const QarBaseUnknown_var& object)
    {
        const QarIZebParm_var parameter = object;
        if (!parameter) return Meet(ModeOfDocument(object));
        Meet(QarIsUnloaded(parameter) ? QarJuxScriptSecurityManager::ModeOfLoaded()
                                      : ModeOfDocument(QarZebRelation::FeatureBehind(parameter)));
        if (const QarIZebRelation_var driver = parameter->Relation()) writers_.push_back(driver);
        for (QarZebRelation* writer : QarZebAllWritersOf(parameter)) writers_.emplace_back(writer);
        const QarIZebInst_var value = parameter->IsSet() ? parameter->Value() : QarIZebInst_var();
        const QarIList_var list = value ? value->AsObject() : QarBaseUnknown_var();
        for (int i = 1; list && i <= list->GetSize(); ++i) Add(QarTake(list->GetItem(i)));
    }

    void JudgeWriter(const QarIZebRelation_var& writer)
    {
        const auto record = QarJuxScriptSecurityManager::GetObjectW()->FindRecord(writer);
        if (record && record->Answer()) return Meet(*record->Answer());
        Meet(ModeOfDocument(writer));
        if (!known_.insert(writer->Identity()).second) return;
        AddReadBy(writer);
        if (QarIJuxAction_var(writer)) AddCallers(writer);
    }

    // Whoever runs an action gives it its arguments.
    void AddCallers(const QarIZebRelation_var& writer)
    {
        QarIZebParm_var action;
        QarZebRelation::ParameterFromSpec(writer, action);
        for (QarZebRelationNeighbours::Dependents callers(action); QarZebRelation* caller = callers.Next();)
            writers_.emplace_back(caller);
    }

    void Meet(int mode) { strictest_ = std::max(strictest_, mode); }

    // Values that lie in no document belong to their reader.
    static int ModeOfDocument(const QarBaseUnknown_var& object)
    {
        const QarDocument* document = QarZebParmServices::GetDocument(object);
        return document ? document->GetScriptMode() : int(QarIJuxScriptDetector::Allowed);
    }

    int strictest_ = QarIJuxScriptDetector::Allowed;
    bool areMembersRead_ = false; // attributes or methods that give texts: numbers and objects count then, too
    std::unordered_set<const QarBaseUnknown*> known_;
    std::vector<QarBaseUnknown_var> waiting_;  // held: a list makes some of its items when it is asked
    std::vector<QarIZebRelation_var> writers_; // of what was judged
};
} // namespace

int QarZebModeOfSources(const QarBaseUnknown_var& reader)
{
    Sources sources;
    sources.AddReadBy(reader);
    return sources.StrictestMode();
}

bool QarZebRelationFeat::RunsGivenText() const
{
    if (const auto& known = Found().runsGivenText) return *known;
    return ToBeFound().runsGivenText.emplace(HasTerm(Text(), &::RunsGivenText));
}

bool QarZebMayBeRun(const QarIZebParm_var& text)
{
    using Dependents = QarZebRelationNeighbours::Dependents;

    if (!IsText(text)) return false;
    std::unordered_set<const QarZebRelation*> known;
    std::vector<QarZebRelation*> waiting;
    const auto add = [&](Dependents readers) {
        while (QarZebRelation* reader = readers.Next())
            if (known.insert(reader).second) waiting.push_back(reader);
    };
    add(Dependents(text));
    while (!waiting.empty()) {
        QarZebRelation* reader = waiting.back();
        waiting.pop_back();
        const auto* relation = QarCast<QarZebRelationFeat>(reader);
        if (relation && relation->RunsGivenText()) return true;
        if (WritesText(*reader)) add(Dependents(*reader, QarZebRelationNeighbours::Switches::GiveWay));
    }
    return false;
}

bool QarZebMayRunFoundTexts(const QarDocument& document)
{
    return HasText(document, &RunsAnyText, &QarZebScriptGivesTexts) &&
           HasText(document, &FindsText, &QarZebScriptReadsMembers);
}
