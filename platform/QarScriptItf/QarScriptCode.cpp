/*
 * Reads a script text into a Text, finds subroutines in it and starts them. The constructor has
 * the parser fill the Text, which is constant from then on, and Recall keeps the codes used last
 * so that the same text isn't parsed again. Run checks the number of arguments and then carries
 * out the subroutine with a QarScriptRun made for this call.
 */
#include "QarScriptCode.h"

#include "QarIsUtf8.h"
#include "QarScriptError.h"
#include "QarScriptParser.h"
#include "QarScriptRandom.h"
#include "QarScriptRun.h"

#include <algorithm>
#include <list>

namespace
{
std::unique_ptr<const QarScriptCode::Text> Read(const QarUnicodeString& text)
{
    auto code = std::make_unique<QarScriptCode::Text>();
    QarScriptParser(text, *code).Read();
    return code;
}

// The scripts that were read lately. Older ones are forgotten, since a program can compose ever new texts.
class ReadTexts
{
  public:
    std::shared_ptr<const QarScriptCode> Find(const QarUnicodeString& text)
    {
        // Compares whole texts one after another, which the limit on their number keeps short.
        const auto found = std::ranges::find(texts_, text, &ReadText::text);
        if (found == texts_.end()) return nullptr;
        texts_.splice(texts_.begin(), texts_, found);
        return found->code;
    }

    void Keep(const QarUnicodeString& text, const std::shared_ptr<const QarScriptCode>& code)
    {
        texts_.push_front({text, code});
        length_ += text.GetLengthInChar();
        // The new text is in front and goes last, but it goes too if it alone is too long.
        while (texts_.size() > most || length_ > longest) {
            length_ -= texts_.back().text.GetLengthInChar();
            texts_.pop_back();
        }
    }

  private:
    static constexpr std::size_t most = 100, longest = 1 << 20; // all together, in characters

    struct ReadText {
        QarUnicodeString text;
        std::shared_ptr<const QarScriptCode> code;
    };
    std::list<ReadText> texts_; // the latest first
    std::size_t length_ = 0;
};
} // namespace

QarScriptCode::QarScriptCode(const QarUnicodeString& text) : text_(Read(text)) {}
// Defined here because the header only declares Text, and unique_ptr needs the whole type to
// delete it.
QarScriptCode::~QarScriptCode() = default;

std::shared_ptr<const QarScriptCode> QarScriptCode::Recall(const QarUnicodeString& text)
{
    static ReadTexts texts;
    if (auto known = texts.Find(text)) return known;
    // A mistake in the text throws here, before Keep, so a text that failed is read again the next
    // time.
    const auto code = std::make_shared<const QarScriptCode>(text);
    texts.Keep(text, code);
    return code;
}

void QarScriptCode::CheckEncoding(const QarUnicodeString& text)
{
    // Asked first, since plain letters in UTF-16 are bytes that could also pass as UTF-8.
    if (QarIsUtf16(QarBytesOf(text))) QarScriptError::Fail("Utf16");
    if (QarIsUtf8(QarBytesOf(text))) return;
    // Only a text with wrong bytes is taken apart, to find the line. If no word has them, they
    // stand where they do no harm, and the text passes.
    for (const QarScriptWord& word : QarReadScriptWords(text))
        if (!QarIsUtf8(QarBytesOf(word.text))) QarScriptError::Fail("NotUtf8", {}, word.line);
}

const QarScriptCode::Subroutine* QarScriptCode::Find(const QarUnicodeString& name) const
{
    // The names in the map are in small letters. The result points into this code and is valid
    // only as long as it lives.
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
    const int expected = subroutine.arguments;
    if (count != expected) QarScriptError::FailCount(subroutine.name, count, expected, expected, subroutine.line);
}

void QarScriptCode::Run(const Subroutine& subroutine, std::span<const any> arguments,
                        const std::vector<QarScriptPublished>& published, const std::vector<int>& awaited) const
{
    CheckCount(subroutine, static_cast<int>(arguments.size()));
    // Lives until the run has ended, also when it ends with an error.
    const QarScriptRandom random;
    QarScriptRun(*text_, published, awaited).Run(subroutine, arguments);
}
