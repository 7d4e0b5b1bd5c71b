#include "QarZebLaw.h"
#include "QarZebRelExpBuildNew.h"

// Rules and laws. The geometry made from a law needs it anew whenever something that the law reads has changed.
class QarZebExpPgBuild : public QarZebRelExpBuildNew
{
    QAR_CLASS(QarZebExpPgBuild, QarZebRelExpBuildNew, QarIBuild)
  public:
    HRESULT Build() override
    {
        const QarIZebRelation_var relation = GetImpl(0);
        if (auto* law = QarCast<QarZebLaw>(relation)) law->DropCompositeLaw();
        return QarZebRelExpBuildNew::Build();
    }
};
QAR_EXTENSION(QarZebExpPgBuild, "RelationExpPg");
