#pragma once

#include "engine/laser/simulators/Locked.h"
#include "engine/laser/simulators/SimulatedGrbl.h"

/** A simulated controller in real time, behind a pseudo-terminal that the program opens like any serial port. The
    terminal has no modem lines, but the controller sees DTR all the same: it rises when the port is opened, and falls
    on closing unless the program has switched that off. */
class GrblOnTerminal : private Thread
{
public:
    GrblOnTerminal();
    ~GrblOnTerminal() override;

    /** A link to the terminal, the same after plugging in again. */
    String getPort() const { return link.getFullPathName(); }

    Locked<SimulatedGrbl> get() { return { device, mutex }; }

    /** The machine has its own power and works on. */
    void unplug();
    void plugIn();

    /** As some adapters have it. */
    std::atomic<bool> restartsAtEveryOpening { false };

private:
    void run() override;
    void followDtr();

    const File link;
    std::mutex mutex; // guards what follows
    SimulatedGrbl device;
    int master = -1, slave = -1, openings = -1;
    bool isDtrUp = false;
};
