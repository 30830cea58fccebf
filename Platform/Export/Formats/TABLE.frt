# A table for a spreadsheet, with a column for each attribute that the codes of the job have
[head]
Point,Easting,Northing,Height,Code,Date,Time,Note 1,Note 2,Note 3,Note 4,{attribute *}
[point]
{id},{east},{north},{height},{code},{date},{time},{attribute Note 1},{attribute Note 2},{attribute Note 3},{attribute Note 4},{attribute *}
