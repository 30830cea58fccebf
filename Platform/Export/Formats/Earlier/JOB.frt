# Everything a job holds
[head]
Job:               {job}
Coordinate system: {system}
Unit of lengths:   {unit}
Unit of angles:    {angleunit}
Written:           {date} {time}

POINTS
Point             Easting       Northing      Height     Class  Code
[point]
{id:-16} {east:12.3}  {north:12.3}  {height:10.3}     {class:-5}  {code}
[head]

LINES AND AREAS
[line]
{id:-16} {code:-16} length {length:.3} {unit}
[vertex]
    {id:-16} {east:12.3}  {north:12.3}  {height:10.3}
[area]
{id:-16} {code:-16} length {length:.3} {unit}, area {area:.3} {unit}2
[vertex]
    {id:-16} {east:12.3}  {north:12.3}  {height:10.3}
[head]

STATIONS
[setup]
{station:-16} instrument height {instrumentheight:.3}, orientation {orientation:.5}
[target]
    {id:-16} {hz:11.5} {v:11.5} {slope:10.3} {reflector:7.3}
[head]

MEASUREMENTS
Station          Point             Horizontal   Vertical      Slope  Reflector
[measurement]
{station:-16} {id:-16} {hz:11.5} {v:11.5} {slope:10.3}    {reflector:7.3}
