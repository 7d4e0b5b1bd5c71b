#include "QarITechnoLinkableKnowledge.h"
#include "QarTechnoRootExt.h"

namespace
{
// Knowledge objects can be linked, but name nothing to which others could link.
class QarJuxTechnoLink : public QarTechnoRootExt, public virtual QarITechnoLinkableKnowledge
{
    QAR_CLASS(QarJuxTechnoLink, QarTechnoRootExt, QarITechnoLinkableKnowledge)
  public:
    HRESULT GetProtocol(wchar_t*& protocol) override
    {
        protocol = Give("Knowledge");
        return S_OK;
    }
};
QAR_EXTENSION(QarJuxTechnoLink, "RelationExpPg", "RelationExpCtr", "RelationExpFct", "DesignTable", "Literal",
              "ParameterSet", "RelationSet");
} // namespace
