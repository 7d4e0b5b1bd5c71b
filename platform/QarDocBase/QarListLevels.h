#pragma once

class QarDocument;

// Raises an error for a document with too many lists inside each other. Who reads and who writes a file asks, so that
// what is saved can be opened. Lists that hold each other, and those around them, have no such levels.
void QarCheckListLevels(const QarDocument& document);
