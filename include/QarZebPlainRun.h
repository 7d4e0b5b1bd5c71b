#pragma once

#include "QarZebStep.h"

// The steps of a tree, ready to be run by whoever needs no more than its value. Valid as long as the version of
// QarZebValuePlaces stays.
struct QarZebPlainRun {
    QarZebStep* first = nullptr; // null: they can't compute now
    const QarZebStep* end = nullptr;
    int line = 0;
    QarZebInst::Kind kind = QarZebInst::Kind::Object; // of the value that the last step computes; Object: none

    bool HasNumber() const { return kind != QarZebInst::Kind::Object; }
    double Number() const { return end[-1].Number(); }
};
