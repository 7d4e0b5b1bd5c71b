#pragma once

#include "QarIZebParm.h"
#include "QarJUXInspectorAgent.h"

class QarDocument;

// What would change with a parameter? Told from the relations alone, without any change: the parameter itself, then
// what active relations compute from it, directly or through others.
class QarJUXWhatIfParmNoValue : public QarJUXInspectorAgent
{
    QAR_CLASS(QarJUXWhatIfParmNoValue, QarJUXInspectorAgent)
  public:
    explicit QarJUXWhatIfParmNoValue(QarDocument* document = nullptr) : document_(document) {}

    virtual void SetCurrentParameter(const QarIZebParm_var& parameter) { current_ = parameter; }
    virtual QarDocument* GetMyDocument() const { return document_; }
    virtual void PrepareWhatIf() { results_.RemoveAll(); }
    virtual void UnprepareWhatIf() { results_.RemoveAll(); }

    int Analyze() override;
    void GetResults(QarListValQarBaseUnknown_var* results) override { AddTo(results, results_); }
    // All visible parameters of the document.
    void GetAnalyzedObjects(QarListValQarBaseUnknown_var* objects) override;

  private:
    QarListValQarBaseUnknown_var results_;
    QarBaseUnknown_var current_;
    QarDocument* document_;
};
