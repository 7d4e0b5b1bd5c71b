#pragma once

#include "QarZebParmFactoryBase.h"

// Makes the parameters of a container: features without father until a publisher takes them. Also what the engine's
// start sets for everybody.
class QarZebRelationFeatureFactory : public QarZebParmFactoryBase
{
    QAR_CLASS(QarZebRelationFeatureFactory, QarZebParmFactoryBase)
  public:
    // 1 from the first step of the engine's start to the last step of its end. While it is 0, relations ignore events
    // and no function can be declared.
    static inline int nbinit_ = 0;
    // Names in texts stand between back quotes.
    static inline QarZeb::Boolean _pathEncadres = QarZeb::True;

    // A feature type gives the placeholder of a deleted feature; objects and pointers aren't stored.
    QarIZebParm_var CreateParm(const QarIZebType_var& type, const QarUnicodeString& name) override;
    QarIRelativeParameter_var CreateRelativeParameter(const QarUnicodeString& key) override;

  private:
    QarIZebParm_var Make(const QarUnicodeString& name, const QarIZebInst_var& value) override;
};
