#include "engine/export/pictures/ExportPictures.h"

#include "engine/export/KelvaneExportProject.h"
#include "engine/export/files/StagedFolder.h"
#include "engine/export/pictures/AssemblyScenes.h"
#include "engine/export/pictures/PrintPicture.h"
#include "engine/export/pictures/ProductPicture.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"

namespace
{
using namespace KelvaneAssemblyRender;

/** A picture that waits for its turn. Its scene is prepared only then, so that no two take up memory together. */
struct KelvanePendingPicture
{
    String ending; // of the file name
    std::function<std::shared_ptr<Prepared>()> prepare;
};

struct PictureWriter
{
    bool writeLayeredPictures() const
    {
        auto queue = queuePiecesPictures();
        queue.insert (queue.begin(), { " Assembled.png", [this] { return prepareAssembledStack(); } });

        if (options.box && plan.sheetCount > 0)
            queue.push_back ({ " Digital Box.jpg", [this] { return prepareDigitalBox(); } });

        return write (" Preview.png", pictures.document) && write (queue);
    }

    bool writeProductPictures() const
    {
        return write (" Preview.png", pictures.document) && writePhotoAndPrint() && write (queuePiecesPictures());
    }

    bool writePhotoAndPrint() const
    {
        const auto product = planProductPicture (project, options, pictures.papercut, pictures.size);
        const auto print = [&] (const Path& cutLine, bool mirrored)
        { return renderPrintImage (pictures.document, product.pageMM, product.outline, cutLine, mirrored); };

        if (pictures.size > 0 && ! write (" Photo.jpg", renderProductPicture (product, pictures.document)))
            return false;

        if (isPrintedStyle (options.style))
            return write (" Print.png", print (product.cutLine, options.mirrorsPrint()));

        return options.style != imageTransferStyle || write (" Sublimation Print.png", print (product.outline, true));
    }

    std::vector<KelvanePendingPicture> queuePiecesPictures() const
    {
        std::vector<KelvanePendingPicture> queue;

        for (auto& group : collectPiecesPictureGroups (project, options, plan))
            queue.push_back ({ " Pieces - " + group.label + ".jpg", [this, scene = std::move (group.scene)]
                               { return prepareScene (scene, pictures.size, tableSceneSamples); } });

        return queue;
    }

    std::shared_ptr<Prepared> prepareAssembledStack() const
    {
        return prepareStack (buildAssembledStack (project, options, plan), pictures.size, stackSamples);
    }

    std::shared_ptr<Prepared> prepareDigitalBox() const
    {
        KelvaneBoxScene scene;
        const auto pieces = buildDigitalBoxScene (project, options, pictures.digitalBox, scene);
        return prepareLitBox (pieces, scene, pictures.size, litBoxSamples, false);
    }

    bool write (const String& ending, const Image& picture) const
    {
        return files.writeImageFile (name + ending, picture);
    }

    bool write (const std::vector<KelvanePendingPicture>& queue) const
    {
        if (pictures.size <= 0)
            return true;

        return std::all_of (queue.begin(), queue.end(),
                            [this] (const auto& pending)
                            { return write (pending.ending, render (pending.prepare())); });
    }

    const KelvaneExportProject& project;
    const KelvaneSvgExportOptions& options;
    const KelvaneLightboxPlan& plan;
    const KelvaneExportPictures& pictures;
    const String& name;
    StagedFolder& files;
};
}

bool writeExportPictures (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options,
                          const KelvaneLightboxPlan& plan, const KelvaneExportPictures& pictures,
                          const String& projectName, StagedFolder& files)
{
    const PictureWriter writer { project, options, plan, pictures, projectName, files };
    return options.style == lightboxStyle ? writer.writeLayeredPictures() : writer.writeProductPictures();
}
