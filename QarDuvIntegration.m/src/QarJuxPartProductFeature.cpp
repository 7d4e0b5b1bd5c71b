#include "QarAssemblyProduct.h"
#include "QarParmDictionary.h"
#include "QarZebFeature.h"

namespace
{
// Parts and products are plain features to the language.
class QarJuxPartProductFeature : public QarZebFeature
{
    QAR_CLASS(QarJuxPartProductFeature, QarZebFeature, QarIZebFeature)
  public:
    QarIZebType_var GetType() override { return QarParmDictionary::FeatureType; }
};
QAR_EXTENSION(QarJuxPartProductFeature, "MechanicalPart", QarAssemblyProduct);
} // namespace
