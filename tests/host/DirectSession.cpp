/*
 * Runs commands on a document in this process and returns what they print, by pointing std::cout
 * to a string meanwhile. Exceptions and the messages that reach Show are gathered in complaints_,
 * which each command but "reopen" clears first.
 */
#include "DirectSession.h"

#include "QarError.h"
#include "QarErrorScope.h"
#include "QarFrmEditor.h"
#include "QarZebValueServices.h"

#include <iostream>
#include <sstream>

std::string DirectSession::Run(const std::string& command)
{
    if (command == "reopen") {
        Run("save");
        document_.reset();
        document_.emplace(file_);
        return {};
    }
    complaints_.clear();
    std::ostringstream answer;
    std::streambuf* const output = std::cout.rdbuf(answer.rdbuf());
    try {
        const QarErrorScope errors(QarErrorScope::Show);
        document_->Run(QarUnicodeString(std::string_view(command)));
    } catch (const std::runtime_error& refusal) {
        complaints_ += std::string(refusal.what()) + "\n";
    } catch (...) {
        complaints_ += QarError::Caught()->GetNLSMessage().CastToCharPtr() + std::string("\n");
    }
    QarZebValueServices::ShowDelayedMessages();
    // The buffer of answer ends with this function, so std::cout must not keep it.
    std::cout.rdbuf(output);
    return answer.str();
}

int DirectSession::Show(const QarShown& shown)
{
    if (shown.kind != "Information") complaints_ += (shown.title + ": " + shown.text + "\n").CastToCharPtr();
    return No;
}

QarDocument& CurrentDocument() { return *QarFrmEditor::GetCurrentEditor()->GetDocument(); }
