#include "QarZebBasicAdapter.h"

namespace
{
// The root feature of a document publishes the parameters, relations and sets that lie directly under it.
class QarZebRootPublisher : public QarZebBasicAdapter
{
    QAR_CLASS(QarZebRootPublisher, QarZebBasicAdapter, QarIParmPublisher)
};
QAR_EXTENSION(QarZebRootPublisher, "MechanicalPart", "AssemblyProduct", "DrwDrawing", "AnalysisManager");
} // namespace
