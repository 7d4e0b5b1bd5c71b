#pragma once

#include "QarZebParm.h"

// Volatile stand-in for a parameter that another product publishes. Name, type and value, with its unit and limits, are
// those of the final parameter; without one, its own.
class QarZebParmTechno : public QarZebParm
{
    QAR_CLASS(QarZebParmTechno, QarZebParm)
  public:
    QarZebParmTechno(const QarIZebType_var& type, const QarUnicodeString& name, const QarUnicodeString& path,
                     const QarIZebParm_var& final);

    // "Product:Plane!Publication:Span"
    QarUnicodeString GetTechnicalPath() const { return path_; }
    void SetTechnicalPath(const QarUnicodeString& path) { path_ = path; }
    QarIZebParm_var GetFinalParameter() const { return final_; }

    QarUnicodeString Name() const override;
    QarUnicodeString Show() const override;
    QarIZebInst_var Value() const override;
    const QarZebInst* PlainValue() const override;
    QarZebInst* PlaceForNumber() override { return final_ ? nullptr : QarZebParm::PlaceForNumber(); }
    QarZeb::Boolean IsSet() const override;
    QarIZebMKSUnit_var GetMKS() const override;
    QarZeb::Boolean SetMKS(const QarIZebMKSUnit_var& unit) override;
    QarIParmManipulator_var Manipulator() const override;
    QarIParmManipulator_var CreateManipulator() override;
    void Unset() override;
    void Valuate(const QarZeb::Boolean& value) override { Give(value); }
    void Valuate(const QarUnicodeString& value) override { Give(value); }
    void Valuate(const int& value) override { Give(value); }
    void Valuate(const double& value) override { Give(value); }
    void Valuate(const QarIZebInst_var& value) override { Give(value); }
    void ValuateObject(const QarBaseUnknown_var& object) override;
    QarListValQarBaseUnknown_var* ImpactedRelations(int flag) const override;

  private:
    template <class Given>
    void Give(const Given& value)
    {
        if (final_)
            final_->Valuate(value);
        else
            QarZebParm::Valuate(value);
    }

    QarUnicodeString path_;
    QarIZebParm_var final_;
};
