/*
 * Checks that documents survive saving and opening, and that references between documents find
 * their features again. DocumentFile has helpers to make, save, open and search documents in a
 * test folder; DocumentReferences adds documents whose feature "reader" has inputs in other
 * documents, and shows with Inputs which of them resolve. Open documents are shared through the
 * session, and a reference resolves only into one of them, so the order of opening, saving and
 * closing is what many tests are about. Two random tests repeat this with changes drawn from a
 * seed.
 */
#include "QarDocumentFile.h"
#include "QarDocumentServices.h"
#include "QarError.h"
#include "QarISpecAttribute.h"
#include "QarLinkableNames.h"
#include "QarSession.h"
#include "QarStartUps.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <bit>
#include <climits>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <iterator>
#include <random>

using namespace std::string_view_literals;

namespace
{
class DocumentFile : public testing::Test, protected TestFolder
{
  protected:
    // Documents left open would stay in the session and offer their features to the references of
    // the next test.
    void TearDown() override { CloseAll(); }

    static void CloseAll()
    {
        // Remove takes the document off the session's list, so the loop comes to its end.
        while (!QarSession::GetPtrSession()->Documents().empty())
            QarDocumentServices::Remove(QarSession::GetPtrSession()->Documents().back());
    }

    std::string Read(const std::string& name) const
    {
        // Binary mode keeps the bytes as they are, which matters because tests compare whole
        // files.
        std::ifstream file(folder / name, std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    QarDocument* Open(const char* name) const { return QarDocumentServices::Open(Path(name)); }
    static std::string LastError()
    {
        const QarVar<QarError> error = QarTake(QarError::QarGetLastError(E_FAIL));
        return error ? error->GetNLSMessage().CastToCharPtr() : "";
    }
    // The text of the file after saving.
    std::string Save(QarDocument* document, const char* name) const
    {
        EXPECT_EQ(QarDocumentServices::SaveAs(document, Path(name)), S_OK);
        return Read(name);
    }

    static QarISpecObject_var Make(QarDocument* document, const char* name, const char* startUp = "UdfFeature")
    {
        return QarStartUps::Find(startUp)->Instanciate(name, document->Containers().front());
    }
    static QarISpecObject_var Find(QarDocument* document, const char* name)
    {
        // Names needn't be unique, so this is the first feature of that name. It is found by its
        // display name too, as "shown" is in KeepsAllOfADocument.
        const auto& found = document->Names().Find(name);
        return found.empty() ? NULL_var : QarISpecObject_var(found.front());
    }
    static QarISpecAttrKey_var Key(const QarISpecObject_var& feature, const char* name)
    {
        // Empty if the feature has no such attribute, which tests use to see that one is gone.
        return QarISpecAttrAccess_var(feature)->GetKey(name);
    }
};

// A document whose feature "reader" has those features as inputs.
class DocumentReferences : public DocumentFile
{
  protected:
    QarDocument* MakeReader(std::initializer_list<QarISpecObject_var> inputs) const
    {
        QarDocument* document = QarDocumentServices::New("QarPart");
        const QarISpecObject_var reader = Make(document, "reader");
        const QarISpecAttrKey_var key = reader->AddAttribute("inputs", TCList, TCReference, 1)->GetKey();
        // Without an index the feature is added at the end of the list, so Inputs gives the names
        // in the order of the arguments.
        for (const QarISpecObject_var& input : inputs) QarISpecAttrAccess_var(reader)->SetSpecObject(key, input);
        return document;
    }
    // "early.qar" refers to a feature of "parts.qar" that had no file yet, "late.qar" does so by its name.
    void SaveBothWaysToName() const
    {
        QarDocument* parts = QarDocumentServices::New("QarPart");
        const QarISpecObject_var f = Make(parts, "f");
        // Both readers exist before anything is saved, so they differ only in whether their own
        // save comes before or after that of parts.
        QarDocument *early = MakeReader({f}), *late = MakeReader({f});
        Save(early, "early.qar");
        Save(parts, "parts.qar");
        Save(late, "late.qar");
        // Closes the three, so the tests decide in which order they come back.
        for (QarDocument* document : {parts, early, late}) QarDocumentServices::Remove(document);
    }
    // The names of what it reads, "-" for what doesn't resolve.
    static std::string Inputs(QarDocument* document)
    {
        const QarISpecObject_var reader = Find(document, "reader");
        const QarISpecAttrAccess_var access = reader;
        const QarISpecAttrKey_var key = Key(reader, "inputs");
        std::string names;
        // An input that doesn't resolve keeps its place in the list, so two inputs always give two
        // entries, as in "-g". Lists count from 1.
        for (int i = 1; i <= access->GetListSize(key); ++i) {
            const QarISpecObject_var input = access->GetSpecObject(key, i);
            names += input ? input->GetName().CastToCharPtr() : "-";
        }
        return names;
    }
};
} // namespace

TEST_F(DocumentFile, KeepsAllOfADocument)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarISpecObject_var top = Make(document, "top"),
                             copy = top->Instanciate("copy", document->Containers().front());
    const QarISpecAttrAccess_var access = top;
    const auto add = [&](const char* name, int kind, int elementKind = 0, int quality = 0) {
        // Adding an attribute that exists gives its key and keeps its value, so the loops below
        // can call add for each entry of a list.
        return top->AddAttribute(name, kind, elementKind, quality)->GetKey();
    };
    // The text holds what is easily lost in a file: a tab, a line end, a backslash before an n,
    // surrogates without a partner, and a zero. The suffix sv keeps the length, as a plain literal
    // would end at the zero.
    const QarUnicodeString text(u"tab\t line\n \\n \u00E9 \U0001F600 \xD800 \xDCC3\xDCA9 \0 end"sv);
    const _SEQUENCE_octet octets({0, 0xC3, 0xA9, 0xFF, '\n', '\\', 0xC3, 0});
    // Holds a negative zero, the smallest positive double, an infinity and a NaN with bits of its
    // own.
    const double reals[] = {-0.0, 0.1, 5e-324, -INFINITY, std::bit_cast<double>(0xFFF8000000000123u)};
    access->SetString(add("text", TCText), text);
    access->SetOctets(add("octets", TCOctets), octets);
    for (const double real : reals) access->SetReal(add("reals", TCList, TCReal), real);
    access->SetInteger(add("integer", TCInteger), INT_MIN);
    for (const char* entry : {"", "a\tb", ""}) access->SetString(add("texts", TCList, TCText), entry);
    // An attribute without a value and one with an empty text are different states, and both have
    // to come back as they were.
    add("no value", TCText);
    access->SetString(add("empty", TCText), "");
    // An attribute whose name starts with ~ isn't saved. A file that contains one is refused, as
    // the damaged-file test shows.
    access->SetInteger(add("~volatile", TCInteger), 1);
    const QarISpecObject_var first = Make(document, "first"), second = Make(document, "second"),
                             gone = Make(document, "");
    for (const QarISpecObject_var& part : {first, second})
        access->SetSpecObject(add("parts", TCList, TCComponent), part);
    // Puts second before first, so the saved order differs from the order in which the features
    // were made.
    access->MoveSpecObject(Key(top, "parts"), second, 0);
    // The entries are a feature that is deleted below, nothing at all, a part, and top itself,
    // which makes a circle.
    for (const QarISpecObject_var& input : {gone, QarISpecObject_var(), first, top})
        access->SetSpecObject(add("inputs", TCList, TCReference, 1), input);
    // Empties the first input but keeps its entry, so the list still has four and first stays the
    // third.
    top->Remove(gone);
    access->SetSpecObject(add("referred", TCComponent), first);
    top->SetDisplayName("shown");
    QarIProperty_var(top)->SetProperty("hidden", 1);
    // Comes after the changes to top. The root isn't up to date, so both states have to pass
    // through the file.
    top->SetUpToDate(1);
    const QarISpecObject_var formula = Make(document, "formula", "RelationExpFct");
    // The start-up has this attribute and a value for the next one. The file has to say that the
    // formula lacks them, or they would come back from the start-up on opening.
    formula->RemoveAttribute("relcomment");
    QarISpecAttrAccess_var(formula)->ClearValue(Key(formula, "relsynchrone"));
    // Copies the value, because it is compared after the document has been closed.
    const QarUuid uuid = *QarIUuid_var(top)->GetUuid();
    const std::string saved = Save(document, "a.qar");

    QarDocumentServices::Remove(document);
    document = Open("a.qar");
    ASSERT_TRUE(document) << LastError() << saved;
    // Saving what was opened gives the same text, which covers whatever the single checks below
    // leave out.
    EXPECT_EQ(Save(document, "b.qar"), saved);
    const QarISpecObject_var loaded = Find(document, "shown");
    const QarISpecAttrAccess_var read = loaded;
    EXPECT_EQ(loaded->GetName(), "top");
    EXPECT_EQ(*QarIUuid_var(loaded)->GetUuid(), uuid);
    EXPECT_TRUE(loaded->IsUpToDate());
    EXPECT_FALSE(document->Root()->IsUpToDate());
    EXPECT_EQ(read->GetString(Key(loaded, "text")), text);
    EXPECT_EQ(read->GetOctets(Key(loaded, "octets")), octets);
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(std::bit_cast<std::uint64_t>(read->GetReal(Key(loaded, "reals"), i + 1)),
                  std::bit_cast<std::uint64_t>(reals[i]));
    EXPECT_EQ(read->GetInteger(Key(loaded, "integer")), INT_MIN);
    EXPECT_EQ(*std::unique_ptr<QarListValQarUnicodeString>(read->GetStrings(Key(loaded, "texts"))),
              (QarListValQarUnicodeString{"", "a\tb", ""}));
    EXPECT_TRUE(Key(loaded, "no value"));
    EXPECT_FALSE(read->HasValue(Key(loaded, "no value")));
    EXPECT_TRUE(read->HasValue(Key(loaded, "empty")));
    EXPECT_FALSE(Key(loaded, "~volatile"));
    EXPECT_EQ(read->GetSpecObject(Key(loaded, "parts"), 1)->GetName(), "second");
    EXPECT_TRUE(Find(document, "first")->GetFather() == loaded);
    EXPECT_EQ(read->GetListSize(Key(loaded, "inputs")), 4);
    EXPECT_FALSE(read->GetSpecObject(Key(loaded, "inputs"), 1)) << "deleted";
    EXPECT_EQ(read->Locate(Key(loaded, "inputs"), Find(document, "first")), 3);
    EXPECT_TRUE(Find(document, "copy")->GetReference() == loaded);
    // The copy refers to the feature it was made from, while top, which was made from a start-up,
    // refers to that.
    EXPECT_TRUE(loaded->GetReference() == loaded->GetStartUp());
    const QarISpecObject_var loadedFormula = Find(document, "formula");
    EXPECT_FALSE(Key(loadedFormula, "relcomment"));
    EXPECT_FALSE(QarISpecAttrAccess_var(loadedFormula)->HasValue(Key(loadedFormula, "relsynchrone")));
    int value = 0;
    QarIProperty_var(loaded)->GetProperty("hidden", value);
    EXPECT_EQ(value, 1);
}

TEST_F(DocumentFile, TakesAnyNameOfAContainerOrType)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    // These would break a format that separates by spaces, tabs and lines: a space at the end, a
    // tab, a line end, something that looks like an escape already, and bytes that aren't valid
    // UTF-8.
    const std::string names[] = {"", "two words ", "a\tb\nc", "\\005c", "\xC3\xA9\xFF"};
    for (const std::string& name : names) {
        ASSERT_TRUE(QarContainer::DeclareType((name + "C").c_str()));
        // The feature's type has the name itself and its container the name with a C, so that each
        // container can be found and its first member compared.
        QarStartUps::Declare(name.c_str(), "UdfFeature")
            ->Instanciate("", &document->AddContainer((name + "C").c_str()));
    }
    const std::string saved = Save(document, "a.qar");
    QarDocumentServices::Remove(document);
    document = Open("a.qar");
    ASSERT_TRUE(document) << LastError() << saved;
    for (const std::string& name : names) {
        const QarContainer* container = document->FindContainer((name + "C").c_str());
        ASSERT_TRUE(container) << name << saved;
        EXPECT_EQ(container->Members().front()->IsA(), name);
    }
}

TEST_F(DocumentFile, CanBeOpenedHoweverDeepItsFeaturesLie)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const auto makeChain = [&](const char* name, int length) {
        QarISpecObject_var last = Make(document, name);
        // Makes length features in all, the first one above and one for each of the length - 1
        // rounds, each a part of the one before.
        for (const QarISpecObject_var top = last; --length;) {
            const QarISpecObject_var next = Make(document, "");
            const QarISpecAttrKey_var key = last->AddAttribute("part", TCComponent)->GetKey();
            EXPECT_EQ(QarISpecAttrAccess_var(last)->SetSpecObject(key, next), S_OK);
            last = next;
        }
        return last;
    };
    const QarISpecAttrAccess_var end = makeChain("first", 600);
    makeChain("long", 600);
    makeChain("short", 401);
    const QarISpecAttrKey_var key = QarISpecObject_var(end)->AddAttribute("part", TCComponent)->GetKey();
    // The depth is limited when features are joined, not when the file is read: 600 + 600 = 1200
    // is refused, 600 + 401 = 1001 is allowed. The refusal leaves the attribute free for the
    // shorter chain.
    EXPECT_EQ(end->SetSpecObject(key, Find(document, "long")), E_FAIL);
    EXPECT_EQ(end->SetSpecObject(key, Find(document, "short")), S_OK);
    // What could be built up to the permitted depth must also open again.
    Save(document, "a.qar");
    QarDocumentServices::Remove(document);
    EXPECT_TRUE(Open("a.qar")) << LastError();
}

TEST_F(DocumentFile, OpensWhateverCanBeMade)
{
    const int kinds[] = {TCReal,      TCBoolean, TCConfiguration, TCOctets, TCText,
                         TCReference, TCLink,    TCComponent,     TCInteger};
    ForEachSeed({20, 100}, {2000, 100}, [&](unsigned seed, int steps) {
        std::mt19937 random(seed);
        const auto below = [&](std::size_t end) { return random() % end; };
        QarDocument *document = QarDocumentServices::New("QarPart"), *other = QarDocumentServices::New("QarPart");
        std::vector<QarISpecObject_var> features{Make(document, ""), Make(other, "")};
        const auto anyFeature = [&]() -> QarISpecObject_var& { return features[below(features.size())]; };
        // The index below is a product of 0 to 2 and 0 to 1: of the six pairs four give 0, one
        // gives 1 and one gives 2. So most features come into the first document, some into the
        // other and some into no container.
        const QarIContainer_var places[] = {document->Containers().front(), other->Containers().front(), NULL_var};
        for (; steps; --steps) {
            const QarISpecObject_var feature = anyFeature();
            const QarISpecAttrAccess_var access = feature;
            // An empty entry in features can't be changed, so it leads to a new feature as well.
            if (!access || below(4) == 0) {
                const bool copies = access && below(3) == 0;
                const QarISpecObject_var model =
                    copies ? feature : QarISpecObject_var(QarStartUps::Find("RelationExpFct"));
                features.push_back(model->Instanciate("a\tb", places[below(3) * below(2)]));
                continue;
            }
            const QarUnicodeString name = QarUnicodeString("attribute ") + QarNumberText(below(6));
            const int kind = kinds[below(std::size(kinds))], index = static_cast<int>(below(3));
            feature->AddAttribute(name, below(2) ? TCList : kind, kind, static_cast<int>(below(4)));
            // One of the six names may be there already with another kind, so the key is looked up
            // by name and may not fit the kind just drawn.
            const QarISpecAttrKey_var key = access->GetKey(name);
            // Runs after the key was fetched, so the calls below may get the key of an attribute
            // that is gone.
            if (below(10) == 0) feature->RemoveAttribute(below(2) ? name : "relcomment");
            if (below(10) == 0) feature->Remove(feature);
            // Passes over features that were removed or made without a container.
            if (!feature->GetFeatContainer()) continue;
            access->SetObject(key, anyFeature(), index);
            // below(5) may be 0, which gives an infinity, as the division is one of doubles. The
            // setters are called whatever the kind is, and their results don't matter; what they
            // leave behind must be fit for saving.
            access->SetReal(key, 1.0 / below(5), index);
            access->SetInteger(key, static_cast<int>(below(3)), index);
            access->SetString(key, "\r\n", index);
        }
        // Ends the references that this test holds before the documents are closed.
        features.clear();
        const std::string saved = Save(document, "a.qar");
        QarDocumentServices::Remove(document);
        document = Open("a.qar");
        // The other document is still open and has no file, so references into it are read and
        // written again as well.
        ASSERT_TRUE(document) << LastError() << saved;
        EXPECT_EQ(Save(document, "b.qar"), saved);
        QarDocumentServices::Remove(document);
        QarDocumentServices::Remove(other);
    });
}

TEST_F(DocumentFile, IsReplacedWhereALinkLeadsAndKeepsItsRights)
{
    namespace fs = std::filesystem;
    QarDocument* document = QarDocumentServices::New("QarPart");
    fs::create_directory(folder / "real");
    // The target is relative to the folder of the link and doesn't exist yet, so the first save
    // has to create the file behind the link instead of replacing the link.
    fs::create_symlink("real/a.qar", folder / "link.qar");
    const std::string first = Save(document, "link.qar");
    // These are the rights 0740, chosen before the second save, so a file that is newly made in
    // place of the old one has to take them over.
    const fs::perms rights = fs::perms::owner_all | fs::perms::group_read;
    fs::permissions(folder / "real/a.qar", rights);
    // Changes the document, so that a second save which did nothing would be noticed by the
    // comparison with first.
    Make(document, "new");
    EXPECT_EQ(QarDocumentServices::Save(document), S_OK);
    EXPECT_TRUE(fs::is_symlink(folder / "link.qar"));
    EXPECT_NE(Read("real/a.qar"), first);
    EXPECT_EQ(fs::status(folder / "real/a.qar").permissions(), rights);
    EXPECT_EQ(std::distance(fs::directory_iterator(folder / "real"), {}), 1) << "nothing is left beside it";
    // Opening through the link has to recognize the open document and not load it a second time.
    EXPECT_EQ(Open("link.qar"), document);
    EXPECT_EQ(document->GetDocId()->GetPath(), Path("real/a.qar"));
    EXPECT_EQ(document->DisplayName(), "a.qar");
}

TEST_F(DocumentFile, TellsWhyItCantBeReadOrWritten)
{
    QarDocument *document = QarDocumentServices::New("QarPart"), *other = QarDocumentServices::New("QarPart");
    Save(other, "other.qar");
    EXPECT_EQ(QarDocumentServices::Save(document), E_FAIL);
    EXPECT_EQ(LastError(), "The document needs a file name.");
    // This link leads into a folder that doesn't exist, so following it must end in the same error
    // as the direct path.
    std::filesystem::create_symlink("missing/a.qar", folder / "link.qar");
    const std::pair<const char*, const char*> cases[] = {
        {"missing/a.qar", "The file can't be written: No such file or directory."},
        {"link.qar", "The file can't be written: No such file or directory."},
        {"other.qar", "The file belongs to another open document."},
        {"", "The file is no document."},
    };
    for (const auto& [name, reason] : cases) {
        EXPECT_EQ(QarDocumentServices::SaveAs(document, Path(name)), E_FAIL);
        EXPECT_EQ(LastError(), reason);
    }
    // The failed attempts must not leave a file name behind, or a later Save would go there.
    EXPECT_FALSE(document->GetDocId());
    EXPECT_FALSE(Open("missing.qar"));
    EXPECT_EQ(LastError(), "The file can't be read: No such file or directory.");
    EXPECT_FALSE(Open(""));
    EXPECT_EQ(LastError(), "The file can't be read: Is a directory.");
}

TEST_F(DocumentReferences, ResolveWhileTheOtherDocumentIsOpen)
{
    std::filesystem::create_directory(folder / "parts");
    QarDocument* parts = QarDocumentServices::New("QarPart");
    QarDocument* document = MakeReader({Make(parts, "f"), Make(parts, "g")});
    Save(parts, "parts/b.qar");
    Save(document, "a.qar");
    // Takes the variable by reference and empties it between closing and opening. If it is
    // document itself that is closed, there are no inputs to look at in between, which is why the
    // check asks for it.
    const auto reopen = [&](QarDocument*& closed, const char* name) {
        QarDocumentServices::Remove(closed);
        closed = nullptr;
        if (document) {
            EXPECT_EQ(Inputs(document), "--");
        }
        closed = Open(name);
        ASSERT_TRUE(closed) << LastError();
    };
    // In the first round the documents closed are those that the test made, in the second those
    // that came from files.
    for (int round = 0; round < 2; ++round) {
        reopen(parts, "parts/b.qar");
        EXPECT_EQ(Inputs(document), "fg") << "the other one was closed";
        reopen(document, "a.qar");
        EXPECT_EQ(Inputs(document), "fg") << "this one was closed";
    }

    QarDocumentServices::Remove(parts);
    QarDocumentServices::Remove(document);
    std::filesystem::create_directory(folder / "moved");
    // Both move together, so b.qar is still at parts/b.qar as seen from a.qar, though the former
    // whole path is gone.
    for (const char* name : {"a.qar", "parts"}) std::filesystem::rename(folder / name, folder / "moved" / name);
    document = Open("moved/a.qar");
    EXPECT_EQ(Inputs(document), "--") << "nothing opens the other one";
    const std::string unresolved = Save(document, "moved/a.qar");
    parts = Open("moved/parts/b.qar");
    EXPECT_EQ(Inputs(document), "fg");
    // Whether the other document is open or not must leave no trace in the file, so both saves
    // give the same text.
    EXPECT_EQ(Save(document, "moved/a.qar"), unresolved);
}

TEST_F(DocumentReferences, LeadToTheNearDocumentOrElseToWhereItWas)
{
    namespace fs = std::filesystem;
    for (const char* name : {"project", "alone"}) fs::create_directory(folder / name);
    QarDocument* parts = QarDocumentServices::New("QarPart");
    QarDocument* document = MakeReader({Make(parts, "f")});
    Save(parts, "project/b.qar");
    Save(document, "project/a.qar");
    QarDocumentServices::Remove(document);
    // Copies both files, so the copied a.qar has a b.qar beside it. That one is meant even though
    // it isn't open, and the open one in project must not stand in for it.
    fs::copy(folder / "project", folder / "copy");
    // Here no b.qar lies beside the file, so the reference falls back to the whole path, where
    // parts is still open.
    fs::copy(folder / "project/a.qar", folder / "alone/a.qar");
    EXPECT_EQ(Inputs(Open("copy/a.qar")), "-") << "its own part isn't open";
    EXPECT_EQ(Inputs(Open("alone/a.qar")), "f");
}

// The first format named documents only as they are seen from the folder, and other files only by the whole path.
TEST_F(DocumentReferences, AreReadFromFilesOfTheFirstFormat)
{
    QarDocument* parts = QarDocumentServices::New("QarPart");
    QarDocument* document = MakeReader({Make(parts, "f")});
    const QarISpecAttrAccess_var sheet = Make(document, "sheet", "DTTextSheet");
    const QarUnicodeString path = Path("sizes.txt");
    sheet->SetOctets(sheet->GetKey("filepath"), GetDocumentLinkableName(path, "txt"));
    Save(parts, "b.qar");
    std::string text = Save(document, "a.qar");
    QarDocumentServices::Remove(document);
    // Turns the saved text into one of the first format; the header is 13 characters long.
    text.replace(text.find("QarDocument 2"), 13, "QarDocument 1");
    // Drops "sizes.txt" and the tab after it, 10 characters, and leaves the whole path of the text
    // file.
    text.erase(text.find(" sizes.txt\t") + 1, 10);
    // Offset 6 is the tab after b.qar. From there to the end of the line stands the whole path,
    // which is dropped, so only the name seen from the folder is left.
    const std::size_t whole = text.find(" b.qar\t") + 6;
    text.erase(whole, text.find('\n', whole) - whole);
    // The last 17 characters of the file don't belong to the content that Write expects, as it
    // completes the file itself.
    QarDocumentFile::Write(folder / "a.qar", text.substr(0, text.size() - 17));
    document = Open("a.qar");
    ASSERT_TRUE(document) << LastError();
    EXPECT_EQ(Inputs(document), "f");
    const QarISpecAttrAccess_var read = Find(document, "sheet");
    EXPECT_EQ(GetFileFromName_B(read->GetOctets(read->GetKey("filepath"))), path);
}

TEST_F(DocumentReferences, ToADeletedFeatureKeepTheirPlace)
{
    QarDocument* parts = QarDocumentServices::New("QarPart");
    const QarISpecObject_var f = Make(parts, "f");
    QarDocument* document = MakeReader({f, Make(parts, "g")});
    Save(parts, "b.qar");
    std::filesystem::copy(folder / "b.qar", folder / "copy.qar");
    // The copy has features with the same UUIDs and stays open to the end, so a search by UUID
    // alone would wrongly find f there.
    ASSERT_TRUE(Open("copy.qar"));
    f->Remove(f);
    // Saved while f is deleted: the reference is empty, but the file still has to say what it
    // meant.
    Save(document, "a.qar");
    QarDocumentServices::Remove(document);
    document = Open("a.qar");
    EXPECT_EQ(Inputs(document), "-g") << "the copy isn't meant";
    // Closes parts without saving, so b.qar still contains f.
    QarDocumentServices::Remove(parts);
    EXPECT_EQ(Inputs(document), "--");
    parts = Open("b.qar");
    EXPECT_EQ(Inputs(document), "fg") << "the deletion wasn't saved";

    parts->EnableUndo(1);
    const QarISpecObject_var again = Find(parts, "f");
    again->Remove(again);
    parts->CloseUndoStep();
    // The document is opened while f exists only in the undo step of parts. Its reference has to
    // resolve when the undo brings f back, not just when a document is opened.
    QarDocumentServices::Remove(document);
    document = Open("a.qar");
    EXPECT_EQ(Inputs(document), "-g");
    parts->Undo();
    EXPECT_EQ(Inputs(document), "fg");
}

TEST_F(DocumentReferences, IntoADocumentWithoutFileGoByTheFeatureAlone)
{
    QarDocument* parts = QarDocumentServices::New("QarPart");
    QarDocument* document = MakeReader({Make(parts, "f")});
    // Parts has no path that could be written, so the file names the feature by its UUID, and an
    // open document that has it will do.
    Save(document, "a.qar");
    QarDocumentServices::Remove(document);
    document = Open("a.qar");
    EXPECT_EQ(Inputs(document), "f");

    parts->EnableUndo(1);
    const QarISpecObject_var f = Find(parts, "f");
    f->Remove(f);
    QarDocumentServices::Remove(document);
    document = Open("a.qar");
    EXPECT_EQ(Inputs(document), "-");
    parts->Undo();
    EXPECT_EQ(Inputs(document), "f");

    // The reader isn't saved again, so a.qar still knows nothing of b.qar. It has to find f there
    // all the same.
    Save(parts, "b.qar");
    QarDocumentServices::Remove(document);
    QarDocumentServices::Remove(parts);
    document = Open("a.qar");
    EXPECT_EQ(Inputs(document), "-");
    parts = Open("b.qar");
    EXPECT_EQ(Inputs(document), "f");
}

TEST_F(DocumentReferences, OfEitherNameLeadToTheSameFeatureInAnyOrder)
{
    SaveBothWaysToName();
    // next_permutation ends when it returns to sorted order, so the names have to start sorted for
    // the loop to run through all six orders.
    std::string names[] = {"early.qar", "late.qar", "parts.qar"};
    do {
        SCOPED_TRACE(names[0] + " " + names[1] + " " + names[2]);
        for (const std::string& name : names) ASSERT_TRUE(Open(name.c_str()));
        // Parts is open in the first pass and closed at its end. The second pass sees nothing,
        // then opens it and leaves it open for the third.
        for (const char* expected : {"f", "-", "f"}) {
            // Both readers are open already, so Open only returns them; their references have to
            // follow parts without being read again.
            for (const char* reader : {"early.qar", "late.qar"}) EXPECT_EQ(Inputs(Open(reader)), expected) << reader;
            QarDocument* parts = Open("parts.qar");
            if (*expected == 'f') QarDocumentServices::Remove(parts);
        }
        // Closes the documents, or the next order would find them open and test nothing new.
        TearDown();
    } while (std::ranges::next_permutation(names).found);
}

TEST_F(DocumentReferences, ThatComeBackLeadToTheFeatureThatCameMeanwhile)
{
    SaveBothWaysToName();
    ASSERT_TRUE(Open("late.qar"));
    QarDocument* early = Open("early.qar");
    early->EnableUndo(1);
    const QarISpecObject_var reader = Find(early, "reader");
    // Replaces the unresolved input by the reader itself. The old reference is now held only by
    // the undo step.
    QarISpecAttrAccess_var(reader)->SetSpecObject(Key(reader, "inputs"), reader, 1);
    early->CloseUndoStep();
    reader->Remove(reader);
    early->CloseUndoStep();
    // The feature arrives while the reader is deleted and its old input is overwritten, so neither
    // is in the document to be resolved now.
    ASSERT_TRUE(Open("parts.qar"));
    // The first undo brings back the reader with itself as input. The second brings back the old
    // reference, which has to lead to f although parts was opened in between.
    early->Undo();
    EXPECT_EQ(Inputs(early), "reader");
    early->Undo();
    EXPECT_EQ(Inputs(early), "f");
}

TEST_F(DocumentReferences, ByFileLeadIntoACopyOnlyWhenItIsSavedThere)
{
    SaveBothWaysToName();
    // The copy has a feature with the same UUID, but parts.qar itself isn't opened yet.
    std::filesystem::copy(folder / "parts.qar", folder / "copy.qar");
    QarDocument *late = Open("late.qar"), *early = Open("early.qar"), *copy = Open("copy.qar");
    EXPECT_EQ(Inputs(early), "f") << "any document with the feature will do";
    // This reference names parts.qar, so the same feature in copy.qar isn't enough.
    EXPECT_EQ(Inputs(late), "-");
    const QarISpecObject_var reader = Find(late, "reader");
    // Set by hand, so that the check below shows that resolving the reference made the reader out
    // of date.
    reader->SetUpToDate(1);
    // From here on the open copy is parts.qar, and the reference by file finds its feature in it.
    Save(copy, "parts.qar");
    EXPECT_EQ(Inputs(late), "f");
    EXPECT_FALSE(reader->IsUpToDate());
    QarDocumentServices::Remove(copy);
    ASSERT_TRUE(Open("copy.qar"));
    // Now early fails too. Its feature was last in the document of parts.qar, so it no longer
    // takes the one in copy.qar.
    EXPECT_EQ(Inputs(late) + Inputs(early), "--");
    ASSERT_TRUE(Open("parts.qar"));
    EXPECT_EQ(Inputs(late) + Inputs(early), "ff");
}

TEST_F(DocumentReferences, NeverStayEmptyWhileTheirObjectIsThere)
{
    std::mt19937 random;
    const auto below = [&](std::size_t end) { return random() % end; };
    const char* names[] = {"a.qar", "b.qar", "c.qar"};
    // This is the session's own list, so it follows the opening and closing below.
    const auto& documents = QarSession::GetPtrSession()->Documents();
    const auto anyName = [&] { return names[below(std::size(names))]; };
    const auto anyDocument = [&]() -> QarDocument* { return documents[below(documents.size())]; };
    const auto isOpen = [&](const char* name) {
        return std::ranges::any_of(documents, [&](const auto& open) { return open->Absent().Path() == Path(name); });
    };
    // Looks for the object that an empty reference means. If the reference knows a file, only an
    // open document with that path counts; otherwise each open document does.
    const auto isThere = [&](const QarSpecObject& target) {
        const QarUnicodeString path = target.AbsentFrom() ? target.AbsentFrom()->Path() : "";
        const QarUuid uuid = *const_cast<QarSpecObject&>(target).GetUuid();
        bool isFound = false;
        for (const QarVar<QarDocument>& open : documents)
            if (!path.GetLengthInChar() || open->Absent().Path() == path)
                open->Containers().front()->ForEach(
                    [&](QarSpecObject& feature) { isFound |= *feature.GetUuid() == uuid; });
        return isFound;
    };
    const auto change = [&] {
        // Keeps at least two documents open. Undo starts after the reader is made, so undoing
        // can't take it away, and since only features named "f" are removed, the search for
        // "reader" finds one in each document.
        if (documents.size() < 2) MakeReader({})->EnableUndo(1);
        QarDocument* document = anyDocument();
        const QarISpecObject_var reader = Find(document, "reader"),
                                 input = below(2) ? Make(anyDocument(), "f") : Find(anyDocument(), "f");
        const char* name = anyName();
        switch (below(7)) {
        case 0:
            // May be refused because another open document has the file, which is one of the
            // situations to pass through.
            QarDocumentServices::SaveAs(document, Path(name));
            break;
        case 1:
            if (QarDocument* opened = Open(name)) opened->EnableUndo(1);
            break;
        case 2:
            QarDocumentServices::Remove(document);
            break;
        case 3:
            // Copies one file over another, so that two files hold features with the same UUIDs.
            // The file of an open document isn't overwritten.
            if (const char* other = anyName();
                !isOpen(name) && std::filesystem::exists(folder / other) && other != name)
                std::filesystem::copy_file(folder / other, folder / name,
                                           std::filesystem::copy_options::overwrite_existing);
            break;
        case 4:
            if (input) input->Remove(input);
            break;
        case 5:
            // Closes the step first, so the changes made since the last one are undone as a step
            // of their own.
            document->CloseUndoStep();
            document->Undo();
            break;
        default:
            QarISpecAttrAccess_var(reader)->SetSpecObject(Key(reader, "inputs"), input, static_cast<int>(below(3)));
        }
    };
    ForEachSeed({20, 100}, {1000, 200}, [&](unsigned seed, int steps) {
        random.seed(seed);
        for (int step = 0; step < steps; ++step) {
            change();
            // The rule after each step: a reference may be empty only while no open document that
            // it could mean has its feature.
            for (const QarVar<QarDocument>& open : documents)
                for (const QarSpecObject::Attribute& attribute : open->Names().Find("reader").front()->OwnAttributes())
                    attribute.value.ForEachFeature(
                        [&](const QarSpecObject& target) { ASSERT_FALSE(target.IsNull() && isThere(target)) << step; });
        }
        // Closes the documents and deletes their files, so a seed gives the same run whether or
        // not others ran before it.
        CloseAll();
        for (const char* name : names) std::filesystem::remove(folder / name);
    });
}

TEST_F(DocumentReferences, MarkWhatReadsAChangedDocument)
{
    QarDocument* parts = QarDocumentServices::New("QarPart");
    const QarISpecObject_var f = Make(parts, "f");
    QarDocument* document = MakeReader({f});
    // Both are up to date when they are saved, so what the checks find later comes from the change
    // to f.
    parts->Update();
    document->Update();
    Save(parts, "b.qar");
    Save(document, "a.qar");
    QarDocumentServices::Remove(document);
    // Happens while the reader's document is closed, so opening it has to notice that the input
    // has changed since.
    f->SetUpToDate(0);
    document = Open("a.qar");
    EXPECT_FALSE(Find(document, "reader")->IsUpToDate());

    Save(parts, "b.qar");
    QarDocumentServices::Remove(parts);
    // Updating works without the other document and makes the reader up to date, although its
    // input doesn't resolve.
    document->Update();
    EXPECT_TRUE(Find(document, "reader")->IsUpToDate());
    // The input comes back with the document, so the reader has to be marked again without being
    // opened itself.
    Open("b.qar");
    EXPECT_FALSE(Find(document, "reader")->IsUpToDate());
}
