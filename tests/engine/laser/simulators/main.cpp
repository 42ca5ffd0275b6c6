#include "engine/laser/simulators/FalconOnLoopback.h"
#include "engine/laser/simulators/GrblOnTerminal.h"

#include <csignal>
#include <iostream>

// A controller and a Falcon for trying the program without a laser. Commands are read line by line.
int main()
{
    std::signal (SIGPIPE, SIG_IGN);
    GrblOnTerminal grbl;
    grbl.get()->bootMs = 1900; // as cheap boards do it
    FalconOnLoopback falcon;
    falcon.get()->sheetMs = 20000;
    falcon.get()->frameMs = 4000;

    const std::map<std::string, std::function<void()>> commands {
        { "announce", [&] { falcon.announce(); } },
        { "unplug", [&] { grbl.unplug(), falcon.isReachable = false; } },
        { "plug", [&] { grbl.unplug(), grbl.plugIn(), falcon.isReachable = true; } },
        { "reset", [&] { grbl.get()->raiseDtr(); } }, // its own button
        { "hold", [&] { grbl.get()->pressHold(); } },
        { "resume", [&] { grbl.get()->pressResume(); } },
    };

    std::cout << "GRBL at " << grbl.getPort() << "\nFalcon at " << falcon.getEndpoint()
              << "\nCommands: announce unplug plug reset hold resume; any other line shows the beams." << std::endl;

    for (std::string line; std::getline (std::cin, line);)
    {
        if (const auto command = commands.find (line); command != commands.end())
            command->second();

        const bool isGrblOn = grbl.get()->isBeamOn(), isFalconOn = falcon.get()->isBeamOn();
        const auto zero = grbl.get()->zero, head = zero + grbl.get()->position;
        std::cout << line << ": GRBL beam " << (isGrblOn ? "ON" : "off") << " at " << head.toString()
                  << ", Falcon beam " << (isFalconOn ? "ON" : "off") << std::endl;
    }
}
