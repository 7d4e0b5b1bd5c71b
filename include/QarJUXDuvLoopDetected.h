#pragma once

#include "QarDuvError.h"
#include "QarIZebRelation.h"

// A relation can't take its place among the others, and stays inactive.
class QarJUXDuvLoopDetected : public QarDuvError
{
    QAR_ERROR(QarJUXDuvLoopDetected, QarDuvError)
  public:
    enum KindOfLoop {
        Conflict = 0, // another relation drives one of its outputs
        Loop = 1,
        MeasuredConstraint = 2, // something that is no relation drives one of its outputs
        SelfActivity = 3
    };

    // The second relation closes the loop; it may be null.
    QarJUXDuvLoopDetected(const QarIZebRelation_var& relation, KindOfLoop kind, const QarIZebRelation_var& reason);

    virtual KindOfLoop Kind() const { return kind_; }
    virtual QarIZebRelation_var Reason() const { return reason_; }
    // The outputs that others drive.
    virtual QarListValQarBaseUnknown_var GetAlreadyValuatedParameters() const { return alreadyValuated_; }
    // Adds these to the outputs that the error tells already.
    void SetAlreadyValuatedParameters(const QarListValQarBaseUnknown_var& parameters);

  private:
    QarIZebRelation_var reason_;
    KindOfLoop kind_;
    QarListValQarBaseUnknown_var alreadyValuated_;
};
