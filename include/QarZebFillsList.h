#pragma once

class QarZebFctExpr;

// Whether the call changes a list without depending on what is in it: it empties the list, or puts an item before or
// behind all others.
bool QarZebFillsList(const QarZebFctExpr& call);
// Whether it does so as in L.AddItem(x, L.Size() + 1), which names the list twice and still only fills it.
bool QarZebFillsListBySize(const QarZebFctExpr& call);
