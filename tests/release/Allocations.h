#pragma once

// Memory blocks that this process has asked `new` for so far, in the tests and in the libraries:
//
//     const long before = Allocations();
//     ... what must not allocate ...
//     EXPECT_EQ(Allocations(), before);
long Allocations();

// While it lives, one allocation finds no memory: 1 is the next.
class FailingAllocation
{
  public:
    explicit FailingAllocation(long number);
    FailingAllocation(const FailingAllocation&) = delete;
    ~FailingAllocation();

    static bool HasCome();
};

// While it lives, the user stops what runs at one allocation: 1 is the next.
class StoppingAllocation
{
  public:
    explicit StoppingAllocation(long number);
    StoppingAllocation(const StoppingAllocation&) = delete;
    // Takes the stop back.
    ~StoppingAllocation();

    static bool HasCome();
};
