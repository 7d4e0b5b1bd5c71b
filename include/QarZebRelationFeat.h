#pragma once

#include "QarDuvList.h"
#include "QarIZebMorlanObjectFinder.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationInternal.h"
#include "QarSoftwareConfiguration.h"
#include "QarZebEvalContext.h"
#include "QarZebExpressionFeat.h"
#include "QarZebNumberedText.h"
#include "QarZebRelation.h"
#include "QarZebRelationKind.h"
#include "QarZebShownNames.h"

#include <memory>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class QarZebMajordomeParm;
struct QarZebParsedBody;

// Base of the relations that hold an expression: formulas, rules, checks, laws, optimisation constraints, actions.
//
// The expression is a component of the relation and stays the same feature; a new text changes its content. Its
// arguments have the relation's parameters in their order: one that is read takes the next input, one that is written
// the next output, one that is both takes one of each.
//
// Derived classes tell the kind of their expression, and what its evaluation is good for.
class QarZebRelationFeat : public QarZebRelation,
                           public virtual QarIZebRelationExp,
                           public virtual QarIZebRelationInternal
{
    QAR_CLASS(QarZebRelationFeat, QarZebRelation, QarIZebRelationExp, QarIRelationEvents, QarIJuxActivable,
              QarIParmRestore, QarIZebManageUndo, QarIDescendants, QarIParmPublisher, QarIParmValuator)
  public:
    void ChangeComponentState(int from, int to) override;

    virtual const QarZebRelationKind& Kind() const = 0;

    // Text and parameters

    QarIZebExpression_var Expression() const override { return Text(); }
    QarIZebSignature_var Signature() override;
    // Takes the expression over; without one, the present text gets other parameters. Raises, and changes nothing, for
    // an expression of another kind, and when the parameters don't fit its arguments.
    void Update(const QarIZebExpression_var& expression, QarListValQarBaseUnknown_var* parameters,
                QarZeb::Boolean unusedFlag) override;
    // The present parameters are candidates, too. False, and nothing has changed, when the text doesn't parse; the
    // error manager has heard why. The relation is inactive afterwards.
    QarZeb::Boolean Modify(QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                           const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) override;
    // Modify in two steps. `names` tells what the names in the text mean.
    QarZebParsedBody ReadText(QarZebMajordomeParm& names, const QarUnicodeString& body) const;
    bool TakeText(const QarZebParsedBody& parsed);
    // Whether this is the present text, and each name in it still means the same. An equal text may mean something
    // else: "E" is a constant until a parameter gets that name.
    bool HasText(const QarZebParsedBody& parsed) const;
    // The same for a text that still has to be read. It was shown with these names, and each goes on to mean the same.
    bool HasText(const QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                 const QarIParmPublisher_var& publisher, const QarZebShownNames& shown) const;
    QarListValQarBaseUnknown_var ChangedLists() const override;
    QarListValQarBaseUnknown_var ChangedInputs() const override;
    bool OnlyFills(const QarSpecObject& list) const override;
    bool Empties(const QarSpecObject& list) const override;
    ObjectUse UseOf(const QarSpecObject& object) const override;
    bool Switches(const QarSpecObject& relation) const override;
    bool CanUseParameters() const override;
    // Warns whoever has written a rule: names each parameter that it may compute from the value which its own last run
    // has left there.
    void TellOfLastValues();
    // A result that a rule reads before it has set it, and what the rule does with it first.
    struct OwnResult {
        enum Use {
            Summed,   // Total = Total + x
            Advanced, // n = 2*n, which goes on with each run
            Corrected // if Wall < 3mm { Wall = 3mm }
        };
        QarIZebParm_var parameter;
        Use use;
    };
    // None for other relations.
    std::vector<OwnResult> OwnResults() const;
    // Reads the text anew if it can't be evaluated. E_FAIL when it still can't.
    HRESULT UpgradeExpression();
    // Whether that would help.
    QarZeb::Boolean NeedAnUpgrade();
    void Add(const QarIZebParm_var& parameter, QarIZebArg::Mode mode) override;
    void ClearParameters() override;
    void Replace(const QarIZebParm_var& old, const QarIZebParm_var& replacement) override;

    // With the parameters' names, as seen from the publisher; without one, from the relation's root. `force`: whoever
    // shows the relation hears when that is another text than the last time.
    QarUnicodeString Body(const QarZeb::Boolean& force, const QarIParmPublisher_var& publisher) override;
    // Appends the parameters of the arguments and their names; either list may be null. One that is out of reach has
    // the name "????" and no parameter. What a formula computes comes last, without a name.
    void ProduceParametersToCopy(QarListValQarBaseUnknown_var* parameters, QarListValQarUnicodeString* names,
                                 const QarIParmPublisher_var& publisher) const;

    // How the text shows them.
    QarZebShownNames ShownNames(const QarIParmPublisher_var& publisher) const;

    // The text with a1, a2 and so on for its parameters.
    QarZebNumberedText& Numbered();

    // Evaluation

    QarZeb::Boolean CanBeEvaluated() override;
    // Lacks a parameter, or a text that parses.
    QarZeb::Boolean IsBroken() const override;
    bool IsRepeatable() const override;
    bool UsesOnlyValues() const override;
    bool SetsAnew(const QarIZebParm_var& output) const override;
    bool MayBeTried() const override;
    // Whether the text runs one that isn't written there, or may make one a part of something that runs.
    bool RunsGivenText() const;
    bool MayFindOtherObjects() override;
    // False when it is refused: the relation runs too often inside its own run, or its feature is broken for the time
    // being. Raises when it can't be evaluated at all.
    QarZeb::Boolean Evaluate() override;
    // Evaluates it, and tells where its units don't fit.
    QarZeb::Boolean CheckMagnitude() override;
    void ForgetUnitMistake() override;
    // Whether its units don't fit. Neither evaluates the text nor tells anybody.
    bool HasUnitMistake();
    // Whether the units in the text fit when a call gives it these values. If not, that is told.
    bool TakesUnits(const QarListValQarBaseUnknown_var& values);
    // Called when the document was opened: tells again where units don't fit and why the last evaluation failed, if
    // that still holds. Changes nothing. So rules aren't tried, since they would set parameters, and wait for the next
    // update.
    void TellMistakesAgain();

    // What an evaluation makes

    // Features without father are noted as intermediates.
    QarZeb::Boolean Keep(const QarISpecObject_var& feature) override;
    int HasFeaturesInside() const override { return QarZebRelation::HasFeaturesInside(); }
    int HasIntermediates() override;
    void ClearIntermediates() override;
    // With one reference for the caller. Features that keep no configuration answer E_FAIL.
    static HRESULT GetConfiguration(const QarISpecObject_var& feature, QarSoftwareConfiguration*& configuration,
                                    int& created);
    // An empty one isn't stored.
    static HRESULT StoreConfiguration(const QarISpecObject_var& feature, QarSoftwareConfiguration* configuration);

    // The part's own update
    HRESULT IntegrateToUpdate(int on) override;
    int IsIntegratedToUpdate() override;

    void CatchEvaluationError(int on) override { QarZebRelation::CatchEvaluationError(on); }
    int IsEvaluationErrorCatched() override { return QarZebRelation::IsEvaluationErrorCatched(); }

    void Restore() override;
    void RestoreEvents() override;
    QarZeb::Boolean IsLinkStrong(const QarIZebParm_var&) const override { return QarZeb::True; }

  protected:
    // Whether the text reads the items of a list among the arguments that hasn't got them all. Who edits a list, or
    // asks for its size, doesn't.
    bool LacksItems(const QarListValQarBaseUnknown_var& arguments) const
    {
        return QarDuvList::DoesAnyLackItems() && FindLackingList(arguments);
    }
    // Tells a parse what the names in the text mean.
    virtual std::unique_ptr<QarZebMajordomeParm> MakeMajordome(const QarListValQarBaseUnknown_var* candidates,
                                                               const QarZeb::Boolean& named,
                                                               const QarIParmPublisher_var& publisher,
                                                               const QarListValQarBaseUnknown_var& others) const;
    // How the text shows an argument that gets its value with each call. Empty for one that has a parameter of the
    // relation.
    virtual QarUnicodeString NameOfCallArgument(const QarIZebArg_var&) const { return {}; }
    // Of all that get their values so, also of those that the text doesn't use.
    virtual QarListValQarUnicodeString NamesOfCallArguments() const { return {}; }
    // While these get another declaration, the same text may mean them instead of parameters.
    virtual bool IsDeclaredAnew() const { return false; }
    // Drops what was made from the text or the parameters.
    virtual void ExpressionHasChanged() { body_ = ""; }
    // Evaluates once, whatever the state.
    virtual void EvaluateInternal();
    // Called after a successful evaluation, before others hear of it. A check stores its result here.
    virtual void TakeResult() {}
    // Evaluates without changing anything, only to find the errors. False when there are any.
    virtual bool Try() { return Run(ArgumentParameters(), NULL_var); }

    // Raises an error when the text can't be evaluated. False when that error is only recorded, not thrown.
    bool CheckIsEvaluable();
    // Runs the expression over these parameters, once it is known to be evaluable. False when that failed; the error
    // manager has heard of it. The result may be null, and keeps its value after a failure.
    bool Run(QarListValQarBaseUnknown_var& parameters, const QarIZebParm_var& result,
             QarZebEvalContext::SourceKind kind = QarZebEvalContext::SourceExpression);
    // Whether its feature is broken for the time being, which the user is told.
    bool IsBlocked() { return Others().blocker && IsBlockedBy(*others_->blocker); }
    // Null for a relation without text, and once it is deleted.
    QarZebExpressionFeat* Text() const
    {
        if (text_ && !text_->IsGone()) return text_; // until an undo takes it away
        return FindText();
    }
    // The last one, which a formula computes. Null without outputs.
    const QarIZebParm_var& Output() const { return Bind().output; }
    // For the text as it has run last, with these arguments.
    void CheckUnitsOfRun(const QarListValQarBaseUnknown_var& arguments, const QarZebEvalContext& context);
    // In the order of its arguments; null for one that is out of reach, or gets its value with each call.
    QarListValQarBaseUnknown_var& ArgumentParameters() const { return Bind().parameters; }

    QarZeb::Boolean DoWeClone() const override { return QarZeb::True; }
    void InsertCB(const QarIZebParm_var& parameter, int mode, int isParameter,
                  const QarISpecObject_var& stored) override;
    void RemoveCB(const QarIZebParm_var& parameter, int mode, int isParameter,
                  const QarISpecObject_var& stored) override;

  private:
    friend class QarZebNumberedText;

    // The features of the lists that the text changes, by what else it does with them.
    struct ListUses {
        QarListValQarBaseUnknown_var onlyFilled{}, emptied{};
    };
    // What only the run tells of what the text measures: nothing, the value of a formula that takes it out of a list,
    // what actions get that it runs, or the action itself, or any part with any value, as when the exponent of a
    // quantity is computed. The first items of an empty list tell it once.
    enum class UnitsOfRun : char { AreKnown, AreOpen, DependOnCalls, Differ };
    // Units that depend on calls, when they were last checked. That holds until a text changes, which may be any that
    // these lead to.
    struct CheckedUnits {
        unsigned textsRead;
        QarListValQarBaseUnknown_var given;
    };
    // What the text does, each once somebody has asked.
    struct Findings {
        std::optional<QarListValQarBaseUnknown_var> changedLists;
        std::optional<ListUses> listUses;
        std::optional<std::unordered_set<const QarSpecObject*>> switched;
        std::optional<bool> isRepeatable, usesOnlyValues, acts, searches, runsGivenText;
        std::optional<CheckedUnits> checkedUnits;
    };
    // Which parameters the arguments have, as long as neither change.
    struct Binding {
        // The parameter for which a variable of the text stands. Null for a local variable, and for any other term.
        QarIZebParm_var ParameterOf(QarZebTerm& term) const;

        QarIZebSignature_var signature;
        unsigned readings = 0;
        bool isChecked = false;                       // the text can be evaluated over them
        std::optional<UnitsOfRun> unitsOfRun{};       // once it has run
        std::optional<std::vector<int>> emptyLists{}; // the places of those whose first items may measure anything
        QarIZebParm_var output{};                     // the last one, or null
        QarListValQarBaseUnknown_var parameters{};
        int inputs = 0, outputs = 0; // that the arguments take
        int own = 0;                 // arguments that have a parameter of the relation
        std::unique_ptr<Findings> findings{};
        // Of the arguments, by their names, once somebody has asked.
        mutable std::unique_ptr<std::unordered_map<QarUnicodeString, int>> places{};
    };
    bool IsBound() const
    {
        const QarZebExpressionFeat* text = Text();
        return text && text->HasSignature(bound_.signature) && bound_.readings == UsedParameters().Readings();
    }
    // Reads only the declaration of a text that wasn't read yet. Who needs the body, too, reads that before.
    Binding& Bind() const { return IsBound() ? bound_ : BindAnew(); }
    Binding& BindAnew() const;
    const Findings& Found() const
    {
        static const Findings none;
        return IsBound() && bound_.findings ? *bound_.findings : none;
    }
    Findings& ToBeFound() const;
    // What CheckIsEvaluable has found out still holds.
    bool IsChecked() const
    {
        return IsBound() && bound_.isChecked && UsedParameters().CanStillBeUsed() && !LacksItems(bound_.parameters);
    }

    // Who else takes part in evaluations, which most of the time is nobody.
    struct Company {
        QarIZebMorlanObjectFinder* blocker = nullptr; // of the container, which holds the feature until that ends
        QarIInstance_var blocked{};                   // the relation, as that knows it
        bool keepsConfiguration = false, isReported = false;
    };
    const Company& Others() { return others_ ? *others_ : FindOthers(); }
    const Company& FindOthers();

    // Null for a text that can't be evaluated, and for the comparison of a constraint, which has no tree.
    QarIZebTerm_var Body() const;
    bool HasListArguments() const;
    const ListUses& UsesOfLists() const;
    std::unordered_set<const QarSpecObject*> FindSwitched() const;
    // The variables that the text hands to methods and programs, which may change them.
    struct Handed;
    std::vector<Handed> FindHanded() const;
    static bool IsChanged(const Handed& variable);
    QarListValQarBaseUnknown_var FindContinued() const;
    OwnResult::Use FirstUseOf(const QarIZebParm_var& result) const;
    bool HasAllParameters() const;
    bool FindLackingList(const QarListValQarBaseUnknown_var& arguments) const;
    bool ReadsItemsOf(const QarIZebArg_var& list) const;
    // The arguments that have parameters of the relation.
    QarListValQarBaseUnknown_var OwnArguments(const QarIZebSignature_var& signature) const;
    bool IsOwn(const QarIZebArg_var& argument) const { return !NameOfCallArgument(argument).GetLengthInChar(); }

    // Another text, or other parameters

    void CheckKind(const QarIZebExpression_var& expression) const;
    void CheckParameters(const QarIZebSignature_var& signature, const QarListValQarBaseUnknown_var& parameters) const;
    void SetParameters(const QarIZebSignature_var& signature, const QarListValQarBaseUnknown_var* parameters);
    void TakeUp(const QarListValQarBaseUnknown_var* parameters, bool isFirstText);
    void RemoveStalePlaceholders();

    // The present text

    QarZebExpressionFeat* FindText() const;
    QarUnicodeString ViewBody(const QarIParmPublisher_var& publisher) const;
    void RespondingToRenameNotif(const char*, void*, QarNotification* notification, void*, int);
    QarZebParsedBody Parse(const QarListValQarBaseUnknown_var* candidates, const QarUnicodeString& body,
                           const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named) const;
    QarZebParsedBody ReadText(QarZebMajordomeParm& names, const QarUnicodeString& body, QarZebShownNames shown) const;
    // What a text may name that comes instead of this one.
    std::unique_ptr<QarZebMajordomeParm> NamesFor(const QarListValQarBaseUnknown_var* candidates,
                                                  const QarZeb::Boolean& named,
                                                  const QarIParmPublisher_var& publisher) const;
    // As it is shown.
    QarZebParsedBody ParseAgain();
    bool HasFoundUnnoted() const;
    void Repair();
    void AskForLibraries();

    // Evaluation

    bool CanBeReadNow();
    void EvaluateOrFail();
    bool CheckUnits();
    bool HasFittingUnits(const QarZebEvalContext& context);
    void CheckUnitsAgain(UnitsOfRun units, const QarZebEvalContext& context);
    bool CheckUnitsOfCall(const QarListValQarBaseUnknown_var& arguments);
    UnitsOfRun FindUnitsOfRun();
    bool WereUnitsChecked(const QarListValQarBaseUnknown_var& given) const;
    void NoteCheckedUnits(const QarListValQarBaseUnknown_var& given) const;
    // How many checks of all relations hold only for the values of their moment.
    static inline unsigned passingUnitChecks_ = 0;
    // Whether calls may give it quantities of any kind.
    bool TakesQuantities() const;
    std::vector<int>& EmptyLists();
    void NoteEmptyLists();
    QarListValQarBaseUnknown_var TakeFilledLists();
    void TellSlipsOfItems(const QarListValQarBaseUnknown_var& lists);
    // Whether it finds objects that it doesn't name.
    bool Searches() const;
    // Stand-ins for those that get their values with each call.
    void SetArguments(QarListValQarBaseUnknown_var arguments);
    bool HasUnitOfOutput(const QarZebEvalContext& context);
    void TellFailureAgain();
    bool IsBlockedBy(QarIZebMorlanObjectFinder& blocker);
    void ReadIntermediates(QarListValQarBaseUnknown_var& features) const;
    void WriteIntermediates(const QarListValQarBaseUnknown_var& former, const QarListValQarBaseUnknown_var& kept);

    // What each evaluation touches is together.
    mutable QarVar<QarZebExpressionFeat> text_;
    int depth_ = 0;                     // of evaluations under way
    bool leavesUnitsUnchecked_ = false; // since they are checked right after the evaluation
    bool areUnitsInCheck_ = false;
    std::optional<Company> others_; // once it was evaluated
    mutable Binding bound_;
    std::unique_ptr<QarZebNumberedText> numbered_; // once somebody has asked
    QarUnicodeString body_;                        // as it was last shown; empty: not since it changed
};
