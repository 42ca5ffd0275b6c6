#include "studio/app/KelvaneStudioApp.h"

START_JUCE_APPLICATION (KelvaneStudioApp)
