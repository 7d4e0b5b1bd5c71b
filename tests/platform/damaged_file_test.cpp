/*
 * Damages saved documents in several ways and checks that opening them either fails with an error
 * or gives a document that can be used. The fixture saves a sample document to a.qar and keeps its
 * content as text. The first test changes the bytes of the whole file; the later ones change the
 * content and pass it to Try, which writes a well-formed file around it and hands over to TryFile
 * to open, use, save and close the document. The last test kills a process while it saves and
 * checks what is left on the disk.
 */
#include "KilledProcess.h"
#include "QarDocumentFile.h"
#include "QarDocumentServices.h"
#include "QarError.h"
#include "QarISpecAttribute.h"
#include "QarIZebInst.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"
#include "QarStartUps.h"
#include "RandomSeries.h"
#include "TestFolder.h"

#include <fstream>
#include <iterator>
#include <random>

namespace
{
class DamagedFile : public testing::Test, protected TestFolder
{
  protected:
    // A document with what files may hold: children, references, copies, lists, texts, numbers and parameters.
    static QarDocument* Make(int number, const std::string& text = "a\\b")
    {
        QarDocument* document = QarDocumentServices::New("QarPart");
        const auto make = [&](const char* startUp, const char* name) {
            return QarStartUps::Find(startUp)->Instanciate(name, document->Containers().front());
        };
        // The file counts the features in this order: set is 1, formula 2, program 3, part 4 and
        // its copy 5. The cases below that change "+4" or "^4" rely on it, so a feature made
        // earlier would shift their numbers.
        const QarISpecObject_var set = make("ParameterSet", "set"), formula = make("RelationExpFct", "formula"),
                                 program = make("Program", "program"), part = make("Literal", "part");
        const auto store = [](const QarISpecObject_var& owner, const char* attribute, const QarISpecObject_var& value) {
            const QarISpecAttrAccess_var access = owner;
            EXPECT_EQ(access->SetSpecObject(access->GetKey(attribute), value), S_OK);
        };
        store(set, "paramcomp", part);
        store(formula, "relexpr", program);
        store(formula, "relparamin", part);
        store(formula, "relparamout", set);
        part->Instanciate("copy", document->Containers().front());
        QarIZebParmFactory_var(document->Containers().front())->CreateLength("length", 0.02);
        const QarISpecAttrAccess_var access = part;
        access->SetReal(part->AddAttribute("real", TCReal)->GetKey(), 0.5);
        access->SetInteger(part->AddAttribute("number", TCInteger)->GetKey(), number);
        access->SetString(part->AddAttribute("texts", TCList, TCText)->GetKey(), text.c_str());
        return document;
    }
    static int GetNumber(QarDocument* document)
    {
        const QarISpecAttrAccess_var access = document->Names().Find("part").front();
        return access->GetInteger(access->GetKey("number"));
    }
    static void SetNumber(QarDocument* document, int number)
    {
        const QarISpecAttrAccess_var access = document->Names().Find("part").front();
        access->SetInteger(access->GetKey("number"), number);
    }

    // What it contains may be anything.
    std::string Try(const std::string& content) const
    {
        // Writing through QarDocumentFile completes the file around the changed content. Written
        // directly, the change would be refused as damage, and the content itself would not be put
        // to the test.
        QarDocumentFile::Write(path, content);
        return TryFile();
    }
    // Opens the file and uses the document. The error, or nothing.
    std::string TryFile() const
    {
        QarDocument* document = QarDocumentServices::Open(path.c_str());
        // The caller takes an empty string for success, so a refusal has to come with a message.
        if (!document) return QarTake(QarError::QarGetLastError(E_FAIL))->GetNLSMessage().CastToCharPtr();
        document->Update();
        QarListValQarBaseUnknown_var parameters;
        document->Containers().front()->ListMembers("QarIZebParm", parameters);
        for (const QarIZebParm_var parameter : parameters) {
            parameter->Show();
            parameter->Valuate(parameter->Value());
        }
        // The copy is saved before the root is removed, so b.qar holds the opened document, which
        // StampsGrowBeyondAnyNumber opens again.
        EXPECT_EQ(QarDocumentServices::SaveAs(document, other.c_str()), S_OK);
        document->EnableUndo(1);
        // Removing the root and undoing it takes the whole tree out and back, which leads through
        // the links between the features that were read.
        document->Root()->Remove(document->Root());
        document->Undo();
        QarDocumentServices::Remove(document);
        return "";
    }

    const std::string path = folder / "a.qar", other = folder / "b.qar";
    // The initializer uses path, so path has to stay declared before content. The 7 is the number
    // that the case " 7\n" and the killed saves start from.
    const std::string content = [this] {
        QarDocument* document = Make(7);
        EXPECT_EQ(QarDocumentServices::SaveAs(document, path.c_str()), S_OK);
        QarDocumentServices::Remove(document);
        return QarDocumentFile::Read(path).text;
    }();
};
} // namespace

TEST_F(DamagedFile, IsRefusedWhateverIsCutOrChanged)
{
    std::ifstream file(path, std::ios::binary);
    const std::string whole(std::istreambuf_iterator<char>(file), {});
    const auto isRefused = [&](const std::string& text) {
        // The temporary stream closes at the end of this statement, so the text is completely on
        // the disk before Open reads it.
        std::ofstream(path, std::ios::binary) << text;
        return !QarDocumentServices::Open(path.c_str());
    };
    for (std::size_t i = 0; i < whole.size(); i += AreTestsLong() ? 1 : 3) {
        EXPECT_TRUE(isRefused(whole.substr(0, i))) << "cut after " << i;
        std::string changed = whole;
        // Flips one bit, number i % 8, of byte i. With steps of 3 the bits are 0, 3, 6, 1, 4, 7,
        // 2, 5 and so on, so the short run reaches the eight positions too.
        changed[i] ^= 1 << i % 8;
        EXPECT_TRUE(isRefused(changed)) << "changed at " << i;
    }
    EXPECT_TRUE(isRefused(whole + "\n"));
    // The unchanged file has to open, or the refusals above would prove nothing. It stays open,
    // and the next line gets the same document once more to close it.
    EXPECT_FALSE(isRefused(whole));
    QarDocumentServices::Remove(QarDocumentServices::Open(path.c_str()));
}

TEST_F(DamagedFile, WithWrongContentIsRefusedOrHarmless)
{
    // An expected result is a part of the error message, or empty if the document opens. Some
    // values are refused for their range: 7777777777 doesn't fit an int, and 1e999 is beyond a
    // double. The text a\b is saved as a\005cb, so the shortened \005 lacks the last of its four
    // digits. With "+3" set claims program, which formula has already.
    const std::string refused = "doesn't fit together", harmless;
    const struct {
        const char *from, *to;
        std::string result;
    } cases[] = {
        {"", "", harmless},
        {"QarDocument 2", "QarDocument 3", "newer"},
        {"QarDocument", "SomeText", "no document"},
        {"QarPart 0", "QarPart 1", refused},
        {"QarPart 0", "QarPart -1", refused},
        {"QarPart 0", "QarPart 99999999999999", refused},
        {"QarPart", "QarThing", refused},
        {"startup Program", "startup Loop", refused},
        {"container 7", "container 6", refused},
        {"container 7", "container 8", refused},
        {"container 7", "container 2000000000", refused},
        {"QarPrtCont", "QarProdCont", refused},
        {"QarPrtCont", "Literal", refused},
        {"attribute 7 0", "attribute 7 7", harmless},
        {"attribute 7 0", "attribute 99 0", refused},
        {"attribute 28 0 0 number", "attribute 28 0 0 ~number", refused},
        {" 0.5", " 1e999", refused},
        {" 0.5", " half", refused},
        {" 7\n", " 7777777777\n", refused},
        {"\\005cb", "\\005", refused},
        {"+4", "+1", refused}, // its own father
        {"+4", "+3", refused}, // a child of two
        {"+4", "+99", refused},
        {"+4", "4", refused}, // a part that nobody has
        {"+4", "-", harmless},
        {"^4", "^5", harmless}, // a copy of itself
        {"^4", "^~", harmless},
    };
    for (const auto& [from, to, result] : cases) {
        std::string changed = content;
        const std::size_t place = changed.find(from);
        // Fails when the saved text no longer contains what the case replaces; otherwise the case
        // would pass or fail without a change.
        ASSERT_NE(place, changed.npos) << from << content;
        changed.replace(place, std::string_view(from).size(), to);
        const std::string error = Try(changed);
        // Both checks are needed: an empty result is found in whatever error there is, so only
        // this comparison notices a harmless case that is refused.
        EXPECT_EQ(error.empty(), result.empty()) << from << " -> " << to << ": " << error;
        EXPECT_NE(error.find(result), error.npos) << from << " -> " << to << ": " << error;
    }
    std::string twice = content;
    // Offset 6 is the space before the UUID, and 33 characters are that space and the 32 of the
    // UUID. They go to the end of the line above ".set".
    const std::string uuid = content.substr(content.find("*0 0 0 ") + 6, 33);
    twice.insert(twice.find("\n.set"), uuid);
    EXPECT_NE(Try(twice).find(refused), std::string::npos) << "two features with the same UUID";
}

TEST_F(DamagedFile, StampsGrowBeyondAnyNumber)
{
    for (const char* stamp : {"1073741823", "2147483647", "4294967295"}) {
        std::string changed = content;
        // Replaces the six characters "*0 0 0" and leaves the space before the UUID. The stamps
        // are the largest numbers of 30, 31 and 32 bits, so counting on from them would overflow.
        changed.replace(changed.find("*0 0 0 "), 6, std::string("*0 0 ") + stamp);
        EXPECT_EQ(Try(changed), "") << stamp;
        EXPECT_TRUE(QarDocumentServices::Open(other.c_str())) << "saved after " << stamp;
        QarDocumentServices::Remove(QarDocumentServices::Open(other.c_str()));
    }
}

TEST_F(DamagedFile, SurvivesRandomContent)
{
    const std::string pieces[] = {"0",  "-1", "1", "3", "2147483647", "-2147483648", "99999999999",
                                  "+",  "~",  "@", "-", "^",          "*",           "%1 a\n",
                                  "\n", "\t", " ", "#", "\\",         "\xFF"};
    ForEachSeed({30, 10}, {2000, 50}, [&](unsigned seed, int rounds) {
        std::mt19937 random(seed);
        const auto below = [&](std::size_t end) { return random() % end; };
        for (; rounds; --rounds) {
            std::string changed = content;
            // Starting at 0 to 3 and ending at 4 gives one to four changes. They shorten the text
            // by a few characters at most, so below never divides by zero.
            for (std::size_t i = below(4); i < 4; ++i) {
                const std::size_t place = below(changed.size());
                // Takes the rest of the line with its line end: from place 10 with the line end at
                // 25 these are 16 characters. Inserted elsewhere, they repeat features or
                // attributes, while the other branch replaces up to three characters by a piece.
                const std::string line = changed.substr(place, changed.find('\n', place) - place + 1);
                if (below(3) == 0)
                    changed.insert(below(changed.size()), line);
                else
                    changed.replace(place, below(4), pieces[below(std::size(pieces))]);
            }
            SCOPED_TRACE(changed);
            // The result doesn't matter, as both refusing and opening are right. A crash or a
            // failed check within TryFile is what counts.
            Try(changed);
            if (HasFailure()) return;
        }
    });
}

TEST_F(DamagedFile, NeverComesFromASaveThatIsKilled)
{
    std::mt19937 random(1);
    int saved = 7;
    for (int round = AreTestsLong() ? 1000 : 5; round > 0; --round) {
        QarDocument* document = nullptr;
        const auto save = [&] {
            // The document is made on the first call and then saved again and again with a higher
            // number, so the number in the file tells which save it comes from.
            if (!document) document = Make(saved, std::string(20000, 'a'));
            SetNumber(document, ++saved);
            return QarDocumentServices::SaveAs(document, path.c_str()) == S_OK;
        };
        ASSERT_NO_FATAL_FAILURE(KillWhileSaving(save, random() % 20000));
        document = QarDocumentServices::Open(path.c_str());
        ASSERT_TRUE(document);
        // The save runs on the killed process's own copies of document and saved, so saved still
        // has the value of the last round here. If 12 was finished and 13 was being written, the
        // file may hold either, but it must open and be newer than 7.
        EXPECT_GT(GetNumber(document), saved);
        saved = GetNumber(document);
        QarDocumentServices::Remove(document);
    }
}
