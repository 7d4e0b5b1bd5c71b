#include "QarZebStep.h"

#include "QarZebFvar.h"

void QarZebStep::Prepare()
{
    way_ = node_->IsBlock() ? &Skip : &Stop;
    if (!node_->AreValuesKnown()) return;
    way_ = node_->Operation().writingWay;
    const QarZebFvar &first = node_->First(), &second = node_->Second();
    a_ = PlaceOf(first, node_->FirstValue());
    b_ = PlaceOf(second, node_->SecondValue());
    if (!first.IsConst() && !second.IsConst()) return;
    const double*& constant = second.IsConst() ? b_ : a_;
    constant_ = *constant;
    constant = &constant_;
}

const double* QarZebStep::PlaceOf(const QarZebFvar& operand, const QarZebInst& value)
{
    const QarZebStep* keeper = operand.Keeper();
    return keeper ? &keeper->number_ : &value.Number();
}

void QarZebStep::KeepResults()
{
    if (!node_->HasHiddenResult()) return;
    way_ = node_->Operation().way;
    number_ = node_->ResultValue().Number();
    node_->Result().StayIn(this);
}

void QarZebStep::ShowResults()
{
    node_->Result().StayIn(nullptr);
    node_->Write(number_);
    way_ = node_->Operation().writingWay;
}

void QarZebStep::Release()
{
    if (node_ && node_->IsKeptIn(*this)) ShowResults();
    way_ = &Stop;
}
