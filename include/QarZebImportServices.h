#pragma once

#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarIZebSheet.h"
#include "QarIZebType.h"

#include <map>
#include <optional>
#include <unordered_map>
#include <unordered_set>
#include <vector>

class QarZebSheet;

// Makes parameters and formulas from the rows of a sheet: the name of a parameter, its value, the body of a formula
// that computes it, and a comment. The value may be a list of those that the parameter can take, the present one in
// angle brackets: "10mm;<20mm>;30mm". In quotes it is a text, whatever it looks like. Rows without name, or with "//"
// before it, tell nothing.
//
// Where the user has made a parameter of that name already, the row changes that one instead, but not before
// ApplyAllModifications; so does a path such as "Frame\\Width". Where something else has the name, the row is left out.
// Of several rows for one parameter the last one decides. One object serves one import. Whoever keeps a QarOneChange
// from its making to its last use needn't fear that a reaction deletes parameters meanwhile.
class QarZebImportServices : public virtual QarBaseUnknown
{
    QAR_CLASS(QarZebImportServices, QarBaseUnknown)
  public:
    using Objects = QarListValQarBaseUnknown_var;

    // The new parameters get that access and lie below the first root, a QarIParmPublisher. False: nothing was made,
    // and GetLastError tells the user why.
    QarZeb::Boolean CreateParmAndFormulasFromFile(const QarUnicodeString& path, Objects* roots,
                                                  QarIZebParm::UserAccessMode access);
    QarZeb::Boolean CreateParmAndFormulasFromSheet(const QarIZebSheet_var& sheet, Objects* roots,
                                                   QarIZebParm::UserAccessMode access);
    const QarUnicodeString& GetLastError() const { return lastError_; }

    // Of the parameters that were there. Those that relations still compute keep their values.
    void ApplyAllModifications();
    void RemoveAllCreatedFeatures();

    // The lists themselves, which the caller may change.

    Objects* CreatedParameters() { return &createdParameters_; }
    Objects* CreatedFormulas() { return &createdFormulas_; }
    Objects* ModifiedParameters() { return &modifiedParameters_; }
    QarListValQarUnicodeString* ModifiedParmValues() { return &modifiedValues_; } // as written, in the same order
    Objects* FormulasToRemove() { return &formulasToRemove_; }
    Objects* FormulasToActivate() { return &formulasToActivate_; } // for which others have to go first
    Objects* BadTypesParameters() { return &badTypesParameters_; }
    // After an import that succeeded, else 0.
    int CreatedParametersNb() const { return createdParametersNb_; }
    int CreatedFormulasNb() const { return createdFormulasNb_; }

    struct Row {
        int number;
        QarIZebParm_var parameter;
        QarUnicodeString value, formula = {};
        QarIZebType_var newType = {}; // of a new parameter, which is gone after a failure; null for others
    };
    // Whose parameters are new or take their values, also after a failure.
    const std::vector<Row>& Rows() const { return rows_; }
    // Whose parameter can't take the value: it has the wrong type, or was refused when it was applied.
    const std::vector<Row>& Misfits() const { return misfits_; }
    // Left out, since their names belong to relations or their parameters.
    struct TakenName {
        QarUnicodeString name, value; // empty beside a formula
    };
    const std::vector<TakenName>& TakenNames() const { return takenNames_; }
    // Whose name several parameters have, such as those of different sets. The first one is taken.
    struct SharedName {
        int row;
        QarIZebParm_var taken, other;
    };
    const std::vector<SharedName>& SharedNames() const { return sharedNames_; }
    // New numbers whose cells show what no number would, such as "007".
    const std::vector<Row>& TextsAsNumbers() const { return textsAsNumbers_; }
    // New numbers whose cells show a unit that isn't read, such as "30°".
    const std::vector<Row>& UnreadUnits() const { return unreadUnits_; }
    // Numbers such as 1.250mm, whose point may separate thousands, since others have a decimal comma.
    const std::vector<Row>& DoubtfulPoints() const { return doubtfulPoints_; }
    // What ApplyAllModifications has set; of several values the present one.
    struct TakenValue {
        QarIZebParm_var parameter;
        QarUnicodeString value;
        QarUnicodeString shown; // the cell, when the parameter takes another quantity
    };
    const std::vector<TakenValue>& TakenValues() const { return takenValues_; }
    // After ApplyAllModifications: rows whose value or formula is lost, since a later one is for the same parameter.
    // By the number of the later one.
    struct Replaced {
        QarIZebParm_var parameter;
        int first = 0, count = 0;
    };
    const std::map<int, Replaced>& ReplacedRows() const { return replacedRows_; }
    // The one with a formula that can't be read; none after any other failure.
    const std::optional<Row>& BadRow() const { return badRow_; }
    // Empty, too, if it is the name of a parameter, whose type doesn't fit.
    const QarUnicodeString& BadFormula() const { return badFormula_; }

    // After ApplyAllModifications: the names of the relations that had to go. Those that only made way for another
    // formula aren't among them.
    const QarListValQarUnicodeString& LostRelations() const { return lostRelations_; }
    // Their results that nothing computes any more: with a value of the sheet, and those that stay as they are.
    const Objects& FixedParameters() const { return fixedParameters_; }
    const Objects& OrphanedParameters() const { return orphanedParameters_; }

  private:
    bool ImportParameters(QarIZebSheet& sheet, const QarIParmPublisher_var& root, QarIZebParm::UserAccessMode access);
    bool MakeParameter(const QarUnicodeString& name, Row row, const QarUnicodeString& comment,
                       const QarIParmPublisher_var& root, QarIZebParm::UserAccessMode access);
    void NoteChange(const Row& row);
    bool IsComputed(const Row& row) const { return computed_.contains(row.parameter->Identity()); }
    // Whether the sheet has made the parameter, a number without formula.
    bool IsNewNumber(const Row& row) const { return row.newType && row.newType->IsaReal() && !IsComputed(row); }
    void NoteTextsAsNumbers(QarZebSheet& sheet);
    void NoteUnreadUnits(QarZebSheet& sheet);
    void NoteDoubtfulPoints(QarZebSheet& sheet);
    bool ImportFormulas(const QarIParmPublisher_var& root);
    bool ImportFormula(const Row& row, const QarIParmPublisher_var& root);
    // Gives the results that nothing computes any more.
    Objects ReplaceRelations();
    void SetValues();
    void NoteRefused(const QarIZebParm_var& parameter, const QarUnicodeString& value);
    void NoteReplacedRows();
    QarZeb::Boolean Fail(const QarUnicodeString& reason);

    QarUnicodeString lastError_, badFormula_;
    int createdParametersNb_ = 0, createdFormulasNb_ = 0;
    Objects createdParameters_, createdFormulas_, modifiedParameters_, formulasToRemove_, formulasToActivate_,
        badTypesParameters_;
    QarListValQarUnicodeString modifiedValues_;
    std::vector<Row> rows_;
    std::size_t nextRow_ = 0; // where the search for a refused value begins
    std::vector<Row> misfits_, textsAsNumbers_, unreadUnits_, doubtfulPoints_;
    std::unordered_set<const QarBaseUnknown*> computed_; // parameters with a formula of the sheet
    std::vector<TakenName> takenNames_;
    std::vector<SharedName> sharedNames_;
    std::map<int, Replaced> replacedRows_;
    std::vector<TakenValue> takenValues_;
    std::unordered_map<const QarBaseUnknown*, QarUnicodeString> shown_; // by parameter
    std::optional<Row> badRow_;
    QarListValQarUnicodeString lostRelations_;
    Objects fixedParameters_, orphanedParameters_;
};
