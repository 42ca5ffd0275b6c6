// The top is the earlier row of a picture.
varying vec2 tapTopLeft, tapTop, tapTopRight, tapLeft, tapRight, tapBottomLeft, tapBottom, tapBottomRight;
