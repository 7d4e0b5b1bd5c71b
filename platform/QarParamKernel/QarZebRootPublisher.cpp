#include "QarZebInstanceAdapter.h"

namespace
{
// The root feature of a document publishes the parameters, relations and sets that lie directly under it, and is an
// object for the language.
class QarZebRootPublisher : public QarZebInstanceAdapter
{
    QAR_CLASS(QarZebRootPublisher, QarZebInstanceAdapter, QarIParmPublisher, QarIInstance)
};
QAR_EXTENSION(QarZebRootPublisher, "MechanicalPart", "AssemblyProduct", "DrwDrawing", "AnalysisManager");
} // namespace
