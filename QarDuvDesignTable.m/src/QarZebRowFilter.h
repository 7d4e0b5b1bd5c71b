#pragma once

#include "QarEventMethod.h"
#include "QarIZebParm.h"
#include "QarListVal.h"
#include "QarUnicodeString.h"

#include <functional>
#include <optional>
#include <unordered_set>
#include <vector>

class QarZebDesignTable;

// Which rows of a design table its check rejects. That is found by trying all of them, and known until something else
// than the choice of a row changes what the check computes with.
class QarZebRowFilter
{
  public:
    // The table hears by that method when the check was evaluated.
    QarZebRowFilter(QarZebDesignTable& table, const QarEventMethod& onEvaluation)
        : table_(table), onEvaluation_(onEvaluation)
    {
    }

    void Subscribe();
    void Unsubscribe();

    // Null while they aren't known. Without a check there are none.
    const QarRawCollint* RejectedRows() const;
    // While the rejected rows aren't known, the last evaluation of the check tells.
    bool RejectsChosen(int row) const;
    void ForgetRejected() { areKnown_ = false; }
    // After an evaluation of the check.
    void FollowCheck();

    struct RowParameter {
        QarIZebParm_var parameter;
        bool isLeftToUser; // by some rows
    };
    // Afterwards these parameters, and the relations that read them, are as they were.
    void TryRows(int count, const std::vector<RowParameter>& parameters, const std::function<void(int row)>& choose);
    // Whether the parameters have the values of a row that is tried.
    bool IsTrying() const { return isTrying_; }

  private:
    std::optional<QarUnicodeString> Basis() const;

    QarZebDesignTable& table_;
    const QarEventMethod onEvaluation_;
    int subscription_ = 0;
    bool isTrying_ = false, areKnown_ = false;
    QarRawCollint rejected_;
    std::unordered_set<const QarBaseUnknown*> setByRows_; // whichever row is chosen
    std::optional<QarUnicodeString> basis_;               // with which the rejected rows were found
};
