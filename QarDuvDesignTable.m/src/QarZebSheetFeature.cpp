#include "QarZebContext.h"
#include "QarZebFeature.h"

// What refers to a sheet has the type of sheets, of whichever kind it is: texts ask it for cells.
class QarZebSheetFeature : public QarZebFeature
{
    QAR_CLASS(QarZebSheetFeature, QarZebFeature, QarIZebFeature)
  public:
    QarIZebType_var GetType() override { return QarZebContext::DTSheetType; }
};
QAR_EXTENSION(QarZebSheetFeature, "DTSheet");
