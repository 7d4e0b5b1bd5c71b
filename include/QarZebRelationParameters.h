#pragma once

#include "QarIZebArg.h"
#include "QarIZebParm.h"
#include "QarSpecObject.h"

#include <functional>
#include <memory>
#include <vector>

// What a relation computes with. Its feature stores the inputs and the outputs in two attributes; an entry is a
// parameter, the proxy of one in another document, any other feature, or a link to what a product publishes. Here stand
// the parameters that the entries give, and who publishes them.
//
// An attribute is read when somebody asks, and again when it has more or fewer entries. Those that gave no parameter
// are tried again when a document has opened or closed. Whoever exchanges entries by himself calls Forget.
class QarZebRelationParameters
{
  public:
    using Mode = QarIZebArg::Mode; // In or Out

    static constexpr unsigned never = ~0U;

    // The inputs or the outputs. An entry that gives no parameter is left out.
    class List
    {
      public:
        QarListValQarBaseUnknown_var parameters;

        // Links to publications instead of what these show.
        QarListValQarBaseUnknown_var& AsStored() { return published_ ? published_->stored : parameters; }
        // The position in the attribute of what stands at a place here. Both count from 1.
        int PositionOf(int place) const { return positions_.empty() ? place : positions_[place - 1]; }
        // The place of the parameter that the publication shows; 0 for none.
        int PlaceOfPublication(const QarBaseUnknown_var& publication, int from = 1) const
        {
            return published_ ? published_->publications.Locate(publication, from) : 0;
        }

      private:
        friend class QarZebRelationParameters;

        // Only for relations that use publications: what is stored in place of the parameters, and who publishes it.
        struct Published {
            QarListValQarBaseUnknown_var stored, publications;
        };

        void Empty();
        // Called before a parameter is appended, with its position in the attribute.
        void NotePosition(int position);
        void Drop(int place);

        unsigned holdsAt_ = never; // as long as the feature's attributes have this version
        bool isComplete_ = false;  // every entry gave a parameter
        bool hasStandIns_ = false;
        int entries_ = -1;           // of the attribute when it was read; -1: not yet
        unsigned session_ = 0;       // which documents were open then
        std::vector<int> positions_; // empty: all of them, in order
        std::unique_ptr<Published> published_;
    };

    // Null once it is deleted.
    void SetFeature(QarSpecObject* feature) { feature_ = feature; }

    // When what was read no longer holds

    // Whether the relation hears when a parameter is deleted. If not, each reading checks that none is.
    void SetWatched(bool areWatched)
    {
        areWatched_ = areWatched;
        LookAgain();
    }
    bool AreWatched() const { return areWatched_; }
    // Whether some parameters may lie in other documents, and come and go with these.
    void SetInOtherDocuments(bool mayBeThere)
    {
        mayBeElsewhere_ = mayBeThere;
        LookAgain();
    }
    bool MayBeInOtherDocuments() const { return mayBeElsewhere_; }
    // All are read again when they are needed.
    void Forget();

    // Reading

    List& In() const { return Read(in_); }
    List& Out() const { return Read(out_); }
    List& Of(Mode mode) const { return Read(ListOf(mode)); }
    // Inputs that are no outputs, and then the outputs.
    QarListValQarBaseUnknown_var* All() const;
    QarListValQarBaseUnknown_var* AllAsStored() const;
    // What the entry at that position gives. Null for none, and for one that is out of reach.
    QarIZebParm_var InputAt(int position) const { return At(In(), position); }
    QarIZebParm_var OutputAt(int position) const { return At(Out(), position); }
    // Grows whenever an entry may give something else, or a new one has come.
    unsigned Readings() const { return ReadBoth().readings_; }
    // Grows only for entries that were there.
    unsigned Rereadings() const { return Readings() - appended_; }
    // Whether each entry gives a parameter.
    bool AreComplete() const { return In().isComplete_ && Out().isComplete_; }
    // Whether copies stand in for some that were deleted in other documents, and may come back.
    bool HaveStandIns() const { return In().hasStandIns_ || Out().hasStandIns_; }
    // What the entry refers to and isn't there: a parameter, or the list for which a proxy stands. That knows the last
    // value of a parameter, but not the items of a list. Null for an entry that can be used.
    QarVar<QarSpecObject> GoneAt(Mode mode, int position) const;
    // What stands in for it; null for none.
    QarVar<QarSpecObject> StandInFor(const QarVar<QarSpecObject>& deleted) const;
    // Whether a relation can compute with them. While another document is closed, proxies still know the values of its
    // parameters, but not the items of its lists.
    bool CanBeUsed() const;
    // The same for those that could be used when they were read. Since then a list in another document may have gone,
    // or what a law needs.
    bool CanStillBeUsed() const { return !(haveFeatures_ | mayBeElsewhere_) || CanBeUsed(); }
    // Whether any of those that can't be used won't come back: its document is open, and no undo there knows it.
    bool AreAnyLost() const;
    // What the user can do about those that can't be used. Empty when that isn't known.
    QarUnicodeString WhyUnusable() const;
    // The same for the parameters that are given to a call.
    static QarUnicodeString WhyUnusable(const QarListValQarBaseUnknown_var& given);

    // Whether any entry is a feature that is no parameter, or the evaluation has kept a feature.
    bool HaveFeatures() const { return ReadBoth().haveFeatures_; }
    // The same as far as they were read.
    bool HaveKnownFeatures() const { return haveFeatures_; }
    void NoteFeature() { haveFeatures_ = true; }
    // Placeholders of features that were deleted.
    bool HaveDeletedFeatures() const;

    // Publications

    bool HaveLinks() const { return In().published_ || Out().published_; }
    // The link to a parameter that is used through its publication; any other itself.
    QarIZebParm_var AsStored(const QarIZebParm_var& parameter) const;
    // Null for a parameter that is used itself.
    QarBaseUnknown_var PublicationOf(const QarIZebParm_var& parameter) const;
    // Gives each link to the publication another path. False when none has changed.
    bool ChangePaths(const QarBaseUnknown_var& publication,
                     const std::function<QarUnicodeString(const QarUnicodeString&)>& change);
    // Called when a published parameter can't be reached any more. The link to it stays stored.
    void Drop(Mode mode, int place);

    // The entries, by their positions in the attribute

    static const QarISpecAttrKey_var& KeyOf(Mode mode);
    int CountEntries(Mode mode) const { return feature_ ? feature_->GetListSize(KeyOf(mode)) : 0; }
    // Those that stand for the object.
    std::vector<int> EntriesOf(Mode mode, const QarBaseUnknown_var& object) const;
    // The first that gives the parameter, also through its proxy or a link; 0 for none.
    int Locate(Mode mode, const QarIZebParm_var& parameter) const;
    void Append(Mode mode, const QarBaseUnknown_var& stored);
    void Replace(Mode mode, int position, const QarBaseUnknown_var& stored);
    void Remove(Mode mode, int position);

  private:
    List& ListOf(Mode mode) const { return mode == QarIZebArg::In ? in_ : out_; }
    Mode ModeOf(const List& list) const { return &list == &in_ ? QarIZebArg::In : QarIZebArg::Out; }
    List& Read(List& list) const
    {
        return feature_ && list.holdsAt_ == feature_->VersionOfAttributes() ? list : ReadIfChanged(list);
    }
    void LookAgain() { in_.holdsAt_ = out_.holdsAt_ = never; }
    const QarZebRelationParameters& ReadBoth() const
    {
        Read(in_);
        Read(out_);
        return *this;
    }
    List& ReadIfChanged(List& list) const;
    bool IsUnchanged(const List& list) const;
    void ReadAnew(List& list) const;
    void ReadEntry(List& list, Mode mode, int position) const;
    QarIZebParm_var At(const List& list, int position) const;
    bool CanLawsBeCalled() const;

    // What each evaluation touches is together.
    QarSpecObject* feature_ = nullptr;
    mutable unsigned readings_ = 0;
    unsigned appended_ = 0; // of the readings, those of new entries alone
    mutable bool haveFeatures_ = false;
    bool mayBeElsewhere_ = false, areWatched_ = false;
    mutable bool areLawsAsked_ = false; // they may call each other
    mutable List in_, out_;
    mutable QarListValQarBaseUnknown_var all_, allAsStored_; // empty: not yet put together
};

// The parameter that a product publishes, for a link to it; any other itself.
QarIZebParm_var QarZebBehindLink(const QarIZebParm_var& parameter);
