#include "DocumentCommands.h"

#include "ParameterText.h"
#include "QarDocumentServices.h"
#include "QarError.h"
#include "QarIParmPublisher.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarMessageBoxes.h"
#include "QarParmDictionary.h"
#include "QarZebChildParameter.h"

#include <algorithm>
#include <filesystem>
#include <iostream>

struct DocumentCommands::Command {
    const char* name;
    const char* operands; // as the user reads them; those in brackets may be missing
    void (DocumentCommands::*run)(const QarUnicodeString& operands);

    bool Takes(const QarUnicodeString& given) const
    {
        return given.GetLengthInChar() ? *operands != '\0' : *operands == '\0' || *operands == '[';
    }
};

const DocumentCommands::Command DocumentCommands::commands[] = {
    {"parameter", "PARAMETER", &DocumentCommands::AddParameter},
    {"set", "NAME = VALUE", &DocumentCommands::Set},
    {"rename", "NAME = NEW", &DocumentCommands::Rename},
    {"delete", "NAME", &DocumentCommands::Delete},
    {"print", "[NAME]", &DocumentCommands::Print},
    {"changes", "", &DocumentCommands::PrintChanges},
    {"undo", "", &DocumentCommands::Undo},
    {"redo", "", &DocumentCommands::Redo},
    {"update", "", &DocumentCommands::Update},
    {"save", "[FILE]", &DocumentCommands::Save},
    {"formula", "NAME = BODY", &DocumentCommands::NeedRelations},
    {"rule", "BODY", &DocumentCommands::NeedRelations},
    {"check", "BODY", &DocumentCommands::NeedRelations},
    {"modify", "RELATION = BODY", &DocumentCommands::NeedRelations},
    {"relations", "", &DocumentCommands::NeedRelations},
};

namespace
{
std::string Quoted(const QarUnicodeString& text) { return "\"" + std::string(text.CastToCharPtr()) + "\""; }

// Also for a link that leads nowhere: saving makes its file.
bool IsMissing(QarUnicodeString file)
{
    file.ReplaceAll("\\", "/");
    std::error_code reason;
    return std::filesystem::status(file.CastToCharPtr(), reason).type() == std::filesystem::file_type::not_found;
}

QarUnicodeString LastError()
{
    const QarVar<QarError> error = QarTake(QarError::QarGetLastError(E_FAIL));
    return error ? error->GetNLSMessage() : "";
}

[[noreturn]] void FailWith(const QarUnicodeString& file)
{
    throw DocumentCommands::Refused((file + ": " + LastError()).CastToCharPtr());
}

void PrintParameter(const QarIZebParm_var& parameter) { std::cout << ShowParameter(parameter).CastToCharPtr() << '\n'; }
} // namespace

DocumentCommands::DocumentCommands(const QarUnicodeString& file)
    : file_(file), document_(IsMissing(file) ? QarDocumentServices::New("QarPart") : QarDocumentServices::Open(file))
{
    if (!document_) FailWith(file);
    root_ = document_->Root();
    document_->EnableUndo(1);
    for (const QarIZebParm_var parameter : Parameters()) changes_.Add(parameter);
}

DocumentCommands::~DocumentCommands() { QarDocumentServices::Remove(document_); }

void DocumentCommands::Run(const QarUnicodeString& text)
{
    const QarUnicodeString trimmed = Trimmed(text.Units());
    if (!trimmed.GetLengthInChar()) return;
    const std::u16string_view whole = trimmed.Units();
    const std::size_t end = std::min(whole.find_first_of(u" \t"), whole.size());
    const Command& command = FindCommand(QarUnicodeString(whole.substr(0, end)));
    const QarUnicodeString operands = Trimmed(whole.substr(end));
    if (!command.Takes(operands))
        throw Refused(std::string("write: ") + command.name + (*command.operands ? " " : "") + command.operands);
    try {
        (this->*command.run)(operands);
    } catch (const UnreadableParameter& error) {
        throw Refused(std::string(operands.CastToCharPtr()) + ": " + error.what());
    }
    if (document_->CloseUndoStep(text)) changes_.Note(document_->UndoFeatures());
}

const DocumentCommands::Command& DocumentCommands::FindCommand(const QarUnicodeString& name)
{
    const auto command = std::ranges::find_if(commands, [&](const Command& known) { return name == known.name; });
    if (command == std::end(commands)) throw Refused("there is no command " + Quoted(name));
    return *command;
}

// Parameters

QarListValQarISpecObject_var DocumentCommands::Parameters() const
{
    QarListValQarISpecObject_var parameters;
    QarIParmPublisher_var(root_)->GetDirectChildren(QarIZebParm::ClassName(), parameters);
    return parameters;
}

QarIZebParm_var DocumentCommands::Find(const QarUnicodeString& name) const
{
    return QarZebFindChild(root_, name, IID_QarIZebParm);
}

QarIZebParm_var DocumentCommands::Get(const QarUnicodeString& name) const
{
    const QarIZebParm_var parameter = Find(name);
    if (!parameter) throw Refused("there is no parameter " + Quoted(name));
    return parameter;
}

void DocumentCommands::CheckIsFree(const QarUnicodeString& name) const
{
    if (Find(name)) throw Refused("there is a parameter " + Quoted(name) + " already");
}

void DocumentCommands::AddParameter(const QarUnicodeString& text)
{
    const QarIZebParm_var read = ReadParameter(text);
    CheckIsFree(read->Name());
    const QarIZebType_var type = read->Type();
    const QarIZebParmFactory_var factory = root_->GetFeatContainer();
    // Of a feature type only the placeholders of deleted features are made.
    const QarIZebParm_var parameter =
        type->IsaKindOf(QarParmDictionary::FeatureType) ? NULL_var : factory->CreateParm(type, read->Name());
    if (!parameter)
        throw Refused("a document keeps no parameters of type " + std::string(type->Name().CastToCharPtr()));
    if (read->IsSet()) parameter->Valuate(read->Value());
    parameter->SetUserAccess(QarIZebParm::ParmUser);
    QarIParmPublisher_var(root_)->Append(parameter);
}

void DocumentCommands::Set(const QarUnicodeString& text)
{
    const auto [name, value] = ReadAssignment(text);
    const QarIZebParm_var parameter = Get(name);
    if (parameter->IsReadOnly()) throw Refused(Quoted(name) + " is read-only");
    SetValue(parameter, value);
}

void DocumentCommands::Rename(const QarUnicodeString& text)
{
    const auto [name, written] = ReadAssignment(text);
    const QarUnicodeString newName = ReadName(written);
    const QarIZebParm_var parameter = Get(name);
    if (newName == name) return;
    CheckIsFree(newName);
    parameter->Rename(newName);
}

void DocumentCommands::Delete(const QarUnicodeString& name) { root_->Remove(Get(ReadName(name))); }

// Output

void DocumentCommands::Print(const QarUnicodeString& name)
{
    if (name.GetLengthInChar()) return PrintParameter(Get(ReadName(name)));
    for (const QarIZebParm_var parameter : Parameters()) PrintParameter(parameter);
}

void DocumentCommands::PrintChanges(const QarUnicodeString&)
{
    for (const QarIZebParm_var& parameter : changes_.Take(root_)) PrintParameter(parameter);
}

// The document

void DocumentCommands::Undo(const QarUnicodeString&)
{
    const ChangedParameters::Features changed = document_->UndoFeatures();
    if (!document_->Undo()) throw Refused("there is nothing to undo");
    changes_.Note(changed);
}

void DocumentCommands::Redo(const QarUnicodeString&)
{
    if (!document_->Redo()) throw Refused("there is nothing to redo");
    changes_.Note(document_->UndoFeatures());
}

void DocumentCommands::Update(const QarUnicodeString&)
{
    if (FAILED(document_->Update())) QarShowError(LastError(), "", "");
}

void DocumentCommands::Save(const QarUnicodeString& file)
{
    const QarUnicodeString path = file.GetLengthInChar() ? Unquoted(file) : file_;
    if (FAILED(QarDocumentServices::SaveAs(document_, path))) FailWith(path);
    file_ = path;
}

void DocumentCommands::NeedRelations(const QarUnicodeString&) { throw Refused("documents have no relations yet"); }
