/*
 * Compares the signatures registered in the type dictionary with a text list, package by package.
 * Declared reads the list, Registered writes what the dictionary holds in the same notation, and
 * both keep the order, so a signature in another place is a difference, too. Only packages of the
 * list are looked up.
 */
#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarZebMethodDictionary.h"
#include "QarZebSignature.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>
#include <map>
#include <string>

namespace
{
using Vocabulary = std::map<std::string, std::string>; // lines by package

// vocabulary.txt says how it is written.
Vocabulary Declared()
{
    std::ifstream file(VOCABULARY);
    Vocabulary vocabulary;
    std::string package;
    for (std::string line; std::getline(file, line);) {
        if (line.empty() || line[0] == '#') continue;
        // A line without a space names the package of the lines below it. A package enters the map
        // with its first signature.
        if (line.find(' ') == line.npos)
            package = line;
        else
            vocabulary[package] += line + "\n";
    }
    return vocabulary;
}

std::string Line(const QarZebSignature& signature)
{
    constexpr const char* notations[] = {"", "function", "method", "operator", "printer", "attribute", "signature"};
    char start[20];
    // "function" with the context 0x0a becomes "function  0a ". Nine characters, a space, eight
    // hex digits for 32 bits, a space and the final zero just fill the 20.
    std::snprintf(start, sizeof start, "%-9s %02x ", notations[signature.Notation()],
                  signature.GetAllowedEditionContext());
    return start + std::string(signature.InternalShow().CastToCharPtr()) +
           (signature.IsUserVisible() ? "\n" : " (hidden)\n");
}

std::string Registered(const std::string& package)
{
    QarListValQarBaseUnknown_var signatures;
    QarGlobalFunctions::GetTypeDictionary()->ListSignatures(package.c_str(), signatures);
    std::string lines;
    for (const QarBaseUnknown_var& signature : signatures) lines += Line(*QarCast<QarZebSignature>(signature));
    return lines;
}
} // namespace

TEST(Vocabulary, IsWhatTheListSaysAndLoadsAgain)
{
    const Vocabulary declared = Declared();
    // A list that can't be read gives no package, and the loop below would then compare nothing.
    ASSERT_EQ(declared.size(), 13);
    QarZebMethodDictionary& dictionary = *QarZebMethodDictionary::GetMethodDictionary();
    int sizes[2];
    // The second Init meets a filled dictionary and must neither double nor lose a signature.
    for (int& size : sizes) {
        dictionary.Init(NULL_var);
        size = dictionary.Methods()->Size();
        for (const auto& [package, lines] : declared) EXPECT_EQ(Registered(package), lines) << package;
    }
    EXPECT_EQ(sizes[0], sizes[1]);
}
