#pragma once

/** Has OpenCV do its work in the threads of parallelFor. Its own thread library ends the program when the system gives
    it no thread. To be called before anything else of OpenCV. */
void shareThreadsWithOpenCv();
