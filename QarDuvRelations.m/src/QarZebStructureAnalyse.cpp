/*
 * Answers four questions about inputs and outputs by passing each of them to the analysis
 * interface of the same component. They all go through List and differ only in the mode, so a
 * change to one of the pair for inputs or for outputs has to be made to the other one, too.
 */
#include "QarIRelationAnalyse.h"
#include "QarIStructureAnalyse.h"

// What relations answer the tree of the document. Nothing is read through others, so all is direct.
class QarZebStructureAnalyse : public virtual QarIStructureAnalyse
{
    QAR_CLASS(QarZebStructureAnalyse, QarBaseUnknown, QarIStructureAnalyse)
  public:
    void ListInputs(const char* interfaceName, QarListValQarBaseUnknown_var& result) override
    {
        List(interfaceName, result, QarIRelationAnalyse::Inputs);
    }
    void ListDirectInputs(const char* interfaceName, QarListValQarBaseUnknown_var& result) override
    {
        List(interfaceName, result, QarIRelationAnalyse::Inputs);
    }
    void ListOutputs(const char* interfaceName, QarListValQarBaseUnknown_var& result) override
    {
        List(interfaceName, result, QarIRelationAnalyse::Outputs);
    }
    void ListDirectOutputs(const char* interfaceName, QarListValQarBaseUnknown_var& result) override
    {
        List(interfaceName, result, QarIRelationAnalyse::Outputs);
    }

  private:
    void List(const char* interfaceName, QarListValQarBaseUnknown_var& result, unsigned mode) const
    {
        // Without the analysis interface the result stays as the caller passed it, which looks the
        // same as a relation with nothing to list.
        if (const QarIRelationAnalyse_var analysis = GetImpl(0)) analysis->Analyse(interfaceName, result, mode, 0);
    }
};
QAR_EXTENSION(QarZebStructureAnalyse, "RelationExp", "EquivalentDimensions");
