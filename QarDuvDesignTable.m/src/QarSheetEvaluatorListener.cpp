#include "QarSheetEvaluatorListener.h"

#include "QarIDesignTable.h"
#include "QarISpecObject.h"
#include "QarZebRelationFeatureFactory.h"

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

void QarSheetEvaluatorListener::Refresh(const QarIZebSheet_var& written)
{
    written->UpdateLocalCopy(0, 0);
    written->CompareAndUpdateFileDate();
    const QarUnicodeString path = written->GetSourceFilePath();
    QarListValQarBaseUnknown_var tables; // which may make and delete sheets as they follow
    for (const QarIZebSheet_var sheet : *QarZebRelationFeatureFactory::_SheetsList) {
        const QarISpecObject_var feature = sheet;
        if (!feature || sheet == written || sheet->GetSourceFilePath() != path) continue;
        if (const QarIDesignTable_var table = feature->GetFather()) tables.Append(table);
    }
    for (const QarIDesignTable_var table : tables) table->ManageSheetModifications(QarZeb::True);
}
