/*
 * Proposes a text in which the numbers that lack a unit have one, such as 5mm instead of 5. The
 * text is read, the units found missing are written behind their numbers, and the result is read
 * again until nothing more is to be added. To learn where a number stands, the constants of the
 * parsed term are paired with the number words of the text.
 */
#include "QarZebNumbersWithUnits.h"

#include "QarErrorScope.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarZebFvar.h"
#include "QarZebMendText.h"
#include "QarZebTreeWalk.h"
#include "QarZebWords.h"

#include <algorithm>
#include <cmath>

using Text = QarUnicodeString;

// Unlike PI, and the 0mm with which a variable begins that is only declared.
static bool IsWrittenNumber(const QarZebFvar& constant)
{
    const bool isNumber = constant.IsConst() && !constant.IsNamed() && constant.ValueType()->IsaReal();
    return isNumber && (constant.Unit() || !QarIZebMagnitude_var(constant.ValueType()));
}

// In the order of the text.
static std::vector<QarZebFvar*> NumbersOf(const QarZebTerm& body)
{
    std::vector<QarZebFvar*> numbers;
    for (QarZebTreeWalk walk(body); QarZebTerm* term = walk.Next();)
        if (QarZebFvar* variable = term->AsVariable(); variable && IsWrittenNumber(*variable))
            numbers.push_back(variable);
    return numbers;
}

// Gives positions instead of values, as a unit has to be placed behind the word.
static std::vector<std::size_t> NumbersOf(const QarZebWords& words)
{
    std::vector<std::size_t> numbers;
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i)
        if (words.IsNumber(i)) numbers.push_back(i);
    return numbers;
}

static bool IsSame(const QarZebFvar& constant, const Text& written)
{
    double number = 0;
    // The value is held in MKS units, so 5mm is 0.005 and becomes 5 again before it is compared.
    // The tolerance is relative and allows for rounding; a written 0 matches nothing but 0.
    const double value = constant.CurrentParameter()->Value()->AsReal(),
                 shown = constant.Unit() ? constant.Unit()->ConvertFromMKS(value) : value;
    return written.ConvertToNum("%lf", number) && std::abs(number - shown) <= 1e-9 * std::abs(number);
}

std::vector<QarZebTextChange> QarZebWithUnits(const QarZebParsedBody& text, const QarZebMissingUnits& missing)
{
    const QarZebWords words(text.text);
    const std::vector<std::size_t> written = NumbersOf(words);
    const std::vector<QarZebFvar*> read = NumbersOf(text.term->GetSubExpr(0)->Node());
    const auto isSame = [&](const QarZebFvar* constant, std::size_t i) {
        return IsSame(*constant, words.Text(i, i + 1));
    };
    // A single mismatch or a different count makes the positions unreliable, so no unit is placed
    // at all. From here on, an index is valid in both lists.
    if (!std::ranges::equal(read, written, isSame)) return {};
    std::vector<QarZebTextChange> changes;
    for (std::size_t i = 0; i < read.size(); ++i) {
        // Compares addresses, so the missing units must come from the same parsing as the text.
        const auto lacking = std::ranges::find(missing.Numbers(), read[i], &QarZebMissingUnits::Number::term);
        const QarZebWord& word = words[written[i]];
        if (lacking != missing.Numbers().end()) changes.push_back({word.Behind(), 0, lacking->unit});
    }
    return changes;
}

QarZebWayOut QarZebFindNumbersWithoutUnit(const QarZebParsedBody& text, const QarZebBodyReader& read)
{
    constexpr int mostReadings = 20, longestText = 500;
    if (text.text.GetLengthInChar() > longestText) return {};
    const QarErrorScope errors(QarErrorScope::Forget);
    Text complete = text.text;
    for (int i = 0; i < mostReadings; ++i) {
        const QarZebParsedBody parsed = read(complete);
        if (!parsed.term) return {};
        // Has to exist before the check below, as its numbers are read only after that.
        const QarZebMissingUnits missing;
        const bool fits = QarZebFindLikelySlips(parsed).has_value();
        const std::vector<QarZebTextChange> changes = QarZebWithUnits(parsed, missing);
        // An empty list may also mean that the numbers could not be paired. Hence a proposal also
        // needs a text that passed the check and differs from the first one.
        if (changes.empty()) {
            const QarZebWords words(text.text);
            const bool isComplete = fits && !(complete == text.text);
            return isComplete ? words.Instead(QarZebWords::First, words.End(), complete) : QarZebWayOut();
        }
        complete = QarZebChangeText(complete, changes);
    }
    return {};
}
