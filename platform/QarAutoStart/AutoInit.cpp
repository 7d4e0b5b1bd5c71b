/*
 * Provides the one application object from which scripts start, and which asks for the current
 * editor at each call instead of remembering a document.
 */
#include "AutoInit.h"

#include "QarAutomationTable.h"
#include "QarBaseObject.h"
#include "QarDocument.h"
#include "QarFrmEditor.h"
#include "QarStatusOf.h"

QAR_INTERFACE(QarosApplication, QarosBase);

class QarosApplication : public QarBaseObject
{
    QAR_CLASS(QarosApplication, QarBaseObject, QarosApplication)
  public:
    HRESULT get_Name(BSTR& name) override
    {
        return QarStatusOf(name, [&] {
            name = QarUnicodeString("Qaros").ConvertToBSTR();
            return S_OK;
        });
    }
    // That of the editor in which the user works; null without one.
    HRESULT get_CurrentDocument(QarosBase*& current)
    {
        return QarStatusOf(current, [&] {
            const QarFrmEditor* editor = QarFrmEditor::GetCurrentEditor();
            // Without an editor, or once its document is closed, the result is null, yet the call
            // succeeds.
            current = QarGive(QarosBase_var(editor ? editor->GetDocument() : nullptr));
            return S_OK;
        });
    }
};
QAR_AUTOMATION(QarosApplication).Get("CurrentDocument", &QarosApplication::get_CurrentDocument);

QarBaseDispatch* AutoInit::GetApplication()
{
    // Made at the first call and never freed; each call gives one more reference to the same
    // object.
    static const auto& application = *new QarosBase_var(QarMake<QarosApplication>());
    return QarGive(QarBaseDispatch_var(application));
}
