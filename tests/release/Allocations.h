#pragma once

// Memory blocks that this process has asked `new` for so far, in the tests and in the libraries:
//
//     const long before = Allocations();
//     ... what must not allocate ...
//     EXPECT_EQ(Allocations(), before);
long Allocations();
