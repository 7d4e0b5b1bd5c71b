#include "QarSheetEvaluatorListener.h"

#include "QarIDesignTable.h"
#include "QarISpecObject.h"
#include "QarZebRelationFeatureFactory.h"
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

static QarIDesignTable_var TableOf(const QarISpecObject_var& sheet)
{
    return sheet ? sheet->GetFather() : QarISpecObject_var();
}

void QarSheetEvaluatorListener::Read(const QarIZebSheet_var& sheet)
{
    if (const QarIDesignTable_var owner = TableOf(sheet))
        owner->ManageSheetModifications(QarZeb::False);
    else
        sheet->UpdateLocalCopy(0, 0);
    sheet->CompareAndUpdateFileDate();
}

void QarSheetEvaluatorListener::Refresh(const QarIZebSheet_var& written)
{
    const int former = written->Rows();
    Read(written);
    const int emptied = written->Rows() + 1;
    if (emptied < former)
        QarZebSheetCallWarning("RowEmptied", QarUnicodeString::BuildFromNum(emptied, "%d"),
                               QarZebSheetCallText("RowEmptiedHd"));

    const QarUnicodeString path = written->GetSourceFilePath();
    QarListValQarBaseUnknown_var others; // sheets come and go while these follow
    for (const QarIZebSheet_var sheet : *QarZebRelationFeatureFactory::_SheetsList)
        if (sheet && sheet != written && sheet->GetSourceFilePath() == path) others.Append(TableOf(sheet));
    for (const QarIDesignTable_var table : others)
        if (table) table->ManageSheetModifications(QarZeb::True);
}
