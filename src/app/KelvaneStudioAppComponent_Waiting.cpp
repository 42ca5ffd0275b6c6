#include "app/KelvaneStudioAppComponent.h"

// Operations whose authors are at work: each moves into the file of its idea and leaves this one.

void KelvaneStudioAppComponent::applyPendingPresetFit() {}
void KelvaneStudioAppComponent::rebuildLayerPresets() {}
int KelvaneStudioAppComponent::getCommonBridgesMode (KelvaneTextSheet*) { return 0; }
double KelvaneStudioAppComponent::getCommonBridgeWidth() { return 0; }
bool KelvaneStudioAppComponent::generateBridgesForAllSheets (int) { return false; }
bool KelvaneStudioAppComponent::resizeBridgesForAllSheets (double) { return false; }

void KelvaneStudioAppComponent::showSimplifySceneMenu() {}
StringArray KelvaneStudioAppComponent::getLayerActionNames() { return {}; }
bool KelvaneStudioAppComponent::isLayerActionEnabled (int) { return false; }
void KelvaneStudioAppComponent::performLayerAction (int) {}
void KelvaneStudioAppComponent::updateSheetsToCutout (const std::vector<KelvaneDesignItem>&) {}
