#include "QarErrorScope.h"
#include "QarIList.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebLikelySlips.h"
#include "QarZebParsedBody.h"
#include "QarZebRelationFeat.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <vector>

// Only the items of a list tell what they measure. A text that was written over an empty one is checked again when the
// first of them come.

static bool IsEmpty(const QarIList_var& parameter) { return parameter && !parameter->GetSize(); }
static bool IsFilled(const QarIList_var& parameter) { return parameter && parameter->GetSize(); }

// Documents only keep whether there are any.
std::vector<int>& QarZebRelationFeat::EmptyLists()
{
    Binding& bound = Bind();
    if (bound.emptyLists) return *bound.emptyLists;
    std::vector<int>& places = bound.emptyLists.emplace();
    for (int i = 1; Text()->AwaitsItems() && i <= bound.parameters.Size(); ++i)
        if (QarIList_var(bound.parameters[i])) places.push_back(i);
    return places;
}

void QarZebRelationFeat::NoteEmptyLists()
{
    std::vector<int>& places = Bind().emptyLists.emplace();
    for (int i = 1; i <= ArgumentParameters().Size(); ++i)
        if (IsEmpty(ArgumentParameters()[i])) places.push_back(i);
    Text()->NoteAwaitedItems(!places.empty());
}

// Those that have got their first items.
QarListValQarBaseUnknown_var QarZebRelationFeat::TakeFilledLists()
{
    QarListValQarBaseUnknown_var filled;
    std::erase_if(EmptyLists(), [&](int place) {
        const QarBaseUnknown_var& list = ArgumentParameters()[place];
        if (IsFilled(list)) filled.Append(list);
        return IsFilled(list);
    });
    return filled;
}

// Leaves out what whoever has typed the text was told.
void QarZebRelationFeat::TellSlipsOfItems(const QarListValQarBaseUnknown_var& lists)
{
    const QarErrorScope errors(QarErrorScope::Forget);
    QarZebParsedBody text = ParseAgain();
    const auto present = text.term ? QarZebFindLikelySlips(text) : std::nullopt;
    if (!present) return;
    for (QarBaseUnknown_var& parameter : text.parameters)
        if (lists.Locate(parameter)) parameter = QarParmDictionary::GetVolatileFactory()->CreateList("");
    const auto former = QarZebFindLikelySlips(text);
    const auto wasTold = [&](const QarUnicodeString& message) {
        return former && std::ranges::find(*former, message, &QarZebWayOut::message) != former->end();
    };
    for (const QarZebWayOut& slip : *present)
        if (!wasTold(slip.message))
            QarZebValueServices::AddDelayedMessage(NULL_var, Name(), slip.message, "", "W", 1, slip.message, Feature(),
                                                   0);
}
