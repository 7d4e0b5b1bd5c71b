#pragma once

#include "DocumentCommands.h"
#include "QarUserHandler.h"
#include "QarZebEngine.h"

#include <optional>
#include <string>

// Started as long as this lives.
struct Engine {
    Engine() { QarZebEngine::Init(NULL_var); }
    ~Engine() { QarZebEngine::End(); }
};

// Works on a document in this process: with a qareval for each, thousands of commands would take long. The engine must
// be started.
class DirectSession : private QarUserHandler
{
  public:
    explicit DirectSession(const QarUnicodeString& file) : former_(Set(this)), file_(file) {}
    DirectSession(const DirectSession&) = delete;
    ~DirectSession() override { Set(former_); }

    // What the command prints. "reopen" saves the document and goes on with its file.
    std::string Run(const std::string& command);
    // As after the last command.
    void End() const { document_->EndSession(); }
    // Warnings and errors of the last command, a line for each.
    const std::string& Complaints() const { return complaints_; }

  private:
    int Show(const QarShown& shown) override;

    QarUserHandler* former_;
    QarUnicodeString file_;
    std::string complaints_; // also of the opening
    std::optional<DocumentCommands> document_{file_};
};

// The one on which the latest session works.
QarDocument& CurrentDocument();
