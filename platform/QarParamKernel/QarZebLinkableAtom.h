#pragma once

#include "QarEVlrLinkableAtom.h"

// Makes any object the target of a semantic link.
class QarZebLinkableAtom : public QarEVlrLinkableAtom
{
    QAR_CLASS(QarZebLinkableAtom, QarEVlrLinkableAtom, QarIZebLinkableAtom)
  public:
    explicit QarZebLinkableAtom(const QarBaseUnknown_var& object) : object_(object) {}

  protected:
    QarBaseUnknown_var Target() const override { return object_; }

  private:
    QarBaseUnknown_var object_;
};
