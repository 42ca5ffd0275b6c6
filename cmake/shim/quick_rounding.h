// Read before the polygon library's engine. It rounds to a whole number for every edge at every scan line, and a
// processor without SSE 4.1, which we build for, has an instruction for lrint but not for nearbyint. They round alike.
#include <cmath>

#define nearbyint lrint
