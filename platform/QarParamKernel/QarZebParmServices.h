#pragma once

#include "QarIContainer.h"
#include "QarILinkableObject.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebParameterSet.h"
#include "QarIZebRelationSet.h"

class QarDocument;
class QarIOmiSet;

// Services on the parameters of documents, and switches of their evaluation. The parameter root of a document is the
// feature under which its parameters, relations and sets lie.
class QarZebParmServices
{
  public:
    // Places

    // Of the feature's document, or of the container's. One of the two may be null.
    static QarIParmPublisher_var GetLocalLiteralsRoot(const QarISpecObject_var& feature,
                                                      const QarIContainer_var& container);
    // Top of the chain of fathers.
    static QarISpecObject_var GetRootFather(const QarISpecObject_var& feature);
    // The feature itself or, if it has no name, the next one above it that has one, such as the table of a sheet. The
    // top when none has.
    static QarISpecObject_var GetNearestNamed(const QarISpecObject_var& feature);
    // Null outside documents.
    static QarDocument* GetDocument(const QarILinkableObject_var& object);
    // The container of that name in the root's document, else the root's own. Asked for the factories.
    static QarBaseUnknown_var GetFactory(const QarBaseUnknown_var& root, const QarUnicodeString& name);

    // Names

    // Path of the object as seen from the publisher; null: the full path. Without naming manager, its name.
    static QarUnicodeString GetObjectPathname(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher);
    static void GetObjectPathname(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher,
                                  QarUnicodeString& text, int = 0)
    {
        text = GetObjectPathname(object, publisher);
    }
    // Of a publication as the user reads it: the names of the products down to it, then its own, joined by "\\". E_FAIL
    // when one has no name.
    static HRESULT ComputePublicationName(QarUnicodeString& name, const QarBaseUnknown_var& object,
                                          const QarListPtrQarITechnoLinkable& products);
    // Role that a publisher gives to a child. Those of the layer give none.
    static QarUnicodeString GetFunction(const QarIParmPublisher_var&, const QarIZebParm_var&) { return ""; }
    static QarUnicodeString GetFunctionOnSpec(const QarIParmPublisher_var&, const QarISpecObject_var&) { return ""; }
    static QarUnicodeString GetSpecFunction(const QarIParmPublisher_var&, const QarISpecObject_var&) { return ""; }
    // Name of an intermediate in a relation's text; stored with it.
    static QarUnicodeString GetVariableName(const QarISpecObject_var& feature);
    static void SetVariableName(const QarBaseUnknown_var& object, const QarUnicodeString& name);

    // Sets

    // Whether copies of other documents' parameters lie in it. A user's own object can have the name of this set.
    static bool IsExternalParameterSet(const QarISpecObject_var& object);
    // The set of the publisher's root into which new objects go. Null when there is none.
    static QarIZebParameterSet_var GetCurrentParameterSet(const QarIParmPublisher_var& publisher);
    static QarIZebRelationSet_var GetCurrentRelationSet(const QarIParmPublisher_var& publisher);
    static QarBaseUnknown_var GetCurrentOptimizationSet(const QarIParmPublisher_var& publisher);
    static QarBaseUnknown_var GetCurrentRuleBase(const QarIParmPublisher_var& publisher);
    static QarIZebParameterSet_var GetParameterSet(const QarIParmPublisher_var& publisher)
    {
        return GetCurrentParameterSet(publisher);
    }
    static QarIZebRelationSet_var GetRelationSet(const QarIParmPublisher_var& publisher)
    {
        return GetCurrentRelationSet(publisher);
    }
    static QarBaseUnknown_var GetOptimizationSet(const QarIParmPublisher_var& publisher)
    {
        return GetCurrentOptimizationSet(publisher);
    }
    static QarBaseUnknown_var GetRuleBase(const QarIParmPublisher_var& publisher)
    {
        return GetCurrentRuleBase(publisher);
    }
    // Appends the object to that set, which is made when missing. Null object: only makes the set. Null publisher: that
    // of the object's document.
    static void AddToCurrentParameterSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher);
    static void AddToCurrentRelationSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher);
    static void AddToCurrentMacrosSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher);
    // Deletes it, as nobody else holds it.
    static void RemoveFromParameterSet(const QarBaseUnknown_var& object, int);

    // Parameters

    // New child of the publisher. An empty value leaves it unset. Null for an unknown type.
    static QarIZebParm_var BasicParameterCreation(const QarUnicodeString& typeName, const QarUnicodeString& name,
                                                  const QarUnicodeString& value,
                                                  const QarIParmPublisher_var& publisher);
    // Nothing drives the parameter any more.
    static void FreeValuating(const QarBaseUnknown_var& parameter);
    // Brings the feature up to date. Errors of what is built pass.
    static HRESULT Update(const QarISpecObject_var& feature) { return feature ? feature->Update() : E_FAIL; }

    // Switches

    // On at first. While off, no relation evaluates; changed inputs only mark the outputs.
    static void EnableRelEvaluation(int on) { relEvaluationEnabled_ = on != 0; }
    static int IsRelEvaluationEnabled() { return relEvaluationEnabled_; }
    // Off at first. While on, relations also react to values that were set without a change.
    static int IsEvaluationForced() { return evaluationForced_; }
    static void ForceEvaluation(int on) { evaluationForced_ = on; }

    // Start

    // Makes the type dictionary ready.
    static void ForceDictionaryInit();
    // Types and packages that the user's settings name: none.
    static void LoadSettingTypesDirectory() {}
    static void LoadSettingPackages() {}

    // The set with which data management keeps the object, with one reference for the caller. Null: no semantic links.
    static QarIOmiSet* GetClusterSet(const QarBaseUnknown_var& object);
    // 0 when an object refers to the other one by a semantic link, which stands for it: data management keeps both, in
    // different sets. Else the reference is stored.
    static HRESULT IsAExternalLink(const QarBaseUnknown_var& pointing, const QarBaseUnknown_var& object);

    // What other products would answer. They are absent.

    static QarZeb::Boolean GetKZMStreamUnstreamContext() { return QarZeb::False; }
    static QarZeb::Boolean NeedCluster(const QarBaseUnknown_var&) { return QarZeb::False; }
    static QarZeb::Boolean AnalyseName(const QarUnicodeString&) { return QarZeb::False; }
    static QarZeb::Boolean FindNLSAttributeNameFromFeature(const QarISpecObject_var&, const QarUnicodeString&,
                                                           QarUnicodeString&)
    {
        return QarZeb::False;
    }
    static int IsAMeasure(const QarBaseUnknown_var&, int*) { return 0; }
    static HRESULT ChangeWorkMode(const QarISpecObject_var&) { return E_FAIL; }

  private:
    static inline bool relEvaluationEnabled_ = true;
    static inline int evaluationForced_ = 0;
};
