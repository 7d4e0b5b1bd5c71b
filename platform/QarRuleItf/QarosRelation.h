#pragma once

#include "QarosKnowledgeActivableObject.h"
#include "QarosParameter.h"

QAR_INTERFACE(QarosRelation, QarosKnowledgeActivableObject);
QAR_INTERFACE(QarosFormula, QarosRelation);
QAR_INTERFACE(QarosProgram, QarosRelation);
QAR_INTERFACE(QarosCheck, QarosRelation);

// A relation as scripts see it. Positions count from 1.
class QarosRelation : public virtual QarosKnowledgeActivableObject
{
    QAR_INTERFACE_CLASS(QarosRelation)

    virtual HRESULT get_Value(BSTR& body) = 0;
    virtual HRESULT get_Comment(BSTR& comment) = 0;
    virtual HRESULT put_Comment(BSTR comment) = 0;
    virtual HRESULT Rename(BSTR name) = 0;
    // S_OK also for a text that doesn't parse: the error manager hears of it.
    virtual HRESULT Modify(BSTR body) = 0;
    virtual HRESULT get_NbInParameters(int& count) = 0;
    virtual HRESULT get_NbOutParameters(int& count) = 0;
    // An input can also be another object.
    virtual HRESULT GetInParameter(int position, QarosBase*& parameter) = 0;
    virtual HRESULT GetOutParameter(int position, QarosParameter*& parameter) = 0;
    // The product, or what stands for the document.
    virtual HRESULT get_Context(QarosBase*& context) = 0;
};

class QarosFormula : public virtual QarosRelation
{
    QAR_INTERFACE_CLASS(QarosFormula)
};

// A rule.
class QarosProgram : public virtual QarosRelation
{
    QAR_INTERFACE_CLASS(QarosProgram)
};

class QarosCheck : public virtual QarosRelation
{
    QAR_INTERFACE_CLASS(QarosCheck)

    virtual HRESULT get_Severity(int& severity) = 0;
    virtual HRESULT put_Severity(int severity) = 0;
    // Evaluates the check.
    virtual HRESULT get_Diagnosis(short& satisfied) = 0;
};
