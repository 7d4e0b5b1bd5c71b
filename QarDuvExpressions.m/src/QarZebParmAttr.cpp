/*
 * Makes an attribute of an object look like a parameter: reading or writing it runs the signature
 * of a node in the expression tree. SetNode ties it to the node and its context, and SetObject
 * names the object; both have to come before the value is used. Value keeps what it has read until
 * the next SetObject. LeaveContext cuts the tie, after which Run does nothing.
 */
#include "QarZebParmAttr.h"

#include "QarDuvEvaluationError.h"
#include "QarISpecObject.h"
#include "QarIZebFunction.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebMethodFactory.h"
#include "QarZebNodeInContext.h"
#include "QarZebUsrAny.h"

QarZebParmAttr::QarZebParmAttr(const QarIZebType_var& type)
    : QarZebParm(type, "", QarZeb::False, NULL_var, QarZeb::False)
{
}

// The object and the value already read are not taken over, so a copy needs its own SetObject.
QarZebParmAttr::QarZebParmAttr(const QarZebParmAttr& other)
    : QarBaseUnknown(other), QarZebParm(other), context_(other.context_), node_(other.node_), isSet_(other.isSet_)
{
}

void QarZebParmAttr::SetNode(QarZebExpr& node, const QarZebEvalContext* context)
{
    // Without a context there is nothing to run in, so the node is dropped as well.
    node_ = context ? &node : nullptr;
    // The attribute is added to a context once; later calls with the same context just change the
    // node.
    if (context_ == context) return;
    context_ = static_cast<const QarZebEvalContextSimple*>(context);
    if (context_) context_->AddAttribute(*this);
}

void QarZebParmAttr::LeaveContext(const QarZebEvalContext* context)
{
    // A context that has been replaced meanwhile must not cut the tie to the new one.
    if (context_ != context) return;
    context_ = nullptr;
    node_ = NULL_var;
}

void QarZebParmAttr::SetObject(const QarIZebParm_var& object)
{
    // Dropped even for a null object, so that the next Value runs the attribute again.
    read_.reset();
    if (!object) return;
    const QarIZebInst_var value = object->Value();
    // The holder wraps the former value. For an equal value it stays and is used again.
    if (!(value == objectValue_)) objectHolder_ = NULL_var;
    objectValue_ = value;
    const QarIZebType_var type = object->Type(), valuePointer = QarZebExprServices::ValuePointerType;
    // Atoms, lists and value pointers are passed on as the parameter itself. For other types the
    // value is remembered, and Run wraps it when it is first needed.
    const bool isValueItself = type->IsaKindOf(QarZebContext::AtomType) ||
                               type->IsaKindOf(QarParmDictionary::ListType) ||
                               (valuePointer && type->IsaKindOf(valuePointer));
    object_ = isValueItself ? object : NULL_var;
}

// Runs the attribute's signature on the object. `value` receives what is read, or holds what is written.
void QarZebParmAttr::Run(QarZebEvalContext::AttributeAccess access, const QarIZebParm_var& value) const
{
    if (!context_) return;
    const QarZebNodeInContext inContext(context_, *node_);
    node_->SetHasToldError(false);
    const QarIZebSignature_var signature = node_->Signature();
    // Has to precede the run: the function called can find the name and the kind of access in the
    // context alone, as the arguments hold just the object and the value.
    context_->SetAttrInfo(signature->Name(), access);
    const QarIZebFunction_var attribute = signature;
    if (!attribute || !attribute->IsRunnable()) return;
    if (!object_ && !objectHolder_)
        objectHolder_ = QarZebMethodFactory::myFactory_.CreateParm(objectValue_, QarZeb::False);
    const QarIZebParm_var object = object_ ? object_ : objectHolder_;
    if (!object) return QarDuvEvaluationError::RaiseAttributeOfNullObject(signature->Name(), access, context_);
    QarListValQarBaseUnknown_var arguments = {object, value};
    attribute->Run(&arguments, NULL_var, context_);
}

QarIZebInst_var QarZebParmAttr::Value() const
{
    if (read_) return *read_;
    // A fresh parameter takes the answer. If Run returns early it stays as created, and that state
    // is kept like an answer.
    const QarIZebParm_var value = QarZebMethodFactory::myFactory_.CreateParm("", Type());
    Run(QarZebEvalContext::AttributeRead, value);
    isSet_ = value->IsSet();
    read_ = value->Value();
    return *read_;
}

QarZeb::Boolean QarZebParmAttr::IsSet() const
{
    // Reading is what fills isSet_; a value that is already kept is not read again.
    Value();
    return isSet_;
}

QarUnicodeString QarZebParmAttr::Content() const
{
    const QarIZebInst_var value = Value();
    return value && value->IsAKindOf(QarZebUsrAny::ClassName()) ? QarZebParm::Content() : QarUnicodeString();
}

// Writing

void QarZebParmAttr::Valuate(const QarIZebInst_var& value)
{
    if (!value) return;
    // The object may take only some of the types that a text can give, such as lengths where it says "Real".
    const bool keepsType =
        QarZebInst::KindOf(Type()) == QarZebInst::Kind::Object || QarZebExprServices::IsKind(value->Type(), Type());
    // A value of a fitting kind keeps its own type, others have to become the type of the
    // attribute.
    const QarIZebParm_var given = QarZebMethodFactory::myFactory_.CreateParm("", keepsType ? value->Type() : Type());
    given->Valuate(value);
    // If the value could not be converted, nothing is written.
    if (given->Value()) Run(QarZebEvalContext::AttributeWrite, given);
}

bool QarZebParmAttr::ReferTo(const QarIZebParm_var& parameter)
{
    if (Type() != QarZebContext::AtomType || !QarISpecObject_var(parameter)) return false;
    // The parameter itself is handed over, not its value. False above tells the caller that
    // nothing was written.
    Run(QarZebEvalContext::AttributeWrite, parameter);
    return true;
}

// The simple types are wrapped first, so that the conversion rules above hold for them too.
void QarZebParmAttr::Valuate(const QarZeb::Boolean& value) { Valuate(QarIZebInst_var(QarMake<QarZebUsrAny>(value))); }
void QarZebParmAttr::Valuate(const QarUnicodeString& value) { Valuate(QarIZebInst_var(QarMake<QarZebUsrAny>(value))); }
void QarZebParmAttr::Valuate(const int& value) { Valuate(QarIZebInst_var(QarMake<QarZebUsrAny>(value))); }
void QarZebParmAttr::Valuate(const double& value) { Valuate(QarIZebInst_var(QarMake<QarZebUsrAny>(value, 0))); }
void QarZebParmAttr::ValuateStored(double value) { Valuate(QarIZebInst_var(QarMake<QarZebUsrAny>(value, 1))); }
void QarZebParmAttr::ValuateObject(const QarBaseUnknown_var& object)
{
    Valuate(QarIZebInst_var(QarMake<QarZebUsrAny>(object)));
}
