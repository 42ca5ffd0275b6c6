#pragma once

#include "framework/core/toolkit.h"

/** Four plain decimal numbers with dots between them that can be the address of one device. */
bool isValidIPv4Address (const String& text);

/** Reads "192.168.1.20", which has port 8080, or as much as "http://192.168.1.20:8080/". Names are not looked up. */
bool parseDeviceEndpoint (const String& text, String& host, int& port);

/** "host:port"; empty when the text is no endpoint. */
String normaliseDeviceEndpoint (const String& text);
