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
      ownArgument_(QarMake<QarZebArg>(argument->Type(), argument->Name(), SeenFromInside(argument->GetMode()))),
      argument_(argument),
      flags_(flags)
{
}

QarZebFvar::QarZebFvar(const QarIZebInst_var& value, const QarUnicodeString& name, QarZeb::Boolean flag)
    : QarZebTerm(QarZebContext::ConstantType, name),
      parameter_(Factory().CreateConstantParm(value, "", flag)),
      ownArgument_(QarMake<QarZebArg>(value->Type(), "", QarIZebArg::Out)),
      flags_(flag),
      constant_(true)
{
}

QarZebFvar::QarZebFvar(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean flag)
    : QarZebTerm(QarZebContext::FormalVarType, name),
      ownArgument_(QarMake<QarZebArg>(type, name, QarIZebArg::In)),
      flags_(flag)
{
}

QarIZebParm_var QarZebFvar::MakeParameter() const { return Factory().CreateParm(ownArgument_->Type(), "", flags_); }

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
    const QarUnicodeString text = source ? source->Identify() : ownArgument_->Identify();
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

void QarZebFvar::MakeFirstLayer() const
{
    if (layers_.empty()) layers_.push_back(MakeParameter());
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
    MakeFirstLayer();
    layers_.push_back(MakeParameter());
    SelectLayer(Layers() - 1);
}

void QarZebFvar::SelectLayer(int layer)
{
    if (constant_) return;
    CheckLayer(layer);
    MakeFirstLayer();
    parameter_ = layers_[layer];
    layer_ = layer;
}

void QarZebFvar::RemoveLayer(int layer)
{
    if (constant_) return;
    CheckLayer(layer);
    MakeFirstLayer();
    layers_.erase(layers_.begin() + layer);
    SelectLayer(layer - 1);
}

void QarZebFvar::DeleteLayers()
{
    if (constant_) return;
    layers_.clear();
    parameter_ = NULL_var;
    layer_ = 0;
}

// Binding

bool QarZebFvar::Takes(const QarIZebParm_var& parameter, const QarIZebType_var& type) const
{
    const QarZebInst* value = parameter->PlainValue();
    const bool isPlainlySo = value && !value->IsObject() && parameter->Type() == type;
    return isPlainlySo || QarZebExprServices::IsaKindOf(parameter, type);
}

void QarZebFvar::Assign(const QarIZebParm_var& parameter)
{
    if (!parameter) return;
    const QarIZebType_var type = ownArgument_->QarZebExprComponent::Type();
    if (!Takes(parameter, type)) {
        const QarUnicodeString cause = QarDuvEvaluationError::BadTypeText(parameter->Type(), type);
        QarDuvEvaluationError(QarIZebNaming_var(), cause).Throw();
    }
    if (constant_ && !parameter->IsConst()) {
        QarZebRaiseExc::Locate();
        QarZebRaiseExc::RaiseConstObject();
    }
    if (layers_.empty())
        layers_.push_back(parameter);
    else if (layers_[layer_] != parameter)
        layers_[layer_] = parameter;
    SetParameter(parameter);
}

QarZeb::Boolean QarZebFvar::Match(const QarIZebTerm_var& term) const
{
    return term && ownArgument_->Match(term->ReturnedArg());
}
