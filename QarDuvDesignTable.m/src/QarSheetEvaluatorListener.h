#pragma once

#include "QarIZebSheet.h"
#include "QarRelationEndEvalListener.h"

#include <vector>

// Reads a sheet again when the relation that wrote into its file has been evaluated, and tells the other design tables
// on that file. However many cells the relation writes, that happens once.
class QarSheetEvaluatorListener : public QarRelationEndEvalListener
{
    QAR_CLASS(QarSheetEvaluatorListener, QarRelationEndEvalListener)
  public:
    QarSheetEvaluatorListener(const QarIZebRelation_var& relation, const QarIZebSheet_var& sheet);
    ~QarSheetEvaluatorListener() override;

    void EndOfEvaluation(const QarIZebRelation_var& relation) override;
    static void Refresh(const QarIZebSheet_var& written);
    // Reads the sheet again, and lets its table follow, but not the other tables on that file.
    static void Read(const QarIZebSheet_var& sheet);

    // Whether the relation will read the sheet again anyway.
    static bool IsWaiting(const QarIZebRelation_var& relation, const QarIZebSheet_var& sheet);
    // Whether the file has cells that its sheets haven't read yet.
    static bool IsWaitingFor(const QarUnicodeString& path);

  private:
    static inline std::vector<const QarSheetEvaluatorListener*> waiting_;

    const void* relation_; // which owns the listener
    QarIZebSheet_var sheet_;
};
