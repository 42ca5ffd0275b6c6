#include "engine/render/KelvaneAssemblyRender.h"

#include "engine/render/Prepared.h"

namespace KelvaneAssemblyRender
{
Image render (const std::shared_ptr<Prepared>& scene, const CancelCallback& cancelled, int maxWorkers)
{
    if (scene == nullptr)
        return {};

    const Workers workers { cancelled, maxWorkers };

    if (scene->litBox != nullptr)
        return renderLitBox (*scene->litBox, workers);

    if (scene->productScene != nullptr)
        return renderProductScene (*scene->productScene, workers);

    return renderPlainStack (*scene->stack, workers);
}

Image renderStack (const std::vector<KelvaneAssemblyPiece>& pieces, int size, int samplesPerAxis)
{
    return render (prepareStack (pieces, size, samplesPerAxis));
}
}
