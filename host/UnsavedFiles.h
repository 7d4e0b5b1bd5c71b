#pragma once

#include "QarUnicodeString.h"

// What was changed in sessions that ended before anybody could save it is in files of their own, which stay until the
// user deletes them: box.qar.unsaved, box.qar.unsaved-2 and so on are beside box.qar. One of them that is opened has
// the others as its own.

// Where the next one goes, if the name is free. The document is named as the user does it, here and below.
QarUnicodeString PlaceForUnsaved(const QarUnicodeString& document);
// Which ones there are, and how to open them.
void TellOfUnsaved(const QarUnicodeString& document);
