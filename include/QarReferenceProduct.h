#pragma once

#include "QarosProduct.h"

// An instance of a product leaves its attributes and events to the product that it stands for, which this gives. Any
// other object stands for itself.
inline QarBaseUnknown_var QarReferenceProduct(const QarBaseUnknown_var& object)
{
    const QarosProduct_var product = object;
    QarosProduct* reference = nullptr;
    if (!product || FAILED(product->get_ReferenceProduct(reference)) || !reference) return object;
    return QarTake(reference);
}
