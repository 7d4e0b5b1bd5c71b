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

// Finds which rows of a design table its filter, a check, rejects. For that it tries all rows. The result holds until
// the check, or a value that it reads, changes for another reason than the choice of a row.
class QarZebRowFilter
{
  public:
    // `onEvaluation` is the table's method that is called after each evaluation of the check.
    QarZebRowFilter(QarZebDesignTable& table, const QarEventMethod& onEvaluation)
        : table_(table), onEvaluation_(onEvaluation)
    {
    }

    void Subscribe();
    void Unsubscribe();

    // Null while the rejected rows aren't known. Empty without a check, and for one that may not be tried.
    const QarRawCollint* RejectedRows();
    // Whether the check rejects the chosen row. While the rejected rows aren't known, its last evaluation tells.
    bool RejectsChosen(int row);
    void ForgetRejected() { areKnown_ = false; }
    // Called after an evaluation of the check: forgets the rejected rows if others may be rejected now.
    void FollowCheck();

    struct RowParameter {
        QarIZebParm_var parameter;
        bool isLeftToUser; // the first row gives it no value, so the check is tried with the user's one
    };
    // Finds the rejected rows; `choose` gives the parameters the values of a row. Afterwards all is as it was.
    const QarRawCollint& TryRows(int count, const std::vector<RowParameter>& parameters,
                                 const std::function<void(int row)>& choose);
    // Whether the parameters have the values of a row that is tried.
    bool IsTrying() const { return isTrying_; }

  private:
    // Also after an undo, of which the check doesn't hear.
    bool AreKnown();
    std::optional<QarUnicodeString> Basis() const;

    QarZebDesignTable& table_;
    const QarEventMethod onEvaluation_;
    int subscription_ = 0;
    bool isTrying_ = false, areKnown_ = false;
    unsigned exchanges_ = 0; // by undo, when AreKnown was last asked
    unsigned change_ = 0;    // with which all would have followed when the rejected rows were found
    QarRawCollint rejected_;
    std::unordered_set<const QarBaseUnknown*> setByRows_; // parameters that get their values from the rows alone
    std::optional<QarUnicodeString> basis_;               // the result of Basis when the rejected rows were found
};
