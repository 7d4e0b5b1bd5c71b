#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarLine);
QAR_INTERFACE(QarCircle);
QAR_INTERFACE(QarPlane);

// Kinds of curves and surfaces. Objects are only asked whether they answer them.

class QarLine : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarLine)
};

class QarCircle : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarCircle)
};

class QarPlane : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarPlane)
};
