#pragma once

class QarZebInst;
class QarZebStep;

// The steps of a tree (QarZebStepRow), for who runs them again and again. Valid as long as the version of
// QarZebValuePlaces stays.
struct QarZebSteps {
    QarZebStep *first = nullptr, *end = nullptr; // null: none
    int line = 0;                                // of the root
    const QarZebInst* value = nullptr;           // of the tree, if it is a plain number that was computed where it lies
};
