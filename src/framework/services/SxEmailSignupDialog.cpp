#include "framework/services/SxEmailSignupDialog.h"

#include "framework/services/MakerWeb.h"
#include "framework/widgets/base/RelativeBounds.h"
#include "framework/widgets/host/AppHost.h"

namespace
{
constexpr auto addressKey = "newsletterSignupAddress";
} // namespace

SxEmailSignupDialog::SxEmailSignupDialog (Component& mainComponent)
    : TextEntryDialog ("EmailSignup", &mainComponent, "(parent.width / 2) - (width / 2), -221, left+300, top+220",
                       "parent.width / 2 - (width / 2), 120, left+150, top+25")
{
    auto* prompt = new TextEditor ("savePresetLabel");
    addAndMakeVisible (prompt);
    setRelativeBounds (*prompt, "20, 35, left+260, top+75");
    prompt->setMultiLine (true, true);
    prompt->setReadOnly (true);
    prompt->setCaretVisible (false);
    prompt->setScrollbarsShown (false);
    prompt->setInterceptsMouseClicks (false, false);
    prompt->setWantsKeyboardFocus (false);
    prompt->setFont (Font (14.0f));

    for (auto id : { TextEditor::backgroundColourId, TextEditor::outlineColourId, TextEditor::shadowColourId })
        prompt->setColour (id, Colours::transparentBlack);

    prompt->setColour (TextEditor::textColourId, Colours::white);
    prompt->setText ("Fill in email address to sign up for Tamsonic Newsletters and new product announcements. "
                     "(You can opt-out at any time)");

    slideIn();
}

bool SxEmailSignupDialog::isAvailable() { return isWebAddress (getServiceSetting (addressKey)); }

void SxEmailSignupDialog::textConfirmed (const String& emailAddress) { submitNewsletterSignup (emailAddress); }

SubmitEmailThread::SubmitEmailThread (const String& emailAddress, const String& message)
    : Thread ("SubmitEmailThread")
    , request (
          URL (getServiceSetting (addressKey)).withParameter ("email", emailAddress).withParameter ("message", message))
{
}

SubmitEmailThread::~SubmitEmailThread() { stopThread (-1); }

void SubmitEmailThread::run()
{
    requestFromWeb (request, HttpMethod::get, [this] { return threadShouldExit(); });
}

void submitNewsletterSignup (const String& emailAddress)
{
    if (auto* host = AppHost::getInstance())
    {
        SubmitEmailThread signup (emailAddress, "InApp Email Signup:" + host->getProductDisplayName());
        host->runWithSpinner ("Signing Up...", [&] { signup.run(); });
    }
}
