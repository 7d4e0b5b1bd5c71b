#pragma once

#include "QarISpecAttrAccess.h"
#include "QarISpecObject.h"
#include "QarIZebNaming.h"
#include "QarIZebParm.h"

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

  private:
    static constexpr int hiddenPart = 20, constantPart = 10;

    static bool TakePart(int& number, int part)
    {
        const bool isThere = number >= part;
        if (isThere) number -= part;
        return isThere;
    }
};

// The number of a feature; one that stores none has the rights of a new object.
int QarZebReadRights(const QarISpecAttrAccess_var& feature);
// False when there is nothing to store, as the feature is like a new one.
bool QarZebWriteRights(const QarISpecObject_var& feature, int number);

// What each access mode of a knowledge object, from 0 on, is for a parameter.
inline constexpr QarIZebParm::UserAccessMode QarZebParameterModes[] = {
    QarIZebParm::ParmInvisible, QarIZebParm::ParmRead, QarIZebParm::ParmNormal, QarIZebParm::ParmUser};
