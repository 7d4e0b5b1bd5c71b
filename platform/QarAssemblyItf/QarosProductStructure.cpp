/*
 * Walks an assembly through its automation interfaces, down to children and publications and up to
 * the product above. The public functions fetch a collection and hand it to templates that count
 * it, convert its items to the wanted interface and list or compare them. Failing calls aren't
 * reported: they look like an empty collection, a skipped item or a null product. The product
 * passed in must not be null, since it is used without a check.
 */
#include "QarosProductStructure.h"

#include "QarosNameOf.h"
#include "QarosProducts.h"
#include "QarosPublications.h"
#include "any.h"

namespace
{
template <class Collection>
int CountOf(const QarVar<Collection>& collection)
{
    // A missing collection counts as empty, so the loops below never call ItemAt, which doesn't
    // check, with a null one.
    int count = 0;
    return collection && SUCCEEDED(collection->get_Count(count)) ? count : 0;
}

template <class Item, class Collection>
QarVar<Item> ItemAt(const QarVar<Collection>& collection, int index)
{
    // Null beforehand, since the status of Item is ignored and only the pointer tells whether
    // there is one.
    QarBaseDispatch* item = nullptr;
    collection->Item(*any(index), item);
    return QarTake(item);
}

template <class Item, class Collection>
std::vector<QarVar<Item>> ItemsOf(const QarVar<Collection>& collection)
{
    std::vector<QarVar<Item>> items;
    for (int i = 1, count = CountOf(collection); i <= count; ++i)
        if (const QarVar<Item> item = ItemAt<Item>(collection, i)) items.push_back(item);
    return items;
}

template <class Item, class Collection>
QarVar<Item> FindIn(const QarVar<Collection>& collection, const QarUnicodeString& name)
{
    // When two items share the name, the one with the lower index is found.
    for (int i = 1, count = CountOf(collection); i <= count; ++i)
        if (const QarVar<Item> item = ItemAt<Item>(collection, i); item && QarosNameOf(item) == name) return item;
    return NULL_var;
}

QarosProducts_var ChildrenOf(const QarosProduct_var& product)
{
    QarosProducts* products = nullptr;
    product->get_Products(products);
    return QarTake(products);
}

QarosPublications_var PublishedBy(const QarosProduct_var& product)
{
    QarosPublications* publications = nullptr;
    product->get_Publications(publications);
    return QarTake(publications);
}
} // namespace

std::vector<QarosProduct_var> QarosProductsOf(const QarosProduct_var& product)
{
    return ItemsOf<QarosProduct>(ChildrenOf(product));
}

std::vector<QarosPublication_var> QarosPublicationsOf(const QarosProduct_var& product)
{
    return ItemsOf<QarosPublication>(PublishedBy(product));
}

QarosProduct_var QarosFindProduct(const QarosProduct_var& product, const QarUnicodeString& name)
{
    return FindIn<QarosProduct>(ChildrenOf(product), name);
}

QarosPublication_var QarosFindPublication(const QarosProduct_var& product, const QarUnicodeString& name)
{
    return FindIn<QarosPublication>(PublishedBy(product), name);
}

QarosProduct_var QarosProductAbove(const QarosProduct_var& product)
{
    QarBaseDispatch *place = nullptr, *owner = nullptr;
    product->get_Parent(place);
    // For a product that lies directly in a document this conversion gives null, so the owner
    // stays null, which marks the top.
    const QarosProducts_var products = QarTake(place);
    if (products) products->get_Parent(owner);
    return QarTake(owner);
}
