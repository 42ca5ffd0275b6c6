#pragma once

#include "framework/core/toolkit.h"

struct KelvaneProjectSheet;
struct KelvaneSvgExportOptions;

// Names of exported files. All begin with the project's name, which is that of the folder.

/** Tells too whether there is engraving in it. */
String singleLayerFileName (const String& project, const KelvaneProjectSheet&, const KelvaneSvgExportOptions&);
String productSheetFileName (const String& project, int sheetNumber, const String& layerName);
String layersFileName (const String& project, int number, int count);
String partsFileName (const String& project, int number, int count);
String jigFileName (const String& project, int number, int count);

extern const char* const jigModelFileName;

/** What an earlier export of the same name may have left, of any style, by the names alone. */
std::vector<File> listEarlierOutputs (const File& folder, const String& project);

/** Removes the folders that an export makes, where they are empty. */
void removeEmptyExportFolders (const File& folder);
