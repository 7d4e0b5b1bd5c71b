#pragma once

#include "QarUnicodeString.h"

#include <initializer_list>

class QarCatalog;

// A text of a catalog with places for parameters: {1} is the first.
class QarMessage
{
  public:
    QarMessage() = default;
    explicit QarMessage(const QarUnicodeString& text) : text_(text) {}

    // The highest number in the text.
    int GetNbParameters() const;
    // Braces inside a parameter are text. Missing parameters are empty, surplus ones ignored. Count -1 reads as many as
    // the text names.
    QarUnicodeString BuildMessage(const QarUnicodeString* parameters = nullptr, int count = -1) const;

  private:
    QarUnicodeString text_;
};

// A catalog of messages for the user.
class QarMsgCatalog
{
  public:
    // 0 when it can't be loaded; all messages are then empty.
    int LoadMsgCatalog(const QarString& name);
    // A missing key gives an empty message.
    QarMessage GetCatalogMsg(const QarString& key) const;

    // The default when catalog, key or text is missing.
    static QarUnicodeString BuildMessage(const QarString& catalog, const QarString& key,
                                         const QarUnicodeString* parameters, int count,
                                         const QarUnicodeString& defaultText);

  private:
    const QarCatalog* catalog_ = nullptr;
};

// The message with its parameters. Empty when catalog or key is missing.
QarUnicodeString QarGetNlsString(const QarString& catalog, const QarString& key,
                                 std::initializer_list<QarUnicodeString> parameters = {});
