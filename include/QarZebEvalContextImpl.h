#pragma once

#include "QarIZebRelationExp.h"
#include "QarZebEvalContextSimple.h"

// The context of a relation's evaluation, on the caller's stack. Every evaluation makes one, which costs next to
// nothing unless features are made. It knows the features that the last evaluation has kept, so that they are used
// again and the relation needn't store them anew.
//
//     context.Start(previous, kept);
//     evaluator->Evaluate(&context);
//     if (!context.NoChange()) Store(kept);
class QarZebEvalContextImpl : public QarZebEvalContextSimple
{
  public:
    // The relation may be null.
    QarZebEvalContextImpl(const QarIZebRelation_var& relation, SourceKind kind)
        : QarZebEvalContextSimple(kind), relation_(relation)
    {
    }
    // For a relation that runs its own text.
    QarZebEvalContextImpl(QarIZebRelationExp& relation, SourceKind kind)
        : QarZebEvalContextSimple(kind), relation_(static_cast<QarIZebRelation*>(&relation)), runner_(&relation)
    {
    }
    // Takes over what is evaluated, and the line.
    QarZebEvalContextImpl(const QarZebEvalContextImpl& other);
    // Takes over the record of features, too. Each context deletes the temporary ones that were made in it.
    QarZebEvalContextImpl& operator=(const QarZebEvalContextImpl& other) = default;

    QarIZebRelation_var Relation() const override { return relation_; }
    QarIContainer_var Container() const override;
    QarSoftwareConfiguration* GetConfiguration() const override { return configuration_; }
    // Stays the caller's.
    void SetConfiguration(QarSoftwareConfiguration* configuration) { configuration_ = configuration; }

    void Start(QarListValQarBaseUnknown_var& previous, QarListValQarBaseUnknown_var& kept) const override;
    void Keep(const QarBaseUnknown_var& object) const override;
    QarBaseUnknown_var Ask() const override;
    QarZeb::Boolean NoChange() const override;
    // Only for formulas, and as long as nothing has changed.
    QarZeb::Boolean TryToFindOutput(const QarIZebParm_var& output, QarISpecObject_var& object) const override;

    // A feature that can't be updated raises an error, unless the relation drops its errors. What a pattern makes is
    // temporary.
    void UpdateAndKeep(const QarISpecObject_var& object) const override;
    HRESULT StoreAndUpdateTemporaryObject(const QarISpecObject_var& object) const override;

  private:
    // Features that nobody else holds. They go with the context, except those that have found a father meanwhile.
    class Temporaries
    {
      public:
        Temporaries() = default;
        Temporaries(const Temporaries&) {}
        Temporaries& operator=(const Temporaries&) { return *this; }
        ~Temporaries()
        {
            if (features_.Size()) Delete();
        }

        // Also one that is among them already.
        void Add(const QarISpecObject_var& feature) { features_.Append(feature); }

      private:
        void Delete() noexcept;

        QarListValQarISpecObject_var features_;
    };

    void Update(const QarISpecObject_var& object) const;
    void RaiseUpdateError(const QarUnicodeString& reason) const;

    bool IsToDropErrors() const override
    {
        return runner_ ? !runner_->IsEvaluationErrorCatched() : QarZebEvalContextSimple::IsToDropErrors();
    }

    QarIZebRelation_var relation_;
    QarIZebRelationExp* runner_ = nullptr; // the relation, if it runs its own text
    QarSoftwareConfiguration* configuration_ = nullptr;
    mutable QarListValQarBaseUnknown_var *previous_ = nullptr, *kept_ = nullptr;
    mutable int count_ = 0; // of the previous ones that were met again
    mutable QarZeb::Boolean noChange_ = QarZeb::True;
    mutable Temporaries temporaries_;
};
