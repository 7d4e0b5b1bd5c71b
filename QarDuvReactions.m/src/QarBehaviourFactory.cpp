/*
 * Creates a behaviour in the container of its holder, gives it its event and script, hangs it
 * under the holder and lets it subscribe. Without a holder, a container or a new instance the
 * result is null and nothing is attached.
 */
#include "QarBehaviourFactory.h"

#include "QarIContainer.h"
#include "QarIDescendants.h"
#include "QarIParmRestore.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarZebContext.h"
#include "QarZebSpecKeys.h"

static void Attach(const QarISpecObject_var& behaviour, const QarISpecObject_var& holder)
{
    // A holder that manages descendants takes the behaviour as one of them; for others it goes
    // into a list attribute.
    if (const QarIDescendants_var parent = holder) return parent->Append(behaviour);
    const QarISpecAttribute_var list =
        holder->AddAttribute(QarBehaviourFactory::GetBehaviourAttributeHolder(), TCList, TCComponent);
    QarISpecAttrAccess_var(holder)->SetSpecObject(list->GetKey(), behaviour);
}

QarISpecObject_var QarBehaviourFactory::MakeBehaviour(const QarUnicodeString& event, const QarUnicodeString& statements,
                                                      const QarISpecObject_var& holder)
{
    const QarIContainer_var container = holder ? holder->GetFeatContainer() : NULL_var;
    const QarISpecObject_var startUp = QarZebContext::BehaviourType;
    const QarISpecObject_var behaviour = container ? startUp->Instanciate("", container) : NULL_var;
    if (!behaviour) return NULL_var;
    const QarISpecAttrAccess_var attributes = behaviour;
    attributes->SetString(QARZEB_SPECKEY_bhvmyEvent, event);
    attributes->SetString(QARZEB_SPECKEY_bhvAction, statements);
    behaviour->SetAutoNameFather(holder); // the name by which the user is asked whether its script may run
    Attach(behaviour, holder);
    // Comes last, because Restore reads both the event name and the father.
    QarIParmRestore_var(behaviour)->Restore();
    return behaviour;
}
