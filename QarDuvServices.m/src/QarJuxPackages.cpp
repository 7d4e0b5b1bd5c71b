/*
 * Collects package names from resource catalogs in two ways. One walks the folders of the message
 * catalog path and picks files by name and content. The other takes each class declared for search
 * information and reads the numbered package entries from the catalog of the same name.
 */
#include "QarEnvironment.h"
#include "QarFiles.h"
#include "QarJuxServices.h"
#include "QarMetaClass.h"
#include "QarPieces.h"
#include "QarRscCatalog.h"

#include <string_view>

namespace
{
constexpr std::u16string_view prefix = u"QarPackage", ending = u".QarRsc";

// Adds the package whose resource catalog the file is, if the catalog names an implementation.
void AppendPackage(const QarUnicodeString& folder, const QarUnicodeString& file, QarListValQarUnicodeString& packages)
{
    const std::u16string_view name = file.Units();
    if (!name.starts_with(prefix) || !name.ends_with(ending)) return;
    // For "QarPackageShape.QarRsc" the catalog is "QarPackageShape" and the package is "Shape".
    const QarUnicodeString catalog(name.substr(0, name.size() - ending.size()));
    QarUnicodeString implementation;
    QarRscCatalog::LoadRscCatalog(catalog.CastToCharPtr(), folder);
    QarRscCatalog::BuildResource(catalog.CastToCharPtr(), "PackageImplementation", implementation);
    const QarUnicodeString package(catalog.Units().substr(prefix.size()));
    // A catalog that lies in several folders gives its package only once.
    if (implementation.GetLengthInChar() && !packages.Locate(package)) packages.Append(package);
}
} // namespace

QarListValQarUnicodeString QarJuxServices::GetAllPackages()
{
    QarListValQarUnicodeString packages;
    for (const QarUnicodeString& folder : QarPieces(QarGetEnv("QarMsgCatalogPath"), ";")) {
        QarListValQarUnicodeString files;
        QarListFolder(folder, files);
        for (const QarUnicodeString& file : files) AppendPackage(folder, file, packages);
    }
    return packages;
}

QarListValQarUnicodeString QarJuxServices::GetTypePackages()
{
    QarListValQarUnicodeString packages;
    for (auto* declared = QarMetaClass::ListOfSupportedClass("QarISearchInformation"); declared;
         declared = declared->next)
        for (const QarUnicodeString& package : SetSIImplClass(declared->name)) packages.Append(package);
    // Several classes can name the same package, and the loop above appends without looking.
    packages.RemoveDuplicates();
    return packages;
}

QarListValQarUnicodeString QarJuxServices::SetSIImplClass(const QarString& catalog)
{
    QarListValQarUnicodeString packages;
    QarUnicodeString package;
    // The numbers start at 1 and must have no gap: with entries 1, 2 and 4, the loop stops at 3
    // and returns two packages.
    for (int i = 1; QarRscCatalog::BuildResource(catalog, ("Search.Package." + std::to_string(i)).c_str(), package);
         ++i)
        packages.Append(package);
    return packages;
}
