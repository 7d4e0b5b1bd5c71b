#pragma once

// Runs what the engine does after a change of a parameter (QarDocumentServices::SetChangeHook), unless one is still
// being told: then that follows by itself.
void QarFollowChanges();
