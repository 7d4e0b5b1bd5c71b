#pragma once

#include "QarIContainer.h"
#include "QarISpecObject.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"
#include "QarIZebSignature.h"
#include "QarZebEvalContext.h"

#include <optional>
#include <vector>

class QarUndoneSince;
class QarZebFvar;
class QarZebParmAttr;
class QarZebTerm;

// The context of an evaluation outside relations, and base of theirs: every context that an evaluator gets is one.
class QarZebEvalContextSimple : public QarZebEvalContext
{
  public:
    explicit QarZebEvalContextSimple(SourceKind kind) : kind_(kind)
    {
        if (_DetectRecursivity++ == 0) isSeeded_ = false;
    }
    // Takes over what is evaluated, not how far the evaluation has come.
    QarZebEvalContextSimple(const QarZebEvalContextSimple& other);
    QarZebEvalContextSimple& operator=(const QarZebEvalContextSimple& other) = default;
    ~QarZebEvalContextSimple() override
    {
        --_DetectRecursivity;
        if (details_) LeaveAttributes();
    }

    QarIZebRelation_var Relation() const override { return NULL_var; }
    QarIContainer_var Container() const override { return NULL_var; }
    HRESULT StoreAndUpdateTemporaryObject(const QarISpecObject_var&) const override { return E_FAIL; }
    void Keep(const QarBaseUnknown_var&) const override {}
    QarBaseUnknown_var Ask() const override { return NULL_var; }
    void Start(QarListValQarBaseUnknown_var&, QarListValQarBaseUnknown_var&) const override {}
    QarZeb::Boolean NoChange() const override { return QarZeb::True; }
    QarZeb::Boolean TryToFindOutput(const QarIZebParm_var&, QarISpecObject_var&) const override
    {
        return QarZeb::False;
    }
    void UpdateAndKeep(const QarISpecObject_var&) const override {}
    void SetAttrInfo(const QarUnicodeString& name, AttributeAccess access) const override;
    void GetAttrInfo(QarUnicodeString& name, AttributeAccess& access) const override;
    void SetSignature(const QarIZebSignature_var& signature) const override { Detailed().signature = signature; }
    QarIZebSignature_var GetSignature() const override { return details_ ? details_->signature : NULL_var; }
    QarBaseUnknown_var GetObjectFromParameter(const QarIZebParm_var&) const override { return NULL_var; }
    HRESULT SendError(const QarUnicodeString& text, int severity, const QarBaseUnknown_var& object) const override;
    QarSoftwareConfiguration* GetConfiguration() const override { return nullptr; }
    SourceKind GetSourceKind() const override { return kind_; }
    void ValuateResult(const QarBaseUnknown_var& object) const override;
    void SetLineno(const int& line) const final { line_ = line; }
    int GetLineno() const override { return line_; }
    // An error was told about the node that is being evaluated.
    void NoteError() const override;
    bool HasToldError() const;
    // Whether an error was told that no statement has heard of yet.
    bool HasFailed() const { return details_ && !details_->failed.empty(); }
    // Whether an error was told while an operand of that node was evaluated. Forgets it, since the operand may be right
    // the next time.
    bool HasOperandFailed(int i) const { return HasFailed() && ForgetFailuresOf(i); }

    // The node being evaluated and its variable, or null. Neither is held.
    void SetNode(const QarZebTerm* node) const { node_ = node; }
    const QarZebTerm* GetNode() const { return node_; }
    void SetOutputFvar(QarZebFvar* variable) const { output_ = variable; }
    QarZebFvar* GetOutputFvar() const { return output_; }
    // The attribute is read and written in this context, and forgets it when it ends.
    void AddAttribute(QarZebParmAttr& attribute) const;
    // Bounds that the text sets move a value, and move it anew when the text sets others: from where it was before,
    // unless it was set meanwhile.
    void NoteMovedValue(const QarIZebParm_var& parameter, double former, double present) const;
    double ValueBeforeBounds(const QarIZebParm_var& parameter, double present) const;
    void NoteAssignment(const QarIZebParm_var& parameter) const
    {
        if (details_ && !details_->moved.empty()) ForgetMovedValue(parameter);
    }
    // The text ends once an undo has taken back what it has done so far. Null for texts that go on.
    void EndWhen(const QarUndoneSince& undone) { undone_ = &undone; }
    const QarUndoneSince* Undone() const { return undone_; }
    // Whether the relation wants its errors dropped. Asked once in an evaluation.
    bool DropsErrors() const;

    // Before each random number: an outermost evaluation gets a series of its own, if somebody may see it.
    static void InitRandSeed();

    // Number of contexts that exist.
    static inline int _DetectRecursivity = 0;

  protected:
    virtual bool IsToDropErrors() const;

  private:
    void LeaveAttributes() const;
    bool ForgetFailuresOf(int operand) const;
    void ForgetMovedValue(const QarIZebParm_var& parameter) const;

    struct MovedValue {
        QarIZebParm_var parameter;
        double former, present; // in storage units
    };
    // What few evaluations need.
    struct Details {
        QarUnicodeString attribute;
        AttributeAccess access = AttributeRead;
        QarIZebSignature_var signature;
        std::vector<const QarZebTerm*> failed;
        QarListValQarBaseUnknown_var attributes;
        std::vector<MovedValue> moved;
    };
    // clang can't construct them in their place here.
    Details& Detailed() const { return details_ ? *details_ : details_.emplace(Details()); }

    static inline bool isSeeded_ = false; // in the outermost evaluation that runs

    mutable std::optional<Details> details_;
    mutable const QarZebTerm* node_ = nullptr;
    mutable QarZebFvar* output_ = nullptr;
    const QarUndoneSince* undone_ = nullptr;
    mutable int line_ = -1;
    mutable std::optional<bool> dropsErrors_;
    SourceKind kind_;
};
