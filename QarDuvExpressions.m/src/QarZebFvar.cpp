#include "QarZebFvar.h"

#include "QarDuvEvaluationError.h"
#include "QarZebContext.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebRaiseExc.h"

namespace
{
const QarZebExprFactory& Factory() { return *QarZebExprFactory::ExprFactory; }

QarIZebArg::Mode SeenFromInside(QarIZebArg::Mode mode)
{
    if (mode == QarIZebArg::In) return QarIZebArg::Out;
    return mode == QarIZebArg::Out ? QarIZebArg::In : mode;
}
} // namespace

QarZebFvar::QarZebFvar(const QarIZebArg_var& argument, int flags, const QarUnicodeString& name)
    : QarZebTerm(QarZebContext::FormalVarType, name),
      valueType_(argument->Type()),
      argument_(argument),
      flags_(flags),
      mode_(SeenFromInside(argument->GetMode()))
{
}

QarZebFvar::QarZebFvar(const QarIZebInst_var& value, const QarUnicodeString& name, QarZeb::Boolean flag)
    : QarZebTerm(QarZebContext::ConstantType, name),
      parameter_(Factory().CreateConstantParm(value, "", flag)),
      valueType_(value->Type()),
      flags_(flag),
      mode_(QarIZebArg::Out),
      constant_(true)
{
}

QarZebFvar::QarZebFvar(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean flag)
    : QarZebTerm(QarZebContext::FormalVarType, name), valueType_(type), flags_(flag), mode_(QarIZebArg::In)
{
}

QarIZebParm_var QarZebFvar::MakeParameter() const { return Factory().CreateParm(valueType_, "", flags_); }

QarVar<QarZebArg> QarZebFvar::OwnArgument() const
{
    return QarMake<QarZebArg>(valueType_, constant_ ? QarUnicodeString() : Name(), mode_);
}

// Names and texts

QarUnicodeString QarZebFvar::Name() const { return argument_ ? argument_->Name() : QarZebTerm::Name(); }

void QarZebFvar::Rename(const QarUnicodeString& name)
{
    if (argument_)
        argument_->Rename(name);
    else
        QarZebTerm::Rename(name);
}

QarUnicodeString QarZebFvar::Identify() const
{
    const auto* source = QarCast<QarZebArg>(argument_);
    const QarUnicodeString text = source ? source->Identify() : OwnArgument()->Identify();
    return IsNamed() ? text : text + Content();
}

QarUnicodeString QarZebFvar::Show() const
{
    if (IsNamed()) return Name();
    if (!CurrentParameter()) return {};
    return unit_ ? parameter_->ShowReal(unit_) : Content();
}

QarUnicodeString QarZebFvar::RelativeName(const QarIParmPublisher_var& publisher) const
{
    return CurrentParameter()->RelativeName(publisher);
}

void QarZebFvar::Gen(QarZebStream& stream, const QarIParmPublisher_var& publisher) const
{
    stream << (publisher && CurrentParameter() ? RelativeName(publisher) : Show());
}

// Layers

const QarIZebParm_var& QarZebFvar::MadeLayer(int layer) const
{
    QarIZebParm_var& parameter = Layer(layer);
    if (!parameter) parameter = MakeParameter();
    return parameter;
}

void QarZebFvar::CheckLayer(int layer) const
{
    if (layer >= 0 && layer < Layers()) return;
    QarZebRaiseExc::Locate();
    QarZebRaiseExc::RaiseBoundError(layer, 0, Layers());
}

void QarZebFvar::NewLayer()
{
    if (constant_) return;
    others_.emplace_back();
    SelectLayer(Layers() - 1);
}

void QarZebFvar::SelectLayer(int layer)
{
    if (constant_) return;
    CheckLayer(layer);
    parameter_ = MadeLayer(layer);
    layer_ = layer;
}

void QarZebFvar::RemoveLayer(int layer)
{
    if (constant_) return;
    CheckLayer(layer);
    SelectLayer(layer - 1);
    others_.erase(others_.begin() + (layer - 1));
}

void QarZebFvar::DeleteLayers()
{
    if (constant_) return;
    others_.clear();
    parameter_ = first_ = NULL_var;
    layer_ = 0;
}

// Binding

bool QarZebFvar::Takes(const QarIZebParm_var& parameter) const
{
    const QarZebInst* value = parameter->PlainValue();
    const bool isPlainlySo = value && !value->IsObject() && parameter->Type() == valueType_;
    return isPlainlySo || QarZebExprServices::IsaKindOf(parameter, valueType_);
}

void QarZebFvar::Assign(const QarIZebParm_var& parameter)
{
    if (!parameter) return;
    if (!Takes(parameter)) {
        const QarUnicodeString cause = QarDuvEvaluationError::BadTypeText(parameter->Type(), valueType_);
        QarDuvEvaluationError(QarIZebNaming_var(), cause).Throw();
    }
    if (constant_ && !parameter->IsConst()) {
        QarZebRaiseExc::Locate();
        QarZebRaiseExc::RaiseConstObject();
    }
    if (Layer(layer_) != parameter) Layer(layer_) = parameter;
    SetParameter(parameter);
}

QarZeb::Boolean QarZebFvar::Match(const QarIZebTerm_var& term) const
{
    return term && OwnArgument()->Match(term->ReturnedArg());
}
