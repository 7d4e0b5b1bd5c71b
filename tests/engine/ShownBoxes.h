#pragma once

#include "QarUserHandler.h"

// What the user sees while it lives, who agrees to everything.
class ShownBoxes : public QarUserHandler
{
  public:
    ShownBoxes() { QarUserHandler::Set(this); }
    ~ShownBoxes() override { QarUserHandler::Set(nullptr); }

    int Show(const QarShown& box) override
    {
        text += box.kind + "|" + box.title + "|" + box.text;
        return Yes;
    }

    QarUnicodeString text;
};
