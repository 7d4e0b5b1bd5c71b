/*
 * Gives scripts their view of a document, and leads from a root feature back to that document.
 * Both collections are made at the first request from the document's parameter root, then kept and
 * handed out with a new reference each time. The relations come from a maker that is registered
 * through AutoInit, so this code needs none of the engine's classes.
 */
#include "AutoInit.h"
#include "QarAutomationTable.h"
#include "QarBaseObject.h"
#include "QarDocument.h"
#include "QarIBaseAccess.h"
#include "QarStatusOf.h"
#include "QarosParametersImpl.h"

QAR_INTERFACE(QarosDocument, QarosBase);

// Set to null before any code runs, so a maker registered while libraries still load isn't
// overwritten.
static AutoInit::RelationsMaker makeRelations = nullptr;
void AutoInit::SetRelationsMaker(RelationsMaker maker) { makeRelations = maker; }

// Documents as scripts see them. Their collections stay the same, so that what these know isn't read again.
class QarosDocument : public QarBaseObject
{
    QAR_CLASS(QarosDocument, QarBaseObject, QarosDocument)
  public:
    // Empty before the first save.
    HRESULT get_Name(BSTR& name) override
    {
        return QarStatusOf(name, [&] {
            const auto* document = Document();
            if (!document) return E_FAIL;
            name = document->DisplayName().ConvertToBSTR();
            return S_OK;
        });
    }
    HRESULT get_Parameters(QarosParameters*& parameters)
    {
        return QarStatusOf(parameters, [&] {
            // Without a root nothing is kept and the call fails, but a later call tries again.
            if (!parameters_ && Root()) parameters_ = QarMake<QarosParametersImpl>(Root(), isRecursive);
            parameters = QarGive(parameters_);
            return parameters ? S_OK : E_FAIL;
        });
    }
    HRESULT get_Relations(QarBaseDispatch*& relations)
    {
        return QarStatusOf(relations, [&] {
            // The maker returns a reference of its own, which QarTake takes over. As long as the
            // maker or the root is missing, relations_ stays null and the next call tries again.
            if (!relations_ && Root() && makeRelations) relations_ = QarTake(makeRelations(Root()));
            relations = QarGive(relations_);
            return relations ? S_OK : E_FAIL;
        });
    }

  private:
    static constexpr unsigned char isRecursive = 1;

    QarDocument* Document() const { return QarCast<QarDocument>(GetImpl(0)); }
    // Null when the extended object is no document, which makes both collections fail instead of
    // crash.
    QarIParmPublisher_var Root() const { return Document() ? Document()->GetLiteralsRoot() : QarIParmPublisher_var(); }

    QarosParameters_var parameters_;
    QarBaseDispatch_var relations_;
};
QAR_EXTENSION(QarosDocument, "QarDocument");
QAR_AUTOMATION(QarosDocument)
    .Get("Parameters", &QarosDocument::get_Parameters)
    .Get("Relations", &QarosDocument::get_Relations);

// The root feature stands for its document.
class QarosRootAccess : public virtual QarIBaseAccess
{
    QAR_CLASS(QarosRootAccess, QarBaseUnknown, QarIBaseAccess)
  public:
    HRESULT GetAutomationObject(QarBaseDispatch*& object) override
    {
        auto* feature = QarSpecObject::Of(this);
        QarDocument* document = feature ? feature->GetDocument() : nullptr;
        // The type alone isn't enough: a feature of one of the types below that isn't the root of
        // its document gets null and E_FAIL.
        object = document && document->Root() == feature ? QarGive(QarBaseDispatch_var(document)) : nullptr;
        return object ? S_OK : E_FAIL;
    }
};
QAR_EXTENSION(QarosRootAccess, "MechanicalPart", "AssemblyProduct", "DrwDrawing", "AnalysisManager");
