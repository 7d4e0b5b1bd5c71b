/*
 * Makes parameters and relations in a container on behalf of other libraries. A linked parameter
 * begins as a plain copy of its source's type and value; AddLink then stores on it the object it
 * leads to and the source's update stamp, and an update follows. The link may be the source
 * itself, a link between documents or a contextual link between the products of an assembly.
 * Program and check relations are handed to the container's relation factory, whereas
 * InstantiatePattern parses its body here and makes an inactive relation from a catalog's
 * start-up.
 */
#include "LifeCycleObject.h"
#include "QarErrorScope.h"
#include "QarExtensionAdapter.h"
#include "QarICatalogManager.h"
#include "QarIContextualLinkManager.h"
#include "QarIJuxInternalFactory.h"
#include "QarIMmiContextManager.h"
#include "QarIMmiPartInfrastructureSettingAtt.h"
#include "QarIParmPublisher.h"
#include "QarIPrtContainer.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarISpecUpdate.h"
#include "QarIXDLLink.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarInstantiateComponent.h"
#include "QarOsmSUHandler.h"
#include "QarReferenceProduct.h"
#include "QarXDLLinkServices.h"
#include "QarZebMajordomeAction.h"
#include "QarZebParmFunctions.h"
#include "QarZebParmServices.h"
#include "QarZebParsedBody.h"
#include "QarZebRelationFactory.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"

// What the suite's other libraries make in a container beyond what the relation factory offers.
class QarJuxInternalFactory : public QarExtensionAdapter, public virtual QarIJuxInternalFactory
{
    QAR_CLASS(QarJuxInternalFactory, QarExtensionAdapter, QarIJuxInternalFactory)
  public:
    // WantsLink interprets linkMode; a documentLink other than 0 asks for a link between documents
    // instead of a direct reference. The result doesn't tell whether a link was made.
    QarIZebParm_var CreateExternalLinkParameter(const QarIZebParm_var& source, int linkMode, int documentLink) override;
    QarIZebParm_var CreateParameterFromPath(QarPathElement* parameter, QarPathElement* context) override;
    QarISpecObject_var InstantiatePattern(const QarUnicodeString& name, const QarUnicodeString& comment,
                                          QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& body,
                                          const QarIParmPublisher_var& publisher,
                                          const QarZeb::Boolean& named) override;
    QarIZebRelationExp_var CreateProgramRelation(const QarUnicodeString& name, const QarUnicodeString& comment,
                                                 const QarUnicodeString& unused,
                                                 QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& body,
                                                 const QarIParmPublisher_var& publisher,
                                                 const QarZeb::Boolean& named) override;
    QarIZebRelationExp_var CreateCheckRelation(const QarUnicodeString& name, const QarUnicodeString& comment,
                                               const QarUnicodeString& unused, QarListValQarBaseUnknown_var* parameters,
                                               const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                                               const QarZeb::Boolean& named) override;

  private:
    QarIZebParm_var Copy(const QarIZebParm_var& source) const;
};
QAR_EXTENSION(QarJuxInternalFactory, "QarFeatCont");

// Copies of parameters. The link to the source is an attribute of the copy.

QarIZebParm_var QarJuxInternalFactory::Copy(const QarIZebParm_var& source) const
{
    // The name is taken relative to the father, so that the path above the source doesn't end up
    // in the name of the copy.
    const QarIParmPublisher_var father = QarZeb_GetFather(source);
    const QarUnicodeString name = father ? source->RelativeName(father) : QarUnicodeString();
    const QarIZebParm_var copy =
        QarIZebParmFactory_var(GetImpl(0))->CreateParm(source->Type(), QarZebValueServices::SuppressBackQuote(name));
    if (!copy) return NULL_var;
    copy->SetUserAccess(QarIZebParm::ParmUser);
    // Takes the value as it is now. No link is made here: callers that want one add it with
    // AddLink.
    copy->Valuate(source->Value());
    return copy;
}

namespace
{
// The parameter copy and the variable attributes are two interfaces of one feature. An attribute
// is added before it is set. The target is what the link attribute holds, while source is where
// the stamp is read: they are the same object for a direct reference, but for a document or
// contextual link the target is the link object.
void AddLink(const QarISpecObject_var& copy, const QarISpecAttrKey_var& key, const QarBaseUnknown_var& target,
             const QarIZebParm_var& source)
{
    const QarISpecAttrAccess_var attributes = copy;
    copy->AddAttribute(key->GetName(), key->GetKind());
    attributes->SetObject(key, target);
    copy->AddAttribute(QARZEB_SPECATTR_ReferenceUpdateStamp, TCInteger);
    // Records the state of the source at the time of copying, against which its later stamps can
    // be compared.
    attributes->SetInteger(QARZEB_SPECKEY_ReferenceUpdateStamp, QarISpecUpdate_var(source)->GetUpdateStamp());
}

// Links the copy to its source by a link between documents, as other products of the suite keep them.
void AddDocumentLink(const QarISpecObject_var& copy, const QarIZebParm_var& source)
{
    const QarIXDLLinkFactory_var links = QarXDLLinkServices::GetLinkContainer(QarZebParmServices::GetDocument(copy), 1);
    QarBaseUnknown_var link, target;
    // Without a link container, or when the link can't be created, the copy stays a plain
    // parameter with its value and gets no link attributes.
    if (!links ||
        FAILED(links->CreateLink({QarZebParmServices::GetDocument(source), source}, "RefRef", "Parameters", link)))
        return;
    const QarIXDLLink_var reader = link;
    // A new link is kept if reading it back leads to this very source. One that can't be read, or
    // has another target, is deleted again, and the copy stays unlinked.
    const bool leadsElsewhere = link && (!reader || FAILED(reader->GetTarget(target)) || target != source);
    if (leadsElsewhere)
        QarDelete(link);
    else
        AddLink(copy, QARZEB_SPECKEY_RefRefLink, link, source);
}

// Mode 0 gives no link and mode 2 follows the user's setting; other modes link whatever the
// setting says. For mode 1, settings is null, isOn keeps its 1 and the result is true. The same 1
// holds for mode 2 when the settings component can't be had.
bool WantsLink(int mode)
{
    constexpr int asTheUserSays = 2;

    const auto settings =
        mode == asTheUserSays
            ? QarInstantiateComponent<QarIMmiPartInfrastructureSettingAtt>("QarMmuPartInfrastructureSettingCtrl")
            : NULL_var;
    unsigned char isOn = 1;
    if (settings) settings->GetLinkExternalParameters(isOn);
    return mode != 0 && isOn;
}
} // namespace

QarIZebParm_var QarJuxInternalFactory::CreateExternalLinkParameter(const QarIZebParm_var& source, int linkMode,
                                                                   int documentLink)
{
    const QarIZebParm_var copy = source ? Copy(source) : NULL_var;
    const QarISpecObject_var feature = copy;
    // The copy is returned even if it can't carry a link or none is wanted. Null comes back for a
    // null source or a failed copy.
    if (!feature || !QarISpecObject_var(source) || !WantsLink(linkMode)) return copy;
    if (documentLink)
        AddDocumentLink(feature, source);
    else
        AddLink(feature, QARZEB_SPECKEY_Reference, source, source);
    // Comes after the link attributes are set, so that the update already finds them.
    feature->Update();
    return copy;
}

// In the context of an assembly

namespace
{
// Accepts a null path, so that callers can pass on a path they didn't get.
QarosProduct_var ProductOn(const QarVar<QarPathElement>& path)
{
    return path ? path->Search(IID_QarosProduct) : NULL_var;
}

// The products between which a link to the parameter runs.
QarListValQarBaseUnknown_var LinkedProducts(const QarIZebParm_var& source, QarPathElement* parameter,
                                            QarPathElement* context)
{
    const QarIPrtContainer_var part = QarZeb_GetFeatContainer(source);
    const QarIMmiContextManager_var manager = part ? part->GetPart() : NULL_var;
    // Both start as null because ComputeLinkPaths isn't called at all when the part has no context
    // manager.
    QarPathElement *parameterSide = nullptr, *contextSide = nullptr;
    int unused = 0;
    QarUnicodeString unusedText;
    const bool isKnown = manager && SUCCEEDED(manager->ComputeLinkPaths(parameter, context, 1, parameterSide,
                                                                        contextSide, unused, unusedText));
    // Takes charge of the two paths whether or not the computation succeeded, so that they are
    // released on leaving.
    const QarVar<QarPathElement> from = QarTake(contextSide), to = QarTake(parameterSide);
    // If the paths couldn't be computed, those of the caller stand in for them. The user side has
    // a second fallback: a computed path without a product gives way to the product on the
    // context. The owner side has none.
    QarosProduct_var user = ProductOn(isKnown ? from : QarVar<QarPathElement>(context));
    if (!user) user = ProductOn(context);
    const QarosProduct_var owner = ProductOn(isKnown ? to : QarVar<QarPathElement>(parameter));
    QarListValQarBaseUnknown_var products;
    // The user comes before the owner. A product that wasn't found is left out, so the list may
    // hold two, one or no entries, without nulls among them.
    if (user) products.Append(user);
    if (owner) products.Append(owner);
    return products;
}
} // namespace

QarIZebParm_var QarJuxInternalFactory::CreateParameterFromPath(QarPathElement* parameter, QarPathElement* context)
{
    // A path through a "Qar3DDCOL" element is refused before anything is created.
    if (!parameter || parameter->FindElement("Qar3DDCOL")) return NULL_var;
    const QarIZebParm_var source = parameter->Search(IID_QarIZebParm);
    const QarIContextualLinkManager_var manager = QarReferenceProduct(ProductOn(context));
    QarBaseUnknown_var link;
    // The link is made before the copy: if there is no source or manager, or no link results, null
    // is returned and no copy is left in the container.
    if (!source || !manager ||
        FAILED(manager->MakeContextualLink(LinkedProducts(source, parameter, context), source, link)) || !link)
        return NULL_var;
    if (const QarISpecObject_var feature = link) feature->Update();
    const QarIZebParm_var copy = Copy(source);
    const QarISpecObject_var feature = copy;
    // A copy that isn't a feature can't carry the link attributes and is returned as it is; a null
    // copy ends here too.
    if (!feature) return copy;
    // The attribute leads to the contextual link, but the stamp comes from the source.
    AddLink(feature, QARZEB_SPECKEY_ContextualLink, link, source);
    feature->Update();
    return copy;
}

// Relations

QarISpecObject_var
QarJuxInternalFactory::InstantiatePattern(const QarUnicodeString& name, const QarUnicodeString& comment,
                                          QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& body,
                                          const QarIParmPublisher_var& publisher, const QarZeb::Boolean& named)
{
    constexpr const char* catalog = "Knowledge.feat";

    // The catalog comes back as a raw pointer. QarTake hands it to held, which keeps it until the
    // function returns, while the start-up is fetched from it and used.
    QarBaseUnknown* loaded = nullptr;
    if (const QarICatalogManager_var catalogs = GetImpl(0))
        catalogs->RetrieveCatalog(catalog, QarIContainer::ClassName(), loaded);
    const QarBaseUnknown_var held = QarTake(loaded);
    const QarISpecObject_var startUp = QarOsmSUHandler("juxPattern", "", catalog).RetrieveSU();
    auto* factory = QarZebRelationFactory::Of(GetImpl(0));
    // Both are needed below: the start-up is what the relation is made from, and the factory makes
    // the expression and the relation.
    if (!startUp || !factory) return NULL_var;

    const QarErrorScope errors(QarErrorScope::Forget);
    QarZebMajordomeAction names(parameters, named, publisher, NULL_var);
    QarZebParsedBody parsed(QarZebRelationKind::Of(QarZebContext::RelationExpPgType), names, NULL_var, body);
    // A body that doesn't parse leaves parsed.term null. The pattern is still made: its expression
    // then gets a declaration without arguments that gives #VoidType, and the errors of the parse
    // are forgotten with the scope above.
    const QarIZebExpression_var expression = factory->CreateExpression(QarZebContext::ProgramType, parsed.term);
    if (!parsed.term) expression->SetBody("():#VoidType", "");
    // The parameters come from the parse, not straight from the caller's list, which goes in
    // through names.
    return factory->CreateInactiveRelation(startUp, name, comment, expression, parsed.parameters, QarZeb::True);
}

QarIZebRelationExp_var
QarJuxInternalFactory::CreateProgramRelation(const QarUnicodeString& name, const QarUnicodeString& comment,
                                             const QarUnicodeString& unused, QarListValQarBaseUnknown_var* parameters,
                                             const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                                             const QarZeb::Boolean& named)
{
    // The container itself is asked for its relation factory, and null is the answer when it has
    // none. The argument unused is passed on as it came.
    const QarIZebRelationFactory_var factory = GetImpl(0);
    return factory ? factory->CreateProgram(name, comment, unused, parameters, body, publisher, named) : NULL_var;
}

QarIZebRelationExp_var
QarJuxInternalFactory::CreateCheckRelation(const QarUnicodeString& name, const QarUnicodeString& comment,
                                           const QarUnicodeString& unused, QarListValQarBaseUnknown_var* parameters,
                                           const QarUnicodeString& body, const QarIParmPublisher_var& publisher,
                                           const QarZeb::Boolean& named)
{
    // Works as CreateProgramRelation does, with the same null result, but asks the factory for a
    // check.
    const QarIZebRelationFactory_var factory = GetImpl(0);
    return factory ? factory->CreateCheck(name, comment, unused, parameters, body, publisher, named) : NULL_var;
}
