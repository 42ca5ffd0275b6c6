#include "framework/platform/StartProgram.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

bool startProgram (const StringArray& arguments)
{
    if (arguments.isEmpty())
        return false;

    std::vector<std::string> texts;

    for (auto& argument : arguments)
        texts.push_back (argument.toStdString());

    std::vector<char*> pointers;

    for (auto& text : texts)
        pointers.push_back (text.data());

    pointers.push_back (nullptr);

    // Closes by itself when the program starts; carries a byte when it cannot.
    int report[2];

    if (pipe2 (report, O_CLOEXEC) != 0)
        return false;

    const auto child = fork();

    if (child == 0)
    {
        // Forked twice, so that the program belongs to nobody who would have to wait for its end.
        const auto program = setsid() >= 0 ? fork() : -1;

        if (program == 0)
            execvp (pointers[0], pointers.data());

        if (program <= 0)
            ignoreUnused (write (report[1], "x", 1));

        _exit (0);
    }

    close (report[1]);
    char failed = 0;
    ssize_t bytes = 0;

    if (child > 0)
    {
        waitpid (child, nullptr, 0);

        do
            bytes = read (report[0], &failed, 1);
        while (bytes < 0 && errno == EINTR);
    }

    close (report[0]);
    return child > 0 && bytes == 0;
}

bool isProgram (const File& file)
{
    return file.existsAsFile() && access (file.getFullPathName().toRawUTF8(), X_OK) == 0;
}

bool openWithDesktop (const String& address) { return startProgram ({ "xdg-open", address }); }
