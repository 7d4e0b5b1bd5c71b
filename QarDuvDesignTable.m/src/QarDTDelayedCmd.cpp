#include "QarDTDelayedCmd.h"

#include "QarApplication.h"
#include "QarApplicationFrame.h"
#include "QarCommandHeader.h"
#include "QarDocument.h"
#include "QarFrmEditor.h"
#include "QarZebDesignTable.h"
#include "QarZebParmServices.h"

#include <algorithm>
#include <memory>
#include <vector>

QarDTDelayedCmd::QarDTDelayedCmd() : QarCommand(QarApplication::MainApplication(), "QarDTDelayedCmd") {}

QarDTDelayedCmd* QarZebDesignTable::GetDelayedCmdInstance()
{
    static auto& command = *new QarVar<QarDTDelayedCmd>(QarMake<QarDTDelayedCmd>());
    return command;
}

void QarDTDelayedCmd::ShowDTSynchroPanelDelayed()
{
    QarApplication* application = QarApplication::MainApplication();
    if (!application || !QarApplicationFrame::GetFrame()) return;
    QarDTDelayedCmd* command = QarZebDesignTable::GetDelayedCmdInstance();
    application->RemoveSubscribe(QarApplication::IdleMoment, command); // one panel for many requests
    application->Subscribe(QarApplication::IdleMoment, command, nullptr, ShowDTSynchroPanel);
}

namespace
{
// The document and all to which it leads.
std::vector<QarDocument*> CollectPointedDocuments(QarDocument* document)
{
    std::vector documents{document};
    for (std::size_t i = 0; i < documents.size(); ++i) {
        const std::unique_ptr<QarListPtrQarDocument> pointed(documents[i]->IsPointingAt());
        if (!pointed) continue;
        for (QarDocument* other : *pointed)
            if (std::ranges::find(documents, other) == documents.end()) documents.push_back(other);
    }
    return documents;
}

// The panel shows the tables of what is on screen. A document that leads to no other says nothing about the others.
void DropTablesOfOtherDocuments(QarListValQarBaseUnknown_var& tables, QarDocument* onScreen)
{
    const std::vector<QarDocument*> documents = onScreen ? CollectPointedDocuments(onScreen) : std::vector{onScreen};
    for (int i = tables.Size(); i > 0; --i) {
        const bool isGone = !tables[i] || tables[i]->IsNull();
        const bool isElsewhere =
            documents.size() > 1 &&
            std::ranges::find(documents, QarZebParmServices::GetDocument(tables[i])) == documents.end();
        if (isGone || isElsewhere) tables.RemovePosition(i);
    }
}
} // namespace

void QarDTDelayedCmd::ShowDTSynchroPanel(QarCommand* command, int, void*)
{
    const QarFrmEditor* editor = QarFrmEditor::GetCurrentEditor();
    if (!editor) return; // perhaps at the next idle moment
    QarApplication::MainApplication()->RemoveSubscribe(QarApplication::IdleMoment, command);
    if (QarListValQarBaseUnknown_var* tables = QarZebDesignTable::GetListDTToHeal()) {
        DropTablesOfOtherDocuments(*tables, editor->GetDocument());
        if (!tables->Size()) return;
    }
    if (!QarApplicationFrame::GetFrame()) return;

    constexpr const char* panel = "JuxDTSynchroPanel";
    QarVar<QarCommandHeader> header = QarCommandHeader::GetHeaderFromList(panel);
    if (!header) header = QarMake<QarCommandHeader>(panel, "QarLiteralsEditor", "QarDTSynchroDlg", nullptr, 1);
    header->SetLockUnavailable(0);
    header->StartCommand();
}
