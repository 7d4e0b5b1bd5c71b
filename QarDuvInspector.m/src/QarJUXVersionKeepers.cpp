/*
 * Keeps a value for each object, in the order of adding, and finds it by the object's identity.
 * positions_ holds one-based places in records_, so that zero can mean absent. Both must change
 * together, as they do in Keep and EmptyList.
 */
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarJUXParamVersionKeeper.h"
#include "QarZebUsrFactory.h"

int QarJUXObjectVersionKeeper::IsInList(const QarBaseUnknown_var& object) const
{
    const auto found = positions_.find(object ? object->Identity() : nullptr);
    return found == positions_.end() ? 0 : found->second;
}

int QarJUXObjectVersionKeeper::GetValue(const QarBaseUnknown_var& object, QarBaseUnknown_var& value) const
{
    const int position = IsInList(object);
    if (position) value = records_[position - 1].value;
    return position;
}

int QarJUXObjectVersionKeeper::GetAllObjects(QarListValQarBaseUnknown_var& objects) const
{
    for (const Record& record : records_) objects.Append(record.object);
    return 0;
}

void QarJUXObjectVersionKeeper::EmptyList()
{
    positions_.clear();
    records_.clear();
}

void QarJUXObjectVersionKeeper::Keep(const QarBaseUnknown_var& object, const QarBaseUnknown_var& value)
{
    records_.push_back({object, value});
    // The size after appending is the position: the first record gets 1, and GetValue reads it at
    // index 0.
    positions_[object->Identity()] = static_cast<int>(records_.size());
}

int QarJUXParamVersionKeeper::AddToList(const QarBaseUnknown_var& parameter, const QarBaseUnknown_var& value)
{
    // A parameter already in the list is refused, so the value kept first stays.
    if (!QarIZebParm_var(parameter) || IsInList(parameter)) return 0;
    Keep(parameter, QarZebUsrFactory::Current()->CopyValue(value));
    return 1;
}
