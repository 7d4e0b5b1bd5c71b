/*
 * Makes a "juxAction" feature answer as QarIZebFunction with the behaviour it inherits from
 * QarJuxAction, and gives the same feature ActionType when its type is asked for.
 */
#include "QarJuxAction.h"
#include "QarZebContext.h"
#include "QarZebFeature.h"

namespace
{
// An action, as users write it.
class QarJuxActionEx : public QarJuxAction
{
    QAR_CLASS(QarJuxActionEx, QarJuxAction, QarIZebFunction)
};
QAR_EXTENSION(QarJuxActionEx, "juxAction");

class QarJuxActionFeature : public QarZebFeature
{
    QAR_CLASS(QarJuxActionFeature, QarZebFeature, QarIZebFeature)
  public:
    QarIZebType_var GetType() override { return QarZebContext::ActionType; }
};
QAR_EXTENSION(QarJuxActionFeature, "juxAction");
} // namespace
