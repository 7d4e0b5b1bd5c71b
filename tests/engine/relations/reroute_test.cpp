/*
 * Turns formulas of one document from the parameters of a second document to those of its
 * revision. The fixture holds the user of the parameters, the old part and, once Revise has run,
 * the revision. A test builds the old part and a relation on it, revises, changes the revision and
 * reroutes. The last test covers the search by a path of uuids on its own.
 */
#include "QarDocumentServices.h"
#include "QarIUuid.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarUuidPathVisitor2.h"
#include "SumRelation.h"
#include "TestFolder.h"

#include <gtest/gtest.h>

namespace
{
// A part and its next revision, which another document uses.
class Rerouting : public testing::Test, protected TestFolder
{
  protected:
    // A test that removes a document itself leaves null in its pointer with std::exchange, or this
    // would remove the document twice.
    ~Rerouting() override
    {
        for (QarDocument* document : {user_, old_, revision_})
            if (document) QarDocumentServices::Remove(document);
    }

    // Saves the part, and opens a copy of the file.
    void Revise()
    {
        ASSERT_EQ(QarDocumentServices::SaveAs(old_, Path("old")), S_OK);
        // Copying the file gives the revision the saved content of the old part, which stays open
        // beside it.
        std::filesystem::copy_file(folder / "old", folder / "revision");
        revision_ = QarDocumentServices::Open(Path("revision"));
        ASSERT_TRUE(revision_);
    }
    QarIParmPublisher_var Set(const char* name)
    {
        const QarIZebRelationFactory_var factory = old_->Containers().front();
        const QarIParmPublisher_var set = factory->CreateParameterSet(name);
        old_->GetLiteralsRoot()->Append(set);
        return set;
    }
    QarIZebParm_var Length(const QarIParmPublisher_var& set, const char* name, double value)
    {
        const QarIZebParm_var length = MakeLength(*old_, name, value);
        set->Append(length);
        return length;
    }
    // Returns the first feature of that name, so a name has to be unique in the document; without
    // a match the result is null.
    static QarISpecObject_var Find(QarDocument& document, const char* name)
    {
        QarListValQarISpecObject_var all;
        document.GetLiteralsRoot()->GetAllChildren(nullptr, all);
        for (const QarISpecObject_var& feature : all)
            if (feature->GetDisplayName() == name) return feature;
        return NULL_var;
    }
    HRESULT Reroute(const QarIZebRelation_var& relation, QarDocument* from, QarDocument* to)
    {
        QarListValQarBaseUnknown_var relations{relation};
        QarListPtrQarIDocId before{from->GetDocId()}, after{to->GetDocId()};
        return QarJuxServices::RerouteFormulas(&relations, before, after);
    }

    QarDocument *old_ = QarDocumentServices::New("QarPart"), *user_ = QarDocumentServices::New("QarPart"),
                *revision_ = nullptr;
};
} // namespace

TEST_F(Rerouting, RelationsUseTheSameParametersOfTheRevision)
{
    const QarIParmPublisher_var outer = Set("Outer"), inner = Set("Inner");
    outer->Append(inner);
    // All four lengths start in Inner, which lies in Outer. The revision's length is taken if it
    // is still in Inner or has moved up to Outer, a set on the old path; it then counts 100. If it
    // lies in Other or was removed, the relation keeps the old length with its 1.
    const struct {
        const char *name, *placeInRevision;
        double value; // in the sum afterwards
    } cases[] = {
        {"stays", "Inner", 100}, {"moved up", "Outer", 100}, {"moved aside", "Other", 1}, {"gone", nullptr, 1}};
    Set("Other");
    const QarIZebRelation_var sum = MakeSum(*user_, "Sum", {}, MakeLength(*user_, "total", 0));
    for (const auto& row : cases) sum->Add(Length(inner, row.name, 1), QarIZebArg::In);
    const QarIZebParm_var own = MakeLength(*user_, "own", 7), total = (*sum->OutParameters())[1];
    sum->Add(own, QarIZebArg::In);
    sum->Add((*sum->InParameters())[1], QarIZebArg::In); // once more
    sum->Activate();
    Revise();
    for (const auto& row : cases) {
        const QarISpecObject_var length = Find(*revision_, row.name);
        QarIZebParm_var(length)->Valuate(100.0);
        if (row.placeInRevision)
            QarIParmPublisher_var(Find(*revision_, row.placeInRevision))->Append(length);
        else
            QarIParmPublisher_var(length->GetFather())->RemoveChild(length);
    }

    EXPECT_EQ(Reroute(sum, revision_, old_), S_OK) << "uses nothing of it";
    // Four lengths of 1, the own 7 and the first length once more: 4 + 7 + 1 = 12.
    EXPECT_EQ(ValueOf(total), 12);
    EXPECT_EQ(Reroute(sum, old_, revision_), S_OK);
    ASSERT_EQ(sum->InParameters()->Size(), 6);
    for (int i = 0; i < 4; ++i) EXPECT_EQ(ValueOf((*sum->InParameters())[i + 1]), cases[i].value) << cases[i].name;
    EXPECT_EQ((*sum->InParameters())[5], own);
    // 100 + 100 + 1 + 1 + 7 + 100: the input that was added twice is rerouted at both places.
    EXPECT_EQ(ValueOf(total), 309);
    QarDocumentServices::Remove(std::exchange(old_, nullptr));
    EXPECT_EQ(ValueOf(total), 309);

    QarListPtrQarIDocId none, some{revision_->GetDocId()};
    QarListValQarBaseUnknown_var relations{sum};
    EXPECT_EQ(QarJuxServices::RerouteFormulas(nullptr, some, some), E_FAIL);
    EXPECT_EQ(QarJuxServices::RerouteFormulas(&relations, none, some), E_FAIL);
}

TEST_F(Rerouting, AProductReadsTheRevisionThroughAProxy)
{
    QarDocumentServices::Remove(std::exchange(user_, QarDocumentServices::New("QarProduct")));
    const QarIZebParm_var width = MakeLength(*old_, "width", 1), total = MakeLength(*user_, "total", 0);
    const QarIZebRelation_var sum = MakeSum(*user_, "Sum", {width}, total);
    sum->Activate();
    ASSERT_TRUE(QarIProxyObject_var((*sum->InParameters())[1]));
    Revise();
    EXPECT_EQ(Reroute(sum, old_, revision_), S_OK);
    QarIZebParm_var(Find(*revision_, "width"))->Valuate(100.0);
    // The old width must have no effect any more, while the proxy follows the 100 that the
    // revision got after the rerouting.
    width->Valuate(2.0);
    EXPECT_EQ(ValueOf(total), 100);
}

TEST_F(Rerouting, UuidsLeadToAnObject)
{
    const QarIParmPublisher_var outer = Set("Outer"), inner = Set("Inner"), other = Set("Other");
    outer->Append(inner);
    const QarIZebParm_var length = Length(inner, "length", 1), aside = Length(other, "aside", 1);
    const auto find = [&](std::initializer_list<QarBaseUnknown_var> objects) {
        QarOmxArray<QarUuid> path;
        for (const QarIUuid_var object : objects) path.Append(*object->GetUuid());
        QarUuidPathVisitor2 search(path);
        old_->GetLiteralsRoot()->VisitChildren(&search, 0);
        return search.GetResult();
    };
    EXPECT_EQ(find({outer, inner, length}), length);
    // The last uuid is the one sought. Inner lies two levels down and is found there, though the
    // path has four entries.
    EXPECT_EQ(find({outer, inner, aside, inner}), inner) << "sooner than the path says";
    // The path breaks off where aside isn't in inner. A length alone fails too, as it is no direct
    // child of the root.
    EXPECT_FALSE(find({outer, inner, aside}));
    EXPECT_FALSE(find({length}));
    EXPECT_FALSE(find({}));
}
