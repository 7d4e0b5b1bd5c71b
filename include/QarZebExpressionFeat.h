#pragma once

#include "QarISpecFollower.h"
#include "QarIZebEvaluator.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebFunction.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSignature.h"
#include "QarIZebTerm.h"
#include "QarZebShownNames.h"
#include "QarZebTermFactory.h"

#include <memory>

class QarZebExpressionBase;
class QarZebInnerRuns;

// A formula as an object that is shown, edited and evaluated; base of checks and rules. Its texts are kept by the
// object that it extends, a feature or a volatile one, its tree here. The tree is made when it is first asked for, and
// after each SetBody; the error manager hears of what is wrong with the texts. Evaluating them then raises the
// not-evaluable error.
class QarZebExpressionFeat : public virtual QarIZebEvaluator,
                             public virtual QarIZebExpression,
                             public virtual QarIZebExpressionTree,
                             public virtual QarIZebFunction,
                             public virtual QarISpecFollower
{
    QAR_CLASS(QarZebExpressionFeat, QarBaseUnknown, QarIZebEvaluator, QarIZebExpression, QarIZebExpressionTree,
              QarIZebFunction, QarISpecFollower)
  public:
    QarZebExpressionFeat();
    ~QarZebExpressionFeat() override;

    // An object has one extension of this group: it is a formula, a check or a rule.
    static constexpr const char* QarGroup = "QarZebExpressionFeat";

    void ChangeComponentState(int from, int to) override;
    // The same as IsNull, known here: relations ask before each evaluation.
    bool IsGone() const { return isGone_; }

    // Texts

    QarUnicodeString Name() const override;
    void Rename(const QarUnicodeString& name) override;
    QarUnicodeString Show() const override { return Body(); }
    QarIZebType_var Type() const override;
    QarUnicodeString Comment() const override;
    void SetComment(const QarUnicodeString& comment) override;
    UserAccessMode UserAccess() const override { return AccessRead; }
    void SetUserAccess(UserAccessMode) override {}
    QarUnicodeString GetParam() const;
    QarUnicodeString Body() const override;
    void SetBody(const QarUnicodeString& declaration, const QarUnicodeString& body) override;
    // Each name is replaced where the text means that argument, and not in text literals, comments or other words. So
    // it says what runs, whatever the arguments are called.
    QarUnicodeString ViewBody(const QarListValQarUnicodeString& names) override;
    // What it names besides.
    QarZebOwnNames OwnNames() const;
    QarIZebExpression_var Copy() override;
    QarIZebExpression_var CopyBy(const QarIZebRelationFactory_var& factory) const;
    // Null drops the tree, which is made anew from the texts.
    void Replace(const QarIZebTerm_var& term) override;
    // The tree is shared, not parsed again.
    void Replace(const QarIZebExpression_var& expression) override;

    // The flags (QarZebSigInfo…) that the text got in SetBody or Replace. Later parses don't change them.

    unsigned int GetOpenedStatus() const;
    QarZeb::Boolean CanBeEdited() const override { return !Has(QarZebSigInfoInvalid); }
    QarZeb::Boolean UsesExternalFunctions() const override { return Has(QarZebSigInfoExternal); }
    QarZeb::Boolean IsTimeConsuming() const override { return Has(QarZebSigInfoConsuming); }
    // Functions of other libraries may be gone by now.
    QarZeb::Boolean IsBroken() override;
    // Whether units didn't fit when this text was last checked. Documents keep that, so that opening one needn't parse
    // all texts.
    bool HadUnitMistake() const { return Has(unitMistake); }
    void NoteUnitMistake(bool hasOne) { Note(unitMistake, hasOne); }
    // Whether one of its lists had no items then, which may have units.
    bool AwaitsItems() const { return Has(awaitsItems); }
    void NoteAwaitedItems(bool awaits) { Note(awaitsItems, awaits); }
    // The same for whether the user knows that a list leaves out an item which this text gives it.
    bool HasToldOfItem() const { return Has(leftOutItem); }
    void NoteToldOfItem() { Note(leftOutItem, true); }

    // The tree

    // Each parse of the texts makes a new one: what was assigned to the arguments of the former one isn't assigned any
    // more.
    QarIZebSignature_var Signature() override;
    QarIZebSignature_var GetDescription() override { return Signature(); }
    // Whether that is still the one that Signature gives.
    bool HasSignature(const QarIZebSignature* signature) const
    {
        return signature && static_cast<const QarIZebSignature*>(reading_.signature) == signature;
    }
    // Null when the body doesn't parse now; raises the not-evaluable error when it didn't in SetBody or Replace,
    // either.
    QarIZebTerm_var AccessTreeRoot() override;
    // How many trees all expressions have got so far. While that stays, each text says what it did.
    static unsigned TextsRead() { return textsRead_; }
    // Never raises: also the tree of a text that is marked as invalid, and would run once it is read again.
    const QarIZebTerm_var& ParsedTree() const
    {
        Reach(ParsedBody);
        return reading_.root;
    }
    QarZeb::Boolean CanBeEvaluated() override;
    QarZeb::Boolean IsRunnable() override { return CanBeEvaluated(); }
    // Undo and redo bring other texts.
    void AttributesChanged() override { Forget(); }
    void BeingDeleted() override {}

    // Evaluation. Its failures go to the error manager.

    void Evaluate(const QarZebEvalContext* context) override;
    // An expression may run inside its own run: each run has variables of its own.
    void Run(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
             const QarZebEvalContext* context) const override;
    // Without a word about failures.
    void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
            const QarZebEvalContext* context) const override;
    QarZeb::Boolean CheckMagnitude(QarIZebMKSUnit_var& unit, const QarZebEvalContext* context) override;
    QarIZebParm_var Result() const override;
    bool IsRunning() const { return depth_ > 0; }

    // Arguments. Push assigns the one after the last pushed in the current layer.

    int ParmNumber() const override;
    QarIZebParm_var GetParm(int i) const override;
    void Assign(int i, const QarIZebParm_var& parameter) override;
    void SetParameters(QarListValQarBaseUnknown_var* arguments) override;
    void Push(const QarIZebParm_var& parameter) override;
    void Clear() override { next_ = 0; }
    void SelectLayer(int layer) override;
    void RemoveLayer(int layer) override;
    void NewLayer() override;
    void DeleteLayers() override;
    int Layers() const override;
    int CurrentLayer() const override;

  protected:
    using Parser = QarZebParseError* (QarZebTermFactory::*)(const QarUnicodeString& name,
                                                            const QarUnicodeString& comment,
                                                            const QarUnicodeString& declaration,
                                                            const QarUnicodeString& body, QarIZebTerm_var& term) const;
    using Maker = QarIZebExpression_var (QarIZebRelationFactory::*)(const QarUnicodeString& name,
                                                                    const QarUnicodeString& comment,
                                                                    const QarUnicodeString& declaration,
                                                                    const QarUnicodeString& body);
    // How the texts of a kind of expression are parsed, and how they become another object.
    struct Kind {
        Parser parse;
        Maker make;
        QarIZebType_var tree; // null: any
    };
    virtual Kind GetKind() const;

  private:
    enum Level { Nothing, ParsedSignature, ParsedBody };
    // Beside the flags of signatures.
    static constexpr unsigned int unitMistake = 0x100, leftOutItem = 0x200, awaitsItems = 0x400;

    QarVar<QarZebExpressionBase> Holder() const;
    bool Has(unsigned int flag) const { return (GetOpenedStatus() & flag) == flag; }
    void SetOpenedStatus(unsigned int information);
    void Note(unsigned int flag, bool isSet);

    // What the texts say. It is kept only once it is complete: if reading them fails halfway, as for lack of memory,
    // the next use tries again.
    struct Reading {
        Level level = Nothing;
        unsigned int information = QarZebSigInfoInvalid;
        QarIZebTerm_var root{};
        QarIZebSignature_var signature{};
        QarIZebEvaluator_var evaluator{}; // null when it can't be evaluated
    };

    void Reach(Level level) const;
    void Forget() const { reading_ = {}; }
    Reading ParseSignature(const QarUnicodeString& declaration) const;
    Reading Parse(const QarUnicodeString& declaration, const QarUnicodeString& body) const;
    Reading ReadingOf(const QarIZebTerm_var& root) const;
    // Stores texts that were read. When that fails, the former ones stay.
    void Store(const QarUnicodeString& declaration, const QarUnicodeString& body, Reading reading);

    QarIZebEvaluator& Evaluator() const
    {
        if (!reading_.evaluator) ParseForEvaluation();
        return *reading_.evaluator;
    }
    // Raises when it can't be evaluated.
    [[gnu::noinline]] void ParseForEvaluation() const;
    template <class Evaluation>
    void Watch(const QarZebEvalContext* context, const Evaluation& evaluate) const;
    void RunInside(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                   const QarZebEvalContext* context) const;

    mutable std::unique_ptr<QarZebInnerRuns> innerRuns_; // null until there is one
    mutable Reading reading_;
    static inline unsigned textsRead_ = 0;
    bool isGone_ = false;
    int next_ = 0;          // argument to push
    mutable int depth_ = 0; // of evaluations under way
};
