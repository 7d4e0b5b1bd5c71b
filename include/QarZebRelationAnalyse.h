#pragma once

#include "QarIRelationAnalyse.h"

// Lists what stands behind the parameters of a relation. Plain values and lists are left out.
class QarZebRelationAnalyse : public virtual QarIRelationAnalyse
{
    QAR_CLASS(QarZebRelationAnalyse, QarBaseUnknown, QarIRelationAnalyse)
  public:
    void Analyse(const char* interfaceName, QarListValQarBaseUnknown_var& result, unsigned mode,
                 unsigned char recursive) override;

  private:
    void ListBehind(const QarListValQarBaseUnknown_var* parameters, const char* interfaceName,
                    QarListValQarBaseUnknown_var& result, Mode mode, bool isRecursive);

    bool isUnderWay_ = false; // a relation may lead back to itself
};
