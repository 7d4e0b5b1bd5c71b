#pragma once

// That of a capital letter, anything else as it is. Only for ASCII, which is enough where a text is compared with words
// of a language or names of members, and needs no copy of it.
constexpr char16_t QarSmallLetter(char16_t unit) { return unit >= u'A' && unit <= u'Z' ? unit + (u'a' - u'A') : unit; }
