#pragma once

/** Stands in for the toolkit's own version text. */
constexpr const char* frameworkVersionText = "TAMSO_CORE 3.0.0";
