#include "QarosProductStructure.h"

#include "QarosNameOf.h"
#include "QarosProducts.h"
#include "QarosPublications.h"
#include "any.h"

#include <algorithm>

namespace
{
template <class Item, class Collection>
std::vector<QarVar<Item>> ItemsOf(const QarVar<Collection>& collection)
{
    std::vector<QarVar<Item>> items;
    int count = 0;
    if (!collection || FAILED(collection->get_Count(count))) return items;
    for (int i = 1; i <= count; ++i) {
        QarBaseDispatch* item = nullptr;
        collection->Item(*any(i), item);
        if (const QarVar<Item> found = QarTake(item)) items.push_back(found);
    }
    return items;
}

template <class Item>
QarVar<Item> Named(const std::vector<QarVar<Item>>& items, const QarUnicodeString& name)
{
    const auto found = std::ranges::find(items, name, QarosNameOf<Item>);
    return found == items.end() ? QarVar<Item>() : *found;
}
} // namespace

std::vector<QarosProduct_var> QarosProductsOf(const QarosProduct_var& product)
{
    QarosProducts* products = nullptr;
    product->get_Products(products);
    return ItemsOf<QarosProduct>(QarTake(products));
}

std::vector<QarosPublication_var> QarosPublicationsOf(const QarosProduct_var& product)
{
    QarosPublications* publications = nullptr;
    product->get_Publications(publications);
    return ItemsOf<QarosPublication>(QarTake(publications));
}

QarosProduct_var QarosProductAbove(const QarosProduct_var& product)
{
    QarBaseDispatch *place = nullptr, *owner = nullptr;
    product->get_Parent(place);
    const QarosProducts_var products = QarTake(place);
    if (products) products->get_Parent(owner);
    return QarTake(owner);
}

QarosProduct_var QarosFindProduct(const QarosProduct_var& product, const QarUnicodeString& name)
{
    return Named(QarosProductsOf(product), name);
}

QarosPublication_var QarosFindPublication(const QarosProduct_var& product, const QarUnicodeString& name)
{
    return Named(QarosPublicationsOf(product), name);
}
