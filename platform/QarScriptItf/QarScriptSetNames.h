#pragma once

#include "QarScriptWords.h"

#include <map>
#include <set>

// Finds the names that each subroutine of a text sets or declares, before its statements are read: a variable goes
// before a function of the same name, also above the line that sets it.
class QarScriptSetNames
{
  public:
    struct Found {
        std::set<QarUnicodeString> names; // in small letters
        std::vector<bool> isHandedBack;   // of the arguments: whether the caller's variable takes what they have
    };

    // `headings`: where the names of the subroutines stand. `numbers`: their numbers by these.
    QarScriptSetNames(const std::vector<QarScriptWord>& words, const std::vector<std::size_t>& headings,
                      const std::map<QarUnicodeString, int>& numbers);

    std::vector<Found> Find();

  private:
    using Word = QarScriptWord;

    // A name that is a whole argument, with where it goes.
    struct Handed {
        QarUnicodeString name;
        int subroutine, argument;
    };
    struct Subroutine {
        std::size_t heading;
        std::vector<QarUnicodeString> arguments; // empty for those that give nothing back
        std::set<QarUnicodeString> names = {};

        bool Sets(int argument) const;
        std::vector<Handed> handed = {};
    };

    std::vector<QarUnicodeString> FindArguments(std::size_t heading) const;
    void FindSet(Subroutine& subroutine) const;
    void FindDeclared(Subroutine& subroutine, std::size_t position) const;
    void FindHanded(Subroutine& subroutine) const;
    void FollowHanded();

    const std::vector<Word>& words_;
    const std::map<QarUnicodeString, int>& numbers_;
    std::vector<Subroutine> subroutines_;
};
