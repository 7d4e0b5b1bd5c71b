/*
 * Enters each header in one list for the whole process, where it is found by its identifier and
 * started by telling the user handler.
 */
#include "QarCommandHeader.h"

#include "QarUserHandler.h"

#include <algorithm>
#include <vector>

namespace
{
std::vector<QarVar<QarCommandHeader>>& Headers()
{
    // Never deleted, so the list can still be used while static objects are destroyed at exit.
    static auto& headers = *new std::vector<QarVar<QarCommandHeader>>;
    return headers;
}
} // namespace

QarCommandHeader::QarCommandHeader(const char* identifier, const char*, const char*, void*, int available)
    : identifier_(identifier), isAvailable_(available)
{
    Headers().push_back(this);
}

QarCommandHeader* QarCommandHeader::GetHeaderFromList(const char* identifier)
{
    // Of two headers with the same identifier, the one made first is found.
    const auto found = std::ranges::find(Headers(), identifier, [](const auto& header) { return header->identifier_; });
    if (found == Headers().end()) return nullptr;
    return *found;
}

void QarCommandHeader::StartCommand()
{
    if (isAvailable_) QarUserHandler::Get().Show({"Command", identifier_, ""});
}
