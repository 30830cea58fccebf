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
[attribute]
    {name}: {value}
[freecode]
Free code         {date} {time}                              {code}
[attribute]
    {name}: {value}
[head]

LINES AND AREAS
[line]
{id:-16} {code:-16} length {length:.3} {unit}
[attribute]
    {name}: {value}
[vertex]
    {id:-16} {east:12.3}  {north:12.3}  {height:10.3}  {segment}
[area]
{id:-16} {code:-16} length {length:.3} {unit}, area {area:.3} {unit}2
[attribute]
    {name}: {value}
[vertex]
    {id:-16} {east:12.3}  {north:12.3}  {height:10.3}  {segment}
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
