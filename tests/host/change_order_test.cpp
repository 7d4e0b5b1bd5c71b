#include "Session.h"

#include <gtest/gtest.h>

// What follows a change sees it whole: never a state between two listeners of the same event.

TEST(ChangeOrder, ARuleNeverMeetsAChangeThatSomeHaveNotHeardOf)
{
    CheckSession(R"~(parameter a: Real = 1
parameter L: List
set L = List(a)
parameter b: Real
formula b = a
parameter differed = false
rule if L.Sum() <> b { differed = true }
set a = 10
print b
  b = 10
print differed
  differed = false
reopen
set a = 20
undo
redo
print b
  b = 20
print differed
  differed = false
)~");
}

TEST(ChangeOrder, ADeletedItemHasLeftAllListsBeforeAnythingFollows)
{
    CheckSession(R"~(parameter a: Real = 1
parameter L: List
parameter M: List
set L = List(a)
set M = List(a)
parameter differed = false
rule if L.Size() <> M.Size() { differed = true }
delete a
print
  L = List()
  M = List()
  differed = false
undo
print
  a = 1
  L = List(a)
  M = List(a)
  differed = false
)~");
}
