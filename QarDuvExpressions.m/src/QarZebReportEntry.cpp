#include "QarZebReportEntry.h"

#include "QarJuxDebugServices.h"

void QarZebReportEntry::Indent(QarUnicodeString& trace)
{
    const QarUnicodeString tab = QarJuxDebugServices::OpenTab();
    trace += tab;
    isIndented_ = true;
    hasTab_ = tab.GetLengthInChar() != 0;
}

void QarZebReportEntry::OpenBlock(QarUnicodeString& trace, const QarUnicodeString& heading)
{
    // Objects come and go at the same address: only a running number tells all blocks of a page apart.
    static int blocks = 0;
    const QarUnicodeString suffix = QarNumberText(++blocks);
    trace += QarJuxDebugServices::AddImg(suffix, "ouvrir") + heading + QarJuxDebugServices::OpenDiv(suffix, 0);
    hasBlock_ = true;
}

void QarZebReportEntry::Close(QarUnicodeString& trace, const QarUnicodeString& footer) const
{
    if (hasBlock_) trace += QarJuxDebugServices::CloseDiv();
    trace += footer;
    if (hasTab_) trace += "</blockquote>";
    if (isIndented_) QarJuxDebugServices::AddMargin(-1);
}
