/*
 * Creates links between objects and linkable atoms, stores them in the object that owns them, and
 * gets parameters back out of them. Creation goes through a factory found in the object's cluster
 * set, and a link counts as created only once the object holds it.
 */
#include "LifeCycleObject.h"
#include "QarIOmiSet.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarIZebLinkableAtom.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebSpecKeys.h"

static QarIZebKnowledgeMorlanLinkFactory_var FindLinkFactory(const QarBaseUnknown_var& object)
{
    const auto set = QarTake(QarZebParmServices::GetClusterSet(object));
    QarBaseUnknown* access = nullptr;
    if (!set || FAILED(set->GetAccess(access))) return NULL_var;
    return QarTake(access);
}

// The object owns its links.
static bool Keep(const QarISpecObject_var& object, const QarISpecObject_var& link)
{
    // The list attribute must be there before a link can be put into it.
    if (!object || !link || !object->AddAttribute(QARZEB_SPECATTR_semlinks, TCList, TCComponent)) return false;
    return SUCCEEDED(QarISpecAttrAccess_var(object)->SetSpecObject(QARZEB_SPECKEY_semlinks, link));
}

QarIZebKnowledgeMorlanLink_var
QarJuxServices::CreateSemanticLink(const QarBaseUnknown_var& object, const QarIZebLinkableAtom_var& atom,
                                   QarIZebKnowledgeMorlanLinkFactory::QarZebAttrInOut direction)
{
    // Without an atom the factory isn't even looked up, and the result is null.
    const QarIZebKnowledgeMorlanLinkFactory_var factory = atom ? FindLinkFactory(object) : NULL_var;
    QarIZebKnowledgeMorlanLink_var link;
    if (!factory || FAILED(factory->CreateLink("", "", "", atom, object, 1, direction, link)) || !link) return NULL_var;
    if (Keep(object, link)) return link;
    // A link that the object couldn't take, for instance because it is no QarISpecObject, would
    // have no owner, so it is deleted.
    QarDelete(link);
    return NULL_var;
}

QarIZebKnowledgeMorlanLink_var
QarJuxServices::CreateSemanticLinkTo(const QarBaseUnknown_var& target, const QarBaseUnknown_var& object,
                                     QarIZebKnowledgeMorlanLinkFactory::QarZebAttrInOut direction)
{
    QarIZebLinkableAtom_var atom = target;
    // A target that is no atom itself gets one from the volatile factory.
    if (!atom) atom = QarParmDictionary::GetVolatileFactory()->CreateLinkableAtom(target);
    return CreateSemanticLink(object, atom, direction);
}

// An object that already is a parameter comes back unchanged. For a link whose parameter can't be
// had now, the held one is returned, and the listener is set on the link. The listener isn't used
// when the parameter is found at once, and the result is null when both requests fail.
QarIZebParm_var QarJuxServices::getParmFromSemanticLink(const QarBaseUnknown_var& object,
                                                        const QarIZebKnowledgeMorlanLinkListener_var& listener)
{
    if (const QarIZebParm_var parameter = object) return parameter;
    const QarIZebKnowledgeMorlanLink_var link = object;
    if (!link) return NULL_var;
    QarBaseUnknown_var found;
    if (SUCCEEDED(link->GetParameter(found, 0))) return found;
    if (FAILED(link->GetHeldParameter(found))) found = NULL_var;
    if (listener) link->SetListener(listener);
    return found;
}
