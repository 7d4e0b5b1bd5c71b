/*
 * A listener counts as waiting from its construction until its relation has been evaluated or it
 * is destroyed. One static list holds the waiting listeners, and both queries search it. At the
 * end of an evaluation the listener leaves that list, reads its sheet again through Refresh, and
 * then has the other tables told.
 */
#include "QarSheetEvaluatorListener.h"

#include "QarIDesignTable.h"
#include "QarISpecObject.h"
#include "QarZebSheet.h"
#include "QarZebSheetCall.h"

#include <algorithm>

QarSheetEvaluatorListener::QarSheetEvaluatorListener(const QarIZebRelation_var& relation, const QarIZebSheet_var& sheet)
    : relation_(relation->Identity()), sheet_(sheet)
{
    waiting_.push_back(this);
}

// Also without a call, when the relation is deleted first.
QarSheetEvaluatorListener::~QarSheetEvaluatorListener() { std::erase(waiting_, this); }

bool QarSheetEvaluatorListener::IsWaiting(const QarIZebRelation_var& relation, const QarIZebSheet_var& sheet)
{
    return std::ranges::any_of(waiting_, [&](const QarSheetEvaluatorListener* each) {
        return each->relation_ == relation->Identity() && each->sheet_ == sheet;
    });
}

bool QarSheetEvaluatorListener::IsWaitingFor(const QarUnicodeString& path)
{
    return std::ranges::any_of(
        waiting_, [&](const QarSheetEvaluatorListener* each) { return each->sheet_->GetSourceFilePath() == path; });
}

void QarSheetEvaluatorListener::EndOfEvaluation(const QarIZebRelation_var&)
{
    std::erase(waiting_, this); // a table that follows may write the sheet again
    Refresh(sheet_);
}

void QarSheetEvaluatorListener::Read(const QarIZebSheet_var& sheet)
{
    const QarISpecObject_var feature = sheet;
    // A sheet with a table is read through that table; one without a table refreshes its local
    // copy and, if that works, its file date.
    if (const QarIDesignTable_var owner = feature ? feature->GetFather() : QarISpecObject_var())
        owner->ManageSheetModifications(QarZeb::False);
    else if (sheet->UpdateLocalCopy(0, 0))
        sheet->CompareAndUpdateFileDate();
}

void QarSheetEvaluatorListener::Refresh(const QarIZebSheet_var& written)
{
    const int former = written->Rows();
    Read(written);
    // The first row past the new end. With 10 rows before and 7 now this is 8, and 8 < 10 warns; 9
    // rows now give 10, without a warning.
    const int emptied = written->Rows() + 1;
    if (emptied < former)
        QarZebSheetCallWarning("RowEmptied", QarNumberText(emptied), QarZebSheetCallText("RowEmptiedHd"));
    QarCast<QarZebSheet>(written)->TellOtherTables();
}
