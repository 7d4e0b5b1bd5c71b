/*
 * Passes a redraw request on to the object itself, at once or, while late events are held, by
 * adding it to them.
 */
#include "QarIRedrawEvent.h"

#include "QarCallListener.h"
#include "QarLateEvents.h"
#include "QarMetaClass.h"
#include "QarTrial.h"

// Without a display, no class answers the interface, and no object is asked.
static bool HasDisplay()
{
    // The answer is kept until the metaclass version changes, so that frequent redraws don't
    // search the supported classes each time.
    static unsigned askedAt = 0;
    static bool hasDisplay = false;
    if (askedAt != QarMetaClass::Version()) {
        askedAt = QarMetaClass::Version();
        hasDisplay = QarMetaClass::ListOfSupportedClass(QarIRedrawEvent::ClassName());
    }
    return hasDisplay;
}

void QarRedraw(const QarBaseUnknown_var& object)
{
    if (!HasDisplay() || QarTrial::IsUnderWay()) return;
    const QarIRedrawEvent_var node = object;
    if (!node) return;
    const auto redraw = [node] {
        // A held call can run after the object has gone, so it's tested again here.
        if (!node->IsNull()) QarCallListener([&] { node->Redraw(); });
    };
    QarLateEvents::AreHeld() ? QarLateEvents::Add(redraw) : redraw();
}
