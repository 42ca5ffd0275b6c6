#pragma once

#include "framework/core/toolkit.h"

class GenericAppDocument;

/** Paints over everything that a document view shows. */
class GenericAppDocumentPaintCallback
{
public:
    virtual ~GenericAppDocumentPaintCallback() = default;
    virtual void paintOverDocument (GenericAppDocument&, Graphics&) = 0;
};
