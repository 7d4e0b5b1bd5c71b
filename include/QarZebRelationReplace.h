#pragma once

#include "QarIReplace.h"
#include "QarIReplaceUI.h"
#include "QarIZebRelation.h"

// Through it the suite's commands put another parameter or feature in the place of one that a relation uses, or of one
// that is deleted.
class QarZebRelationReplace : public virtual QarIReplace, public virtual QarIReplaceUI
{
    QAR_CLASS(QarZebRelationReplace, QarBaseUnknown, QarIReplace, QarIReplaceUI)
  public:
    HRESULT IsElementValidForReplace(const QarUnicodeString& role, const QarBaseUnknown_var& element,
                                     QarUnicodeString& message, int& valid, const QarBaseUnknown_var& old) override;
    // S_OK as well when the old element stays because another relation drives the new one.
    HRESULT Replace(const QarUnicodeString& role, QarBaseUnknown_var& element, const QarBaseUnknown_var& old) override;
    // The object next to the picked one that fits, or geometry of another part once that is imported.
    HRESULT FindReplacement(const QarUnicodeString& role, QarIPathAccess* source, const QarBaseUnknown_var& old,
                            QarBaseUnknown_var& chosen) override;

  private:
    enum class Geometry { Ignored, Tested };

    HRESULT Test(const QarBaseUnknown_var& element, const QarBaseUnknown_var& old, Geometry geometry, int& valid) const;
    bool Fits(const QarBaseUnknown_var& element, const QarBaseUnknown_var& old, Geometry geometry) const;
    bool Fits(const QarIZebParm_var& parameter, const QarIZebParm_var& old) const;
    HRESULT ReplaceDeleted(const QarIZebRelation_var& relation, const QarIZebParm_var& old) const;
};
