#include "EnvironmentVariable.h"
#include "QarJuxServices.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

// Only the name of the interface is asked.
namespace Search
{
QAR_INTERFACE(QarISearchInformation);
class QarISearchInformation : public virtual QarBaseUnknown
{
};

class TestWheelSearch : public virtual QarISearchInformation
{
    QAR_CLASS(TestWheelSearch, QarBaseUnknown, QarISearchInformation)
};
class TestGearSearch : public virtual QarISearchInformation
{
    QAR_CLASS(TestGearSearch, QarBaseUnknown, QarISearchInformation)
};
} // namespace Search

namespace
{
class Package : public testing::Test, protected TestFolder
{
  protected:
    Package()
    {
        for (const auto& path : {first, second}) std::filesystem::create_directory(path);
        catalogs.Set((first.string() + ";/nowhere;" + second.string()).c_str());
    }

    static void Write(const std::filesystem::path& file, const char* text) { std::ofstream(file) << text; }
    static std::string Join(const QarListValQarUnicodeString& packages)
    {
        std::string text;
        for (const QarUnicodeString& package : packages) text += package.CastToCharPtr() + std::string(" ");
        return text;
    }

    const EnvironmentVariable catalogs{"QarMsgCatalogPath", nullptr};
    const std::filesystem::path first = folder / "first", second = folder / "second";
};
} // namespace

TEST_F(Package, IsThereWhenItsFileNamesAnImplementation)
{
    const char* isThere = "PackageImplementation = \"QarWheels\"\n";
    for (const char* file : {"QarPackageWheels.QarRsc", "QarPackageGears.QarRsc", "Bolts.QarRsc", "QarPackageNuts.txt",
                             "OldQarPackagePins.QarRsc", ".QarRsc"})
        Write(first / file, isThere);
    Write(first / "QarPackagePlanned.QarRsc", "PackageImplementation = \"\"\n");
    Write(first / "QarPackageAxles.QarRsc", "Title = \"only the second folder implements it\"\n");
    for (const char* file : {"QarPackageGears.QarRsc", "QarPackageAxles.QarRsc"}) Write(second / file, isThere);
    EXPECT_EQ(Join(QarJuxServices::GetAllPackages()), "Gears Wheels Axles ");

    catalogs.Set(nullptr);
    EXPECT_EQ(Join(QarJuxServices::GetAllPackages()), "");
}

TEST_F(Package, IsDeclaredByClassesThatSearch)
{
    Write(second / "TestWheelSearch.QarRsc", "Search.Package.1 = \"Wheels\"\n"
                                             "Search.Package.2 = \"Common\"\n"
                                             "Search.Package.4 = \"behind a gap\"\n");
    Write(first / "TestGearSearch.QarRsc", "Search.Package.1 = \"Common\"\n"
                                           "Search.Package.2 = \"Gears\"\n");
    EXPECT_EQ(Join(QarJuxServices::GetTypePackages()), "Wheels Common Gears ");
}
