#include "QarZebEvalContextSimple.h"

#include "QarDuvError.h"
#include "QarEnvironment.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIType.h"
#include "QarIZebFeature.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarParmDictionary.h"
#include "QarRandom.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebFvar.h"
#include "QarZebParmAttr.h"
#include "QarZebTreeWalk.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <ctime>
#include <unistd.h>
#include <utility>

QarZebEvalContextSimple::QarZebEvalContextSimple(const QarZebEvalContextSimple& other)
    : QarZebEvalContextSimple(other.kind_)
{
    if (other.details_) SetAttrInfo(other.details_->attribute, other.details_->access);
}

void QarZebEvalContextSimple::LeaveAttributes() const
{
    for (const QarBaseUnknown_var& attribute : details_->attributes)
        QarCast<QarZebParmAttr>(attribute)->LeaveContext(this);
}

void QarZebEvalContextSimple::AddAttribute(QarZebParmAttr& attribute) const
{
    Detailed().attributes.Append(QarBaseUnknown_var(&attribute));
}

void QarZebEvalContextSimple::SetAttrInfo(const QarUnicodeString& name, AttributeAccess access) const
{
    Detailed().attribute = name;
    details_->access = access;
}

void QarZebEvalContextSimple::GetAttrInfo(QarUnicodeString& name, AttributeAccess& access) const
{
    name = details_ ? details_->attribute : QarUnicodeString();
    access = details_ ? details_->access : AttributeRead;
}

HRESULT QarZebEvalContextSimple::SendError(const QarUnicodeString& text, int severity,
                                           const QarBaseUnknown_var& object) const
{
    QarDuvError(text, object, severity, " ", " ").Throw();
    return S_OK;
}

bool QarZebEvalContextSimple::DropsErrors() const
{
    if (!dropsErrors_) dropsErrors_ = IsToDropErrors();
    return *dropsErrors_;
}

bool QarZebEvalContextSimple::IsToDropErrors() const
{
    const QarIZebRelationExp_var relation = Relation();
    return relation && !relation->IsEvaluationErrorCatched();
}

void QarZebEvalContextSimple::NoteError() const
{
    if (!node_) return;
    node_->SetHasToldError(true);
    std::vector<const QarZebTerm*>& failed = Detailed().failed; // a loop may fail again and again
    if (std::ranges::find(failed, node_) == failed.end()) failed.push_back(node_);
}

bool QarZebEvalContextSimple::HasToldError() const { return node_ && node_->HasToldError(); }

bool QarZebEvalContextSimple::ForgetFailuresOf(int operand) const
{
    const auto* operands = node_ ? node_->SubExpressions() : nullptr;
    if (!operands) return false;
    std::size_t found = 0;
    for (QarZebTreeWalk walk(QarIZebTerm_var((*operands)[operand])->Node()); const QarZebTerm* term = walk.Next();)
        found += std::erase(details_->failed, term);
    return found != 0;
}

// Values inside their bounds

void QarZebEvalContextSimple::NoteMovedValue(const QarIZebParm_var& parameter, double former, double present) const
{
    ForgetMovedValue(parameter);
    Detailed().moved.push_back({parameter, former, present});
}

double QarZebEvalContextSimple::ValueBeforeBounds(const QarIZebParm_var& parameter, double present) const
{
    if (!details_) return present;
    const auto moved = std::ranges::find(details_->moved, parameter, &MovedValue::parameter);
    return moved != details_->moved.end() && moved->present == present ? moved->former : present;
}

void QarZebEvalContextSimple::ForgetMovedValue(const QarIZebParm_var& parameter) const
{
    std::erase_if(Detailed().moved, [&](const MovedValue& moved) { return moved.parameter == parameter; });
}

// Results that are objects

namespace
{
QarIZebType_var TypeForObject(const QarBaseUnknown_var& object)
{
    if (QarIList_var(object)) return QarParmDictionary::ListType;
    QarIZebType_var type;
    if (const QarIInstance_var instance = object)
        type = QarTake(instance->Type());
    else if (const QarIZebFeature_var feature = object)
        type = feature->GetType();
    return type ? type : QarParmDictionary::FeatureType;
}

QarIZebParm_var ParameterFor(const QarBaseUnknown_var& object)
{
    if (const QarIZebParm_var given = object)
        return QarZebExprServices::CopyOf(given, QarParmDictionary::GetVolatileFactory());
    const QarIZebParm_var holder =
        QarZebExprFactory::ExprFactory->CreateParm(TypeForObject(object), "", QarZebFvar::Outside);
    holder->ValuateObject(object);
    return holder;
}
} // namespace

void QarZebEvalContextSimple::ValuateResult(const QarBaseUnknown_var& object) const
{
    if (output_ && object) output_->SetParameter(ParameterFor(object));
}

// Random numbers

namespace
{
// The mixing step of a hash function by Bob Jenkins.
unsigned Mix(unsigned a, unsigned b, unsigned c)
{
    a = (a - b - c) ^ (c >> 13);
    b = (b - c - a) ^ (a << 8);
    c = (c - a - b) ^ (b >> 13);
    a = (a - b - c) ^ (c >> 12);
    b = (b - c - a) ^ (a << 16);
    c = (c - a - b) ^ (b >> 5);
    a = (a - b - c) ^ (c >> 3);
    b = (b - c - a) ^ (a << 10);
    return (c - a - b) ^ (b >> 15);
}

unsigned NewSeed()
{
    return Mix(static_cast<unsigned>(std::clock()), static_cast<unsigned>(std::time(nullptr)),
               static_cast<unsigned>(getpid()));
}
} // namespace

void QarZebEvalContextSimple::InitRandSeed()
{
    const bool isSeen = QarZebValueServices::AreJUXUIEventsEnabled() || QarZebValueServices::AreJUXMessagesEnabled();
    if (!std::exchange(isSeeded_, true) && isSeen) QarSRand(NewSeed());
}
