#pragma once

#include "QarIZebUnit.h"
#include "QarZebArg.h"
#include "QarZebTerm.h"
#include "QarZebValuePlaces.h"

#include <memory>
#include <vector>

// The leaf of an expression tree that stands for a value: an argument, a local variable, a constant, or the result of a
// node. The value lies in a parameter, one for each layer, so that a tree can be evaluated again while it is being
// evaluated. A constant has one layer for ever.
class QarZebFvar final : public QarZebTerm, public virtual QarIZebFvar
{
    QAR_CLASS(QarZebFvar, QarZebTerm, QarIZebFvar)
  public:
    // Joined with OR. The node factory makes the parameters by them.
    enum Flags {
        Plain = 0,
        Outside = 1,       // bound from outside the expression
        AttributeBound = 2 // reads and writes the attribute of an object
    };

    // For an argument, whose name it has. Its mode is the opposite one, as seen from inside the expression: there, the
    // value of an In argument comes out of the variable.
    QarZebFvar(const QarIZebArg_var& argument, int flags);
    // A constant.
    QarZebFvar(const QarIZebInst_var& value, const QarUnicodeString& name, QarZeb::Boolean flag);
    // A local variable.
    QarZebFvar(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean flag);

    QarZebFvar* AsVariable() override { return this; }
    QarZebFvar& ResultVariable() const override { return const_cast<QarZebFvar&>(*this); }

    QarUnicodeString Name() const override;
    void Rename(const QarUnicodeString& name) override;
    // How the text that is just being read refers to the parameter of an argument, as in "?Width". Empty where it names
    // that.
    QarUnicodeString Reference() const { return argument_ ? QarZebTerm::Name() : QarUnicodeString(); }
    void NoteReference(const QarUnicodeString& reference) { QarZebTerm::Rename(reference); }
    QarUnicodeString Identify() const override;
    QarUnicodeString Show() const override;
    QarUnicodeString Content() const override { return CurrentParameter()->Content(); }
    QarUnicodeString RelativeName(const QarIParmPublisher_var& publisher) const override;
    void Gen(QarZebStream& stream, const QarIParmPublisher_var& publisher) const override;

    QarIZebArg_var ReturnedArg() const override { return OwnArgument(); }
    const QarIZebType_var& ValueType() const override { return valueType_; }
    void SetValueType(const QarIZebType_var& type) { valueType_ = type; }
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

    int Layers() const override { return layers_ ? static_cast<int>(layers_->parameters.size()) : 1; }
    int CurrentLayer() const override { return layers_ ? layers_->current : 0; }
    void NewLayer() override;
    void DeleteLayers() override;
    void RemoveLayer(int layer) override;
    void SelectLayer(int layer) override;

    QarZeb::Boolean IsConst() const override { return constant_; }
    QarZeb::Boolean IsOutside() const override { return (flags_ & ~AttributeBound) != 0; }
    // A local variable that takes every number, so that only what is assigned to it tells its unit.
    bool IsLocalReal() const;
    // A list to which the text adds more than mere values, or from which it removes items. When it searches this list
    // for a parameter, it means the parameter itself, not its value.
    bool HasItemsEdited() const { return hasItemsEdited_; }
    void NoteItemsEdited() { hasItemsEdited_ = true; }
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
        if (parameter_ == parameter) return;
        KeepLayers();
        Use(parameter);
    }

    QarUnicodeString Family() const override { return {}; }
    void SetFamily(const QarUnicodeString&) override {}
    QarIZebUnit_var Unit() const override { return unit_; }
    void SetUnit(const QarIZebUnit_var& unit) override { unit_ = unit; }

    // Whether the parameter that was assigned fits whatever its value is. It then needs no look before it is used
    // again.
    bool FitsForGood() const { return fitsForGood_; }

    // Not what the same parameter was before its document was closed and opened again: that one keeps its old value.
    bool Holds(const QarIZebParm_var& parameter) const
    {
        return static_cast<QarIZebParm*>(parameter_) == static_cast<QarIZebParm*>(parameter);
    }

    // Result without a reference.
    QarIZebParm* CurrentParameter() const
    {
        if (!parameter_) [[unlikely]]
            MakeParameter();
        return parameter_;
    }

  private:
    // Each with its parameter, or null until it is needed.
    struct LayerList {
        std::vector<QarIZebParm_var> parameters;
        int current;
    };

    void Use(const QarIZebParm_var& parameter) const
    {
        if (parameter_) QarZebValuePlaces::Change();
        parameter_ = parameter;
        fitsForGood_ = false;
    }
    LayerList& KeepLayers();
    void MakeParameter() const;
    QarVar<QarZebArg> OwnArgument() const;
    bool Takes(const QarIZebParm_var& parameter) const;
    void CheckLayer(int layer) const;

    int flags_ : 8;
    QarIZebArg::Mode mode_ : 8; // how the variable is seen from inside
    bool constant_ : 1 = false;
    bool hasItemsEdited_ : 1 = false;
    mutable bool fitsForGood_ : 1 = false;
    // Made when it is needed: most variables get one from outside before, or are never evaluated.
    mutable QarIZebParm_var parameter_;
    std::unique_ptr<LayerList> layers_; // null: one, whose parameter is the current one
    QarIZebType_var valueType_;
    QarIZebArg_var argument_;
    QarIZebUnit_var unit_;
};

// Also a named one, such as PI.
inline bool QarZebIsConstant(QarZebTerm& term) { return term.AsVariable() && term.AsVariable()->IsConst(); }
