#include "LostItems.h"

#include "ParameterText.h"
#include "QarDuvList.h"
#include "QarIList.h"
#include "QarIParmValuator.h"
#include "QarISpecAttribute.h"
#include "QarZebParmServices.h"
#include "Warn.h"

#include <memory>

// Notes the lists that hold the item, except those that a relation fills again, and those that aren't the user's.
void LostItems::Note(const QarISpecObject_var& item)
{
    const std::unique_ptr<QarListValQarBaseUnknown_var> places(
        item->InverseAttrLink(QarISpecObject::ClassName(), QarDuvList::sValues, ""));
    for (const QarISpecAttribute_var place : *places) {
        const QarISpecObject_var owner = place->GetOwner();
        const bool isOfUser = owner->GetFather() == QarZebParmServices::GetLocalLiteralsRoot(owner, NULL_var);
        const QarIZebParm_var list = isOfUser ? owner : NULL_var;
        if (QarIList_var(list) && !list->Relation()) losses_.push_back({owner, item->GetDisplayName()});
    }
}

void LostItems::Tell() const
{
    for (const auto& [list, item] : losses_)
        Warn(InQuotes(list->GetDisplayName()) + " loses an item: " + InQuotes(item) + " is gone");
}
