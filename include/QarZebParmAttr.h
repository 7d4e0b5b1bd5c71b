#pragma once

#include "QarZebEvalContextSimple.h"
#include "QarZebExpr.h"
#include "QarZebParm.h"

#include <optional>

// A parameter that stands for an attribute of an object while an expression is evaluated. Reading and writing it runs
// the attribute's signature; what was read is kept until the next object.
class QarZebParmAttr : public QarZebParm
{
    QAR_CLASS(QarZebParmAttr, QarZebParm)
  public:
    explicit QarZebParmAttr(const QarIZebType_var& type);
    QarZebParmAttr(const QarZebParmAttr& other);

    void SetObject(const QarIZebParm_var& object);
    // The node whose value this is. An attribute that isn't read while the context lives has no value.
    void SetNode(QarZebExpr& node, const QarZebEvalContext* context);
    void LeaveContext(const QarZebEvalContext* context);

    // False before the evaluation: a unit check may ask then.
    QarZeb::Boolean IsSet() const override;
    QarIZebInst_var Value() const override;
    const QarZebInst* PlainValue() const override { return nullptr; }
    QarZebInst* PlaceForNumber() override { return nullptr; }
    // No effect: an attribute keeps its value.
    void Unset() override {}
    void Valuate(const QarZeb::Boolean& value) override;
    void Valuate(const QarUnicodeString& value) override;
    void Valuate(const int& value) override;
    void Valuate(const double& value) override;
    void Valuate(const QarIZebInst_var& value) override;
    void ValuateObject(const QarBaseUnknown_var& object) override;
    void ValuateStored(double value) override;
    // Writes the parameter itself, not its value: for an attribute that takes any parameter of a document. False for
    // others.
    bool ReferTo(const QarIZebParm_var& parameter);
    // Empty unless the value is of no type.
    QarUnicodeString Content() const override;

  private:
    void Run(QarZebEvalContext::AttributeAccess access, const QarIZebParm_var& value) const;

    const QarZebEvalContextSimple* context_ = nullptr;
    QarVar<QarZebExpr> node_; // as long as there is a context
    QarIZebParm_var object_;  // only for values and lists; features come as objectValue_
    QarIZebInst_var objectValue_;
    mutable QarIZebParm_var objectHolder_;        // gives that value to the signature
    mutable std::optional<QarIZebInst_var> read_; // nothing: not read yet
    mutable bool isSet_ = true;
};
