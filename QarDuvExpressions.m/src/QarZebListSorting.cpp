/*
 * Sorts list items by asking a function of the language, pair by pair, whether one is lower than
 * the other. The constructor turns the items into parameters, Order sorts their positions instead
 * of the items, and Merge calls IsLower for the comparisons, which share one argument list and
 * mostly one result buffer.
 */
#include "QarZebListSorting.h"

#include "QarDuvErrorManager.h"
#include "QarZebUsrFactory.h"

#include <numeric>

QarZebListSorting::QarZebListSorting(const QarListValQarBaseUnknown_var& items, const QarIZebFunction_var& isLower)
    : isLower_(isLower)
{
    for (const QarBaseUnknown_var& item : items) {
        const QarIZebParm_var parameter = item;
        // A null item is no object: it goes in as a null parameter, so that positions still match
        // the list.
        const bool isObject = item && !parameter;
        compared_.push_back(isObject ? QarZebUsrFactory::Current()->CreateObjectReference(item) : parameter);
    }
}

std::vector<int> QarZebListSorting::Order()
{
    Positions source(compared_.size());
    std::iota(source.begin(), source.end(), 1);
    Positions sorted = source;
    // Both vectors must start equal, since Merge swaps their roles at each level and leaves a
    // range of one position as it is.
    Merge(source, sorted, 0, static_cast<int>(source.size()) - 1);
    return sorted;
}

// Sorts from `source` into `target`; both hold the same positions from `low` to `high`.
void QarZebListSorting::Merge(Positions& source, Positions& target, int low, int high)
{
    if (high <= low) return;
    const int middle = (low + high) / 2;
    Merge(target, source, low, middle);
    Merge(target, source, middle + 1, high);
    int left = low, right = middle + 1;
    for (int i = low; i <= high; ++i) {
        // The tests of right and left come first, so that neither index is read beyond its half.
        const bool takesLeft = right > high || (left <= middle && IsLower(source[left], source[right]));
        target[i] = source[takesLeft ? left++ : right++];
    }
}

bool QarZebListSorting::IsLower(int a, int b)
{
    if (QarDuvErrorManager::Instance()->ErrorCount("QarJUXError")) return false;
    // A comparison may have kept the last one.
    if (!buffer_ || buffer_->IsShared())
        buffer_ = QarZebUsrFactory::Current()->CreateBoolean("buffer", QarZeb::False);
    else
        buffer_->Valuate(QarZeb::False);
    arguments_.RemoveAll();
    arguments_.Append(compared_[a - 1]);
    arguments_.Append(compared_[b - 1]);
    isLower_->Run(&arguments_, buffer_, &context_);
    // The buffer held False before the run, so a function that writes nothing counts as "not
    // lower" instead of repeating the last answer.
    const QarIZebInst_var answer = buffer_->Value();
    return answer && answer->AsBoolean();
}
