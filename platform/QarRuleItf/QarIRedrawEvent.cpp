#include "QarIRedrawEvent.h"

#include "QarCallListener.h"
#include "QarLateEvents.h"

void QarRedraw(const QarIRedrawEvent_var& node)
{
    if (!node) return;
    const auto redraw = [node] {
        if (!node->IsNull()) QarCallListener([&] { node->Redraw(); });
    };
    QarLateEvents::AreHeld() ? QarLateEvents::Add(redraw) : redraw();
}
