#pragma once

#include "QarITechnoLinkable.h"

QAR_INTERFACE(QarITechnoLinkableJuxRelToProd, QarITechnoLinkable);

// Leads from a relation to what the products below its own publish. Its protocol "JuxRelToProd" names one object: the
// relation's product, "Product".
class QarITechnoLinkableJuxRelToProd : public virtual QarITechnoLinkable
{
    QAR_INTERFACE_CLASS(QarITechnoLinkableJuxRelToProd)
};
