#pragma once

// Signs of ASCII, whatever the locale. That is enough for numbers, names of variables and columns, and words of a
// language. Also for those of 8 bits.
constexpr bool QarIsDigit(char16_t sign) { return sign >= u'0' && sign <= u'9'; }
constexpr bool QarIsLetter(char16_t sign) { return (sign >= u'a' && sign <= u'z') || (sign >= u'A' && sign <= u'Z'); }
// Letters, digits and "_".
constexpr bool QarIsOfName(char16_t sign) { return QarIsLetter(sign) || QarIsDigit(sign) || sign == u'_'; }
// That of a capital letter, anything else as it is.
constexpr char16_t QarSmallLetter(char16_t sign) { return sign >= u'A' && sign <= u'Z' ? sign + (u'a' - u'A') : sign; }
