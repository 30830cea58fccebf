id 12501
name Grade check
version 1.00
api 9.00
library GradeCheckQ7_VC8.dll
