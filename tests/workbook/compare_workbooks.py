"""Prints what differs between two workbooks, one line each: compare_workbooks.py BEFORE AFTER"""
import sys
import zipfile

from openpyxl import load_workbook

before, after = sys.argv[1:]


def parts(path):
    with zipfile.ZipFile(path) as archive:
        assert archive.testzip() is None
        return {entry.filename: archive.read(entry) for entry in archive.infolist()}


def chart(drawn):
    return [drawn.__class__.__name__, [(series.val.numRef.f, series.tx.strRef.f) for series in drawn.series]]


def content(path):
    """All that the library knows of a workbook, by names to show."""
    known = {}
    formulas, results = load_workbook(path), load_workbook(path, data_only=True)
    names = formulas.defined_names  # a dict in openpyxl 3.1
    names = names.values() if isinstance(names, dict) else names.definedName
    known["names"] = [(name.name, name.attr_text) for name in names]
    for sheet in formulas:
        known[f"{sheet.title} sheet"] = [
            sheet.freeze_panes,
            [str(merged) for merged in sheet.merged_cells.ranges],
            {letter: column.width for letter, column in sheet.column_dimensions.items()},
            [chart(drawn) for drawn in sheet._charts],
        ]
        for row in sheet.iter_rows():
            for cell in row:
                place = f"{sheet.title}!{cell.coordinate}"
                known[place] = cell.value
                known[f"{place} result"] = results[sheet.title][cell.coordinate].value
                known[f"{place} comment"] = cell.comment and cell.comment.text
                known[f"{place} format"] = cell.number_format
                known[f"{place} look"] = [
                    repr(look) for look in (cell.font, cell.fill, cell.border, cell.alignment, cell.protection)
                ]
    return known


old, new = parts(before), parts(after)
for name in sorted(old.keys() | new.keys()):
    if old.get(name) != new.get(name):
        print("part", name)
old, new = content(before), content(after)
for name in sorted(old.keys() | new.keys()):
    # What a cell has that isn't in the file.
    default = "General" if name.endswith(" format") else new.get(name) if name.endswith(" look") else None
    if old.get(name, default) != new.get(name):
        print(f"{name}: {old.get(name, default)} -> {new.get(name)}")
