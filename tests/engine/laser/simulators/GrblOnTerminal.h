#pragma once

#include "engine/laser/simulators/Locked.h"
#include "engine/laser/simulators/SimulatedGrbl.h"

/** A simulated controller in real time, behind a pseudo-terminal that the program opens like any serial port. */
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

private:
    void run() override;

    const File link;
    std::mutex mutex; // guards what follows
    SimulatedGrbl device;
    int master = -1, slave = -1;
};
