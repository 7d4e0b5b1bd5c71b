/*
 * Checks where QarKnowledgeDirectoryServices looks for the knowledge folders and which of them it
 * makes. Roots come from the build path in the user's setting first, then from the variable
 * QarKnowledgePath. The fixture gives each test a folder on disk to build roots in and helpers to
 * set both sources. As the variable is read once, tests that give it a value stand behind
 * HasRunInOwnProcess and set it before they call a service.
 */
#include "EnvironmentVariable.h"
#include "OwnProcess.h"
#include "QarDuvErrorManager.h"
#include "QarIHuxLanguageSheetSettingAtt.h"
#include "QarKnowledgeDirectoryServices.h"
#include "TestFolder.h"

#include <cstdio>
#include <filesystem>
#include <gtest/gtest.h>
#include <set>

// The user's setting. The component is made by this name.
class QarHuxLanguageSheetSettingCtrl : public virtual QarIHuxLanguageSheetSettingAtt
{
    QAR_CLASS(QarHuxLanguageSheetSettingCtrl, QarBaseUnknown, QarIHuxLanguageSheetSettingAtt)
  public:
    HRESULT GetKnowledgeBuildPath(QarUnicodeString& path) override
    {
        path = buildPath;
        return S_OK;
    }

    // Static because the services make the component themselves, so a test has no object through
    // which it could set the path.
    static inline QarUnicodeString buildPath;
};

namespace
{
using Services = QarKnowledgeDirectoryServices;
using Paths = QarListValQarUnicodeString;
using Names = std::set<std::string>;

// What a complete root holds, relative to that root, so that it can be compared with FoldersBelow
// for any root.
const Names tree = {"workbench",
                    "knowledgeResources",
                    "knowledgeResources/automation",
                    "knowledgeResources/html",
                    "knowledgeResourcesCatalogs",
                    "knowledgeTypesCustom",
                    "knowledgeTypesVX"};

class KnowledgeFolders : public testing::Test, protected TestFolder
{
  protected:
    // The path is static and would give the next test a build path it didn't ask for.
    ~KnowledgeFolders() override { SetBuildPath(""); }

    // Before the first call: it is read once in the life of a process.
    void SetVariable(const QarUnicodeString& value) const { variable.Set(value.CastToCharPtr()); }
    static void SetBuildPath(const QarUnicodeString& path) { QarHuxLanguageSheetSettingCtrl::buildPath = path; }

    QarUnicodeString Make(const char* name) const
    {
        std::filesystem::create_directory(folder / name);
        return Path(name);
    }
    static Names FoldersBelow(const QarUnicodeString& root)
    {
        Names names;
        const std::filesystem::path path = root.CastToCharPtr();
        // A root that isn't there gives the empty set, just as an empty folder does, so a
        // comparison with Names() doesn't tell the two apart.
        if (std::filesystem::is_directory(path))
            for (const auto& entry : std::filesystem::recursive_directory_iterator(path))
                if (entry.is_directory()) names.insert(entry.path().lexically_relative(path));
        return names;
    }
    static int ErrorCount() { return QarDuvErrorManager::Instance()->ErrorCount("QarKnowledgeDirectoryServicesError"); }

    // Without a value at first, so that a variable from the user's own environment doesn't decide
    // a test.
    const EnvironmentVariable variable{"QarKnowledgePath", nullptr};
    const QarErrorScope errors{QarErrorScope::Forget};
};
} // namespace

TEST_F(KnowledgeFolders, LieBelowTheBuildPath)
{
    const EnvironmentVariable place("QAR_SITE", folder.c_str());
    // The variable inside the setting must be replaced by its value: the services answer with the
    // full path of "the site".
    SetBuildPath("$QAR_SITE/the site");
    const QarUnicodeString site = Path("the site");
    QarUnicodeString text;
    Paths roots;
    // The first number asks for existing roots only, the second for missing folders to be made.
    // With 1 and 0 the missing site is neither listed nor made.
    EXPECT_EQ(Services::GetListOfKnowledgePathes(roots, 1, 0), S_FALSE);
    EXPECT_EQ(roots, Paths());
    // Here the 1 has the whole tree made, which is why the same question as before now finds the
    // site.
    EXPECT_EQ(Services::GetContentOfQarKnowledgeBuildPathSetting(text, 1), S_OK);
    EXPECT_EQ(text, site);
    EXPECT_EQ(FoldersBelow(site), tree);
    EXPECT_EQ(Services::GetListOfKnowledgePathes(roots, 1, 0), S_OK);
    EXPECT_EQ(roots, Paths{site});
    EXPECT_EQ(Services::GetConcatenationOfKnowledgePathes(text), S_OK);
    EXPECT_EQ(text, site);

    const struct {
        HRESULT (*list)(Paths&, int existingOnly);
        const char* name;
    } cases[] = {
        {&Services::GetListOfKnowledgeResourcesPathes, "knowledgeResources"},
        {&Services::GetListOfKnowledgeResourcesCatalogsPathes, "knowledgeResourcesCatalogs"},
        {&Services::GetListOfKnowledgeTypesCustomPathes, "knowledgeTypesCustom"},
        {&Services::GetListOfKnowledgeTypesVXPathes, "knowledgeTypesVX"},
    };
    for (const auto& row : cases) {
        // The services join with a backslash even though the root is written with slashes, and
        // still find the folder on disk.
        const Paths expected{site + "\\" + row.name};
        // These lists replace what the caller had in them, unlike GetListOfKnowledgePathes, which
        // adds to it.
        Paths found{"former"};
        EXPECT_EQ(row.list(found, 1), S_OK) << row.name;
        EXPECT_EQ(found, expected) << row.name;
        std::filesystem::remove_all(folder / "the site" / row.name);
        // Once the folder is gone, 0 still lists where it would be, and only 1 leaves it out and
        // tells S_FALSE.
        EXPECT_EQ(row.list(found, 0), S_OK) << row.name;
        EXPECT_EQ(found, expected) << row.name;
        EXPECT_EQ(row.list(found, 1), S_FALSE) << row.name;
        EXPECT_EQ(found, Paths()) << row.name;
    }
    EXPECT_EQ(ErrorCount(), 0) << "beside a build path nobody misses the variable";
}

TEST_F(KnowledgeFolders, LieBelowTheRootsOfTheVariable)
{
    if (HasRunInOwnProcess()) return;
    const QarUnicodeString first = Path("first"), second = Make("second");
    // The two semicolons make an empty entry in the middle. It is kept as a root when all are
    // wanted, and drops out with the missing ones when only existing roots are.
    SetVariable(first + ";;" + second);
    const Paths all{first, "", second}, existing{second};
    Paths roots;
    EXPECT_EQ(Services::ParseQarKnowledgePathVariable(roots, 0), S_OK);
    EXPECT_EQ(roots, all);
    EXPECT_EQ(Services::ParseQarKnowledgePathVariable(roots, 1), S_FALSE);
    EXPECT_EQ(roots, existing);
    EXPECT_EQ(Services::GetContentOfQarKnowledgePathVariable(roots, 0, 0), S_FALSE);
    EXPECT_EQ(roots, all);
    EXPECT_EQ(FoldersBelow(first), Names());

    // The list tells what was there before the call: first is left out although its tree is made
    // meanwhile. Only the first root gets a tree; second, which exists, stays empty.
    EXPECT_EQ(Services::GetContentOfQarKnowledgePathVariable(roots, 1, 1), S_FALSE);
    EXPECT_EQ(roots, existing);
    EXPECT_EQ(FoldersBelow(first), tree);
    EXPECT_EQ(FoldersBelow(second), Names());
    // A single root with the folder is enough for S_OK; second has none and is simply left out.
    EXPECT_EQ(Services::GetListOfKnowledgeResourcesPathes(roots, 1), S_OK);
    EXPECT_EQ(roots, Paths{first + "\\knowledgeResources"});

    // Emptied because the next call adds to the list. That call also drops the empty entry, which
    // the joined text below keeps.
    roots.RemoveAll();
    EXPECT_EQ(Services::GetListOfKnowledgePathes(roots, 0, 0), S_FALSE);
    EXPECT_EQ(roots, (Paths{first, second}));

    SetVariable("/elsewhere"); // too late
    QarUnicodeString text;
    EXPECT_EQ(Services::GetConcatenationOfKnowledgePathes(text), S_OK);
    EXPECT_EQ(text, first + ";;" + second);
}

TEST_F(KnowledgeFolders, AreAllThereUntilOneIsMissing)
{
    if (HasRunInOwnProcess()) return;
    const QarUnicodeString first = Make("first"), second = Make("second");
    SetVariable(first + ";" + second);
    for (const int existingOnly : {0, 1}) {
        Paths roots;
        EXPECT_EQ(Services::GetContentOfQarKnowledgePathVariable(roots, existingOnly, 0), S_OK);
        EXPECT_EQ(roots, (Paths{first, second}));
    }
    // Removes only an empty folder. That works because the calls above have 0 as their last number
    // and so made nothing in it.
    std::filesystem::remove(second.CastToCharPtr());
    for (const int existingOnly : {0, 1}) {
        Paths roots;
        EXPECT_EQ(Services::GetContentOfQarKnowledgePathVariable(roots, existingOnly, 0), S_FALSE);
        EXPECT_EQ(roots, existingOnly ? Paths{first} : (Paths{first, second}));
    }
}

TEST_F(KnowledgeFolders, AreLookedForInTheBuildPathFirst)
{
    if (HasRunInOwnProcess()) return;
    // Only own is on disk at first, so the calls below have a missing root from either source.
    const QarUnicodeString site = Path("site"), own = Make("own"), missing = Path("missing");
    SetBuildPath(site);
    SetVariable(own + ";" + missing);
    QarUnicodeString text;
    EXPECT_EQ(Services::GetConcatenationOfKnowledgePathes(text), S_OK);
    EXPECT_EQ(text, site + ";" + own + ";" + missing);
    Paths roots{"former"};
    EXPECT_EQ(Services::GetListOfKnowledgePathes(roots, 0, 0), S_FALSE);
    // The former entry stays in front, then comes the build path and then the variable's roots in
    // their order.
    EXPECT_EQ(roots, (Paths{"former", site, own, missing}));
    roots.RemoveAll();
    // With a build path the tree is made there and not in a root of the variable. The new site is
    // listed at once, while missing is neither made nor listed.
    EXPECT_EQ(Services::GetListOfKnowledgePathes(roots, 1, 1), S_FALSE);
    EXPECT_EQ(roots, (Paths{site, own}));
    EXPECT_EQ(FoldersBelow(site), tree);
    EXPECT_EQ(FoldersBelow(own), Names());
}

// Needs the variable without a value, and that is read once in a process. It relies on the other
// tests setting it only behind HasRunInOwnProcess.
TEST_F(KnowledgeFolders, NeedABuildPathOrTheVariable)
{
    QarUnicodeString text = "former";
    // Asking for the variable alone fails quietly: the text keeps its former value and no error is
    // noted. It is the list of roots below that tells the user.
    EXPECT_EQ(Services::GetContentOfQarKnowledgePathVariable(text), E_FAIL);
    EXPECT_EQ(text, "former");
    EXPECT_EQ(ErrorCount(), 0);

    Paths roots;
    EXPECT_EQ(Services::GetListOfKnowledgePathes(roots, 0, 1), S_FALSE);
    EXPECT_EQ(roots, Paths());
    ASSERT_EQ(ErrorCount(), 1);
    const QarJUXError& error = *QarDuvErrorManager::Instance()->ErrorList("QarKnowledgeDirectoryServicesError")[0];
    EXPECT_EQ(error.GetSeverity(), QarJUXErrorSeverity::Error);
    EXPECT_GE(error.ToString().SearchSubString("variable QarKnowledgePath is empty"), 0) << "the text for the user";

    EXPECT_EQ(Services::GetListOfKnowledgeTypesVXPathes(roots, 0), S_FALSE);
    EXPECT_EQ(roots, Paths());
    EXPECT_EQ(Services::GetConcatenationOfKnowledgePathes(text), E_FAIL);
    EXPECT_EQ(Services::CreateKnowledgeTreeifNecessary(0), E_FAIL);
}

TEST_F(KnowledgeFolders, AreMadeAsFarAsTheDiskAllows)
{
    if (HasRunInOwnProcess()) return;
    SetVariable("");
    const QarUnicodeString site = Make("site");
    // Plain files where folders are needed: one as a root, the other in the place of one folder of
    // the tree.
    for (const char* file : {"file", "site/knowledgeTypesCustom"})
        std::fclose(std::fopen(Path(file).CastToCharPtr(), "w"));
    // Nobody can make a folder in /proc, whatever his rights.
    const struct {
        QarUnicodeString root;
        bool workbenchOnly;
        HRESULT status;
    } cases[] = {
        {Path("missing"), true, S_OK}, {site, true, S_OK},        {Path("file"), true, E_FAIL},
        {Path("file"), false, E_FAIL}, {"/proc", false, S_FALSE}, {"/proc/new", false, E_FAIL},
    };
    // A root that can't be made, or that is a file, gives E_FAIL. A root that exists but takes no
    // folders gives S_FALSE.
    for (const auto& row : cases) {
        SetBuildPath(row.root);
        EXPECT_EQ(Services::CreateKnowledgeTreeifNecessary(row.workbenchOnly), row.status) << row.root.CastToCharPtr();
    }
    // "missing" isn't here: with workbenchOnly a missing root gives S_OK without being made, while
    // the existing site got its workbench.
    EXPECT_EQ(FoldersBelow(folder.c_str()), (Names{"site", "site/workbench"}));

    QarUnicodeString path;
    // The build path is still "/proc/new" from the last row. On failure the path comes back empty.
    EXPECT_EQ(Services::GetContentOfQarKnowledgeBuildPathSetting(path, 1), E_FAIL);
    EXPECT_EQ(path, "");
    SetBuildPath(site);
    // The plain file blocks one folder, which costs S_OK but not the path, nor the other folders
    // of the tree.
    EXPECT_EQ(Services::GetContentOfQarKnowledgeBuildPathSetting(path, 1), S_FALSE);
    EXPECT_EQ(path, site);
    Names others = tree;
    others.erase("knowledgeTypesCustom");
    EXPECT_EQ(FoldersBelow(site), others);
    EXPECT_EQ(ErrorCount(), 0);
}

class MalformedKnowledgePath : public KnowledgeFolders, public testing::WithParamInterface<const char*>
{
};
// A semicolon at the start, at the end and alone. Between two roots it was accepted above as an
// empty entry.
INSTANTIATE_TEST_SUITE_P(, MalformedKnowledgePath, testing::Values(";/tmp", "/tmp;", ";"));

TEST_P(MalformedKnowledgePath, IsRefusedAsAWhole)
{
    if (HasRunInOwnProcess()) return;
    SetVariable(GetParam());
    // The former entry must go as well, and the valid "/tmp" of the first two values isn't handed
    // out either.
    Paths roots{"former"};
    EXPECT_EQ(Services::ParseQarKnowledgePathVariable(roots, 0), E_FAIL);
    EXPECT_EQ(roots, Paths());
    EXPECT_EQ(Services::GetContentOfQarKnowledgePathVariable(roots, 0, 0), E_FAIL);
    const QarUnicodeString site = Make("site");
    SetBuildPath(site);
    EXPECT_EQ(Services::GetListOfKnowledgePathes(roots, 1, 0), E_FAIL);
    // The build path is listed although the status is E_FAIL, so a failure doesn't mean an empty
    // list here.
    EXPECT_EQ(roots, Paths{site});
    EXPECT_EQ(Services::GetListOfKnowledgeResourcesPathes(roots, 0), E_FAIL);
    EXPECT_EQ(roots, Paths());
}
