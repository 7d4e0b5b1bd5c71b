/*
 * Makes a document of each of four types and walks from its first container, the root container,
 * to the publisher that the document names as well. A further container must not lead to a root.
 * The publisher then has to accept a child and to be of the feature type.
 */
#include "QarDocumentServices.h"
#include "QarIInstance.h"
#include "QarIParmPublisher.h"
#include "QarIType.h"
#include "QarParmDictionary.h"
#include "QarStartUps.h"

#include <gtest/gtest.h>

TEST(RootPublisher, EveryDocumentHasOneThatItsRootContainerLeadsTo)
{
    for (const char* type : {"QarPart", "QarProduct", "QarDrawing", "QarAnalysis"}) {
        QarDocument* document = QarDocumentServices::New(type);
        const QarIContainer_var container = document->Containers().front();
        const QarIContainer_var other = &document->AddContainer("QarProdCont");
        const QarILiteralsRoot_var root = container;
        ASSERT_TRUE(root) << type;
        EXPECT_FALSE(QarILiteralsRoot_var(other));

        const QarIParmPublisher_var publisher = root->GetLiteralsRoot();
        ASSERT_TRUE(publisher) << type;
        EXPECT_TRUE(publisher == document->GetLiteralsRoot());
        // The literal is made in the root container first and appended afterwards; its father is
        // then the publisher, not the container.
        const QarISpecObject_var child = QarStartUps::Find("Literal")->Instanciate("a", container);
        publisher->Append(child);
        EXPECT_TRUE(child->GetFather() == publisher);
        EXPECT_TRUE(QarTake(QarIInstance_var(publisher)->Type()) == QarParmDictionary::FeatureType);
        QarDocumentServices::Remove(document);
    }
}
