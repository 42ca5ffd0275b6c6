#pragma once

/** Gives the system back what the process has freed. The threads of a long job leave much of that behind, each in an
    arena of its own. Takes some ten milliseconds. */
void returnFreedMemory();
