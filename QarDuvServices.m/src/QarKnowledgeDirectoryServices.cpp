/*
 * Works out the knowledge folders from two sources, the build path in the settings and the
 * variable QarKnowledgePath, with the build path first. The lists of resources, catalogs and types
 * are made by adding a folder name to each of these roots. Creating the folder tree uses the same
 * list of roots and works on the first one only. In most methods S_FALSE means that the result is
 * usable but something is missing or empty.
 */
#include "QarKnowledgeDirectoryServices.h"

#include "QarEnvironment.h"
#include "QarFiles.h"
#include "QarIHuxLanguageSheetSettingAtt.h"
#include "QarInstantiateComponent.h"
#include "QarKnowledgeDirectoryServicesError.h"
#include "QarMsgCatalog.h"

#include <optional>

namespace
{
constexpr const char* resources = "knowledgeResources";
constexpr const char* resourcesCatalogs = "knowledgeResourcesCatalogs";
constexpr const char* typesCustom = "knowledgeTypesCustom";
constexpr const char* typesVX = "knowledgeTypesVX";
constexpr const char* workbench = "workbench";

bool Exists(const QarUnicodeString& path) { return QarFileAccess(path, 0) == 0; }

QarUnicodeString Below(const QarUnicodeString& root, const char* folder)
{
    return root + QarKnowledgeDirectoryServices::GetSlash() + folder;
}

QarListValQarUnicodeString Existing(const QarListValQarUnicodeString& paths)
{
    QarListValQarUnicodeString existing;
    for (const QarUnicodeString& path : paths)
        if (Exists(path)) existing.Append(path);
    return existing;
}

// The value of QarKnowledgePath, if it is set.
const std::optional<QarUnicodeString>& Variable()
{
    // The environment is read once per process, so later changes to the variable have no effect.
    // Unset and set but empty stay distinct here; HasVariable treats them alike.
    static const auto value = [] {
        const char* text = QarGetEnv("QarKnowledgePath");
        return text ? std::optional<QarUnicodeString>(text) : std::nullopt;
    }();
    return value;
}

bool HasVariable() { return Variable() && Variable()->GetLengthInChar(); }

void ReportEmptyVariable()
{
    constexpr const char* key = "QarKnowledgePathVariableEmpty";
    const QarUnicodeString message = QarMsgCatalog::BuildMessage("QarKnowledgeDirectoryServicesErrors", key, nullptr, 0,
                                                                 "The variable QarKnowledgePathVariable is empty.");
    QarKnowledgeDirectoryServicesError(message, NULL_var, QarJUXErrorSeverity::Error, key, " ").Throw();
}
} // namespace

// The variable

HRESULT QarKnowledgeDirectoryServices::GetContentOfQarKnowledgePathVariable(QarUnicodeString& text)
{
    // The text passed in matters when the variable is unset: if it isn't empty, it stays and the
    // result is E_FAIL. An empty text ends in ReportEmptyVariable in either case.
    if (Variable()) text = *Variable();
    if (text.GetLengthInChar()) return Variable() ? S_OK : E_FAIL;
    ReportEmptyVariable();
    return E_FAIL;
}

// With ';' as separator, "a;b" gives "a" and "b", and "a;;b" has an empty entry in the middle. A
// separator at either end is an error and leaves the list empty.
HRESULT QarKnowledgeDirectoryServices::ParseConcatenation(const QarUnicodeString& text,
                                                          QarListValQarUnicodeString& list)
{
    const std::u16string_view units = text.Units();
    list.RemoveAll();
    if (units.empty()) return S_FALSE;
    if (units.front() == u';' || units.back() == u';') return E_FAIL;
    for (int start = 0, end = 0; end >= 0; start = end + 1) {
        // The last piece has no separator after it: end is then -1, the rest of the text is taken,
        // and the loop stops.
        end = text.SearchSubString(GetSeparator(), start);
        list.Append(text.SubString(start, end < 0 ? -1 : end - start));
    }
    return S_OK;
}

HRESULT QarKnowledgeDirectoryServices::GetContentOfQarKnowledgePathVariable(QarListValQarUnicodeString& list,
                                                                            int existingOnly, int createTree)
{
    if (FAILED(ParseQarKnowledgePathVariable(list, 0))) return E_FAIL;
    // Taken before the tree is created, so a folder made below doesn't join the list in this call,
    // and S_FALSE still tells that it was missing.
    const QarListValQarUnicodeString existing = Existing(list);
    const bool isMissingOne = existing.Size() < list.Size();
    // The tree is created only if at least one folder of the variable exists, and it goes below
    // the first of all roots, which is the build path if there is one.
    if (createTree && existing.Size()) CreateKnowledgeTreeifNecessary(0);
    if (existingOnly) list = existing;
    return isMissingOne ? S_FALSE : S_OK;
}

HRESULT QarKnowledgeDirectoryServices::ParseQarKnowledgePathVariable(QarListValQarUnicodeString& list, int existingOnly)
{
    QarUnicodeString text;
    list.RemoveAll();
    if (FAILED(GetContentOfQarKnowledgePathVariable(text)) || FAILED(ParseConcatenation(text, list))) return E_FAIL;
    const int size = list.Size();
    if (existingOnly) list = Existing(list);
    // The sizes differ only when existingOnly has dropped a folder.
    return list.Size() < size ? S_FALSE : S_OK;
}

// The build path

HRESULT QarKnowledgeDirectoryServices::GetContentOfQarKnowledgeBuildPathSetting(QarUnicodeString& path, int createTree)
{
    const auto settings = QarInstantiateComponent<QarIHuxLanguageSheetSettingAtt>("QarHuxLanguageSheetSettingCtrl");
    path = "";
    if (!settings) return E_FAIL;
    QarUnicodeString given;
    settings->GetKnowledgeBuildPath(given);
    if (QarGetRealPath(QarExpandString(given), path) != 0) return E_FAIL;
    if (!createTree) return S_OK;
    // CreateKnowledgeTreeifNecessary asks for the roots with createTree 0 and so comes back here
    // without creating anything; otherwise the two would call each other endlessly.
    const HRESULT status = CreateKnowledgeTreeifNecessary(0);
    // S_FALSE, for a tree with some folders missing, keeps the path. Callers such as
    // GetListOfKnowledgePathes tell from an empty path that there is none.
    if (FAILED(status)) path = "";
    return status;
}

// Both

HRESULT QarKnowledgeDirectoryServices::GetConcatenationOfKnowledgePathes(QarUnicodeString& text)
{
    if (FAILED(GetContentOfQarKnowledgeBuildPathSetting(text, 0))) return GetContentOfQarKnowledgePathVariable(text);
    // A build path B and a variable "x;y" give "B;x;y".
    if (HasVariable()) text += GetSeparator() + *Variable();
    return S_OK;
}

// Appends to the list without clearing it, so callers pass an empty one.
HRESULT QarKnowledgeDirectoryServices::GetListOfKnowledgePathes(QarListValQarUnicodeString& list, int existingOnly,
                                                                int createTree)
{
    QarUnicodeString buildPath;
    HRESULT status = GetContentOfQarKnowledgeBuildPathSetting(buildPath, createTree);
    const bool hasBuildPath = buildPath.GetLengthInChar();
    bool isMissingOne = status == S_FALSE;
    if (hasBuildPath && (!existingOnly || Exists(buildPath))) list.Append(buildPath);
    // Without a build path the variable is needed, so it is asked for even when unset or empty,
    // which leads to the error report.
    if (!hasBuildPath || HasVariable()) {
        QarListValQarUnicodeString roots;
        status = GetContentOfQarKnowledgePathVariable(roots, existingOnly, createTree);
        isMissingOne |= status == S_FALSE;
        for (const QarUnicodeString& root : roots)
            if (root.GetLengthInChar()) list.Append(root); // nothing between two separators is no folder
    }
    // An empty list gives S_FALSE even if reading the variable failed. With a build path in the
    // list, that failure is returned.
    return isMissingOne || !list.Size() ? S_FALSE : status;
}

// Folders below the roots
namespace
{
HRESULT ListBelowRoots(int existingRootsOnly, const char* folder, QarListValQarUnicodeString& list, int existingOnly)
{
    QarListValQarUnicodeString roots;
    list.RemoveAll();
    // S_FALSE is accepted, as missing roots don't prevent a list of the others.
    if (FAILED(QarKnowledgeDirectoryServices::GetListOfKnowledgePathes(roots, existingRootsOnly, 0))) return E_FAIL;
    for (const QarUnicodeString& root : roots) list.Append(Below(root, folder));
    if (existingOnly) list = Existing(list);
    return list.Size() ? S_OK : S_FALSE;
}
} // namespace

HRESULT QarKnowledgeDirectoryServices::GetListOfKnowledgeResourcesPathes(QarListValQarUnicodeString& list,
                                                                         int existingOnly)
{
    // Missing roots are dropped early here. The other lists pass 0 and rely on the filter at the
    // end, since no folder exists below a missing root.
    return ListBelowRoots(existingOnly, resources, list, existingOnly);
}

HRESULT QarKnowledgeDirectoryServices::GetListOfKnowledgeResourcesCatalogsPathes(QarListValQarUnicodeString& list,
                                                                                 int existingOnly)
{
    return ListBelowRoots(0, resourcesCatalogs, list, existingOnly);
}

HRESULT QarKnowledgeDirectoryServices::GetListOfKnowledgeTypesCustomPathes(QarListValQarUnicodeString& list,
                                                                           int existingOnly)
{
    return ListBelowRoots(0, typesCustom, list, existingOnly);
}

HRESULT QarKnowledgeDirectoryServices::GetListOfKnowledgeTypesVXPathes(QarListValQarUnicodeString& list,
                                                                       int existingOnly)
{
    return ListBelowRoots(0, typesVX, list, existingOnly);
}

// Returns E_FAIL without a root or when the root can't be made, and S_FALSE when only some of the
// folders below it failed.
HRESULT QarKnowledgeDirectoryServices::CreateKnowledgeTreeifNecessary(unsigned char workbenchOnly)
{
    constexpr int canBeWritten = 2;

    QarListValQarUnicodeString roots;
    GetListOfKnowledgePathes(roots, 0, 0);
    if (!roots.Size()) return E_FAIL;
    const QarUnicodeString& root = roots[1];
    if (workbenchOnly) {
        // A root that can't be written to is no error in this mode; nothing is created then.
        if (QarFileAccess(root, canBeWritten) != 0) return S_OK;
        return QarCreateDirectory(Below(root, workbench)) == 0 ? S_OK : E_FAIL;
    }
    if (QarCreateDirectory(root) != 0) return E_FAIL;
    const QarUnicodeString below = Below(root, resources);
    bool areAllThere = true;
    // The resources folder comes first because "automation" and "html" lie inside it. A failure
    // doesn't stop the loop, so the remaining folders are still tried.
    for (const QarUnicodeString& folder :
         {below, Below(root, workbench), Below(root, resourcesCatalogs), Below(root, typesCustom), Below(root, typesVX),
          Below(below, "automation"), Below(below, "html")})
        areAllThere &= QarCreateDirectory(folder) == 0;
    return areAllThere ? S_OK : S_FALSE;
}
