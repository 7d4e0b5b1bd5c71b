#include "QarEVlrLinkableAtom.h"

// Semantic links may lead to a reaction.
class QarEJuxReactionLinkableAtom : public QarEVlrLinkableAtom
{
    QAR_CLASS(QarEJuxReactionLinkableAtom, QarEVlrLinkableAtom, QarIZebLinkableAtom)
};
QAR_EXTENSION(QarEJuxReactionLinkableAtom, "juxReaction");
