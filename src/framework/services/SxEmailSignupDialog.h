#pragma once

#include "framework/widgets/dialogs/TextEntryDialog.h"

/** Asks for an e-mail address and signs it up for the maker's newsletter. Create one with new; it deletes itself. */
class SxEmailSignupDialog : public TextEntryDialog
{
public:
    explicit SxEmailSignupDialog (Component& mainComponent);

    /** There is a web address to send the sign-up to. */
    static bool isAvailable();

private:
    void textConfirmed (const String& emailAddress) override;
};

/** Sends a sign-up. Made on the message thread; the reply is ignored. */
class SubmitEmailThread : public Thread
{
public:
    SubmitEmailThread (const String& emailAddress, const String& message);
    ~SubmitEmailThread() override;

    void run() override;

private:
    const URL request;
};

/** Returns when the maker's server has answered, or after a few seconds. */
void submitNewsletterSignup (const String& emailAddress);
