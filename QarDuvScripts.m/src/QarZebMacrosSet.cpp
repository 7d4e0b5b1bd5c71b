/*
 * Appends children to the set, recording a creation for those that are VB scripts, and asks for a
 * redraw of the removal when the set is let go other than by closing.
 */
#include "QarIJuxVBScript.h"
#include "QarIRedrawEvent.h"
#include "QarIZebMacrosSet.h"
#include "QarSpecLifeCycleObjectExt.h"
#include "QarZebBasicAdapter.h"
#include "QarZebRecordChange.h"
#include "QarZebSpecKeys.h"

// The set that holds the scripts of a document.
class QarZebMacrosSet : public QarZebBasicAdapter, public QarSpecLifeCycleObjectExt, public virtual QarIZebMacrosSet
{
    QAR_CLASS(QarZebMacrosSet, QarZebBasicAdapter, QarIZebMacrosSet, QarIParmPublisher, LifeCycleObject)
  public:
    static constexpr const char* QarGroup = QarSpecLifeCycleObjectExt::QarGroup;

    void Append(const QarISpecObject_var& child) override;
    QarISpecAttrKey_var CompAttrKey() override { return QARZEB_SPECKEY_comp; }
    void LetGo(int closing) override;
};
QAR_EXTENSION(QarZebMacrosSet, "JuxMacrosSet");

void QarZebMacrosSet::Append(const QarISpecObject_var& child)
{
    QarZebBasicAdapter::Append(child);
    // Comes after the base call, so the script is already appended when its creation is recorded.
    if (QarIJuxVBScript_var(child)) QarZebRecordChange(child, QarZebChangeKind::Creation, "Creation vbscript");
}

void QarZebMacrosSet::LetGo(int closing)
{
    // Without the redraw interface, node is null and the set is let go without a redraw.
    if (const QarIRedrawEvent_var node = GetImpl(0); node && !closing) node->RedrawRemoval();
    QarSpecLifeCycleObjectExt::LetGo(closing);
}
