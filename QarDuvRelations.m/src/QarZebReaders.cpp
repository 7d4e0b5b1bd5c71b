/*
 * Marks as not up to date the owners of the links that lead to a feature as an input, except the
 * relation that is running.
 */
#include "QarZebReaders.h"

#include "QarISpecAttribute.h"
#include "QarZebSpecKeys.h"

#include <memory>

QarISpecObject_var QarZebRunningRelation::current_;

void QarZebMarkReaders(const QarISpecObject_var& feature)
{
    if (!feature) return;
    // The list is deleted here, the objects in it are not.
    const std::unique_ptr<QarListValQarBaseUnknown_var> uses(
        feature->InverseAttrLink(QarISpecObject::ClassName(), QARZEB_SPECKEY_relparamin->GetName(), ""));
    for (const QarISpecAttribute_var use : *uses)
        if (const QarISpecObject_var reader = use->GetOwner(); reader && reader != QarZebRunningRelation::Current())
            reader->SetUpToDate(0);
}
