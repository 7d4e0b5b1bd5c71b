#pragma once

#include "QarIZebNaming.h"

// What the user may do with a knowledge object, stored as one number under "Rrights": 20 when it is hidden, plus 10
// when it is constant, plus the access mode. Each part counts once; what is left beyond them belongs to the mode.
struct QarZebRights {
    QarZeb::Boolean isHidden = QarZeb::False, isConstant = QarZeb::False;
    QarIZebNaming::UserAccessMode mode = QarIZebNaming::AccessFull;

    static QarZebRights FromNumber(int number)
    {
        QarZebRights rights;
        rights.isHidden = TakePart(number, hiddenPart);
        rights.isConstant = TakePart(number, constantPart);
        if (number >= 0) rights.mode = static_cast<QarIZebNaming::UserAccessMode>(number);
        return rights;
    }
    int Number() const { return hiddenPart * isHidden + constantPart * isConstant + mode; }

    friend bool operator==(const QarZebRights&, const QarZebRights&) = default;

  private:
    static constexpr int hiddenPart = 20, constantPart = 10;

    static bool TakePart(int& number, int part)
    {
        const bool isThere = number >= part;
        if (isThere) number -= part;
        return isThere;
    }
};
