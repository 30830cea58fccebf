id 12500
name Plumb line
version 1.00
api 9.00
library PlumbLineQ7_VC8.dll
