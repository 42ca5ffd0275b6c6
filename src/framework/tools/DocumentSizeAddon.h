#pragma once

/** What a control that changes the document's size in pixels asks of the main component. */
class DocumentSizeAddonCallback
{
public:
    virtual ~DocumentSizeAddonCallback() = default;
    virtual void documentSizeEntered (float width, float height) = 0;
    virtual bool mayOpenDocumentSize() = 0;
};

class DocumentSizeAddon
{
public:
    explicit DocumentSizeAddon (DocumentSizeAddonCallback* callback)
        : sizeCallback (callback)
    {
    }

protected:
    DocumentSizeAddonCallback* const sizeCallback;
};
