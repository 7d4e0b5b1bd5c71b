/*
 * Links dialogs and their fathers by plain pointers, which whichever ends first clears in the
 * other.
 */
#include "QarDialog.h"

QarDialog::QarDialog(QarDialog* father, const QarUnicodeString& name, unsigned int) : father_(father), name_(name)
{
    if (father_) father_->children_.push_back(this);
}

QarDialog::~QarDialog()
{
    if (father_) std::erase(father_->children_, this);
    for (QarDialog* child : children_) child->father_ = nullptr;
}

QarDialog* QarDialog::GetChild(int index) const
{
    return index >= 1 && index <= GetChildCount() ? children_[index - 1] : nullptr;
}

void QarDialog::RequestDelayedDestruction()
{
    // Only the first call releases, since the dialog was made with just one reference.
    if (!std::exchange(isLeaving_, true)) Release();
}
