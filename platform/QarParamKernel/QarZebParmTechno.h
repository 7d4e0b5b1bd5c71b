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
    QarIZebParm_var GetFinalParameter() const { return Target(); }

    QarListValQarBaseUnknown_var* ImpactedRelations(int flag) const override;

  protected:
    // Asked anew: once deleted it shows its last value, and when it comes back, the former handle doesn't follow.
    QarIZebParm_var Target() const override
    {
        const QarIZebParm_var present = QarBaseUnknown_var(final_);
        return present ? present : final_;
    }
    bool IsWritable() const override { return true; }

  private:
    QarUnicodeString path_;
    QarIZebParm_var final_;
};
