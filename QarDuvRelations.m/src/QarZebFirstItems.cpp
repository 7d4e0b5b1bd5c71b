#include "QarErrorScope.h"
#include "QarIList.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebLikelySlips.h"
#include "QarZebParsedBody.h"
#include "QarZebRelationFeat.h"
#include "QarZebValueServices.h"

#include <algorithm>

// Only the items of a list tell what they measure. A text that was written over an empty one is checked again when the
// first of them come.

static bool IsEmpty(const QarIList_var& parameter) { return parameter && !parameter->GetSize(); }
static bool IsFilled(const QarIList_var& parameter) { return parameter && parameter->GetSize(); }

static int CountFilled(const QarListValQarBaseUnknown_var& parameters)
{
    return static_cast<int>(std::ranges::count_if(parameters, &IsFilled));
}

bool QarZebRelationFeat::HasNewItems() const { return CountFilled(ArgumentParameters()) > Bind().filledLists; }

void QarZebRelationFeat::NoteFilledLists()
{
    Binding& bound = Bind();
    bound.filledLists = CountFilled(bound.parameters);
    bound.unitsOfRun.reset();
}

void QarZebRelationFeat::NoteAwaitedItems()
{
    Text()->NoteAwaitedItems(std::ranges::any_of(ArgumentParameters(), &IsEmpty));
}

// Leaves out what whoever has typed the text was told.
void QarZebRelationFeat::TellSlipsOfItems()
{
    const QarErrorScope errors(QarErrorScope::Forget);
    QarZebParsedBody text = ParseAgain();
    const auto present = text.term ? QarZebFindLikelySlips(text) : std::nullopt;
    if (!present) return;
    for (QarBaseUnknown_var& parameter : text.parameters)
        if (IsFilled(parameter)) parameter = QarParmDictionary::GetVolatileFactory()->CreateList("");
    const auto former = QarZebFindLikelySlips(text);
    const auto wasTold = [&](const QarUnicodeString& message) {
        return former && std::ranges::find(*former, message, &QarZebWayOut::message) != former->end();
    };
    for (const auto& [message, changes] : *present)
        if (!wasTold(message))
            QarZebValueServices::AddDelayedMessage(NULL_var, Name(), message, "", "W", 1, message, Feature(), 0);
}
