#pragma once

#include "QarIZebParm.h"
#include "QarJUXInspectorAgent.h"

// How did a parameter get its value? Lists the parameters at which its computation begins: relations compute it from
// them, but nothing computes them. When no relation computes the parameter, the list has the parameter itself.
class QarJUXInspectorHowAgent : public QarJUXInspectorAgent
{
    QAR_CLASS(QarJUXInspectorHowAgent, QarJUXInspectorAgent)
  public:
    // What computes the parameter, or the check that has it as result. Null when its value was given.
    static QarIZebRelation_var DriverOf(const QarIZebParm_var& parameter);

    virtual void SetCurrentParameter(const QarIZebParm_var& parameter) { current_ = parameter; }
    // Not 0: also goes through the objects that relations read, such as laws and lists, to the inputs of these.
    virtual void SetMode(int mode) { mode_ = mode; }
    virtual void PrepareHow() { results_.RemoveAll(); }
    virtual void UnprepareHow() { results_.RemoveAll(); }

    int Analyze() override;
    void GetResults(QarListValQarBaseUnknown_var* results) override { AddTo(results, results_); }
    void GetAnalyzedObjects(QarListValQarBaseUnknown_var*) override {}

  private:
    QarListValQarBaseUnknown_var results_;
    QarBaseUnknown_var current_;
    int mode_ = 0;
};
