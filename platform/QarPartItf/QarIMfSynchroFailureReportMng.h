#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarLineEnds.h"

QAR_INTERFACE(QarIMfSynchroFailureReportMng);

// Answered by the part above a relation, where somebody wants to hear what goes wrong in an update. Nobody else hears
// of relations that fail there. A host binds a class of its own to the root feature of its documents:
//
//     QAR_EXTENSION(UpdateFailures, "MechanicalPart");
class QarIMfSynchroFailureReportMng : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIMfSynchroFailureReportMng)

    // Each error of an evaluation or a build, as one line.
    virtual void ReportFailure(const QarUnicodeString& text, const QarISpecObject_var& feature) = 0;
};

// Reports a text, which may have several lines, as one.
inline void QarReportFailure(const QarIMfSynchroFailureReportMng_var& part, const QarUnicodeString& text,
                             const QarISpecObject_var& feature)
{
    part->ReportFailure(QarReplaceLineEnds(text, ": "), feature);
}
