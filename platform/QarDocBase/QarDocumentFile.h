#pragma once

#include "QarUnicodeString.h"

#include <initializer_list>
#include <string>

// The file of a document: a text in UTF-8, a line for each feature and for each of its attributes that has another
// value than at first. The last line is the XXH64 of all before it.
//
//     QarDocument 2                format and version
//     QarPart 0                    kind of document, number of its root feature
//     container 2 QarPrtCont       number of features, and name
//     startup MechanicalPart       first use of a start-up, which gets the next number from 0
//     attribute 25 26 0 parts      first use of an attribute: kind, kind of entries, quality and name
//     *0 1 17 52c18a0e…            a feature: start-up, whether up to date, stamp and UUID
//     0 +1                         attribute and value
//     startup Expression
//     attribute 18 0 0 body
//     *1 0 3                       without UUID: the one before, plus 1
//     .Name                        own name; ":" display name, "^" what it was copied from, "%" a property
//     1 two\nlines
//     document parts/frame.qar     another document, numbered from 0
//     8d0c1f2ab34c5d6e
//
// The name of a file, also of another document, is its path seen from the folder of this one, a tab, and its whole
// path. Format 1 had only the first for documents, and only the second for other files. An attribute without value is a
// number alone. Quality -1: the feature doesn't have it, although its start-up does. Entries of a list are separated by
// tabs. A feature is given by its number, with "+" where it becomes a child, as 0@52c18a0e… when it is in another
// document, and as @52c18a0e… when that has no file. "-" is none, and "~" one that was deleted.
class QarDocumentFile
{
  public:
    static constexpr int version = 2;
    // A property of outdated features that can't be brought up to date. Builds that don't know it try again.
    static constexpr const char* hasFailed = "HasFailed";

    struct Content {
        std::string text; // all but the last line
        std::string fingerprint;
    };
    // Raises an error with a text for the user, like Write.
    static Content Read(const std::string& path);
    // The former file stays until the new one is safely on the disk. Gives the new fingerprint.
    static std::string Write(const std::string& path, std::string text);
    // Into a new file with the rights of another one, unless that is empty. Where the name is taken, it gets a number
    // behind it, from 2 on.
    static void WriteNew(const std::string& path, std::string text, const std::string& source);
    // Whether a document begins there, perhaps a damaged one.
    static bool IsDocument(const std::string& path);
    static bool BeginsDocument(std::string_view text);
    // Raises an error where the path leads to a file of another kind. An empty one may become a document.
    static void RequireNoOtherKind(const std::string& path);
    // Differs for files of other content. Empty when there is nothing to read.
    static std::string Fingerprint(const std::string& path);

    // An error with a text from the layer's catalog.
    [[noreturn]] static void Fail(const char* key, std::initializer_list<QarUnicodeString> parameters = {});
};
