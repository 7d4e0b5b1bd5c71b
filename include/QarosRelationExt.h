#pragma once

#include "QarIGenTrac.h"
#include "QarIZebRelation.h"
#include "QarZebParsedBody.h"
#include "QarosKnowledgeObjectExt.h"
#include "QarosRelation.h"

// Relations as scripts see them.
class QarosRelationExt : public QarosKnowledgeActivableObjectExt,
                         public virtual QarosRelation,
                         public virtual QarIGenTrac
{
    QAR_CLASS(QarosRelationExt, QarosKnowledgeActivableObjectExt, QarosRelation, QarIGenTrac)
  public:
    // The collection of the relations. For one that isn't the user's, the object above it, if scripts reach it there.
    HRESULT get_Parent(QarBaseDispatch*& parent) override;
    HRESULT put_Name(BSTR name) override { return Rename(name); }
    // A parameter of its own, such as "Activity". Another relation can have the same name, and so the same path.
    HRESULT GetItem(BSTR name, QarBaseDispatch*& parameter) override;

    HRESULT get_Value(BSTR& body) override;
    HRESULT get_Comment(BSTR& comment) override;
    HRESULT put_Comment(BSTR comment) override;
    HRESULT Rename(BSTR name) override;
    HRESULT Modify(BSTR body) override;
    HRESULT get_NbInParameters(int& count) override;
    HRESULT get_NbOutParameters(int& count) override;
    HRESULT GetInParameter(int position, QarosBase*& parameter) override;
    HRESULT GetOutParameter(int position, QarosParameter*& parameter) override;
    HRESULT get_Context(QarosBase*& context) override;

    // Modify in two steps, for whoever has to know between them whether the text is right. It may name all that the
    // document holds, and goes on to mean the relation's own parameters by their names.
    virtual QarZebParsedBody Read(const QarUnicodeString& text) const;
    void Take(const QarZebParsedBody& text);

    // What the parent tells of the object.
    QarICallTrac2* GiveTrace(QarBaseDispatch* object) override;

  protected:
    // Null once it is deleted.
    QarIZebRelation_var Relation() const { return GetImpl(0); }
    // Parameters that the text may name, and finds before all others of the same names.
    virtual QarListValQarBaseUnknown_var OwnParameters() const;
    QarIParmPublisher_var DocumentRoot() const;
    // The product or the parameter root above it.
    QarIParmPublisher_var ContextPublisher() const;
};
