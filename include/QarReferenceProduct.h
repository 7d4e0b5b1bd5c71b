#pragma once

#include "QarosProduct.h"

// Where the attributes and events of an object are: for an instance of a product on the product, else on the object.
inline QarBaseUnknown_var QarReferenceProduct(const QarBaseUnknown_var& object)
{
    const QarosProduct_var product = object;
    QarosProduct* reference = nullptr;
    if (!product || FAILED(product->get_ReferenceProduct(reference)) || !reference) return object;
    return QarTake(reference);
}
