# A list to read and to print
[head]
Job:               {job}
Coordinate system: {system}
Unit of lengths:   {unit}
Written:           {date} {time}

Point             Easting       Northing      Height     Class  Code
[point]
{id:-16} {east:12}  {north:12}  {height:10}     {class:-5}  {code}
