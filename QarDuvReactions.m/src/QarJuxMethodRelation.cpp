#include "QarJuxAction.h"

// A method as a relation: made by the factory, its text also names parameters of the document, as that of an action.
class QarJuxMethodRelation : public QarJuxAction
{
    QAR_CLASS(QarJuxMethodRelation, QarJuxAction)
  public:
    QarIZebType_var Type() const override { return QarZebContext::ProgramType; }
};
QAR_EXTENSION(QarJuxMethodRelation, "juxMethod");
// The relation has no name and comment of its own: those of the method count.
QAR_CONDITION(QarJuxMethodRelation, QarIZebNaming, [](const QarBaseUnknown_var&) { return 0; });
