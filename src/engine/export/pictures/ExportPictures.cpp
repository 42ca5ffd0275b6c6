#include "engine/export/pictures/ExportPictures.h"

#include "engine/export/KelvaneExportProject.h"
#include "engine/export/files/StagedFolder.h"
#include "engine/export/parts/CutLine.h"
#include "engine/export/pictures/AssemblyScenes.h"
#include "engine/export/pictures/PrintPicture.h"
#include "engine/export/pictures/ProductPicture.h"
#include "engine/export/plan/ExportSheets.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "framework/core/Attempt.h"

namespace
{
using namespace KelvaneAssemblyRender;

/** Makes one picture after another, so that no two take up memory together. One that fails stands in no other's way. */
struct PictureWriter
{
    void writeLayeredPictures()
    {
        write (" Preview.png", [this] { return getDocument(); });
        photograph (" Assembled.png", [this] { return prepareAssembledStack(); });
        photographPieces();

        if (options.box && plan.sheetCount > 0)
            photograph (" Digital Box.jpg", [this] { return prepareDigitalBox(); });
    }

    void writeProductPictures()
    {
        write (" Preview.png", [this] { return getDocument(); });

        if (pictures.size > 0)
            write (" Photo.jpg",
                   [this]
                   {
                       const auto product = planProductPicture (project, options, pictures.papercut, pictures.size);
                       return renderProductPicture (product, getDocument());
                   });

        switch (options.style)
        {
            case stickerStyle:
            case magnetStyle:
            case windowClingStyle: write (" Print.png", [this] { return drawPrint (options.mirrorsPrint()); }); break;
            case imageTransferStyle: write (" Sublimation Print.png", [this] { return drawPrint (true); }); break;
            case lightboxStyle:
            case edgeLitSignStyle:
            case papercutStyle: break;
        }

        photographPieces();
    }

    void photographPieces()
    {
        std::vector<KelvanePiecesGroup> groups;

        if (! attempt ("No pictures of the pieces",
                       [&] { groups = collectPiecesPictureGroups (project, options, plan); }))
            missing.add (name + " Pieces");

        for (const auto& group : groups)
            photograph (" Pieces - " + group.label + ".jpg",
                        [&] { return prepareScene (group.scene, pictures.size, tableSceneSamples); });
    }

    Image drawPrint (bool mirrored) const
    {
        const auto sheets = collectExportSheets (project);
        const auto& piece = sheets.backgroundOuter;
        return renderPrintImage (getDocument(), project.getPage(), piece,
                                 isPrintedStyle (options.style) ? buildCutLine (sheets, options) : piece, mirrored);
    }

    Image getDocument() const
    {
        if (pictures.document.isNull())
            throw std::runtime_error ("There is no picture of the document.");

        return pictures.document;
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

    void photograph (const String& ending, const std::function<std::shared_ptr<Prepared>()>& prepare)
    {
        if (pictures.size > 0)
            write (ending, [&] { return render (prepare()); });
    }

    void write (const String& ending, const std::function<Image()>& make)
    {
        const auto file = name + ending;
        bool written = false;
        attempt (file.toRawUTF8(), [&] { written = files.writeImageFile (file, make()); });

        if (! written)
            missing.add (file);
    }

    const KelvaneExportProject& project;
    const KelvaneSvgExportOptions& options;
    const KelvaneLightboxPlan& plan;
    const KelvaneExportPictures& pictures;
    const String& name;
    StagedFolder& files;
    StringArray missing;
};
}

StringArray writeExportPictures (const KelvaneExportProject& project, const KelvaneSvgExportOptions& options,
                                 const KelvaneLightboxPlan& plan, const KelvaneExportPictures& pictures,
                                 const String& projectName, StagedFolder& files)
{
    PictureWriter writer { project, options, plan, pictures, projectName, files, {} };

    if (options.style == lightboxStyle)
        writer.writeLayeredPictures();
    else
        writer.writeProductPictures();

    return writer.missing;
}
