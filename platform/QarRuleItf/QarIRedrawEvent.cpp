#include "QarIRedrawEvent.h"

#include "QarCallListener.h"
#include "QarLateEvents.h"
#include "QarTrial.h"

void QarRedraw(const QarIRedrawEvent_var& node)
{
    if (!node || QarTrial::IsUnderWay()) return;
    const auto redraw = [node] {
        if (!node->IsNull()) QarCallListener([&] { node->Redraw(); });
    };
    QarLateEvents::AreHeld() ? QarLateEvents::Add(redraw) : redraw();
}
