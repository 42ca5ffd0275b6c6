#pragma once

/** Who has started the program. The numbers stand in the setting "pluginHosts". */
struct LaunchKind
{
    enum : int
    {
        plain = 0,
        firstBackdropHost = 5,
        secondBackdropHost = 6,

        // Only asked for: each stands for several kinds.
        anyPictureHost = 1, // every host but the two above
        anyBackdropHost = 7 // those two, behind whose picture the frame may paint nothing
    };

    /** The hosts that hand their picture over in files. */
    static constexpr int exchangeFileHosts[] = { 2, 9, 10, 11 };
};
