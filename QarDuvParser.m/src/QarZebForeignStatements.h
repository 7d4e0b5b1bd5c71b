#pragma once

#include "QarZebMistake.h"

#include <optional>

struct QarZebReadStatement;

// What to write instead of the statements of other languages: loops, choices, declarations, and blocks without braces.
class QarZebForeignStatements
{
  public:
    // For the text that the majordome has read.
    explicit QarZebForeignStatements(QarZebMajordome& names) : names_(names) {}

    // What is wrong with the first one that has to change, if it does so before that place of the text.
    std::optional<QarZebMistake> FindBefore(int position) const;
    // For a word that was read as a name, unit or function. Empty unless it has to change itself.
    QarZebWayOut InsteadOf(int position) const;
    // Of all statements. Nothing when one of them can't be understood.
    std::optional<std::vector<QarZebTextChange>> Changes() const;

  private:
    QarZebWayOut Tell(const std::vector<QarZebTextChange>& changes) const;
    QarZebWayOut Tell(const QarZebReadStatement& statement) const;

    QarZebMajordome& names_;
};
