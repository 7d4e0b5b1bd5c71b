#pragma once

#include "QarSpecAttrKey.h"

// Attributes of relations that this library defines for itself and for the suite's others: name and key, as those in
// QarZebSpecKeys.h.

// Rights of the user: 20 when hidden, plus 10 when constant, plus the access mode.
inline constexpr char QARZEB_SPECATTR_Rrights[] = "Rrights";
inline const QarISpecAttrKey_var& QARZEB_SPECKEY_Rrights =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get(QARZEB_SPECATTR_Rrights, TCInteger));

// Whether the relation takes part in the update of its part.
inline constexpr char QARZEB_SPEQARTR_relIntegratedToUpdate[] = "integratedToUpdate";
inline const QarISpecAttrKey_var& QARZEB_SPEZEBY_relIntegratedToUpdate =
    *new QarISpecAttrKey_var(QarSpecAttrKey::Get(QARZEB_SPEQARTR_relIntegratedToUpdate, TCBoolean));
