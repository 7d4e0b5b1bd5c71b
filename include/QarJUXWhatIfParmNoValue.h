#pragma once

#include "QarIZebParm.h"
#include "QarJUXInspectorAgent.h"
#include "QarZebParmServices.h"

// What would change with a parameter? Told from the relations alone, without any change: the parameter itself, then
// what active relations compute from it, directly or through others.
class QarJUXWhatIfParmNoValue : public QarJUXInspectorAgent
{
    QAR_CLASS(QarJUXWhatIfParmNoValue, QarJUXInspectorAgent)
  public:
    explicit QarJUXWhatIfParmNoValue(QarDocument* document = nullptr);

    virtual void SetCurrentParameter(const QarIZebParm_var& parameter) { current_ = parameter; }
    // Null once it is closed.
    virtual QarDocument* GetMyDocument() const { return QarZebParmServices::GetDocument(documentRoot_); }
    virtual void PrepareWhatIf() { results_.RemoveAll(); }
    virtual void UnprepareWhatIf() { results_.RemoveAll(); }

    // The same for several parameters or relations together.
    static QarListValQarBaseUnknown_var FindFollowers(const QarListValQarBaseUnknown_var& objects);

    int Analyze() override;
    void GetResults(QarListValQarBaseUnknown_var* results) override { AddTo(results, results_); }
    // All visible parameters of the document.
    void GetAnalyzedObjects(QarListValQarBaseUnknown_var* objects) override;

  private:
    QarListValQarBaseUnknown_var results_;
    QarBaseUnknown_var current_;
    QarISpecObject_var documentRoot_;
};
