#pragma once

#include "QarIJuxInstanceWithSpecificEdit.h"
#include "QarSysWeakRef.h"

// Finds the editor window that a library has for the type of an instance. For the suite's other libraries, which bind a
// class derived from it to the late types of their instances.
class QarExtIJuxInstanceWithSpecificEdit : public virtual QarIJuxInstanceWithSpecificEdit
{
    QAR_CLASS(QarExtIJuxInstanceWithSpecificEdit, QarBaseUnknown, QarIJuxInstanceWithSpecificEdit)
  public:
    // The editor that was found first is kept as long as it exists, also when another type is selected. With
    // "QarYib_RecomputeSpecializedEditor" in the environment it is looked for each time.
    HRESULT GetSpecificEditor(QarIJuxSpecificTypeEditor_var& editor) override;
    HRESULT RetrieveTypeForEdition(QarIType_var& type) override;
    HRESULT SelectTypeForEdition(const QarIType_var& type) override;

  private:
    QarBaseUnknown_WR editor_, type_;
    bool hasNoType_ = false; // null was selected
};
