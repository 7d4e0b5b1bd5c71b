#include "StandardInput.h"

#include "QarIsUtf8.h"

#include <algorithm>
#include <cerrno>
#include <poll.h>
#include <string_view>
#include <system_error>
#include <unistd.h>
#include <utility>

namespace
{
std::string_view rest; // of what was read
bool hasBegun = false, hasFailed = false;
bool isBehindLastLine = false; // which has come without its end: the end of the input has been read

void WaitForMore()
{
    pollfd input{STDIN_FILENO, POLLIN, 0};
    poll(&input, 1, -1);
}

// Whether there is a rest. At the end there is none.
bool HasRest()
{
    static char buffer[1 << 16];

    while (rest.empty()) {
        const ssize_t length = read(STDIN_FILENO, buffer, sizeof buffer);
        if (length == 0) return false;
        if (length > 0) {
            rest = {buffer, static_cast<std::size_t>(length)};
            if (!std::exchange(hasBegun, true) && QarIsUtf16(rest))
                throw std::runtime_error("standard input is UTF-16: save it as UTF-8");
        } else if (errno == EAGAIN) { // another program has left the terminal or pipe so
            WaitForMore();
        } else if (errno != EINTR) {
            hasFailed = true;
            throw std::system_error(errno, std::generic_category(), "standard input can't be read");
        }
    }
    return true;
}

// Up to the end of the line or of the rest. Whether it is that of the line.
bool TakePiece(std::string_view& piece)
{
    const std::size_t end = std::min(rest.find('\n'), rest.size());
    const bool isLast = end < rest.size();
    piece = rest.substr(0, end);
    rest.remove_prefix(end + isLast);
    return isLast;
}
} // namespace

bool StandardInput::ReadLine(std::string& line)
{
    line.clear();
    if (std::exchange(isBehindLastLine, false)) return false;
    std::string_view piece;
    bool isWhole = false;
    try {
        while (!isWhole && HasRest()) {
            isWhole = TakePiece(piece);
            line += piece;
        }
    } catch (const std::bad_alloc&) {
        line = {};
        while (!isWhole && HasRest()) isWhole = TakePiece(piece);
        throw;
    }
    isBehindLastLine = !isWhole && !line.empty();
    return isWhole || isBehindLastLine;
}

std::string StandardInput::ReadAll()
{
    std::string text;
    while (HasRest()) text += std::exchange(rest, {});
    return text;
}

bool StandardInput::HasFailed() { return hasFailed; }
