# Latitude, longitude and height on the ellipsoid, for jobs without a projection
[point]
{id},{lat},{lon},{ellheight},{code}
