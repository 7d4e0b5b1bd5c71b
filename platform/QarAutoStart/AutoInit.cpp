#include "AutoInit.h"

#include "QarAutomationTable.h"
#include "QarBaseObject.h"
#include "QarFrmEditor.h"
#include "QarSession.h"

QAR_INTERFACE(QarosApplication, QarosBase);

class QarosApplication : public QarBaseObject
{
    QAR_CLASS(QarosApplication, QarBaseObject, QarosApplication)
  public:
    HRESULT get_Name(BSTR& name) override
    {
        name = QarUnicodeString("Qaros").ConvertToBSTR();
        return S_OK;
    }
    // That of the editor in which the user works. Null without one, and once a script has closed it.
    HRESULT get_CurrentDocument(QarosBase*& current)
    {
        const QarFrmEditor* editor = QarFrmEditor::GetCurrentEditor();
        const QarDocument* shown = editor ? editor->GetDocument() : nullptr;
        for (QarDocument* document : QarSession::GetPtrSession()->Documents())
            if (document == shown) current = QarGive(QarosBase_var(document));
        return S_OK;
    }
};
QAR_AUTOMATION(QarosApplication).Get("CurrentDocument", &QarosApplication::get_CurrentDocument);

QarBaseDispatch* AutoInit::GetApplication()
{
    static const auto& application = *new QarosBase_var(QarMake<QarosApplication>());
    return QarGive(QarBaseDispatch_var(application));
}
