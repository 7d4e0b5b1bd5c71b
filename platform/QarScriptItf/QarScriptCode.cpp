#include "QarScriptCode.h"

#include "QarScriptError.h"
#include "QarScriptParser.h"
#include "QarScriptRun.h"

namespace
{
std::unique_ptr<const QarScriptCode::Text> Read(const QarUnicodeString& text)
{
    auto code = std::make_unique<QarScriptCode::Text>();
    QarScriptParser(text, *code).Read();
    return code;
}
} // namespace

QarScriptCode::QarScriptCode(const QarUnicodeString& text) : text_(Read(text)) {}
QarScriptCode::~QarScriptCode() = default;

const QarScriptCode::Subroutine* QarScriptCode::Find(const QarUnicodeString& name) const
{
    QarUnicodeString small = name;
    small.ToLower();
    const auto found = text_->numbers.find(small);
    return found == text_->numbers.end() ? nullptr : &text_->subroutines[found->second];
}

const QarScriptCode::Subroutine* QarScriptCode::Main() const
{
    if (const Subroutine* main = Find("main")) return main;
    return text_->subroutines.empty() ? nullptr : &text_->subroutines.front();
}

void QarScriptCode::CheckCount(const Subroutine& subroutine, int count)
{
    if (count == subroutine.arguments) return;
    const auto number = [](int value) { return QarUnicodeString::BuildFromNum(value, "%d"); };
    const auto error = QarMake<QarScriptError>(
        "ArgumentCount", std::initializer_list{subroutine.name, number(count), number(subroutine.arguments)});
    error->SetErrorLine(subroutine.line);
    throw QarScriptError::ThrowSmartPtr(error);
}

void QarScriptCode::Run(const Subroutine& subroutine, std::span<const any> arguments,
                        const std::vector<QarScriptPublished>& published) const
{
    CheckCount(subroutine, static_cast<int>(arguments.size()));
    QarScriptRun(*text_, published).Run(subroutine, arguments);
}
