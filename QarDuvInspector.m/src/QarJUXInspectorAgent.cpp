/*
 * Appends the objects that aren't null to the caller's list, then removes duplicates from all of
 * it, earlier entries included.
 */
#include "QarJUXInspectorAgent.h"

void QarJUXInspectorAgent::AddTo(QarListValQarBaseUnknown_var* list, const QarListValQarBaseUnknown_var& objects)
{
    if (!list) return;
    for (const QarBaseUnknown_var& object : objects)
        if (!object->IsNull()) list->Append(object);
    list->RemoveDuplicates();
}
