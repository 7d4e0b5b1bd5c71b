#include "LifeCycleObject.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIContainer.h"
#include "QarIDelegateInstanciation.h"
#include "QarIDesignTable.h"
#include "QarIInstance.h"
#include "QarIJuxReaction.h"
#include "QarIParmPublisher.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecObject.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelation.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSetOfEquationsFactory.h"
#include "QarIZebSheet.h"
#include "QarIZebSignature.h"
#include "QarZebArgInstance.h"
#include "QarZebKnowledgeInstances.h"
#include "QarZebParmServices.h"
#include "QarZebReactionChange.h"
#include "QarZebServices.h"
#include "QarZebSheetKind.h"
#include "QarZebSpecKeys.h"
#include "QarZebStopEvaluationError.h"

#include <algorithm>
#include <ranges>
#include <vector>

// Makes knowledge objects by the names of their types. Each has a content that is valid at once.
class QarZebDelegateInstanciation : public virtual QarIDelegateInstanciation
{
    QAR_CLASS(QarZebDelegateInstanciation, QarBaseUnknown, QarIDelegateInstanciation)
  public:
    HRESULT InstanciateType(const QarBaseUnknown_var& destination, const QarUnicodeString& name,
                            const QarUnicodeString& typeName, QarIInstance_var& instance,
                            const QarInstanciationContextImpl* context) override;
};

namespace
{
using Parameters = QarListValQarBaseUnknown_var;

// Where an object is to be made. Deletes at the end what was made for it, unless Keep was called.
class Place
{
  public:
    Place(const QarISpecObject_var& destination, const QarUnicodeString& name)
        : destination(destination),
          publisher(destination),
          container(destination ? destination->GetFeatContainer() : QarIContainer_var()),
          factory(container),
          name(name)
    {
    }
    Place(const Place&) = delete;
    ~Place()
    {
        for (const QarISpecObject_var& feature : std::views::reverse(made_)) {
            try {
                QarDelete(feature);
            } catch (...) { // the others go nevertheless
            }
        }
    }
    void Keep() { made_.clear(); }

    const QarISpecObject_var destination;
    const QarIParmPublisher_var publisher; // may be null
    const QarIContainer_var container;
    const QarIZebRelationFactory_var factory;
    const QarUnicodeString& name;

    QarIZebParm_var MakeParameter(const char* parameterName, int value)
    {
        return Made(QarIZebParmFactory_var(container)->CreateInteger(parameterName, value));
    }
    template <class Object>
    Object Made(const Object& object)
    {
        if (object) made_.push_back(object);
        return object;
    }
    // Puts the feature below the destination.
    QarISpecObject_var Attach(const QarISpecObject_var& feature)
    {
        if (!Made(feature)) return NULL_var;
        publisher->Append(feature);
        return feature->GetFather() ? feature : NULL_var;
    }

  private:
    std::vector<QarISpecObject_var> made_;
};

// The relation takes along the parameters that its text uses.
QarBaseUnknown_var AttachRelation(Place& place, const QarIZebRelation_var& relation, const Parameters& parameters)
{
    if (const QarIParmPublisher_var own = place.Made(relation))
        for (const QarBaseUnknown_var& parameter : parameters) own->Append(parameter);
    return place.Attach(relation);
}

QarBaseUnknown_var MakeFormula(Place& place)
{
    Parameters inputs = {place.MakeParameter("a1", 1)};
    const QarIZebParm_var output = place.MakeParameter("b1", 0);
    const QarIZebRelation_var formula =
        place.factory->CreateFormula("", "", "", output, &inputs, "a1", NULL_var, QarZeb::False);
    return AttachRelation(place, formula, {inputs[1], output});
}

QarBaseUnknown_var MakeRule(Place& place)
{
    Parameters parameters = {place.MakeParameter("a1", 1), place.MakeParameter("b1", 0)};
    const char* const body = "if (a1>0) { a2=2 } else { a2=3 }";
    const QarIZebRelation_var rule =
        place.factory->CreateProgram("", "", "", &parameters, body, NULL_var, QarZeb::False);
    return AttachRelation(place, rule, parameters);
}

QarBaseUnknown_var MakeCheck(Place& place)
{
    Parameters inputs = {place.MakeParameter("a1", 1)};
    const QarIZebRelation_var check =
        place.factory->CreateCheck("", "", "", &inputs, "a1 <= 5", NULL_var, QarZeb::False);
    return AttachRelation(place, check, inputs);
}

QarBaseUnknown_var MakeLaw(Place& place)
{
    Parameters none;
    return place.Attach(place.factory->CreateLaw("", "", "", &none, &none, "", NULL_var, QarZeb::True));
}

QarBaseUnknown_var MakeEquivalentDimensions(Place& place)
{
    return place.Attach(place.factory->CreateEquivalentDimensions("", "", ""));
}

QarBaseUnknown_var MakeSetOfEquations(Place& place)
{
    const QarIZebSetOfEquationsFactory_var factory = place.container;
    if (!factory) return NULL_var;
    return place.Attach(factory->CreateSetOfEquations("", "", {}, "", NULL_var, QarZeb::True, 1));
}

// Below another set, these make a new one. Elsewhere, they give the one into which the document's relations or
// parameters go.

QarBaseUnknown_var MakeRelationSet(Place& place)
{
    if (QarIZebRelationSet_var(place.destination)) return place.Attach(place.factory->CreateRelationSet(place.name));
    QarZebServices::AddToCurrentRelationSet(NULL_var, place.publisher);
    return QarZebServices::GetCurrentRelationSet(place.publisher);
}

QarBaseUnknown_var MakeParameterSet(Place& place)
{
    if (QarIZebParameterSet_var(place.destination)) return place.Attach(place.factory->CreateParameterSet(place.name));
    QarZebServices::AddToCurrentParameterSet(NULL_var, place.publisher);
    return QarZebServices::GetCurrentParameterSet(place.publisher);
}

// The action; null when the reaction doesn't take it.
QarBaseUnknown_var SetAction(const QarIJuxReaction_var& reaction, const QarISpecObject_var& action)
{
    if (FAILED(reaction->SetAction(action))) return NULL_var;
    QarZebFollowReactionChange(reaction);
    return action;
}

// Below a reaction, the script becomes its action. Elsewhere, it goes to the scripts of the document.
QarBaseUnknown_var MakeScript(Place& place)
{
    const QarIJuxReaction_var reaction = place.destination;
    if (!reaction && !place.publisher) return NULL_var;
    const QarISpecObject_var script = place.Made(place.factory->CreateJuxMacro());
    if (!script) return NULL_var;
    QarIAlias_var(script)->SetAlias(place.name);
    if (reaction) return SetAction(reaction, script);
    QarZebParmServices::AddToCurrentMacrosSet(script, place.publisher);
    return script->GetFather() ? script : NULL_var;
}

// The action has no signature yet, which it needs before it can run.
QarBaseUnknown_var MakeAction(Place& place)
{
    const QarIJuxReaction_var reaction = place.destination;
    if (!reaction && !place.publisher) return NULL_var;
    Parameters none;
    const QarISpecObject_var action =
        place.Made(place.factory->CreateAction("", "", "", NULL_var, &none, "", NULL_var, QarZeb::True));
    if (!reaction) return place.Attach(action);
    return action ? SetAction(reaction, action) : NULL_var;
}

QarBaseUnknown_var MakeReaction(Place& place) { return place.Attach(place.factory->CreateReaction()); }

// Sheets and their tables

using SheetKind = QarZebSheetKind;

template <SheetKind::Kind kind>
QarBaseUnknown_var MakeSheet(Place& place)
{
    const QarIDesignTable_var table = place.destination;
    const QarIZebSheet_var sheet = table ? place.Made(place.factory->CreateSheet("", kind)) : NULL_var;
    if (!sheet) return NULL_var;
    if (kind != SheetKind::InModel) sheet->SetCopyMode(QarZeb::True);
    table->SetSheet(sheet);
    return sheet;
}

bool IsOptimizationLog(const QarISpecObject_var& feature)
{
    IID id;
    return QueryDicoIIDNameByName("QarIOptimizationLog", id) && feature->FindInterface(id);
}

QarBaseUnknown_var MakeDesignTable(Place& place)
{
    const bool isForLog = IsOptimizationLog(place.destination);
    if (!isForLog && !place.publisher) return NULL_var;
    const QarISpecObject_var table = place.Made(place.factory->CreateDesignTable("", "", "", 1, 0));
    if (!table) return NULL_var;
    table->SetAutoNameFather(place.destination);
    if (!isForLog) return place.Attach(table);
    const QarISpecAttrAccess_var log = place.destination;
    return SUCCEEDED(log->SetSpecObject(QARZEB_SPECKEY_pointsDT, table)) ? table : NULL_var;
}

// Items of lists, which belong to no document

QarBaseUnknown_var MakeArgument(Place& place)
{
    return QarMake<QarZebArgInstance>(place.destination, NULL_var, QarIZebArg::Undefined, "");
}

QarBaseUnknown_var MakeNamedURL(Place&) { return QarMake<QarZebNamedURLInstance>(); }

struct Maker {
    const char* type;
    QarBaseUnknown_var (*make)(Place& place); // gives null on failure
    bool needsPublisher = true;
};

constexpr bool anywhere = false;
constexpr Maker makers[] = {
    {"OrvelRootRelation", &MakeFormula},
    {"OrvelFormula", &MakeFormula},
    {"OrvelRule", &MakeRule},
    {"OrvelCheck", &MakeCheck},
    {"OrvelSetOfEquations", &MakeSetOfEquations},
    {"OrvelLaw", &MakeLaw},
    {"OrvelAction", &MakeAction, anywhere},
    {"OrvelReaction", &MakeReaction},
    {"OrvelEquivalentDimensions", &MakeEquivalentDimensions},
    {"OrvelRelationSet", &MakeRelationSet},
    {"OrvelParameterSet", &MakeParameterSet},
    {"RelationArgument", &MakeArgument, anywhere},
    {"ZNANamedURL", &MakeNamedURL, anywhere},
    {"VBScript", &MakeScript, anywhere},
    {"DTSheetType", &MakeSheet<SheetKind::Excel>, anywhere},
    {"DTLotusSheetType", &MakeSheet<SheetKind::Lotus>, anywhere},
    {"DTTextSheetType", &MakeSheet<SheetKind::Text>, anywhere},
    {"DTModelSheetType", &MakeSheet<SheetKind::InModel>, anywhere},
    {"DesignTableType", &MakeDesignTable, anywhere},
};
} // namespace

HRESULT QarZebDelegateInstanciation::InstanciateType(const QarBaseUnknown_var& destination,
                                                     const QarUnicodeString& name, const QarUnicodeString& typeName,
                                                     QarIInstance_var& instance, const QarInstanciationContextImpl*)
{
    instance = NULL_var;
    const auto maker = std::ranges::find_if(makers, [&](const Maker& each) { return typeName == each.type; });
    if (maker == std::end(makers)) return E_FAIL;
    const QarErrorScope errors(QarErrorScope::Forget); // the caller tells of a failure
    QarZebSucceeds([&] {
        Place place(destination, name);
        if (place.factory && (place.publisher || !maker->needsPublisher)) instance = maker->make(place);
        if (instance) place.Keep();
    });
    return instance ? S_OK : E_FAIL;
}
