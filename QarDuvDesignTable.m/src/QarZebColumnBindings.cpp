/*
 * Keeps the bindings in the order of Append and finds them through maps that hold indices into
 * that list. The maps, the column list and the name forms have to change together, which Append
 * and Rename do. Pointers from the two lookups lead into the vector, so a later Append can make
 * them invalid.
 */
#include "QarZebColumnBindings.h"

#include "QarZebRelation.h"

void QarZebColumnBindings::Append(const Binding& binding)
{
    // The size before push_back is the index of the new binding. A column that is already known
    // keeps its first one.
    if (byColumn_.try_emplace(binding.column, all_.size()).second) forms_.Add(binding.column);
    byParameter_.try_emplace(QarZebRelation::Meant(binding.parameter), all_.size());
    columns_.Append(binding.column);
    all_.push_back(binding);
}

void QarZebColumnBindings::Rename(const QarUnicodeString& column, const QarUnicodeString& successor)
{
    auto known = byColumn_.extract(column);
    if (known.empty()) return;
    const std::size_t place = known.mapped();
    // The list counts from 1 and the vector from 0, so place 0 is columns_[1].
    all_[place].column = columns_[static_cast<int>(place) + 1] = known.key() = successor;
    byColumn_.insert(std::move(known));
    forms_.Remove(column);
    forms_.Add(successor);
}

const QarZebColumnBindings::Binding* QarZebColumnBindings::OfColumn(const QarUnicodeString& column) const
{
    return forms_.Find(column, QarNameForm::Any, [this](const QarUnicodeString& written) -> const Binding* {
        const auto found = byColumn_.find(written);
        return found == byColumn_.end() ? nullptr : &all_[found->second];
    });
}

const QarZebColumnBindings::Binding* QarZebColumnBindings::OfParameter(const QarIZebParm_var& parameter) const
{
    const auto found = byParameter_.find(QarZebRelation::Meant(parameter));
    return found == byParameter_.end() ? nullptr : &all_[found->second];
}
