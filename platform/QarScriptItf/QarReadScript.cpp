/*
 * Gives the code for a script text and reads the text only when it isn't among those kept.
 * QarReadScript asks a static list first; on a miss it builds the code and puts it in front. The
 * code is shared, so dropping a text from the list doesn't end code that a caller still holds.
 */
#include "QarReadScript.h"

#include <algorithm>
#include <list>

namespace
{
// Texts can be composed without end, so only the latest are kept.
class ReadTexts
{
  public:
    std::shared_ptr<const QarScriptCode> Find(const QarUnicodeString& text)
    {
        const auto found = std::ranges::find(texts_, text, &ReadText::text);
        if (found == texts_.end()) return nullptr;
        texts_.splice(texts_.begin(), texts_, found);
        return found->code;
    }

    void Keep(const QarUnicodeString& text, const std::shared_ptr<const QarScriptCode>& code)
    {
        texts_.push_front({text, code});
        length_ += text.GetLengthInChar();
        // A text longer than 1048576 characters drops the others and then itself, which brings
        // length_ to 0 and ends the loop.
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

std::shared_ptr<const QarScriptCode> QarReadScript(const QarUnicodeString& text)
{
    static ReadTexts texts;
    if (auto known = texts.Find(text)) return known;
    const auto code = std::make_shared<const QarScriptCode>(text);
    texts.Keep(text, code);
    return code;
}
