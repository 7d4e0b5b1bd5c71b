#pragma once

#include "QarKnowledgeInterfaces.h"

// Computes: a signature's function, or a whole expression. Indexes count from 0; one outside raises the bound error.
class QarIZebEvaluator : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebEvaluator)

    virtual QarZeb::Boolean IsRunnable() = 0;
    virtual void SelectLayer(int layer) = 0;
    virtual void RemoveLayer(int layer) = 0;
    virtual void NewLayer() = 0;
    virtual void DeleteLayers() = 0;
    virtual int Layers() const = 0;
    virtual int CurrentLayer() const = 0;
    virtual int ParmNumber() const = 0;
    virtual void Assign(int i, const QarIZebParm_var& parameter) = 0;
    // Assigns all; the size must fit.
    virtual void SetParameters(QarListValQarBaseUnknown_var* arguments) = 0;
    virtual QarIZebParm_var GetParm(int i) const = 0;
    virtual QarIZebParm_var Result() const = 0;
    // Assigns the next argument.
    virtual void Push(const QarIZebParm_var& parameter) = 0;
    virtual void Clear() = 0;
    virtual void Evaluate(const QarZebEvalContext* context) = 0;
    // Unit check; unit comes back null.
    virtual QarZeb::Boolean CheckMagnitude(QarIZebMKSUnit_var& unit, const QarZebEvalContext* context) = 0;
    // Binds, evaluates, valuates the result.
    virtual void Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                    const QarZebEvalContext* context) const = 0;
};
