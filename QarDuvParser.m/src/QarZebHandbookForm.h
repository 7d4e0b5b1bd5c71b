#pragma once

#include "QarZebMistake.h"
#include "QarZebWords.h"

#include <optional>

class QarZebMajordome;

// What handbooks and drawings write without signs, or with their own: 2(a + b), πd, √2, ½, 3/4", 2 min 30 s, 1°30',
// 25 ±0.1 mm, 210 000 and 0.3 €/kWh. None of this can stand in a text of the language.
class QarZebHandbookForm
{
  public:
    using Found = std::optional<QarZebMistake>;

    // For the text that the majordome has read.
    explicit QarZebHandbookForm(QarZebMajordome& names);

    // For a word that can't stand there.
    Found Find(int position) const;
    // For digits in groups, wherever the text has them: 210 000
    Found FindGroups() const;
    // For a quote that would begin a text: that of inches or angular seconds.
    Found FindInches(std::size_t quote) const;

  private:
    using Text = QarUnicodeString;
    struct Operand {
        std::size_t end; // the word behind it
        Text own;
        bool isForeign = false;
    };

    Found Tolerance() const;
    Found Angle() const;
    Found SumOfUnits() const;
    Found Price() const;
    Found Product(std::size_t word) const;

    bool IsInRule() const;
    bool IsItem(std::size_t word) const;
    bool HasDecimalComma() const;
    bool IsName(std::size_t word) const;
    bool MayBeFactor(std::size_t word) const;
    bool IsBehindTightSign(std::size_t word) const;
    std::optional<Operand> Read(std::size_t begin) const;
    std::optional<Operand> ReadWithoutPower(std::size_t begin) const;
    std::optional<Operand> ReadProduct(std::size_t begin) const;
    std::optional<Operand> ReadLetters(std::size_t word) const;
    void AddPower(Operand& operand) const;
    Found Instead(std::size_t begin, std::size_t end, const Text& own) const;
    // The same for characters of the text.
    Found InsteadOfSigns(std::size_t begin, std::size_t end, const Text& own) const;

    QarZebMajordome& names_;
    const std::u16string_view text_;
    const QarZebWords words_;
};
