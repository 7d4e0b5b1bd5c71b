#pragma once

#include <string>

// All that qareval reads from standard input. A failure isn't the end: it throws a std::system_error that tells why,
// and a text in UTF-16 another std::runtime_error.
class StandardInput
{
  public:
    // The next line, without its end. False when there is none; a terminal may go on after that. Throws std::bad_alloc
    // for a line that the memory can't hold, and leaves it out.
    static bool ReadLine(std::string& line);
    static std::string ReadAll();
    static bool HasFailed();
};
