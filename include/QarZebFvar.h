#pragma once

#include "QarIZebUnit.h"
#include "QarZebArg.h"
#include "QarZebTerm.h"

#include <algorithm>
#include <vector>

// The leaf of an expression tree that stands for a value: an argument, a local variable, a constant, or the result of a
// node. The value lies in a parameter, one for each layer, so that a tree can be evaluated again while it is being
// evaluated. A constant has one layer for ever.
class QarZebFvar : public QarZebTerm, public virtual QarIZebFvar
{
    QAR_CLASS(QarZebFvar, QarZebTerm, QarIZebFvar)
  public:
    // Joined with OR. The node factory makes the parameters by them.
    enum Flags {
        Plain = 0,
        Outside = 1,       // bound from outside the expression
        AttributeBound = 2 // reads and writes the attribute of an object
    };

    // For an argument, seen from inside the expression: what comes in there can be taken out here.
    QarZebFvar(const QarIZebArg_var& argument, int flags, const QarUnicodeString& name);
    // A constant.
    QarZebFvar(const QarIZebInst_var& value, const QarUnicodeString& name, QarZeb::Boolean flag);
    // A local variable.
    QarZebFvar(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean flag);

    QarZebFvar* AsVariable() final { return this; }

    QarUnicodeString Name() const override;
    void Rename(const QarUnicodeString& name) override;
    QarUnicodeString Identify() const override;
    QarUnicodeString Show() const override;
    QarUnicodeString Content() const override { return CurrentParameter()->Content(); }
    QarUnicodeString RelativeName(const QarIParmPublisher_var& publisher) const override;
    void Gen(QarZebStream& stream, const QarIParmPublisher_var& publisher) const override;

    QarIZebArg_var ReturnedArg() const override { return ownArgument_; }
    QarIZebArg_var Argument() const override { return argument_; }
    QarIZebParm_var Result() const override { return CurrentParameter(); }
    QarIZebFvar_var OutVar() const override { return this; }
    QarIZebArg::Mode CheckMode(const QarIZebFvar_var&, QarIZebArg::Mode) const override
    {
        return QarIZebArg::Undefined;
    }
    void AddVars(const QarIZebTerm_var& term) const override { term->Add(this); }
    void Add(const QarIZebFvar_var&) override {}
    QarZeb::Boolean Match(const QarIZebTerm_var& term) const override;

    int Layers() const override { return std::max(static_cast<int>(layers_.size()), 1); }
    int CurrentLayer() const override { return layer_; }
    void NewLayer() override;
    void DeleteLayers() override;
    void RemoveLayer(int layer) override;
    void SelectLayer(int layer) override;

    QarZeb::Boolean IsConst() const override { return constant_; }
    QarZeb::Boolean IsOutside() const override { return (flags_ & ~AttributeBound) != 0; }
    QarZeb::Boolean IsSet() const override { return CurrentParameter()->IsSet(); }
    QarIZebInst_var Value() const override { return CurrentParameter()->Value(); }
    void Valuate(const QarIZebInst_var& value) override { CurrentParameter()->Valuate(value); }
    void Unset() override
    {
        if (parameter_) parameter_->Unset();
    }
    void Assign(const QarIZebParm_var& parameter) override;
    // Replaces the parameter until a layer is selected.
    void SetResult(const QarIZebInst_var& parameter) override { SetParameter(parameter); }
    void SetParameter(const QarIZebParm_var& parameter)
    {
        if (parameter_ != parameter) parameter_ = parameter;
    }

    QarUnicodeString Family() const override { return {}; }
    void SetFamily(const QarUnicodeString&) override {}
    QarIZebUnit_var Unit() const override { return unit_; }
    void SetUnit(const QarIZebUnit_var& unit) override { unit_ = unit; }

    // Whether Assign has nothing to change.
    bool IsBoundTo(const QarBaseUnknown_var& parameter) const
    {
        return parameter_ == parameter && !layers_.empty() && layers_[layer_] == parameter;
    }

    // Result without a reference.
    QarIZebParm* CurrentParameter() const
    {
        if (!parameter_) [[unlikely]] {
            MakeFirstLayer();
            parameter_ = layers_[layer_];
        }
        return parameter_;
    }

  private:
    void MakeFirstLayer() const;
    QarIZebParm_var MakeParameter() const;
    bool Takes(const QarIZebParm_var& parameter, const QarIZebType_var& type) const;
    void CheckLayer(int layer) const;

    // Made when they are needed: most variables get a parameter from outside before, or are never evaluated.
    mutable std::vector<QarIZebParm_var> layers_;
    mutable QarIZebParm_var parameter_;
    QarVar<QarZebArg> ownArgument_;
    QarIZebArg_var argument_;
    QarIZebUnit_var unit_;
    int layer_ = 0;
    int flags_;
    bool constant_ = false;
};
