#pragma once

#include "QarListVal.h"
#include "QarUnicodeString.h"

// Finds and makes the folders in which a site keeps its knowledge resources. They lie below roots: first the build path
// of the user's settings, then the folders in QarKnowledgePath, which stand between ";" and none of which is at the
// start or the end of the text. The variable is read once in the life of the process.
//
// Answers are 0, 1 when something is missing or nothing was found, or E_FAIL.
class QarKnowledgeDirectoryServices
{
  public:
    // The variable as it is. An empty text comes back with an error that the user sees.
    static HRESULT GetContentOfQarKnowledgePathVariable(QarUnicodeString& text);
    // Its folders. `createTree` makes the standard folders when one of them exists.
    static HRESULT GetContentOfQarKnowledgePathVariable(QarListValQarUnicodeString& list, int existingOnly,
                                                        int createTree);
    static HRESULT ParseQarKnowledgePathVariable(QarListValQarUnicodeString& list, int existingOnly);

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

    // Makes the standard folders below the first root, or only that of the workbench, if the root can be written.
    static HRESULT CreateKnowledgeTreeifNecessary(unsigned char workbenchOnly);

    static QarUnicodeString GetSeparator() { return ";"; }
    static QarUnicodeString GetSlash() { return "\\"; }

  private:
    static HRESULT ParseConcatenation(const QarUnicodeString& text, QarListValQarUnicodeString& list);
};
