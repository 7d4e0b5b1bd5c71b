/*
 * Enumerates a copy of the object list made in the constructor, with next_ as the index of the
 * next one to give.
 */
#include "QarEnumDisp.h"

#include "any.h"

#include <algorithm>

QarEnumDisp::QarEnumDisp(IUnknown** objects, const IID& interface, int count, int start)
    : objects_(count), next_(std::clamp(start, 0, count))
{
    // An object that is left out keeps its place as null, so positions and count stay those of the
    // caller.
    for (int i = 0; i < count; ++i)
        if (objects[i] && objects[i]->FindInterface(interface)) objects_[i] = objects[i];
}

HRESULT QarEnumDisp::Next(unsigned count, VARIANT* items, unsigned* fetched)
{
    // With 5 objects and next_ at 3, a call for 4 gives 2 and S_FALSE.
    const auto given = static_cast<unsigned>(std::min<std::size_t>(count, objects_.size() - next_));
    for (unsigned i = 0; i < given; ++i) items[i] = any(objects_[next_++]).Detach();
    if (fetched) *fetched = given;
    return given == count ? S_OK : S_FALSE;
}

HRESULT QarEnumDisp::Skip(unsigned count)
{
    const std::size_t left = objects_.size() - next_;
    next_ += std::min<std::size_t>(count, left);
    return count <= left ? S_OK : S_FALSE;
}

HRESULT QarEnumDisp::Reset()
{
    next_ = 0;
    return S_OK;
}

HRESULT QarEnumDisp::Clone(IEnumVARIANT*& copy)
{
    // The copy goes on from the present position.
    copy = new QarEnumDisp(*this);
    return S_OK;
}
