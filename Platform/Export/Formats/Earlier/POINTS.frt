# One point a line, ready to be imported again
[point]
{id},{east},{north},{height},{code}
