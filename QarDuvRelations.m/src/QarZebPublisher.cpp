#include "QarZebBasicAdapter.h"

// Scripts and behaviours publish parameters of their own.
class QarZebPublisher : public QarZebBasicAdapter
{
    QAR_CLASS(QarZebPublisher, QarZebBasicAdapter, QarIParmPublisher)
};
QAR_EXTENSION(QarZebPublisher, "juxVBScript", "Behaviour");
