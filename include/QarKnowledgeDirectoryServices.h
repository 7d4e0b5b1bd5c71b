#pragma once

#include "QarListVal.h"
#include "QarUnicodeString.h"

// Finds and makes the folders in which a site keeps its knowledge resources. They lie below roots: first the build path
// of the user's settings, then the folders that the environment variable QarKnowledgePath names, with ";" between them.
// A variable that begins or ends with ";" is refused as a whole. It is read once in the life of the process.
//
// Answers are 0, 1 when something is missing or nothing was found, or E_FAIL.
class QarKnowledgeDirectoryServices
{
  public:
    // The variable as it is. When it is unset, `text` stays. E_FAIL when it is unset or empty; the user is told if that
    // leaves `text` empty.
    static HRESULT GetContentOfQarKnowledgePathVariable(QarUnicodeString& text);
    // Its folders. If one of them exists, `createTree` makes the standard folders below the first root.
    static HRESULT GetContentOfQarKnowledgePathVariable(QarListValQarUnicodeString& list, int existingOnly,
                                                        int createTree);
    // The same, but missing folders only count when they are left out.
    static HRESULT ParseQarKnowledgePathVariable(QarListValQarUnicodeString& list, int existingOnly);

    // As an absolute path. Empty when there is none, or when `createTree` can't make that folder.
    static HRESULT GetContentOfQarKnowledgeBuildPathSetting(QarUnicodeString& path, int createTree);

    // Both sources. Beside a build path the variable may be missing.

    static HRESULT GetConcatenationOfKnowledgePathes(QarUnicodeString& text);
    // Appends the roots.
    static HRESULT GetListOfKnowledgePathes(QarListValQarUnicodeString& list, int existingOnly, int createTree);

    // One folder below each root

    static HRESULT GetListOfKnowledgeResourcesPathes(QarListValQarUnicodeString& list, int existingOnly);
    static HRESULT GetListOfKnowledgeResourcesCatalogsPathes(QarListValQarUnicodeString& list, int existingOnly);
    static HRESULT GetListOfKnowledgeTypesCustomPathes(QarListValQarUnicodeString& list, int existingOnly);
    static HRESULT GetListOfKnowledgeTypesVXPathes(QarListValQarUnicodeString& list, int existingOnly);

    // Makes the first root, if it is missing, and the standard folders below it. `workbenchOnly` makes just that of the
    // workbench, and nothing, which is no failure, when the root is missing or can't be written.
    static HRESULT CreateKnowledgeTreeifNecessary(unsigned char workbenchOnly);

    static QarUnicodeString GetSeparator() { return ";"; }
    static QarUnicodeString GetSlash() { return "\\"; }

  private:
    static HRESULT ParseConcatenation(const QarUnicodeString& text, QarListValQarUnicodeString& list);
};
