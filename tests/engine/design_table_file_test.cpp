#include "KnownDocument.h"
#include "QarFiles.h"
#include "QarIDesignTable.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSheet.h"
#include "TestFolder.h"

#include <fstream>
#include <gtest/gtest.h>

namespace
{
class DesignTableFile : public testing::Test, protected TestFolder
{
  protected:
    QarIDesignTable_var Create(const char* name, int inModel = 0)
    {
        const QarIZebRelationFactory_var factory = document.Get().Containers().front();
        const QarIDesignTable_var table =
            factory->CreateDesignTable("", "Sizes", *name ? Path(name) : QarUnicodeString(), 1, inModel);
        if (table) document.Get().GetLiteralsRoot()->Append(table);
        return table;
    }

    KnownDocument document;
};

TEST_F(DesignTableFile, TablesAreMadeWithAndWithoutSheet)
{
    EXPECT_FALSE(Create("")->Sheet());
    const QarIDesignTable_var stored = Create("", 1);
    EXPECT_EQ(stored->Sheet()->GetSourceFormat(), QarIZebSheet::ModelFormat);
    EXPECT_EQ(QarISpecObject_var(stored)->GetDisplayName(), "Design table.2");
    EXPECT_FALSE(Create("folder that is missing/sizes.txt"));
    EXPECT_EQ(document.Relations().Size(), 2);
}
} // namespace
