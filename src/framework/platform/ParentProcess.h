#pragma once

#include "framework/core/toolkit.h"

/** The name of the program that started this one, without folders; empty when the system does not tell. */
String getParentProcessName();
