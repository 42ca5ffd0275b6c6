#pragma once

#include "engine/render/KelvaneAssemblyRender.h"
#include "engine/render/PlainStack.h"
#include "engine/render/litbox/LitBoxState.h"
#include "engine/render/product/ProductSceneState.h"

namespace KelvaneAssemblyRender
{
/** A scene that is ready to be rendered: exactly one of the three. It holds nothing of what it was prepared from. */
struct Prepared
{
    std::unique_ptr<PlainStack> stack;
    std::unique_ptr<LitBoxState> litBox;
    std::unique_ptr<ProductSceneState> productScene;
};
}
