#include "studio/laserdialog/LaserProcessOverlay.h"

String formatDuration (double seconds)
{
    const auto whole = (int64) std::ceil (seconds);
    String text;

    if (whole >= 3600)
        text << whole / 3600 << "h ";

    if (whole >= 60)
        text << whole / 60 % 60 << "m ";

    return text << whole % 60 << "s";
}

LaserProcessOverlay::LaserProcessOverlay()
    : Component ("laserProcessOverlay")
{
    addAndMakeVisible (panel);

    for (auto* label : { &title, &message, &estimate, &times })
    {
        label->setJustificationType (Justification::centred);
        label->setMinimumHorizontalScale (1.0f);
        panel.addAndMakeVisible (label);
    }

    progressBar.setName ("laserProcessProgress");
    progressBar.setPercentageDisplay (false);
    progressBar.setColour (ProgressBar::backgroundColourId, Colour (0xff292929));
    progressBar.setColour (ProgressBar::foregroundColourId, Colour (0xff00baca));
    panel.addChildComponent (progressBar);

    // On the press: it stops a machine.
    for (auto* button : { &closeButton, &stopButton })
    {
        button->setTriggeredOnMouseDown (true);
        panel.addAndMakeVisible (button);
    }
}

LaserProcessOverlay::~LaserProcessOverlay()
{
    // Members, which the panel would delete.
    panel.removeAllChildren();
}

void LaserProcessOverlay::show (const String& status, LaserProcess process, const KelvaneLaserFrame::Update& update)
{
    const bool isFailure = process == LaserProcess::notStarted,
               isUnconfirmed = process == LaserProcess::stopUnconfirmed;
    title.show (isFailure ? "Nothing was started" : isUnconfirmed ? "Stop not confirmed" : "Current Process");
    stopButton.setCaption (isFailure ? "Back to Settings" : isUnconfirmed ? "Retry Stop" : "Stop");
    closeButton.setVisible (! isFailure);
    message.show (status);

    const bool hasProgress = ! isUnconfirmed && ! update.done && update.status == status && update.progress >= 0;

    if (hasProgress)
        showProgress (update);

    progressBar.setVisible (hasProgress);
    estimate.setVisible (hasProgress);
    times.setVisible (hasProgress);
    resized();
}

void LaserProcessOverlay::showProgress (const KelvaneLaserFrame::Update& update)
{
    progress = update.progress;
    estimate.show ("Estimated progress: " + String ((int) (progress * 100)) + "%");

    const auto timeLeft = update.remainingSeconds > 0
                              ? "Estimated time left: " + formatDuration (update.remainingSeconds)
                              : String ("Taking longer than estimated. Still processing.");
    times.show (timeLeft + "\nElapsed: " + formatDuration (update.elapsedSeconds));
}

void LaserProcessOverlay::paint (Graphics& g)
{
    g.setColour (Colours::black.withAlpha (0.65f));
    g.fillRoundedRectangle (getLocalBounds().reduced (30).toFloat(), 5.0f);
}

void LaserProcessOverlay::resized()
{
    const bool hasProgress = progressBar.isVisible();
    const int width = jmin (getWidth(), 540), highest = jmin (getHeight(), 390),
              height = highest - (hasProgress ? 0 : 60);

    // Its bottom keeps its place, and with it the Stop button, at which a hand may be aiming.
    panel.setBounds (getLocalBounds().withSizeKeepingCentre (width, highest).removeFromBottom (height));

    constexpr int left = 54;
    const int content = width - 2 * left;
    title.setBounds (left, 52, content, 32);
    message.setBounds (left, 94, content, hasProgress ? 60 : height - 206);
    estimate.setBounds (left, 160, content, 26);
    progressBar.setBounds (60, 194, width - 120, 14);
    times.setBounds (left, 216, content, 48);

    const int middle = width / 2, row = height - 96;
    closeButton.setBounds (middle - 138, row, 132, 32);

    if (closeButton.isVisible())
        stopButton.setBounds (middle + 6, row, 132, 32);
    else
        stopButton.setBounds (middle - 80, row, 160, 32);
}
