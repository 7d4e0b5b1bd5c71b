#pragma once

#include "QarZebParm.h"
#include "QarZebStandIn.h"

// Volatile stand-in for a parameter that another product publishes. Type and value, with its unit and limits, are those
// of the final parameter; without one, its own.
class QarZebParmTechno : public QarZebStandIn<QarZebParm>
{
    QAR_CLASS(QarZebParmTechno, QarZebParm)
  public:
    // The name is that of the publication; an empty one gives that of the final parameter.
    QarZebParmTechno(const QarIZebType_var& type, const QarUnicodeString& name, const QarUnicodeString& path,
                     const QarIZebParm_var& final);

    // "Product:Plane!Publication:Span"
    QarUnicodeString GetTechnicalPath() const { return path_; }
    void SetTechnicalPath(const QarUnicodeString& path) { path_ = path; }
    QarIZebParm_var GetFinalParameter() const { return final_; }

    QarListValQarBaseUnknown_var* ImpactedRelations(int flag) const override;

  protected:
    QarIZebParm_var Target() const override { return final_; }
    bool IsWritable() const override { return true; }

  private:
    QarUnicodeString path_;
    QarIZebParm_var final_;
};
