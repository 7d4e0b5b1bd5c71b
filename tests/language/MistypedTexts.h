#pragma once

#include "RandomSeries.h"

// A text of the language behind the command that gives it to a document, such as "formula Width = ".
struct CommandText {
    std::string command, text;
};

// Texts, and the parameters that they read, written as "Width=20mm".
struct TextGroup {
    std::vector<std::string> parameters;
    std::vector<CommandText> texts;
};

// Words, numbers, blanks and signs. Joined, they are the text.
std::vector<std::string> WordsOf(const std::string& text);

// The texts of the language's cases and of README.md, changed as people do who are tired, or used to another language.
class MistypedTexts : RandomChoices
{
  public:
    explicit MistypedTexts(unsigned seed);

    // Each kind of mistake has its turn as the first of a text.
    CommandText Next();
    // One without mistakes, written for the same parameters as the last.
    CommandText Whole() { return WithCommand(Any(group_->texts)); }
    const std::vector<std::string>& Parameters() const { return group_->parameters; }
    static std::string NameIn(const std::string& parameter)
    {
        return parameter.substr(0, parameter.starts_with('`') ? parameter.find('`', 1) + 1
                                                              : parameter.find_first_of(":= "));
    }

  private:
    using Mistake = void (MistypedTexts::*)();
    static const Mistake mistakes[];

    void LeaveOut();
    void Insert();
    void Replace();
    void Join();
    void UseOtherNotation();
    void EndStatements();
    void DeclareBefore();
    void WriteAsInSpreadsheet();
    void ChangeBlanks();
    void ChangeUnit();
    void RepeatPart();

    CommandText WithCommand(CommandText written);
    std::string AnyCommand();
    std::string AnyName();
    std::string AnyWord();
    const TextGroup& AnyGroup() { return groups_[Below(static_cast<int>(groups_.size()))]; }
    std::string AnyText() { return Any(AnyGroup().texts).text; }

    const std::vector<TextGroup>& groups_;
    const TextGroup* group_ = &groups_.front();
    std::string text_;
    std::size_t count_ = 0;
};
