#pragma once

#include "QarKnowledgeInterfaces.h"

class QarSoftwareConfiguration;

// What surrounds an evaluation: the relation, its container, the features that it keeps, the line. Lives on the
// caller's stack. Evaluation functions get it as a pointer to const, often null, so the contexts keep their state
// mutable.
class QarZebEvalContext
{
  public:
    enum SourceKind { SourceExpression = 0, SourceAction = 5 };
    enum AttributeAccess { AttributeRead = 0, AttributeWrite = 1 };

    virtual ~QarZebEvalContext() = default;

    // Null outside relations, as is the container.
    virtual QarIZebRelation_var Relation() const = 0;
    virtual QarIContainer_var Container() const = 0;

    // Updates a feature without father and keeps it until the context dies.
    virtual HRESULT StoreAndUpdateTemporaryObject(const QarISpecObject_var& object) const = 0;
    // Features that the evaluation keeps, in order; Ask gives the one kept at this place by the evaluation before.
    virtual void Keep(const QarBaseUnknown_var& object) const = 0;
    virtual QarBaseUnknown_var Ask() const = 0;
    // Begins the record; only the first call counts. Both lists are the caller's and outlive the context.
    virtual void Start(QarListValQarBaseUnknown_var& previous, QarListValQarBaseUnknown_var& kept) const = 0;
    // True when the same features were kept as before.
    virtual QarZeb::Boolean NoChange() const = 0;
    // Offers last time's feature as output; null when false.
    virtual QarZeb::Boolean TryToFindOutput(const QarIZebParm_var& output, QarISpecObject_var& object) const = 0;
    virtual void UpdateAndKeep(const QarISpecObject_var& object) const = 0;

    // The attribute about to be read or written, and the signature being checked.
    virtual void SetAttrInfo(const QarUnicodeString& name, AttributeAccess access) const = 0;
    virtual void GetAttrInfo(QarUnicodeString& name, AttributeAccess& access) const = 0;
    virtual void SetSignature(const QarIZebSignature_var& signature) const = 0;
    virtual QarIZebSignature_var GetSignature() const = 0;

    virtual QarBaseUnknown_var GetObjectFromParameter(const QarIZebParm_var& parameter) const = 0;
    // Hands an error to the error manager.
    virtual HRESULT SendError(const QarUnicodeString& text, int severity, const QarBaseUnknown_var& object) const = 0;
    // May be null. Without a reference for the caller.
    virtual QarSoftwareConfiguration* GetConfiguration() const = 0;
    virtual SourceKind GetSourceKind() const = 0;
    // Makes the object, or the value of a parameter, the result of the node being evaluated.
    virtual void ValuateResult(const QarBaseUnknown_var& object) const = 0;
    // Source line being evaluated; -1 at first.
    virtual void SetLineno(const int& line) const = 0;
    virtual int GetLineno() const = 0;

    // An error of the evaluation was recorded just now.
    virtual void NoteError() const {}
};
