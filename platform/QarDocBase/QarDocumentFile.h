#pragma once

#include "QarUnicodeString.h"

#include <initializer_list>
#include <string>

// The file of a document: a text in UTF-8, a line for each feature and for each of its attributes that has another
// value than at first. The last line is the XXH64 of all before it.
//
//     QarDocument 1              format and version
//     QarPart 0                  kind of document, number of its root feature
//     startup MechanicalPart     the start-ups in use, numbered from 0
//     startup RelationExpFct
//     attribute 25 26 0 comp     the attributes in use, numbered from 0: kind, kind of entries, quality (-1: this
//     attribute 18 0 0 comment   feature has none, although its start-up has) and name
//     container 2 QarPrtCont     its name, and how many features follow
//     *0 1 17 52c1…              start-up, whether up to date, stamp, and the UUID, unless it counts on from the last
//     0 +1                       attribute and value
//     *1 0 3
//     .Name                      own name; ":" display name, "^" what it was copied from, "%" a property
//     1 two\nlines
//     8d0c1f2ab34c5d6e
//
// An attribute without value is a number alone. Entries of a list are separated by tabs. A feature is given by its
// number in the file, with "+" where it becomes a child; "-" is none, and "~" one that was deleted.
class QarDocumentFile
{
  public:
    static constexpr int version = 1;

    // All but the last line. Raises an error with a text for the user, like the next one.
    static std::string Read(const std::string& path);
    // The former file stays until the new one is safely on the disk.
    static void Write(const std::string& path, std::string text);

    // An error with a text from the layer's catalog.
    [[noreturn]] static void Fail(const char* key, std::initializer_list<QarUnicodeString> parameters = {});
};
