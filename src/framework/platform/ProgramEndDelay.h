#pragma once

/** For work that must be wound up before the program goes, whatever the message thread is doing.

    While one of these lives, on any thread, the program does not end because it is interrupted or terminated, because
    its terminal closes or because its display goes away, and Ctrl+Z in its terminal does not suspend it. That end is
    only noted, and takes its usual course when the last delay is deleted. Nothing can hold back SIGKILL, SIGSTOP or a
    crash. */
class ProgramEndDelay
{
public:
    ProgramEndDelay();
    ~ProgramEndDelay();

    ProgramEndDelay (const ProgramEndDelay&) = delete;
    ProgramEndDelay& operator= (const ProgramEndDelay&) = delete;

    /** Whoever holds a delay asks this often, and hurries once it is true. */
    static bool isEndWaiting();

    /** The program will not be suspended for a Ctrl+Z that waits, as after SIGCONT. Its ends still take place. */
    static void dropSuspension();
};
