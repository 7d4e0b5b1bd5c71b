/*
 * Checks how a stream over a text file sorts out what the file holds, reads it as numbers or texts
 * and writes lists back into it. The fixture makes an empty file and gets the stream from a
 * document's relation factory. Where a test changes the file behind the stream's back and wants
 * the new content seen, it calls SetSourceFile first. Writes are judged by the raw content or by
 * reading back through the same stream.
 */
#include "QarISpecDiscrAttStream.h"
#include "QarIZebRelationFactory.h"
#include "TestSheet.h"

#include <gtest/gtest.h>

namespace
{
using Texts = QarListValQarUnicodeString;

class DiscreteValues : public testing::Test, protected TestFolder
{
  protected:
    DiscreteValues()
    {
        WriteFile(path, "");
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        stream = factory->CreateSheet(path, 0);
    }
    std::string Content() const { return ContentOf(path); }
    // Returns the list even when the call is expected to fail, so that a test can see which values
    // still came through.
    template <class List>
    List Read(int success = 1, TCKind* kind = nullptr)
    {
        List list;
        void* values = &list;
        EXPECT_EQ(stream->GetDiscreteValues(&values, kind), success);
        return list;
    }

    const QarUnicodeString path = Path("values.txt");
    KnownDocument document;
    QarISpecDiscrAttStream_var stream;
};
} // namespace

TEST_F(DiscreteValues, AFileTellsWhatItHolds)
{
    // The first row decides the kind: 10mm makes a length in spite of the abc further down. The
    // column count is 0 for three columns as well as for an empty file.
    struct {
        const char* file;
        int success, columns;
        TCKind kind;
        const char *magnitude, *unit;
    } const cases[] = {
        {"10mm\n0.5m\nabc\n", 1, 1, TCReal, "Length", "m"},
        {"10\n20\n35\n", 1, 1, TCInteger, "", ""},
        {"1.5\n2\n", 1, 1, TCReal, "", ""},
        {"steel\n", 1, 1, TCText, "", ""},
        {"a\tb\n1\t2\n", 1, 2, TCText, "", ""},
        {"1\t2\t3\n", 1, 0, TCInteger, "", ""},
        {"", 0, 0, TCInteger, "", ""},
    };
    EXPECT_EQ(stream->GetStandardType(), TCOctets);
    for (const auto& [file, success, columns, kind, magnitude, unit] : cases) {
        WriteFile(path, file);
        EXPECT_EQ(stream->SetSourceFile(path), success) << file;
        EXPECT_EQ(stream->IsStandard(), columns) << file;
        EXPECT_EQ(stream->GetStandardType(), kind) << file;
        EXPECT_EQ(stream->GetMagnitude(), magnitude) << file;
        EXPECT_EQ(stream->GetMKSUnit(), unit) << file;
        EXPECT_EQ(stream->GetTol(), *magnitude ? 1e-6 : 0) << file;
    }
    EXPECT_EQ(stream->SetSourceFile(Path("missing")), 0);
}

TEST_F(DiscreteValues, AreReadByTheirKind)
{
    WriteFile(path, "10\n20.7\nabc\n");
    stream->SetSourceFile(path);
    EXPECT_EQ(Read<QarRawCollint>(0), (QarRawCollint{10, 20}));
    // The kind is an input too: TCText asks for the rows as they stand, where the int list got 20
    // for 20.7 and nothing for abc.
    TCKind kind = TCText;
    EXPECT_EQ(Read<Texts>(1, &kind), (Texts{"10", "20.7", "abc"}));
    WriteFile(path, "1\n1e300\n");
    stream->SetSourceFile(path);
    EXPECT_EQ(Read<QarRawCollint>(0), QarRawCollint{1});
    WriteFile(path, "10mm\nabc\n0.5m\n5\n");
    stream->SetSourceFile(path);
    // The bare 5 takes the millimetres of the first row and becomes 0.005, while abc is passed
    // over without making the call fail.
    EXPECT_EQ(Read<QarRawColldouble>(), (QarRawColldouble{0.01, 0.5, 0.005}));
    Texts values, companions;
    EXPECT_EQ(stream->GetDiscreteValues(values, companions), 0);
    EXPECT_EQ(stream->GetDiscreteValues(nullptr, nullptr), 0);
}

TEST_F(DiscreteValues, TheFileGetsExactlyTheList)
{
    // Four rows go in first, so that a list of two would leave 3 and 4 behind if the file weren't
    // emptied.
    WriteFile(path, "1\n2\n3\n4\n");
    QarRawCollint numbers{7, -8};
    EXPECT_EQ(stream->SetDiscreteValues(TCInteger, &numbers), 1);
    EXPECT_EQ(Content(), "7\n-8\n");
    EXPECT_EQ(Read<QarRawCollint>(), numbers);

    Texts lengths{"1.5mm", "2m"}, plain{"1.5", "2"}, none;
    EXPECT_EQ(stream->SetDiscreteValues(TCReal, &lengths), 1);
    EXPECT_EQ(Read<QarRawColldouble>(), (QarRawColldouble{0.0015, 2}));
    // Plain numbers must shed the unit of the write before: with mm still in force, 1.5 would read
    // back as 0.0015.
    EXPECT_EQ(stream->SetDiscreteValues(TCReal, &plain), 1);
    EXPECT_EQ(Read<QarRawColldouble>(), (QarRawColldouble{1.5, 2}));
    EXPECT_EQ(stream->SetDiscreteValues(TCText, &none), 1);
    EXPECT_EQ(Content(), "");

    EXPECT_EQ(stream->SetDiscreteValues({"M6", "M8"}, {"6mm", "8mm"}), 1);
    Texts values, companions;
    EXPECT_EQ(stream->GetDiscreteValues(values, companions), 1);
    EXPECT_EQ(values, (Texts{"M6", "M8"}));
    EXPECT_EQ(companions, (Texts{"6mm", "8mm"}));
    EXPECT_EQ(stream->IsStandard(), 2);
}

TEST_F(DiscreteValues, WhatCantBeWrittenLeavesFileAndKind)
{
    WriteFile(path, "1\n2\n");
    stream->SetSourceFile(path);
    // A tab inside a value would read back as a second column and a line break as a second row, so
    // such lists are refused whole.
    Texts words{"steel"}, withGap{"a", "", "b"}, withTab{"a\tb"}, withEnd{"a\nb"};
    EXPECT_EQ(stream->SetDiscreteValues({"a", "b"}, {"c"}), 0);
    EXPECT_EQ(stream->SetDiscreteValues(TCReal, &words), 0);
    EXPECT_EQ(stream->SetDiscreteValues(TCOctets, &words), 0);
    EXPECT_EQ(stream->SetDiscreteValues(TCText, nullptr), 0);
    for (Texts* texts : {&withGap, &withTab, &withEnd}) EXPECT_EQ(stream->SetDiscreteValues(TCText, texts), 0);
    EXPECT_EQ(Content(), "1\n2\n");
    EXPECT_EQ(Read<QarRawCollint>(), (QarRawCollint{1, 2}));
    // These words can be written as texts, so only the missing file makes the last write fail.
    std::filesystem::remove(path.CastToCharPtr());
    EXPECT_EQ(stream->SetDiscreteValues(TCText, &words), 0);
}

TEST_F(DiscreteValues, AValueGetsTheUnitThatUsersSee)
{
    EXPECT_EQ(stream->AddUnitExtension("10", "Length"), "10mm");
    EXPECT_EQ(stream->AddUnitExtension("10", "Unknown"), "10");
    EXPECT_EQ(stream->AddUnitExtension("10", ""), "");
}
