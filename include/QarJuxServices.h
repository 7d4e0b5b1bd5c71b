#pragma once

#include "QarCell.h"
#include "QarIContainer.h"
#include "QarIDocId.h"
#include "QarIHuxKnowledgeSheetSettingAtt.h"
#include "QarIInstance.h"
#include "QarIParmPublisher.h"
#include "QarIProxyObject.h"
#include "QarISpecAttrKey.h"
#include "QarISpecObject.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarIZebParm.h"
#include "QarSequence.h"
#include "QarZebExprServices.h"
#include "QarZebParmServices.h"
#include "QarZebValueServices.h"
#include "QarosParameters.h"
#include "QarosRelations.h"

class QarDocument;
class QarPathElement;

// What the engine and the suite's other libraries ask about parameters, documents and texts. Nothing but the switches,
// the ordered parameters and the last measures is kept between two calls.
//
// A missing object gives null, 0 or a failure, never an error, unless told otherwise. What is only handed on to another
// class is described there.
class QarJuxServices : public virtual QarBaseUnknown
{
    QAR_CLASS(QarJuxServices, QarBaseUnknown)
  public:
    QarJuxServices() = default;
    // Lets go of the user's settings, for all callers. Who needs them next asks for them again.
    ~QarJuxServices() override;

    // Content of parameters: value, whether it is set, constancy, access, visibility, range, authorised values, second
    // and first list of values, tolerances, comment and links. Each has its option, in this order.

    // E_FAIL, and nothing is copied, unless the target's type is the source's or derived from it, and when the target
    // is deleted or a proxy whose parameter isn't loaded. Also when the target refuses the value, but all else is
    // copied then. `isSet` only unsets. The target keeps its own lists of values, to which those of the source are
    // added.
    static HRESULT CopyContentOfParm(const QarIZebParm_var& source, const QarIZebParm_var& target, unsigned char value,
                                     unsigned char isSet, unsigned char constancy, unsigned char access,
                                     unsigned char visibility, unsigned char range, unsigned char authorizedValues,
                                     unsigned char secondValues, unsigned char firstValues, unsigned char tolerance,
                                     unsigned char userInfo);
    // Sets `different` to 1 or 0. E_FAIL, with 0, unless the first one's type is the second one's or derived from it.
    static HRESULT CompareContentOfParm(const QarIZebParm_var& first, const QarIZebParm_var& second,
                                        unsigned char& different, unsigned char value, unsigned char isSet,
                                        unsigned char constancy, unsigned char access, unsigned char visibility,
                                        unsigned char range, unsigned char authorizedValues, unsigned char secondValues,
                                        unsigned char firstValues, unsigned char tolerance, unsigned char userInfo);
    // Range, numbers, lists of values and authorised values. Where the source has nothing but the defaults, the target
    // stays as it is; its lists of values grow.
    static HRESULT CopyManipulatorInformation(QarIParmManipulator_var source, QarIParmManipulator_var target);
    // 0 when it belongs to a volatile parameter, 1 when to a stored one.
    static HRESULT IsManipulatorVolatile(QarIParmManipulator_var manipulator, unsigned char);

    // Values and their types

    static QarZebValueServices::ComparisonResult CompareValues(const QarIZebInst_var& a, const QarIZebInst_var& b)
    {
        return QarZebValueServices::CompareValues(a, b);
    }
    static QarZeb::Boolean IsValuationCompatible(const QarIZebType_var& a, const QarIZebType_var& b)
    {
        return QarZebValueServices::IsValuationCompatible(a, b);
    }
    static QarZeb::Boolean TypeIsCompliant(const QarIZebType_var& type, const QarUnicodeString& text)
    {
        return QarZebValueServices::TypeIsCompliant(type, text);
    }
    static QarIZebType_var TypeOfValue(const QarUnicodeString& text) { return QarZebValueServices::TypeOfValue(text); }
    // Whether the parameter, or the object that it holds, is of the type. Other than for the language
    // (QarZebExprServices::IsaKindOf), a pointer is also of the type of what it points at.
    static int IsaKindOf(const QarIZebParm_var& parameter, const QarIZebType_var& type);
    // Position of the first text that denotes the parameter's value, 0 for none. The texts are written with
    // their units, or all without the one whose symbol is given.
    static int LocateByValue(const QarListValQarUnicodeString* values, const QarIZebParm_var& parameter,
                             const QarUnicodeString& unit);

    // Texts

    static QarZeb::Boolean IsNumerical(const QarUnicodeString& text, double& value)
    {
        return QarZebValueServices::IsNumerical(text, value);
    }
    static void ConvertFrenchDoubleToEnglish(QarUnicodeString& text)
    {
        QarZebValueServices::ConvertFrenchDoubleToEnglish(text);
    }
    static QarUnicodeString SuppressBackQuote(const QarUnicodeString& text)
    {
        return QarZebValueServices::SuppressBackQuote(text);
    }
    static QarZeb::Boolean ValidPathname(const QarUnicodeString& name, QarUnicodeString& corrected)
    {
        return QarZebValueServices::ValidPathname(name, corrected);
    }
    static QarZeb::Boolean ParameterNameAlreadyExists(const QarUnicodeString& name, const QarIParmPublisher_var& root)
    {
        return QarZebValueServices::ParameterNameAlreadyExists(name, root);
    }
    static QarZeb::Boolean AnalyseName(const QarUnicodeString& name) { return QarZebParmServices::AnalyseName(name); }

    // Units

    static QarUnicodeString AddUnitExtension(const QarUnicodeString& value, const QarUnicodeString& unit)
    {
        return QarZebValueServices::AddUnitExtension(value, unit);
    }
    static QarUnicodeString ExtractUnitExtension(QarUnicodeString& text, QarZeb::Boolean takeOut)
    {
        return QarZebValueServices::ExtractUnitExtension(text, takeOut);
    }
    static double MKSToModel(double value, const QarIZebType_var& type)
    {
        return QarZebValueServices::MKSToModel(value, type);
    }
    static double ModelToMKS(double value, const QarIZebType_var& type)
    {
        return QarZebValueServices::ModelToMKS(value, type);
    }
    static unsigned char IsUnitConsistentWithParm(const QarIZebParm_var& parameter, const QarIZebUnit_var& unit);
    // The value with the unit's symbol. E_FAIL when the unit doesn't fit or the parameter is unset.
    static HRESULT ShowParameterWithGivenUnit(const QarIZebParm_var& parameter, const QarIZebUnit_var& unit,
                                              QarUnicodeString& text);

    // Attributes by name

    static QarIZebParm_var FindAttributeValue(const QarBaseUnknown_var& object, const QarUnicodeString& name)
    {
        return QarZebValueServices::FindAttributeValue(object, name, 0);
    }
    static QarIZebParm_var SetAttributeValue(const QarBaseUnknown_var& object, const QarUnicodeString& name,
                                             const QarIZebParm_var& value, const QarZeb::Boolean& create,
                                             const QarZebEvalContext* context, QarZeb::Boolean& unchanged,
                                             const QarIZebType_var& type)
    {
        return QarZebExprServices::SetAttributeValue(object, name, value, create, context, unchanged, type);
    }
    static QarZeb::Boolean FindNLSAttributeNameFromFeature(const QarISpecObject_var& feature,
                                                           const QarUnicodeString& name, QarUnicodeString& text)
    {
        return QarZebParmServices::FindNLSAttributeNameFromFeature(feature, name, text);
    }
    // Writes and reads back the test attributes of an object that was prepared for it. True also for any other one.
    static QarZeb::Boolean TestDynamicAccess(const QarBaseUnknown_var& object);

    // Measures. Who measures an angle or a length leaves it here for who uses it.

    static void SetAngleMeasureParm(const QarIZebParm_var& parameter) { angle_.parameter = parameter; }
    static QarIZebParm_var GetAngleMeasureParm() { return angle_.parameter; }
    static void SetAngleMeasureResult(const QarUnicodeString& text) { angle_.result = text; }
    static QarUnicodeString GetAngleMeasureResult() { return angle_.result; }
    static void SetLengthMeasureParm(const QarIZebParm_var& parameter) { length_.parameter = parameter; }
    static QarIZebParm_var GetLengthMeasureParm() { return length_.parameter; }
    static void SetLengthMeasureResult(const QarUnicodeString& text) { length_.result = text; }
    static QarUnicodeString GetLengthMeasureResult() { return length_.result; }
    static void SetMeasureToEdit(const QarBaseUnknown_var& object) { measureToEdit_ = object; }
    static QarBaseUnknown_var GetMeasureToEdit() { return measureToEdit_; }
    static int IsAMeasure(const QarBaseUnknown_var& object, int* kind)
    {
        return QarZebParmServices::IsAMeasure(object, kind);
    }

    // Places

    // Where new objects go: the parameter root of what is active in the user interface, else that of the feature or of
    // the container. Null without user interface.
    static QarIParmPublisher_var GetLiteralsRootInUIContext(const QarISpecObject_var& feature,
                                                            const QarIContainer_var& container);
    static QarIParmPublisher_var GetLocalLiteralsRoot(const QarISpecObject_var& feature,
                                                      const QarIContainer_var& container)
    {
        return QarZebParmServices::GetLocalLiteralsRoot(feature, container);
    }
    // What stands for the document as a whole: the part, the parameter root of a drawing or an analysis, else the first
    // root.
    static QarBaseUnknown_var GetRootFeature(QarDocument* document);
    // How data management keeps the object's document. The flag is 1 for a managed product, or for every product when
    // ZEB_KZMPRODUCT_EXPLOSED is set. Contexts: 0 none, 4 and 5 for the states 0 and 1 in the vault, 50 for state 1
    // with an object there, or the number in ZEB_KZM_VERSION for a plain file.
    static HRESULT GetPDMContext(const QarBaseUnknown_var& object, int& productFlag, int& context);
    // How many knowledge objects that lie there are hidden, below its children, too, when `recursive` isn't 0.
    static int HasHiddenObjectsInside(const QarIParmPublisher_var& root, int recursive);
    // The same with parameters, in a set and in sets below it.
    static int HasHiddenParametersInside(const QarIZebParameterSet_var& set, int recursive);
    // Whether the object, or what the parameter holds, is the placeholder of a deleted feature.
    static int IsaDeletedFeature(const QarBaseUnknown_var& object);
    // What stands behind the parameter. False for a mere value of no document: the object in it, or null. Else true:
    // the parameter itself, or what it wraps.
    static QarZeb::Boolean UnderlyingSpec(const QarIZebParm_var& parameter, QarBaseUnknown_var& object);
    // Whether the parameter, or the one that the object stands for, can be kept equal to others.
    static int ParameterAvailableForEquiDim(const QarBaseUnknown_var& object);
    // Whether nothing drives that parameter and a relation may set it with a value of the type. Without a type, and
    // with the void one, it must be a length or an angle. Not the relation's own value; the relation may be null.
    static int ParameterWithGoodTypeAndNotValuated(const QarBaseUnknown_var& object, const QarIZebType_var& type,
                                                   const QarIZebRelation_var& relation);
    static HRESULT ChangeWorkMode(const QarISpecObject_var& feature)
    {
        return QarZebParmServices::ChangeWorkMode(feature);
    }

    // Inputs and outputs of relations. An entry of an attribute is a parameter or another feature, or a link to what
    // another product publishes. The index of an entry counts from 1; a single value has none.

    // The stored object, or the publication that the link leads to.
    static HRESULT GetParameterPublication(QarBaseUnknown_var& result, const QarISpecObject_var& feature,
                                           const QarISpecAttrKey_var& key, const int& index);
    // What a publication shows; any other object itself.
    static HRESULT GetParameterFromPublication(QarBaseUnknown_var& result, const QarBaseUnknown_var& object);
    // Both in one step.
    static HRESULT GetFinalParameter(QarBaseUnknown_var& result, const QarISpecObject_var& feature,
                                     const QarISpecAttrKey_var& key, const int& index);
    // S_OK for an entry of a list that is such a link, E_FAIL for any other and for a single value.
    static HRESULT IsPublication(const QarISpecObject_var& feature, const QarISpecAttrKey_var& key, const int& index);
    // The stored object, or a volatile parameter that stands for the published one and knows the link. A parameter can
    // come with a failure: then the link is broken half-way.
    static HRESULT GetParameter(QarBaseUnknown_var& result, const QarISpecObject_var& feature,
                                const QarISpecAttrKey_var& key, const int& index);
    // The publication to which the link leads from that feature, what it shows, and how many products are on the way.
    // Without publication E_FAIL, and only the products that were passed are counted.
    static HRESULT GetInfosFromParmTechno(QarBaseUnknown_var& pointed, QarBaseUnknown_var& parameter, int& products,
                                          const QarIZebParm_var& technoParm, const QarISpecObject_var& feature);
    // Appends volatile parameters for what the product publishes, and those below it, as far as links lead there from
    // the object.
    static void AddPublications(const QarBaseUnknown_var& object, const QarIParmPublisher_var& root,
                                QarListValQarBaseUnknown_var* list);
    static void AddPublicationsWithoutUIContext(const QarBaseUnknown_var& object, const QarIParmPublisher_var& root,
                                                QarListValQarBaseUnknown_var* list)
    {
        AddPublications(object, root, list);
    }
    // By the product of its part.
    static HRESULT IsParameterPublished(const QarIZebParm_var& parameter, QarBaseUnknown_var& publication);
    static HRESULT ComputePublicationName(QarUnicodeString& name, const QarBaseUnknown_var& object,
                                          const QarListPtrQarITechnoLinkable& products)
    {
        return QarZebParmServices::ComputePublicationName(name, object, products);
    }

    // Proxies, by which the relations of a document use parameters of others. They lie in a container of their own.

    static int IsaProxy(const QarBaseUnknown_var& object);
    // Whether a relation stored on the feature reaches the parameter through a proxy.
    static int IsProxyiable(const QarISpecObject_var& feature, const QarIZebParm_var& parameter);
    // Made when it is missing. With one reference for the caller.
    static HRESULT GetJuxProxyContainer(QarDocument* document, QarIContainer*& container);
    // The parameter's proxy in the feature's document, with one reference for the caller. E_FAIL when there is none,
    // and when the pointer wasn't null before. A parameter that is a proxy itself is given back.
    static HRESULT IsJuxProxyAlreadyHere(const QarISpecObject_var& feature, const QarIZebParm_var& parameter,
                                         QarIProxyObject** proxy);
    // The same proxy, made when it is missing. Null for a parameter that isn't stored.
    static QarIZebParm_var CreateProxyFromParameter(const QarISpecObject_var& feature,
                                                    const QarIZebParm_var& parameter);
    // The feature's document gets a proxy of its own for what another document's proxy stands for, there or not.
    static QarIZebParm_var CreateProxyLike(const QarISpecObject_var& feature, const QarIZebParm_var& proxy);

    // Sets. Each service makes the set that it needs. Without root it is that of the object's document.

    // The external parameter set has the parameters that follow others in other documents. Only features are added.
    static void AddToCurrentExternalParameterSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& root);
    // Its members whose link belongs to the context of a product.
    static HRESULT ListContextualParameters(QarListValQarBaseUnknown_var& list, const QarIParmPublisher_var& root);
    static void AddToCurrentParameterSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& root)
    {
        QarZebParmServices::AddToCurrentParameterSet(object, root);
    }
    static void AddToCurrentRelationSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& root)
    {
        QarZebParmServices::AddToCurrentRelationSet(object, root);
    }

    // Semantic links, which data management keeps in place of objects of other documents.

    // A new link, which the object keeps. Null when nobody makes links, and when the object is no feature.
    static QarIZebKnowledgeMorlanLink_var
    CreateSemanticLink(const QarBaseUnknown_var& object, const QarIZebLinkableAtom_var& atom,
                       QarIZebKnowledgeMorlanLinkFactory::QarZebAttrInOut direction);
    // To any object, also one that is no atom by itself.
    static QarIZebKnowledgeMorlanLink_var
    CreateSemanticLinkTo(const QarBaseUnknown_var& target, const QarBaseUnknown_var& object,
                         QarIZebKnowledgeMorlanLinkFactory::QarZebAttrInOut direction);
    // The object itself if it is a parameter, else the one that the link designates. While that is out of reach: its
    // stand-in, and the listener, which may be null, hears when it comes within reach.
    static QarIZebParm_var getParmFromSemanticLink(const QarBaseUnknown_var& object,
                                                   const QarIZebKnowledgeMorlanLinkListener_var& listener);

    // Updating and loading. A missing feature is up to date.

    // Relations that take part in the update of their part, see QarZebRelationsToUpdate. Elsewhere nothing happens.
    static void AddInLinkToRelationForUpdate(const QarIZebRelation_var& relation);
    static int HasInLinkToRelationForUpdate(const QarIZebRelation_var& relation);
    static void RemoveInLinkToRelationForUpdate(const QarIZebRelation_var& relation);
    // Whether the external parameters of the feature are up to date.
    static int AreKnowledgeObjectUpTodate(const QarISpecObject_var& feature);
    // Not 0 while nothing may be evaluated for that object.
    static int IsTemporarilyBroken(const QarIInstance_var& instance);
    // 1, or 0 when the feature can't be brought up to date. The message, which may be null, then says why, if that is
    // known and the user hasn't been told yet. Only a stop of the evaluation passes through.
    static int Update(const QarISpecObject_var& feature, QarUnicodeString* message);
    static QarZeb::Boolean Update(const QarISpecObject_var& feature)
    {
        return Update(feature, nullptr) == 1 ? QarZeb::True : QarZeb::False;
    }
    // Makes the knowledge objects of a document ready that was just loaded: design tables after all others, since
    // these are what they set, and reactions once more at the end. One that fails doesn't keep the others back.
    static void RestoreLiteralForInit(const _SEQUENCE_QarBaseUnknown_ptr& objects);

    // Making

    // A parameter of the type below the root, with automatic name and default value. E_FAIL, and null, when none can be
    // made.
    static HRESULT CreateParmFromSelectedFeature(QarIZebParm_var& parameter, const QarIZebType_var& type,
                                                 const QarIParmPublisher_var& root);
    // As a script makes them, so that a recorded session has them. The parameter is a String, an Integer, a Real, a
    // Boolean or a dimension, else null; a value that it refuses leaves as an error. The formula lies in the document
    // of its output.
    static QarIZebParm_var JournalizedParameterCreation(const QarIZebType_var& type, const QarUnicodeString& name,
                                                        const QarUnicodeString& value, const QarUnicodeString& comment,
                                                        const QarIParmPublisher_var& root);
    static QarIZebRelationExp_var JournalizedFormulaCreation(const QarIZebParm_var& output,
                                                             const QarUnicodeString& name,
                                                             const QarUnicodeString& comment,
                                                             const QarUnicodeString& body,
                                                             const QarIParmPublisher_var&);
    // A copy that takes the parameter's place in the relation, and lives with it. Null when none can be made. Errors of
    // the replacement pass.
    static QarIZebParm_var CreateCloneForRelation(const QarIZebRelation_var& relation,
                                                  const QarIZebParm_var& parameter);
    // Not 0: the relation's expression takes the new one in place of the other, although that has another type.
    static int CheckExpressionForReplace(const QarIZebRelationExp_var& relation, const QarIZebParm_var& newParameter,
                                         const QarIZebParm_var& oldParameter);
    // Documents were replaced by others that carry the same features. The relations use these in place of the old ones,
    // and a copy of each parameter that the new documents don't have. What isn't loaded takes no part. E_FAIL without
    // relations or documents; errors of a replacement pass.
    static HRESULT RerouteFormulas(QarListValQarBaseUnknown_var* relations, QarListPtrQarIDocId& oldDocuments,
                                   QarListPtrQarIDocId& newDocuments);
    // A sheet with a new file, whose ending tells the kind. Empties an existing file. Null when none can be made.
    static QarIZebSheet_var CreateSheetAndFile(const QarIZebParmFactory_var& factory, const QarUnicodeString& path);
    // Gives the feature the attribute that keeps the versions of its algorithms.
    static void CreateConfigRepositoryIfNecessary(const QarISpecObject_var& feature);
    // Null: cells have no instances.
    static QarIInstance_var CreateInstanceFromCell(const QarCell_var&) { return NULL_var; }
    static QarIInstance_var CreateInstanceFromCell(const QarCell_var&, QarPathElement*) { return NULL_var; }

    // What scripts find below a parameter root. Null without root.
    static QarosParameters_var GetParametersCollection(const QarIParmPublisher_var& root, int);
    static QarosRelations_var GetRelationsCollection(const QarIParmPublisher_var& root, int recursive);

    // Expression editor. A kind of relation is one of the types in QarZebContext.

    // Append the words and the operators that the language has for that kind.
    static void FillKeywordsList(const QarIZebType_var& kind, QarListValQarUnicodeString& list);
    static void FillOperatorsList(const QarIZebType_var& kind, QarListValQarUnicodeString& list);
    // "a : Length, b : Out Real" becomes "(a : #In Length, b : #Out Real) : #Void". On failure `titles` and
    // `messages` have one text each for the user, or none if there was no signature.
    static HRESULT TransformSigOfEditorToSigForParser(const QarUnicodeString& editorSignature,
                                                      QarUnicodeString& parserSignature,
                                                      QarListValQarUnicodeString& titles,
                                                      QarListValQarUnicodeString& messages);
    // Puts a blank in its place, so that positions in the text still hold.
    static HRESULT RemoveLastSemiColon(const QarUnicodeString& text, QarUnicodeString& result);
    // The text of the action, with these names for the parameters of the document, in their order, and with those that
    // the action gives to its own arguments. Empty when there are too few.
    static QarUnicodeString ViewActionBodyForPDM(const QarIJuxAction_var& action,
                                                 const QarListValQarUnicodeString& names);
    // Type of the value that the expression gives. Null when it doesn't parse, and always with a root. Without `naming`
    // the parameters are called a1, a2 and so on.
    static QarIZebType_var TypeOfExpression(const QarUnicodeString& text,
                                            const QarListValQarBaseUnknown_var& parameters, QarIParmPublisher* root,
                                            int naming);
    // Whether a text parses as the body of such a relation on these parameters. Units that don't fit raise an error,
    // but the text passes.
    static QarZeb::Boolean TestFormula(const QarListValQarBaseUnknown_var* parameters, const QarIZebType_var& type,
                                       const QarUnicodeString& body, const QarIParmPublisher_var& root,
                                       const QarZeb::Boolean& naming);
    static QarZeb::Boolean TestCheck(const QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& body,
                                     const QarIParmPublisher_var& root, const QarZeb::Boolean& naming);
    static QarZeb::Boolean TestRule(const QarListValQarBaseUnknown_var* parameters, const QarUnicodeString& body,
                                    const QarIParmPublisher_var& root, const QarZeb::Boolean& naming);

    // Packages of the language

    // Those that somebody implements, found by their files in the folders of QarMsgCatalogPath.
    static QarListValQarUnicodeString GetAllPackages();
    // Those that classes with objects to search for declare.
    static QarListValQarUnicodeString GetTypePackages();
    // Those that one class declares, in the resource catalog of its name. Sets nothing.
    static QarListValQarUnicodeString SetSIImplClass(const QarString& catalog);
    static void ForceDictionaryInit() { QarZebParmServices::ForceDictionaryInit(); }

    // Switches of the process. Callers set them around an operation; the relations look at them meanwhile.

    // Texts are parsed again even if they haven't changed, and relations become active without checks. Off at first.
    static HRESULT EnableParseForced() { return Set(parseForced_, 1); }
    static HRESULT DisableParseForced() { return Set(parseForced_, 0); }
    static int IsParseForced() { return parseForced_; }
    // While off, scripts fail at once. On at first.
    static HRESULT EnableVBExecution() { return Set(vbExecution_, 1); }
    static HRESULT DisableVBExecution() { return Set(vbExecution_, 0); }
    static HRESULT IsVBExecutionEnable(int& enabled) { return Set(enabled, vbExecution_); }
    // While it is 0 relations tell that they aren't synchronous, and the next update evaluates them. They still follow
    // a changed input at once: QarZebParmServices::EnableRelEvaluation ends that. 1 at first.
    static void EnableRelSynchronicity(int value) { relSynchronicity_ = value; }
    static int IsRelSynchronicityEnabled() { return relSynchronicity_; }
    // Not 0 while a template is made: relations aren't restored, and may share their outputs with others.
    static void TemplateCreation(int value) { templateCreation_ = value; }
    static int IsTemplateCreating() { return templateCreation_; }
    // -1 at rest; 0, 1 or 2 while a template is instantiated. At 1 no relation evaluates at once. Compare with these
    // numbers: at rest it isn't 0.
    static void TemplateInstantiation(int value) { templateInstantiation_ = value; }
    static int IsTemplateInstantiating() { return templateInstantiation_; }
    // Not 0: relations don't keep what is made while they evaluate.
    static void SetDoNotKeep(int value) { doNotKeep_ = value; }
    static int DoNotKeep() { return doNotKeep_; }

    // A selection of parameters in their order, for who works on it next. The getter gives the list itself, which isn't
    // the caller's; the setter copies, and can't do without a list.
    static QarListValQarBaseUnknown_var* GetKZMOrderedParameters() { return &kzmOrderedParameters_; }
    static void SetKZMOrderedParameters(const QarListValQarBaseUnknown_var* list)
    {
        // The former ones go last: who hears of their end may set the list, too.
        QarListValQarBaseUnknown_var parameters = *list;
        std::swap(kzmOrderedParameters_, parameters);
    }
    static void ResetKZMOrderedParameters()
    {
        const QarListValQarBaseUnknown_var none;
        SetKZMOrderedParameters(&none);
    }

    // Settings of the user, read anew at each call.

    // Not 0: relations made by scripts are synchronous. 1 unless set.
    static int GetRelationSynchronizationSetting();
    // Not 0: formulas, rules and checks made by scripts take part in the update of their part. 1 unless set.
    static int GetRelationUpdateSetting();
    // One of the user's settings of relations and design tables, or the default.
    using SheetSetting = HRESULT (QarIHuxKnowledgeSheetSettingAtt::*)(int& value);
    static int GetSheetSetting(SheetSetting setting, int unset);
    // Scripts of loaded documents. 0: run. 1: ask the user first. 2 and above: don't run; at 2 the user gets a list of
    // the objects concerned. 1 unless set.
    static int GetScriptExecutionModeSettings();

  private:
    struct Measure {
        QarBaseUnknown_var parameter; // which may be deleted and come back meanwhile
        QarUnicodeString result;
    };

    static HRESULT Set(int& place, int value)
    {
        place = value;
        return S_OK;
    }

    static Measure angle_, length_;
    static QarBaseUnknown_var measureToEdit_;
    static QarListValQarBaseUnknown_var kzmOrderedParameters_;
    static QarIHuxKnowledgeSheetSettingAtt_var settings_;
    static QarosKnowledgeSheetSettingAtt_var scriptSettings_;
    static inline int parseForced_ = 0, vbExecution_ = 1, relSynchronicity_ = 1, templateCreation_ = 0,
                      templateInstantiation_ = -1, doNotKeep_ = 0;
};
