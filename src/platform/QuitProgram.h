#pragma once

/** Ends the program's event loop. Use it in place of the toolkit's own quit: called in an event in which a modal loop
    has run, that one leaves the event loop asleep until the next event, and without a window none comes. */
void quitProgram();
