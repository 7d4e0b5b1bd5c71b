/*
 * Gives the knowledge headers a shared vocabulary and runs nothing itself. Once it is included, a
 * header can take and return handles such as QarIZebType_var while the interface behind them is
 * still undefined, so two interfaces can mention each other without a circle of includes. The
 * groups go by subject, from types and values through expressions to features and documents, and
 * list aliases and a few plain classes close the list. A name put here has to match the class that
 * its own header defines, base included.
 */
#pragma once

#include "QarListVal.h"
#include "QarUnicodeString.h"
#include "QarZeb.h"

// The knowledge interfaces by name, with their handles and identifiers. They refer to each other, so their headers
// include this one, and whoever calls an interface includes its own header.
//
// Where nothing else is told, an object that they give as a raw pointer comes with a reference for the caller
// (QarTake); documents don't, which the session holds. A list that they give belongs to the object and holds until that
// changes, but the caller deletes a "new list". What they are given stays the caller's.

// Types and units
QAR_INTERFACE(QarIType);
QAR_INTERFACE(QarIZebType);
QAR_INTERFACE(QarIZebMagnitude);
QAR_INTERFACE(QarIZebMKS);
QAR_INTERFACE(QarIZebMKSUnit);
QAR_INTERFACE(QarIZebUnit);
QAR_INTERFACE(QarIEnumere);
QAR_INTERFACE(QarIAttributesDescription);
QAR_INTERFACE(QarITypeDictionary);
QAR_INTERFACE(QarITypeDictionaryInternal);
QAR_INTERFACE(QarITypeDictionaryDelegate);
QAR_INTERFACE(QarIParmDictionary);
QAR_INTERFACE(QarIAddTypeLibrary);

// Values and parameters
QAR_INTERFACE(QarIValue);
QAR_INTERFACE(QarIZebInst);
// A node of an expression doesn't return its value: QarIZebTerm::Eval leaves it in the parameter
// that Result gives, and that parameter also tells the value's type.
QAR_INTERFACE(QarIZebParm);
QAR_INTERFACE(QarIZebParmFactory);
QAR_INTERFACE(QarIParmAsStored);
QAR_INTERFACE(QarIParmEvents);
QAR_INTERFACE(QarIParmManipulator);
QAR_INTERFACE(QarIParmPublisher);
QAR_INTERFACE(QarIParmSelector);
QAR_INTERFACE(QarIParmTolerance);
QAR_INTERFACE(QarIParmValuator);
QAR_INTERFACE(QarIExternalParmRestore);
QAR_INTERFACE(QarIRelationAggregation);
QAR_INTERFACE(QarILoop);
QAR_INTERFACE(QarIParmVariable);
QAR_INTERFACE(QarIRelativeParameter);
QAR_INTERFACE(QarIAllowUserInfo);
QAR_INTERFACE(QarILiteralsRoot);
QAR_INTERFACE(QarIZebLinkableAtom);

// Instances and attributes
QAR_INTERFACE(QarIInstance);
QAR_INTERFACE(QarIInstanceListener);
QAR_INTERFACE(QarIInstanceBridge);
QAR_INTERFACE(QarIAttributeAccess);
QAR_INTERFACE(QarIDynamicAttributes);
QAR_INTERFACE(QarIDelegateInstanciation);
QAR_INTERFACE(QarIInstanciation);

// Expressions
QAR_INTERFACE(QarIZebTerm);
// The second argument names the interface that this one derives from, and that base stands on an
// earlier line. It has to agree with the class definition: QarIZebTextSheet is declared below with
// QarIZebSheet, and its header derives it from QarIZebSheet. Change both together.
QAR_INTERFACE(QarIZebFvar, QarIZebTerm);
// A declaration by name doesn't reach nested types. QarIZebTerm::CheckMode takes and returns
// QarIZebArg::Mode, so QarIZebTerm.h has to include QarIZebArg.h besides this header.
QAR_INTERFACE(QarIZebArg);
QAR_INTERFACE(QarIZebSignature);
QAR_INTERFACE(QarIZebFunction);
QAR_INTERFACE(QarIZebEvaluator);
QAR_INTERFACE(QarIZebEvalTerm);
QAR_INTERFACE(QarIZebNaming);
QAR_INTERFACE(QarIZebExpression, QarIZebNaming);
QAR_INTERFACE(QarIZebExpressionTree);
QAR_INTERFACE(QarIZebSpecImpl);
QAR_INTERFACE(QarIZebExpressionFactory);
QAR_INTERFACE(QarIZebFunctionFactory);
QAR_INTERFACE(QarIDebugEvaluation);

// Knowledge objects
QAR_INTERFACE(QarIAlias);
QAR_INTERFACE(QarIZebFeature);
QAR_INTERFACE(QarIList);
QAR_INTERFACE(QarIVisitor);
QAR_INTERFACE(QarIZebRelation, QarIZebNaming);
QAR_INTERFACE(QarIZebRelationExp, QarIZebRelation);
// Without a base here, as its class derives from QarBaseUnknown alone. Inheritance doesn't lead
// from a relation's handle to ClearIntermediates, so the relation has to be asked for this
// interface, and it may not answer.
QAR_INTERFACE(QarIZebRelationInternal);
// QarIZebSetOfEquationsFactory has no line in this list: its own header includes this one and then
// declares it, so whoever names its handle needs that header.
QAR_INTERFACE(QarIZebRelationFactory);
QAR_INTERFACE(QarIZebLaw);
QAR_INTERFACE(QarIZebParameterSet, QarIZebNaming);
// QarIZebRelationFactory::CreateRelationSet gives a new set as QarIParmPublisher_var, so ask that
// object for this interface to call ListRelations.
QAR_INTERFACE(QarIZebRelationSet, QarIZebNaming);
QAR_INTERFACE(QarIZebOptimizationSet);
QAR_INTERFACE(QarIZebLocalSet);
QAR_INTERFACE(QarIZebSheet);
QAR_INTERFACE(QarIZebTextSheet, QarIZebSheet);
QAR_INTERFACE(QarIZebOleSheet, QarIZebSheet);
QAR_INTERFACE(QarIZebModelSheet, QarIZebSheet);
QAR_INTERFACE(QarIDesignTable);
QAR_INTERFACE(QarIGiveDTProperties);
QAR_INTERFACE(QarIZebMorlanObjectLog);
QAR_INTERFACE(QarIZebSolve);
QAR_INTERFACE(QarIJuxAction);
QAR_INTERFACE(QarIJuxGarbageCollector);
QAR_INTERFACE(QarIJuxInteractiveFunction);
QAR_INTERFACE(QarIJuxInteractiveFunctionFactory);
QAR_INTERFACE(QarIJuxInternalFactory);
QAR_INTERFACE(QarIBehaviourRoot);
QAR_INTERFACE(QarIKnowledgeUpdateEvent);
QAR_INTERFACE(QarIJuxUpdatePriorityClient);
QAR_INTERFACE(QarIJuxUpdatePriorityManager);
QAR_INTERFACE(QarIJuxPattern);
QAR_INTERFACE(QarIJuxReaction);
QAR_INTERFACE(QarIJuxVBScript);
QAR_INTERFACE(QarIJuxVBScriptError);
QAR_INTERFACE(QarIJuxScriptDetector);
QAR_INTERFACE(QarIJuxScriptSecurityManagerUI);
QAR_INTERFACE(QarIZebMacrosSet);
QAR_INTERFACE(QarIJuxInteractiveEnvironment);
QAR_INTERFACE(QarIJuxNamingManager);
QAR_INTERFACE(QarIJuxCustomNaming);
QAR_INTERFACE(QarIJuxHideFeatures);
QAR_INTERFACE(QarIJuxPerfo);
QAR_INTERFACE(QarIApplicationResourcesManager);
QAR_INTERFACE(QarIMuiPartModelEventManagement);
QAR_INTERFACE(QarIRedrawEvent);
QAR_INTERFACE(QarINavigateFilter);
QAR_INTERFACE(QarIDescendants);
QAR_INTERFACE(QarIRelationEvents);
QAR_INTERFACE(QarIJuxActivable);
QAR_INTERFACE(QarIZebCheck);
QAR_INTERFACE(QarIZebKnowledgeMorlanLink);
QAR_INTERFACE(QarIZebKnowledgeMorlanLinkListener);
QAR_INTERFACE(QarIZebKnowledgeMorlanLinkFactory);

// Features
QAR_INTERFACE(QarISpecObject);
QAR_INTERFACE(QarISpecAttrAccess);
QAR_INTERFACE(QarISpecAttrKey);
QAR_INTERFACE(QarISpecAttribute);
QAR_INTERFACE(QarIContainer);
QAR_INTERFACE(QarIProxyObject);
QAR_INTERFACE(QarIProxyParmEvents);
QAR_INTERFACE(QarISpecAttrTechno);
QAR_INTERFACE(QarISpecImportManager);
QAR_INTERFACE(QarIInputDescription);
QAR_INTERFACE(QarIOsmUpdate);
QAR_INTERFACE(QarITechnoLinkable);
QAR_INTERFACE(QarISpecEvents);
QAR_INTERFACE(QarISpecUpdate);
QAR_INTERFACE(QarILinkableObject);
QAR_INTERFACE(QarIUuid);
QAR_INTERFACE(QarIProperty);
QAR_INTERFACE(QarIBuild);
QAR_INTERFACE(QarICutAndPastable);
QAR_INTERFACE(QarIReplace);
QAR_INTERFACE(QarIExternalLink);
QAR_INTERFACE(QarIExternalLinks);
QAR_INTERFACE(QarIExternalLinkValuate);
QAR_INTERFACE(QarIZebManageUndo);
QAR_INTERFACE(QarIBreak);
QAR_INTERFACE(QarISynchronize);
QAR_INTERFACE(QarISpecDiscrAttStream);
QAR_INTERFACE(QarIParmRestore);
QAR_INTERFACE(QarIZebMorlanObjectFinder);

// Documents
QAR_INTERFACE(QarIDocRoots);
QAR_INTERFACE(QarInit);
QAR_INTERFACE(QarIDocId);
QAR_INTERFACE(QarIDocEnvironment);
QAR_INTERFACE(QarIDocLifeEvents);

using QarListPtrQarITechnoLinkable = QarListVal<QarITechnoLinkable*>;
using QarListValQarIType_var = QarListVal<QarIType_var>;
using QarListValQarISpecObject_var = QarListVal<QarISpecObject_var>;
// The alias below only names the list type, for which an incomplete class is enough. Code that
// fills or reads such a list needs the full definition.
class QarAttributeInfos;
using QarListValQarAttributeInfos = QarListVal<QarAttributeInfos>;

// Declared as plain classes, without handles. Signatures pass them by pointer or reference, which
// needs no definition: QarIZebTerm::Eval takes a pointer to a context, Gen a reference to a
// stream. A context lives on its caller's stack, so don't keep the pointer after the call.
class QarZebEvalContext;
class QarZebStream;
class QarInstanciationContextImpl;
