#pragma once

#include "QarosProduct.h"
#include "QarosPublication.h"

#include <vector>

// The children of a product, and what it publishes, in order.
std::vector<QarosProduct_var> QarosProductsOf(const QarosProduct_var& product);
std::vector<QarosPublication_var> QarosPublicationsOf(const QarosProduct_var& product);

// The product in which it lies; null at the top.
QarosProduct_var QarosProductAbove(const QarosProduct_var& product);

// Null when there is none of that name.
QarosProduct_var QarosFindProduct(const QarosProduct_var& product, const QarUnicodeString& name);
QarosPublication_var QarosFindPublication(const QarosProduct_var& product, const QarUnicodeString& name);
