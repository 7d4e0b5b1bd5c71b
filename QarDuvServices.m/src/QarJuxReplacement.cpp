#include "LifeCycleObject.h"
#include "QarIList.h"
#include "QarISpecAttribute.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSignature.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarSwitchGuard.h"
#include "QarZebRelation.h"

#include <algorithm>

// What takes the place of a parameter in a relation.

int QarJuxServices::CheckExpressionForReplace(const QarIZebRelationExp_var& relation,
                                              const QarIZebParm_var& newParameter, const QarIZebParm_var& oldParameter)
{
    const QarIZebSignature_var signature = relation ? relation->Signature() : QarIZebSignature_var();
    const QarZebRelation_var implementation = relation;
    if (!signature || !implementation || !newParameter || !oldParameter) return 0;
    if (implementation->HasFeaturesInside()) implementation->EmptyLists();
    const QarBaseUnknown_var oldObject = QarZebExprServices::ObjectIn(oldParameter);
    int input = 0, output = 0;
    for (const QarIZebArg_var argument : *signature->Prototype()) {
        QarIZebParm_var bound;
        const auto bind = [&](const QarListValQarBaseUnknown_var& parameters, int& place) {
            if (place < parameters.Size()) bound = parameters[++place];
        };
        if (argument->GetMode() & QarIZebArg::In) bind(*implementation->InParameters(), input);
        if (argument->GetMode() & QarIZebArg::Out) bind(*implementation->OutParameters(), output);
        if (bound && QarZebExprServices::ObjectIn(bound) == oldObject)
            return newParameter->Type()->IsaKindOf(argument->Type());
    }
    return 0;
}

namespace
{
// An unset parameter has a type to copy, and no value.
QarIZebParm_var Copy(const QarIZebParm_var& parameter, const QarIContainer_var& container)
{
    const QarIZebRelationFactory_var factory = container;
    if (!factory) return NULL_var;
    if (QarIList_var(parameter)) return factory->CreateList("");
    if (parameter->IsSet()) return factory->CreateParameter("", parameter->Value(), QarZeb::False);
    return QarIZebParmFactory_var(container)->CreateParm(parameter->Type(), "");
}

// Each replacement takes one of them.
int CountPlaces(const QarIZebRelation& relation, const QarIZebParm_var& parameter)
{
    const auto isIt = [&](const QarBaseUnknown_var& other) { return other == parameter; };
    return static_cast<int>(std::ranges::count_if(*relation.InParameters(), isIt) +
                            std::ranges::count_if(*relation.OutParameters(), isIt));
}

QarUnicodeString NameFor(const QarIZebParm_var& clone, const QarIZebParm_var& parameter)
{
    const QarUnicodeString prefix = QarGetNlsString("QarMethodName", "DeletedPrefix");
    const QarISpecObject_var list = QarIList_var(parameter);
    if (parameter->IsNamed()) return prefix + parameter->RelativeName(NULL_var);
    return prefix + (list ? list->GetDisplayName() : clone->Role(NULL_var));
}
} // namespace

QarIZebParm_var QarJuxServices::CreateCloneForRelation(const QarIZebRelation_var& relation,
                                                       const QarIZebParm_var& parameter)
{
    const QarISpecObject_var feature = relation;
    const QarIZebParm_var clone =
        feature && parameter ? Copy(parameter, feature->GetFeatContainer()) : QarIZebParm_var();
    if (!clone) return NULL_var;
    clone->SetUserAccess(QarIList_var(parameter) ? QarIZebParm::ParmInvisible : QarIZebParm::ParmRead);
    clone->Rename(NameFor(clone, parameter));
    try {
        const QarSwitchGuard off(QarRelEvaluation, 0);
        for (int places = CountPlaces(*relation, parameter); places > 0; --places) relation->Replace(parameter, clone);
    } catch (...) {
        if (const LifeCycleObject_var unused = clone) unused->remove(0);
        throw;
    }
    if (const QarIParmPublisher_var owner = feature) owner->Append(clone);
    return clone;
}
