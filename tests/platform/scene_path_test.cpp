/*
 * Builds a path of document, root object and a plain leaf, and checks the walks in both
 * directions, the search by interface and the lookup by type name. Each walk has to be started by
 * its own Init call before elements are fetched.
 */
#include "QarDocumentServices.h"
#include "QarPathElement.h"

#include <gtest/gtest.h>

TEST(ScenePath, IsWalkedFromEitherEndAndSearchedFromTheLeaf)
{
    QarDocument* document = QarDocumentServices::New("QarPart");
    const QarBaseUnknown_var top = document, middle = document->Root(), leaf = QarMake<QarBaseUnknown>();
    QarPathElement path(top);
    path.AddChildElement(middle);
    path.AddChildElement(leaf);

    path.InitToLeafObject();
    // The empty object at the end of the list stands for the call after the last element, which
    // has to return null.
    for (const QarBaseUnknown_var& object : {leaf, middle, top, QarBaseUnknown_var()})
        EXPECT_TRUE(object == path.NextFatherElement());
    path.InitToTopObject();
    for (const QarBaseUnknown_var& object : {top, middle, leaf, QarBaseUnknown_var()})
        EXPECT_TRUE(object == path.NextChildElement());

    // The leaf doesn't answer to this interface, so the search goes up one step and stops at the
    // first object that does.
    EXPECT_TRUE(path.Search(IID_QarILinkableObject) == middle) << "the document answers, too, but lies above";
    EXPECT_TRUE(path.Search(IID_QarIDocRoots) == top);
    EXPECT_FALSE(path.Search(IID_QarIContainer));

    EXPECT_TRUE(path.FindElement("MechanicalPart") == middle);
    EXPECT_FALSE(path.FindElement("QarGraphicElementIntersection"));
    QarDocumentServices::Remove(document);
}
