# For spreadsheets and GIS: points with the free codes between them, then lines and areas with their corners
# The first heading begins with the invisible mark of UTF-8: without it some spreadsheets misread letters
[head]
﻿Type,Line,Point,Easting,Northing,Height,Segment,Code,Date,Time,Note 1,Note 2,Note 3,Note 4,Quality 3D,Class,Station,{attribute *}
[point]
point,,{id},{east},{north},{height},,{code},{date},{time},{attribute Note 1},{attribute Note 2},{attribute Note 3},{attribute Note 4},{cq},{class},{station},{attribute *}
[freecode]
free code,,,,,,,{code},{date},{time},,,,,,,,{attribute *}
[line]
line,{id},,,,,,{code},{date},{time},,,,,,,,{attribute *}
[vertex]
corner,{line},{id},{east},{north},{height},{segment},{code},,,,,,,{cq},{class},{station}
[area]
area,{id},,,,,,{code},{date},{time},,,,,,,,{attribute *}
[vertex]
corner,{line},{id},{east},{north},{height},{segment},{code},,,,,,,{cq},{class},{station}
