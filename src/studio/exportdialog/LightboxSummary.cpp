#include "studio/exportdialog/LightboxSummary.h"

#include "engine/export/KelvaneExportProject.h"
#include "engine/export/KelvaneSvgExportOptions.h"
#include "engine/export/plan/KelvaneLightboxPlan.h"
#include "engine/export/texts/LengthText.h"

namespace
{
/** "1 spacer", "3 spacers" */
String count (int number, const char* noun) { return String (number) + " " + noun + (number == 1 ? "" : "s"); }

class Summary
{
public:
    Summary (const KelvaneDocument& projectDocument, const KelvaneSvgExportOptions& exportOptions,
             const KelvaneLightboxPlan& lightboxPlan)
        : document (projectDocument)
        , options (exportOptions)
        , plan (lightboxPlan)
    {
    }

    String write()
    {
        if (plan.sheetCount == 0)
        {
            text << "Add a visible Design sheet to include a box or spacers: " << howToAddSheet;
        }
        else
        {
            describeBox();
            describeSpacers();
        }

        describeBackdrop();
        describeJig();
        describeMaterial();
        describeEngraving();

        return text.isEmpty() ? "Writes the registered cut file, pictures and the assembly instructions."
                              : text.trimEnd();
    }

private:
    String length (double lengthMM) const { return formatDocumentLength (document, lengthMM); }

    void describeBox()
    {
        if (! options.box)
            return;

        const auto thickness = options.getThicknessMM(), grown = 2 * thickness;
        text << "Box outside: " << length (plan.pageWidthMM + grown) << " x " << length (plan.pageHeightMM + grown)
             << " x " << length (plan.boxDepthMM + grown) << " deep. The top sheet grows "
             << formatThickness (document, thickness) << " on every side to cover the walls";

        // The backdrop is whole, a sheet seldom is.
        if (plan.bottomAsBack)
            text << ", and so does "
                 << (plan.backdrop ? "the backdrop, closing the back in place of a back panel"
                                   : "the bottom sheet (" + plan.bottomSheetName
                                         + "), which is the back. Its openings stay open");

        text << ".\n";

        if (! plan.jigAvailable)
            text << "The front becomes a rectangle. Without a box it keeps the cutout shape.\n";
    }

    void describeSpacers()
    {
        const auto spacers = count (plan.spacerGaps, "spacer");

        if (options.spacers != noSpacers && plan.spacerGaps == 0)
            text << "One sheet needs no spacer unless the backdrop is included.\n";
        else if (plan.spacerMode == squareSpacers)
            text << spacers << ", " << length (plan.spacerWidthMM) << " wide.\n";
        else if (plan.spacerGaps > 0)
            text << spacers << (plan.spacerGaps == 1 ? ", a pair of " : ", each a pair of ")
                 << (plan.spacerMode == topBottomSpacers ? "top and bottom" : "left and right") << " strips "
                 << length (plan.spacerWidthMM) << " wide.\n";
    }

    void describeBackdrop()
    {
        const auto grown = 2 * options.getThicknessMM();
        const auto width = plan.bottomAsBack ? plan.pageWidthMM + grown : plan.pieceWidthMM;
        const auto height = plan.bottomAsBack ? plan.pageHeightMM + grown : plan.pieceHeightMM;

        if (plan.backdrop)
            text << "Backdrop panel " << length (width) << " x " << length (height) << " behind sheet "
                 << plan.getSheetNumber (1)
                 << (plan.bottomAsBack ? ".\n"
                                       : ". The lights shine through it: cut it from a translucent material.\n");
        else if (plan.sheetCount > 0 && options.box)
            text << "Without a backdrop the box has no lights and ends at sheet " << plan.getSheetNumber (1) << ".\n";
    }

    void describeJig()
    {
        if (plan.jigLayers > 0)
        {
            text << "Assembly jig: " << count (plan.jigLayers, "L layer");

            if (plan.jig)
                text << " at the reusable size, " << length (plan.jigArmLengthMM) << " arms";

            if (plan.jigPaired)
                text << ", nested in interlocked pairs";
            else if (plan.jigNestDepth > 1)
                text << ", nested " << plan.jigNestDepth << " deep";

            text << ".\n";
        }
        else if (options.jig && plan.sheetCount > 0 && ! plan.jigAvailable)
        {
            text << "The cutout shape has no square corners for the assembly jig.\n";
        }
    }

    void describeMaterial()
    {
        StringArray uses;

        for (auto& [name, pieces] : { std::pair ("layers on ", plan.layerSheets),
                                      std::pair ("parts on ", plan.partSheets), std::pair ("jig on ", plan.jigSheets) })
            if (pieces > 0)
                uses.add (name + String (pieces));

        if (! uses.isEmpty())
            text << "Material sheets of " << length (plan.materialWidthMM) << " x " << length (plan.materialHeightMM)
                 << ": " << uses.joinIntoString (", ") << ".\n";

        StringArray tooLarge;

        for (auto& item : plan.tooLarge)
            tooLarge.add (item.name);

        if (! tooLarge.isEmpty())
            text << "Too big for the material: " << tooLarge.joinIntoString (", ") << ".\n";
    }

    void describeEngraving()
    {
        if (plan.engravedSheetCount > 0 && options.engraving != engraveMarks)
            text << (options.engraving == cutMarks ? "Engraved areas are cut out as openings."
                                                   : "Engraving is left out.");
    }

    const KelvaneDocument& document;
    const KelvaneSvgExportOptions& options;
    const KelvaneLightboxPlan& plan;
    String text;
};
}

String describeLightbox (const KelvaneDocument& document, const KelvaneSvgExportOptions& options,
                         const KelvaneLightboxPlan& plan)
{
    return Summary (document, options, plan).write();
}

String formatSize (const KelvaneDocument& document, double widthMM, double heightMM)
{
    return formatDocumentLength (document, widthMM).upToFirstOccurrenceOf (" ", false, false) + " x "
           + formatDocumentLength (document, heightMM);
}
