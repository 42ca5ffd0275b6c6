#include "framework/core/CheckedImage.h"

Image createCheckedImage (Image::PixelFormat format, int width, int height, bool clear)
{
    const Image image (format, width, height, clear, SoftwareImageType());

    if (Image::BitmapData (image, Image::BitmapData::readOnly).data == nullptr)
        throw std::bad_alloc();

    return image;
}
