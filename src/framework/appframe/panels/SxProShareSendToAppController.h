#pragma once

#include "framework/widgets/base/SxComponent.h"

#include <future>

class GenericAppComponent;

/** Knows the maker's other programs, which lie in the folder that the setting "makerProgramsFolder" names, and hands
    the finished picture to one of them. It is never shown. */
class SxProShareSendToAppController : public SxComponent
{
public:
    /** The share list numbers the programs from here on. */
    static constexpr int firstTargetId = 100, lastTargetId = 199;

    /** Begins to look for the programs in the background. */
    explicit SxProShareSendToAppController (GenericAppComponent& owner);

    /** None until the search has ended. */
    Array<File> getPrograms() const;

    /** Null for a program that has none. */
    Image getProgramIcon (const String& path) const;

    void sendToProgram (int targetId);

    /** Renders the document at full size, writes it into the user's pictures and starts the program with it. */
    void saveAndSend (const String& pictureName, const File& program);

private:
    struct Found
    {
        Array<File> programs;
        Array<Image> programIcons; // in the same order
    };

    static Found scanPrograms (const String& folderPath);
    Found getFound() const;

    GenericAppComponent& owner;
    std::shared_future<Found> scan;
};
