# Everything a job holds
[head]
Job:               {job}
Description:       {description}
Creator:           {creator}
Coordinate system: {system}
Unit of lengths:   {unit}
Unit of angles:    {angleunit}
Lengths and areas: from the coordinates; between GNSS points a tape can differ
Written:           {date} {time}

POINTS
Point             Easting       Northing      Height     Class  Code
[point]
{id:-16} {east:12}  {north:12}  {height:10}     {class:-5}  {code}
[attribute]
    {name}: {value}
[freecode]
Free code         {date} {time}                              {code}
[attribute]
    {name}: {value}
[head]

LINES AND AREAS
[line]
{id:-16} {code:-16} horizontal length {length} {unit} {remark}
[attribute]
    {name}: {value}
[vertex]
    {id:-16} {east:12}  {north:12}  {height:10}  {segment:-7} {code}
[area]
{id:-16} {code:-16} horizontal length {length} {unit}, horizontal area {area:.3} {unit}2 {remark}
[attribute]
    {name}: {value}
[vertex]
    {id:-16} {east:12}  {north:12}  {height:10}  {segment:-7} {code}
[head]

STATIONS
[setup]
{station:-16} instrument height {instrumentheight}, orientation {orientation:.5} {remark}
[target]
    {id:-16} {hz:11.5} {v:11.5} {slope:10} {reflector:7}
[head]

MEASUREMENTS
Station          Point             Horizontal   Vertical      Slope  Reflector
[measurement]
{station:-16} {id:-16} {hz:11.5} {v:11.5} {slope:10}    {reflector:7}
