/*
 * A variable of an expression: a formal argument, a constant or a local variable, each with its
 * own constructor. Its value is in parameter_, which Assign binds and MakeParameter creates where
 * there is none. Once NewLayer has been called, a list holds one parameter for each layer, and the
 * entry of the current layer has to agree with parameter_; the methods that change one therefore
 * look after the other.
 */
#include "QarZebFvar.h"

#include "QarDuvEvaluationError.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebInst.h"
#include "QarZebRaiseExc.h"
#include "QarZebSourceText.h"

namespace
{
const QarZebExprFactory& Factory() { return *QarZebExprFactory::ExprFactory; }

// What is In for the caller supplies a value inside the expression and so is Out there, and the
// reverse. Other modes stay as they are.
QarIZebArg::Mode SeenFromInside(QarIZebArg::Mode mode)
{
    if (mode == QarIZebArg::In) return QarIZebArg::Out;
    return mode == QarIZebArg::Out ? QarIZebArg::In : mode;
}
} // namespace

QarZebFvar::QarZebFvar(const QarIZebArg_var& argument, int flags)
    : QarZebTerm(QarZebContext::FormalVarType, QarUnicodeString()),
      flags_(flags),
      mode_(SeenFromInside(argument->GetMode())),
      valueType_(argument->Type()),
      argument_(argument)
{
}

QarZebFvar::QarZebFvar(const QarIZebInst_var& value, const QarUnicodeString& name, QarZeb::Boolean flag)
    : QarZebTerm(QarZebContext::ConstantType, name),
      flags_(flag),
      mode_(QarIZebArg::Out),
      constant_(true),
      valueType_(value->Type())
{
    Use(Factory().CreateConstantParm(value, "", flag));
}

QarZebFvar::QarZebFvar(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean flag)
    : QarZebTerm(QarZebContext::FormalVarType, name), flags_(flag), mode_(QarIZebArg::In), valueType_(type)
{
}

QarVar<QarZebArg> QarZebFvar::OwnArgument() const
{
    return QarMake<QarZebArg>(valueType_, constant_ ? QarUnicodeString() : Name(), mode_);
}

bool QarZebFvar::IsLocalReal() const
{
    return !constant_ && !argument_ && !IsOutside() && valueType_ == QarParmDictionary::RealType;
}

// Names and texts

QarUnicodeString QarZebFvar::Name() const { return argument_ ? argument_->Name() : QarZebTerm::Name(); }

void QarZebFvar::Rename(const QarUnicodeString& name)
{
    // Name() prefers the argument's name, so a new name has to go there to be seen.
    if (argument_)
        argument_->Rename(name);
    else
        QarZebTerm::Rename(name);
}

QarUnicodeString QarZebFvar::Identify() const
{
    const auto* source = QarCast<QarZebArg>(argument_);
    const QarUnicodeString text = source ? source->Identify() : OwnArgument()->Identify();
    // Unnamed variables add their content, so that two unnamed constants of one type but different
    // values get different texts.
    return IsNamed() ? text : text + Content();
}

// "#1_" is for the parser alone.
static bool IsForUsers(const QarUnicodeString& name) { return name.GetLengthInChar() && name[0] != '#'; }

QarUnicodeString QarZebFvar::Show() const
{
    // The name wins over the value, for constants too.
    if (IsForUsers(Name())) return Name();
    if (!CurrentParameter()) return {};
    if (IsNamed()) return parameter_->Pathname(NULL_var);
    return unit_ ? parameter_->ShowReal(unit_) : Content();
}

QarUnicodeString QarZebFvar::RelativeName(const QarIParmPublisher_var& publisher) const
{
    return CurrentParameter()->RelativeName(publisher);
}

void QarZebFvar::Gen(QarZebStream& stream, const QarIParmPublisher_var& publisher) const
{
    const bool isKnownByName = IsForUsers(Name());
    const bool isText = valueType_ == QarParmDictionary::StringType;
    // An outside variable is written as a reference even if it has a name, once there is a
    // publisher. If the source offers no reference, the relative name serves.
    if (!constant_ && (!isKnownByName || (publisher && IsOutside()))) {
        const QarUnicodeString reference = QarZebReferenceInSource(*this);
        stream << (reference.GetLengthInChar() ? reference : RelativeName(publisher));
    } else if (constant_ && !isKnownByName && isText)
        stream << "\"" + Content() + "\"";
    else
        stream << Show();
}

// Layers

void QarZebFvar::MakeParameter() const
{
    // The current layer may have a parameter already, which is then used. A new layer has an empty
    // entry, so one is created below and stored in it; otherwise it would be lost at the next
    // change of layer.
    if (layers_) Use(layers_->parameters[layers_->current]);
    if (parameter_) return;
    // That of a local variable has its name, for messages.
    Use(Factory().CreateParm(valueType_, argument_ ? QarUnicodeString() : Name(), flags_));
    if (layers_) layers_->parameters[layers_->current] = parameter_;
}

QarZebFvar::LayerList& QarZebFvar::KeepLayers()
{
    // The parameter held so far becomes layer 0, so the first NewLayer gives two entries and
    // selects layer 1.
    if (!layers_) layers_.reset(new LayerList{{parameter_}, 0});
    return *layers_;
}

void QarZebFvar::CheckLayer(int layer) const
{
    if (layer < 0 || layer >= Layers()) QarZebRaiseExc::RaiseBoundError(layer, 0, Layers());
}

void QarZebFvar::NewLayer()
{
    if (constant_) return;
    KeepLayers().parameters.emplace_back();
    SelectLayer(Layers() - 1);
}

void QarZebFvar::SelectLayer(int layer)
{
    if (constant_) return;
    CheckLayer(layer);
    if (!layers_) return;
    layers_->current = layer;
    Use(layers_->parameters[layer]);
}

void QarZebFvar::RemoveLayer(int layer)
{
    if (constant_) return;
    CheckLayer(layer);
    // The selection leaves the layer before it is erased, and the index before it stays valid
    // afterwards. For layer 0 this asks for -1, which CheckLayer refuses, so the first layer
    // cannot be removed.
    SelectLayer(layer - 1);
    layers_->parameters.erase(layers_->parameters.begin() + layer);
}

void QarZebFvar::DeleteLayers()
{
    if (constant_) return;
    layers_.reset();
    // The parameter of layer 0 is not brought back; MakeParameter starts with a new one.
    Use(NULL_var);
}

// Binding

bool QarZebFvar::Takes(const QarIZebParm_var& parameter) const
{
    const bool isPlainlySo = QarZebExprServices::HoldsPlainValue(*parameter) && parameter->Type() == valueType_;
    return isPlainlySo || QarZebExprServices::IsaKindOf(parameter, valueType_);
}

void QarZebFvar::Assign(const QarIZebParm_var& parameter)
{
    // Null leaves the present binding as it is.
    if (!parameter) return;
    const bool fits = Takes(parameter);
    if (!fits) {
        const QarUnicodeString cause = QarDuvEvaluationError::BadTypeText(parameter->Type(), valueType_);
        QarDuvEvaluationError(QarIZebNaming_var(), cause).Throw();
    }
    if (constant_ && !parameter->IsConst()) QarZebRaiseExc::RaiseConstObject();
    // Without this entry, the next SelectLayer would bring back the old parameter.
    if (layers_) layers_->parameters[layers_->current] = parameter;
    if (!Holds(parameter)) Use(parameter);
    fitsForGood_ = fits && parameter->PlainValue() && QarZebInst::KindOf(parameter->Type()) != QarZebInst::Kind::Object;
}

QarZeb::Boolean QarZebFvar::Match(const QarIZebTerm_var& term) const
{
    // A null term never matches; otherwise the argument built from this variable's type, name and
    // inside mode decides.
    return term && OwnArgument()->Match(term->ReturnedArg());
}
