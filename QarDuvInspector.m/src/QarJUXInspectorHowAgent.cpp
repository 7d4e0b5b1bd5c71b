/*
 * Finds the parameters on which the current object finally depends. Analyze nests two walks. The
 * inner one goes from a parameter back through the relations that drive it and puts those without
 * a driver into results_. The outer one, which goes further only if mode_ is set, moves on to the
 * inputs of the object and to what lies behind the results just found.
 */
#include "QarJUXInspectorHowAgent.h"

#include "QarIJuxAction.h"
#include "QarIParmValuator.h"
#include "QarIZebLaw.h"
#include "QarIZebRelation.h"
#include "QarZebDependencyWalk.h"
#include "QarZebDrivers.h"
#include "QarZebExprServices.h"
#include "QarZebListOperations.h"
#include "QarZebParmFunctions.h"
#include "QarZebRelation.h"
#include "QarZebRelationNeighbours.h"

#include <memory>

namespace
{
using Objects = QarListValQarBaseUnknown_var;

void AddObjectsIn(const QarISpecObject_var& feature, const QarISpecAttribute_var& attribute, Objects& objects)
{
    const auto isReference = [](int kind) { return kind == TCReference || kind == TCComponent; };
    if (isReference(attribute->GetKind())) {
        objects.Append(QarZeb_GetSpecObjectAtt(feature, attribute));
    } else if (attribute->GetKind() == TCList && isReference(attribute->GetElementKind())) {
        // The list is owned here and freed at the end of the block; it may be null.
        const std::unique_ptr<Objects> entries(
            QarZeb_ListSpecObjects(feature, attribute->GetKey(), IID_QarBaseUnknown));
        if (!entries) return;
        for (const QarBaseUnknown_var& entry : *entries) objects.Append(entry);
    }
}

// What the feature's attributes name as its inputs. The variable of a law is none: whoever calls it gives the value.
Objects InputsOf(const QarISpecObject_var& feature)
{
    constexpr int input = 1;

    Objects inputs;
    if (!feature) return inputs;
    const std::unique_ptr<Objects> attributes(feature->ListAttributes());
    for (const QarISpecAttribute_var attribute : *attributes)
        if (attribute->GetQuality() == input) AddObjectsIn(feature, attribute, inputs);
    if (const QarIZebLaw_var law = feature)
        for (const QarBaseUnknown_var& variable : QarFormalParametersOf(law)) inputs.RemoveValue(variable);
    return inputs;
}

// The parameters among them. Items that a list owns only hold values that were given to it.
Objects ParametersIn(QarIList& list)
{
    Objects parameters;
    for (int i = 1; i <= list.GetSize(); ++i)
        if (const QarIZebParm_var item = QarTake(list.GetItem(i)); item && !QarZebIsListValue(item))
            parameters.Append(item);
    return parameters;
}

// What a parameter that nothing computes still depends on: the items of a list, the inputs of another object, and those
// of relations that change it now and then.
Objects InputsBehind(const QarIZebParm_var& parameter)
{
    const QarISpecObject_var feature = parameter;
    const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(parameter);
    const QarIList_var list = object;
    // A list stands for its parameters alone. Otherwise the parameter's own feature comes first,
    // and the object it holds is used only if the parameter isn't a feature.
    Objects inputs = list ? ParametersIn(*list) : InputsOf(feature ? feature : QarISpecObject_var(object));
    for (const QarZebRelation* writer : QarZebAllWritersOf(parameter)) {
        // Relations that are switched off, and actions, don't change the parameter by themselves,
        // so their inputs don't count.
        const bool runsByItself = writer->IsActivated() && !QarIJuxAction_var(writer);
        if (!runsByItself) continue;
        // A relation can read the parameter that it changes. If one that writes x has the inputs x
        // and y, only y is added.
        for (const QarBaseUnknown_var& input : *writer->InParameters())
            if (!QarZebRelation::AreSame(input, parameter)) inputs.Append(input);
    }
    return inputs;
}
} // namespace

QarIZebRelation_var QarJUXInspectorHowAgent::DriverOf(const QarIZebParm_var& parameter)
{
    return QarZebSoleWriterOf(*parameter);
}

int QarJUXInspectorHowAgent::Analyze()
{
    // Without a current object, or while inactive, the earlier results stay as they are and their
    // number is returned.
    if (!current_ || !IsActive()) return results_.Size();
    results_.RemoveAll();
    QarZebDependencyWalk parameters, objects;
    // Besides giving the next parameters, this collects the results. If a is computed from b and
    // c, and nothing drives those, the walk from a stores b and c but not a.
    const auto findInputs = [&](const QarIZebParm_var& parameter) {
        if (const QarIZebRelation_var driver = DriverOf(parameter)) return *driver->InParameters();
        results_.Append(parameter);
        return Objects();
    };
    objects.From(current_, [&](const QarBaseUnknown_var& object) {
        // Marks where the results of this object begin, so that only the new ones are followed.
        // With 3 known before and 5 after, the loop below takes numbers 4 and 5.
        const int known = results_.Size();
        if (QarIZebParm_var(object)) parameters.From(object, findInputs);
        // With mode_ at zero the outer walk gets no neighbours and ends at the current object.
        if (!mode_) return Objects();
        Objects inputs = InputsOf(object);
        for (int i = known + 1; i <= results_.Size(); ++i)
            for (const QarBaseUnknown_var& input : InputsBehind(std::as_const(results_)[i])) inputs.Append(input);
        return inputs;
    });
    return results_.Size();
}
