/*
 * Measures what undo steps take from the heap and checks that old steps give way to new ones. One
 * test runs each kind of work on 100 features, closing a step after each round, and compares the
 * growth of the heap with the size set for undo. The other changes numbers in a child process
 * whose data memory is limited, and reports through its exit code.
 */
#include "QarDocumentServices.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarSpecObject.h"
#include "QarStartUps.h"

#include <fstream>
#include <gtest/gtest.h>
#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>

namespace
{
using Features = std::vector<QarISpecObject_var>;

// What a long day does again and again, a hundred times in each step.
struct Work {
    const char* name;
    void (*run)(Features& features, int number);
};

QarISpecObject_var MakeTable(const QarISpecObject_var& like)
{
    return QarStartUps::Find("DesignTable")->Instanciate("", like->GetFeatContainer());
}

// The first entry must stay the one that writes "own size": FillMemoryWithSteps runs works[0] and
// reads that attribute back.
constexpr Work works[] = {
    {"numbers",
     [](Features& features, int number) {
         for (const QarISpecAttrAccess_var access : features) {
             const QarISpecAttrKey_var key = access->GetKey("own size");
             if (!QarSpecObject::Of(access)->OverwriteReal(key, number)) access->SetReal(key, number);
         }
     }},
    {"texts",
     [](Features& features, int number) {
         for (const QarISpecAttrAccess_var access : features)
             access->SetString(access->GetKey("associations"),
                               QarNumberText(number) + QarUnicodeString(std::u16string(500, u'x')), 1);
     }},
    {"names",
     [](Features& features, int number) {
         for (const QarISpecObject_var& feature : features)
             feature->SetDisplayName("Parameter of the wing " + QarNumberText(number));
     }},
    {"lists",
     [](Features& features, int) {
         for (const QarISpecAttrAccess_var access : features) {
             const QarISpecAttrKey_var key = access->GetKey("associations");
             access->SetString(key, "something else", 0);
             access->RemoveElement(key, 1);
         }
     }},
    {"deleted features",
     [](Features& features, int) {
         for (QarISpecObject_var& feature : features) {
             // MakeTable runs before the exchange and takes the container from the old feature,
             // which is removed only after its successor is in the list.
             const QarISpecObject_var former = std::exchange(feature, MakeTable(feature));
             former->Remove(former);
         }
     }},
};

std::size_t MemoryInUse()
{
    const struct mallinfo2 memory = mallinfo2();
    // Blocks that malloc maps on their own are not part of uordblks, so hblkhd is added.
    return memory.uordblks + memory.hblkhd;
}
} // namespace

TEST(UndoMemory, IsAsMuchAsItMayBe)
{
    constexpr std::size_t size = 4 << 20;
    for (const Work& work : works) {
        SCOPED_TRACE(work.name);
        QarDocument* document = QarDocumentServices::New("QarPart");
        document->EnableUndo(1);
        document->SetUndoSize(size);
        Features features;
        for (int i = 0; i < 100; ++i) {
            features.push_back(MakeTable(document->Root()));
            features.back()->AddAttribute("own size", TCReal);
        }
        // Puts the making of the tables into a step before the measurement.
        document->CloseUndoStep();
        const std::size_t before = MemoryInUse();
        int number = 0;
        // number counts the steps made; with 300 steps held, the loop below goes on until it is
        // 350.
        const auto step = [&] {
            work.run(features, ++number);
            document->CloseUndoStep();
        };
        while (document->UndoSteps() + 50 > static_cast<std::size_t>(number)) step(); // until many are forgotten
        const std::size_t taken = MemoryInUse() - before;
        // For 4 MiB the growth must lie between 2 and 8 MiB. A heap that shrank would wrap around
        // to a huge number and fail here.
        EXPECT_LT(taken, 2 * size);
        EXPECT_GT(taken, size / 2);
        QarDocumentServices::Remove(document);
    }
}

namespace
{
// From now on this process gets only so much more memory.
void LimitMemoryTo(std::size_t more)
{
    std::size_t pages = 0, ignored = 0;
    std::ifstream sizes("/proc/self/statm");
    sizes >> ignored >> ignored >> ignored >> ignored >> ignored >> pages; // of data
    const rlim_t most = pages * sysconf(_SC_PAGESIZE) + more;
    const rlimit limit{most, most};
    setrlimit(RLIMIT_DATA, &limit);
}

// Ends the process: 0 when the oldest steps have made room for all others.
void FillMemoryWithSteps()
{
    constexpr int steps = 100'000; // take 80 MB
    QarDocument* document = QarDocumentServices::New("QarPart");
    document->EnableUndo(1);
    Features features;
    for (int i = 0; i < 100; ++i) {
        features.push_back(MakeTable(document->Root()));
        features.back()->AddAttribute("own size", TCReal);
    }
    // Set after the tables exist. 20 MiB is far less than all the steps take, so old ones have to
    // go.
    LimitMemoryTo(20 << 20);
    for (int number = 1; number <= steps; ++number) {
        works[0].run(features, number);
        document->CloseUndoStep();
    }
    const bool areFirstGone = document->UndoSteps() < steps;
    // The last step wrote 100000, so two steps back lead to 99998, which is steps - 2.
    document->Undo();
    document->Undo();
    const QarISpecAttrAccess_var last = features.back();
    _exit(areFirstGone && last->GetReal(last->GetKey("own size")) == steps - 2 ? 0 : 1);
}
} // namespace

// EXPECT_EXIT runs the call in a child process, so the memory limit does not reach the other
// tests.
TEST(UndoMemory, GivesWayToNewChanges) { EXPECT_EXIT(FillMemoryWithSteps(), testing::ExitedWithCode(0), ""); }
