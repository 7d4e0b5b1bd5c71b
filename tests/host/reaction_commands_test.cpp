/*
 * Plays whole sessions with reactions, whose texts, actions or scripts start when a watched object
 * has changed, and compares the answers. CheckSession gets a session as one raw string: commands
 * stand at the margin, expected answers are indented, and "!" marks a complaint. The commands of a
 * session build on each other, as undo, redo and reopen work on what those before them left. Often
 * a reaction appends a digit to Runs, so that its value tells which reactions ran, how often and
 * in which order.
 */
#include "Session.h"

#include <gtest/gtest.h>

TEST(ReactionCommands, RunEachTimeTheParameterHasChangedAndGoBackWithTheCommand)
{
    // 30mm exceeds Widest, so the reaction raises Widest and the formula then gives 60mm. One undo
    // takes all three back: what a reaction writes belongs to the step of the command that started
    // it. After the redo, 10mm is less than 30mm and Widest stays.
    CheckSession(R"~(parameter Width = 20mm
parameter Widest = 20mm
parameter Twice: Length
formula Twice = 2*Widest
reaction Width = if Width > Widest { Widest = Width }
relations
  Formula.1: Twice = 2*Widest
  Reaction.1: Width = if Width > Widest { Widest = Width }
changes
  Width = 20mm
  Widest = 20mm
  Twice = 40mm
set Width = 30mm
changes
  Width = 30mm
  Widest = 30mm
  Twice = 60mm
undo
changes
  Width = 20mm
  Widest = 20mm
  Twice = 40mm
redo
set Width = 10mm
print
  Width = 10mm
  Widest = 30mm
  Twice = 60mm
reopen
set Width = 40mm
print Twice
  Twice = 80mm
undo
print Twice
  Twice = 60mm
)~");
}

TEST(ReactionCommands, ComeAndGoWithUndo)
{
    // The first two undos take back the 40mm and the deletion, so Keep runs with its modified text
    // and 50mm gives 100mm. The next four take back two settings of Width, the renaming and the
    // modification, so 50mm gives 50mm. Two more remove that setting and the reaction.
    CheckSession(R"~(parameter Width = 20mm
parameter Widest = 20mm
reaction Width = Widest = Width
modify Reaction.1 = Widest = 2*Width
rename Reaction.1 = Keep
set Width = 30mm
print Widest
  Widest = 60mm
delete Keep
relations
set Width = 40mm
print Widest
  Widest = 60mm
undo
undo
relations
  Keep: Width = Widest = 2*Width
set Width = 50mm
print Widest
  Widest = 100mm
undo
undo
undo
undo
set Width = 50mm
print Widest
  Widest = 50mm
undo
undo
set Width = 60mm
print Widest
  Widest = 20mm
)~");
}

// The text itself still meets the reaction as it was.
TEST(ReactionCommands, GoByWhatATextHasChangedOnceItHasEnded)
{
    // Watch changes what the reaction watches and then b, yet Runs stays empty; three undos make
    // it watch a again. While the rule has put Other in place, a = 4 appends "2", and undoing that
    // restores the reaction's own text. The last text appends "3" and turns to b itself: a = 6
    // runs it, a = 7 doesn't and b = 8 does, so 11 becomes 1133.
    CheckSession(R"~(parameter a = 1
parameter b = 1
parameter Runs = ""
reaction a = Runs = Runs + "1"
action Other() = Runs = Runs + "2"
action Watch() = Reaction.1.SourceList = List(b) b = b + 10
run Watch()
print Runs
  Runs = 
set a = 2
set b = 2
print Runs
  Runs = 1
undo
undo
undo
set b = 3
set a = 3
print Runs
  Runs = 1
parameter IsOther = false
rule if IsOther { Reaction.1.ReactionAction = Other }
set IsOther = true
set a = 4
print Runs
  Runs = 12
undo
undo
set a = 5
print Runs
  Runs = 11
modify Reaction.1 = Runs = Runs + "3" Reaction.1.SourceList = List(b)
set a = 6
set a = 7
set b = 8
print Runs
  Runs = 1133
reopen
set a = 8
set b = 9
print Runs
  Runs = 11333
)~");
}

TEST(ReactionCommands, GetNamesThatNothingElseHas)
{
    CheckSession(R"~(parameter Reaction.1 = 1
action Reaction.2() = Reaction.1 = 5
reaction Reaction.1 = Reaction.1 = 2
relations
  Reaction.2(): Reaction.1 = 5
  Reaction.3: Reaction.1 = Reaction.1 = 2
)~");
}

// The user sees what a reaction would start before allowing it.
TEST(ReactionCommands, ShowTheScriptThatTheyRun)
{
    // The script gets the object that has changed as p: Height = 2.5mm makes Height 5mm. A refused
    // script doesn't undo the command that would have started it, so Height keeps its 2mm before
    // that.
    CheckSession(R"~(parameter Width = 1mm
parameter Height = 1mm
script Grow(p) = p = "5 mm"
reaction Width =
action Change() = Reaction.1.ReactionAction = Grow Reaction.1.SourceList = List(Width, Height)
run Change()
delete Change
reopen
  qareval: "Reaction.1" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
relations
  Reaction.1: Width, Height = Grow(p): p = "5 mm"
  Grow(p): p = "5 mm"
set Height = 2mm
  ! "Reaction.1" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
print Height
  Height = 2mm
allow
set Height = 2.5mm
print Height
  Height = 5mm
)~");
}

TEST(ReactionCommands, SwitchedOffTheyDoNothing)
{
    // Switching a reaction on doesn't make up for what it missed: Widest stays 20mm until Width
    // changes again. The last two undos take back that change and the switching on, so 60mm finds
    // it off.
    CheckSession(R"~(parameter Width = 20mm
parameter Widest = 20mm
reaction Width = Widest = Width
set Reaction.1\Activity = false
set Width = 30mm
print Widest
  Widest = 20mm
reopen
set Width = 40mm
print Widest
  Widest = 20mm
set Reaction.1\Activity = true
print Widest
  Widest = 20mm
set Width = 50mm
print Widest
  Widest = 50mm
undo
undo
set Width = 60mm
print Widest
  Widest = 20mm
)~");
}

TEST(ReactionCommands, KeepTheParameterThatSwitchesThem)
{
    CheckSession(R"~(parameter a = 1
parameter b = 1
reaction a = b = a
delete Reaction.1\Activity
  ! "Reaction.1\Activity" belongs to "Reaction.1", and can only be set
rename Reaction.1\Activity = c
  ! "Reaction.1\Activity" belongs to "Reaction.1", and can only be set
parameter Reaction.1\Activity: Length
  ! there is a parameter "Reaction.1\Activity" already
set Reaction.1\Colour = 2
  ! there is no parameter "Reaction.1\Colour", but Reaction.1\Activity
set Reaction.1\Activity = false
set a = 2
print b
  b = 1
)~");
}

TEST(ReactionCommands, RunInTheOrderOfTheDocument)
{
    // Undoing a deletion must put the reaction back in its old place; at the end of the document
    // it would make Runs 231. Modifying, switching and reopening mustn't move it either.
    CheckSession(R"~(parameter a = 1
parameter Runs = ""
reaction a = Runs = Runs + "1"
reaction a = Runs = Runs + "2"
reaction a = Runs = Runs + "3"
delete Reaction.1
undo
set a = 2
print Runs
  Runs = 123
modify Reaction.2 = Runs = Runs + "x"
undo
set Reaction.1\Activity = false
set Reaction.1\Activity = true
set a = 3
reopen
set a = 4
print Runs
  Runs = 123123123
)~");
}

TEST(ReactionCommands, ToListsInListsRunFromTheInsideOut)
{
    // The reactions are made in another order than they run in. Outmost holds a by two ways,
    // through Outer and through Inner directly, but its reaction runs once, after both others.
    // Runs is emptied first, so that what filling the lists may have appended doesn't count.
    CheckSession(R"~(parameter a = 1
parameter Inner: List
parameter Outer: List
parameter Outmost: List
parameter Runs = ""
reaction Outmost = Runs = Runs + "3"
reaction Inner = Runs = Runs + "1"
reaction Outer = Runs = Runs + "2"
set Inner = List(a)
set Outer = List(Inner)
set Outmost = List(Outer, Inner)
set Runs = ""
set a = 2
print Runs
  Runs = 123
reopen
set a = 3
print Runs
  Runs = 123123
)~");
}

TEST(ReactionCommands, WaitForADeletedParameterToComeBack)
{
    CheckSession(R"~(parameter Width = 20mm
parameter Widest = 20mm
reaction Width = Widest = 30mm
delete Width
  ! A watched object was deleted: The object "Width" was deleted. The reaction "Reaction.1" watched it.
relations
  Reaction.1: ???? = Widest = 30mm
undo
set Width = 40mm
print Widest
  Widest = 30mm
)~");
}

TEST(ReactionCommands, MayDeleteWhatTheyWatch)
{
    // The text deletes the formula whose switch has started it. Two messages follow from that, one
    // for the text that names Formula.1 and one for the watched Activity. Without the formula, a
    // keeps the 5 and no longer follows b.
    CheckSession(R"~(parameter a = 1
parameter b = 1
formula a = b
reaction Formula.1\Activity = Formula.1.Delete()
set Formula.1\Activity = false
  ! An object that the relation "Reaction.1" uses was deleted. A placeholder takes its place.
  ! A watched object was deleted: The object "Activity" was deleted. The reaction "Reaction.1" watched it.
set a = 5
print
  a = 5
  b = 1
)~");
}

TEST(ReactionCommands, ThatWriteEachOthersParameterRunOnceEach)
{
    // a = 5 makes b 2, which starts the second reaction and makes a 6. That 6 doesn't start the
    // first again, or b would be 3.
    CheckSession(R"~(parameter a = 1
parameter b = 1
reaction a = b = b + 1
reaction b = a = a + 1
set a = 5
print
  a = 6
  b = 2
)~");
}

TEST(ReactionCommands, ATextWithAMistakeMakesAndChangesNothing)
{
    // Four commands succeed: the parameter, the action, its deletion and the reaction with 1mm. So
    // the fifth undo finds nothing, which shows that refused commands leave no step.
    CheckSession(R"~(parameter Width = 20mm
reaction Width = Widest = Width
  ! Line 1: There is no parameter or variable named "Widest" here.
reaction Height = Width = 3mm
  ! there is no parameter "Height"
action Widen(by : #In Length) = Width = Width + by
reaction Width = Widen(3mm)
  ! Line 1: Instead of "Widen", write: Widen.Run
delete Widen
reaction Width
  ! Width: "=" is missing
reaction Width = Width = 1mm
modify Reaction.1 = Width = )
  ! Line 1: This text can't be understood. This ")" closes nothing.
parameter Reaction.1 = 3
  ! there is a reaction "Reaction.1" already
relations
  Reaction.1: Width = Width = 1mm
undo
undo
undo
undo
undo
  ! there is nothing to undo
)~");
}

TEST(ReactionCommands, TheirMessagesAndFailuresTellTheirName)
{
    CheckSession(R"~(parameter x = 1
parameter y = 1.5
reaction x = if x > 4 { x = 4 Message("at most #", x) }
set x = 5
  ! Reaction.1 : Information: at most 4
reaction x = y = 1/x
set x = 0
  ! Line 1: The evaluation failed. Reaction.2: Division by zero.
)~");
}

TEST(ReactionCommands, OfAnOpenedDocumentStartNoScriptUntilTheyAreAllowed)
{
    // Refusal concerns single reactions: the second one starts no script and still makes Widest
    // 2*3mm = 6mm.
    CheckSession(R"~(parameter Width = 1mm
parameter Widest = 1mm
script Greet() = MsgBox "hi"
reaction Width = Widest = Width Greet.Run()
reaction Width = Widest = 2*Width
set Width = 2mm
  ! hi
reopen
  qareval: "Reaction.1" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
set Width = 3mm
  ! "Reaction.1" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
print Widest
  Widest = 6mm
allow
set Width = 4mm
  ! hi
refuse
set Width = 5mm
  ! "Reaction.1" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
)~");
}

// As they do while it is open, but there is no step that could be undone.
TEST(ReactionCommands, FollowASheetThatHasChangedWhileTheDocumentWasClosed)
{
    // The new rows.txt picks the second row of sizes.txt, so Width, Twice, Loads (through its
    // member Load) and then Heavy change and add 1 + 10 + 100 + 1000 = 1111. Off adds nothing,
    // because its table is inactive. The second reopen finds the files as they were and adds
    // nothing more.
    CheckSession(R"~(parameter Width = 1mm
parameter Load = 1kg
parameter Off = 1
parameter Twice: Length
formula Twice = 2*Width
parameter Loads: List
rule Loads = List(Load, 3kg)
check Load < 5kg
parameter Runs = 0
parameter Heavy = false
$ printf 'Width\tLoad\n10mm\t1kg\n' >sizes.txt; printf 'Design table.1\\Configuration\n1\n' >rows.txt; printf 'Off\n2\n' >off.txt
table sizes.txt
table rows.txt
table off.txt
set Design table.2\Configuration = 1
set Design table.3\Configuration = 1
set Design table.3\Activity = false
script Greet() = MsgBox "hi"
reaction Width = Runs = Runs + 1
reaction Twice = Runs = Runs + 10
reaction Loads = Runs = Runs + 100
reaction Load = Heavy = Load > 5kg
reaction Heavy = Runs = Runs + 1000
reaction Off = Runs = Runs + 10000
reaction Width = Greet.Run()
$ printf 'Width\tLoad\n10mm\t1kg\n20mm\t6kg\n' >sizes.txt; printf 'Design table.1\\Configuration\n2\n' >rows.txt; printf 'Off\n3\n' >off.txt
  qareval: "Width" and "Load" have other values than were saved, since "sizes.txt" has changed
  qareval: "Design table.1\Configuration" has another value than was saved, since "rows.txt" has changed
  qareval: "Check.1" held when the document was saved, and fails now
  qareval: "Reaction.7" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
undo
  ! there is nothing to undo
changes
print
  Width = 20mm
  Load = 6kg
  Off = 2
  Twice = 40mm
  Loads = List(Load, 3kg)
  Runs = 1111
  Heavy = true
  Check.1 = false
reopen
  qareval: "Reaction.7" can't start scripts, since this document may be somebody else's. If you trust it, add 'allow'
print Runs
  Runs = 1111
)~");
}

TEST(ReactionCommands, FollowASearchThatWasOutOfDateWhenTheDocumentWasClosed)
{
    // With Formula.1 off the query counts 1, but Off gets this value no sooner than at the reopen,
    // where it starts the reaction once. The next reopen finds Off unchanged, so Runs stays 1.
    CheckSession(R"~(parameter Width = 1mm
parameter Twice: Length
parameter Off = 0
parameter Runs = 0
formula Twice = 2*Width
formula Off = Relations.Query("OrvelFormula", "x.Activity == false").Size()
reaction Off = Runs = Runs + 1
set Formula.1\Activity = false
  ! "Off" and "Runs" are out of date; to compute them, write 'update'
reopen
  9: "Off" and "Runs" are out of date; to compute them, write 'update'
print
  Width = 1mm
  Twice = 2mm
  Off = 1
  Runs = 1
reopen
print Runs
  Runs = 1
)~");
}

TEST(ReactionCommands, ScriptsDontFindTheActionOfAReactionAmongTheRelations)
{
    CheckSession(R"~(parameter Width = 1mm
reaction Width = Width = 2mm
script Look(name) = Set found = Qaros.CurrentDocument.Relations.Item(name)
run Look("Reaction.1")
  ! Error in the script Look: Line 1: There is no "Reaction.1".
)~");
}
