"""Makes a workbook with much that isn't cell values, and stores results as a spreadsheet program does: make_workbook.py FILE"""
import re
import sys
import zipfile

from openpyxl import Workbook
from openpyxl.chart import BarChart, Reference
from openpyxl.comments import Comment
from openpyxl.styles import Alignment, Border, Font, PatternFill, Side
from openpyxl.workbook.defined_name import DefinedName

path = sys.argv[1]
book = Workbook()
data = book.active
data.title = "Sizes"
data.append(["Width (mm)", "Height (mm)", "Finish", "Area"])
for row in range(2, 7):
    data.append([row * 10, row * 5.5, "plain", f"=A{row}*B{row}"])
for cell in data[1]:
    cell.font = Font(bold=True, color="FF0000", name="Arial")
    cell.fill = PatternFill("solid", fgColor="FFFF00")
    cell.border = Border(bottom=Side(style="thick"))
data["B2"].number_format = "0.00"
data["C2"].alignment = Alignment(wrap_text=True, horizontal="right")
data["C3"] = " two\r\nlines "
data["A2"].comment = Comment("As delivered", "A designer")
data.column_dimensions["C"].width = 31
data.freeze_panes = "A2"
data.merge_cells("F1:G2")
chart = BarChart()
chart.title = "Sizes"
chart.add_data(Reference(data, min_col=1, max_col=2, min_row=1, max_row=6), titles_from_data=True)
data.add_chart(chart, "I2")

other = book.create_sheet("Sums & more")
other["A1"] = "=SUM(Sizes!A2:A6)"
other["A2"] = "=SUM(Sizes!B2:B6)"
other["A3"] = "=Widest"
names = book.defined_names  # a list in openpyxl 3.0, a dict in 3.1
add_name = names.add if isinstance(names, dict) else names.append
add_name(DefinedName("Widest", attr_text="Sizes!$A$6"))
book.save(path)

# The library writes no results.
with zipfile.ZipFile(path) as archive:
    parts = {entry.filename: archive.read(entry) for entry in archive.infolist()}
with zipfile.ZipFile(path, "w", zipfile.ZIP_DEFLATED) as archive:
    for name, content in parts.items():
        if name.startswith("xl/worksheets/sheet"):
            content = re.sub(rb"</f><v\s*/>|</f><v></v>", b"</f><v>42</v>", content)
        archive.writestr(name, content)
