#pragma once

#include "engine/design/KelvaneDesignItem.h"
#include "engine/sheetbuild/SheetBuilder.h"

/** The design of one sheet of material: its size, its material, how it holds together and the items that shape it.

    Items, bridges and openings are in fractions of the sheet, everything else in millimetres. A plain value; copies
   share the pictures. Derived pictures are kept in the design, also by const operations: one design must not be used by
   two threads at once, copies may. */
struct KelvaneDesign
{
    double widthMM = 297.0;
    double heightMM = 210.0;
    bool fullSheet = true;                       // the build starts from the whole sheet, not from a border frame
    bool isCutout = false;                       // no sheet, but the outline that sheets are cut to; never saved
    bool paperFlipX = false, paperFlipY = false; // the sheet, and with it the material, was mirrored

    KelvaneTextSheet textSheet;

    // Material: wood when useWood, else the plain colour.
    String wood;
    bool useWood = false; // only with a valid picture
    Image woodImage;
    bool grainHorizontal = false;
    int surfaceSeed = 0;
    float surfaceStrength = 0; // 0 to 1
    float tintStrength = 0;    // 0 to 1, how far wood takes on the colour
    Colour colour { 0xffad824e };

    std::vector<KelvaneDesignItem> items; // back to front
    Path sheetOutline;                    // replaces the rectangular sheet when not empty

    /** Whether the build starts from the whole sheet. A cutout does when its shapes are nothing but holes. */
    bool startsWhole() const;

    /** Builds the sheet from the visible items; never throws, failures are in the result. */
    KelvaneSheetResult buildSheet (const CancelCallback& = {}, bool planSupports = true,
                                   const KelvaneSheetSolution* previousSolution = nullptr,
                                   const SheetNeighbours& = {}) const;

    /** Builds a sheet after a change that was not made to its bridges. Where all of them are fixed and no longer hold
        it, further ones tie what has come loose: the result's solved bridges, to be fixed too.
        @param wasWhole  who has left loose pieces in it wants them */
    KelvaneSheetResult buildChangedSheet (bool wasWhole) const;

    /** The same at another size than before. Automatic bridges stay while they hold it as well as they did. */
    KelvaneSheetResult rebuildSheet (const KelvaneSheetResult& former) const;

    // The operations below also change a build result of this design when one is given.

    /** Gives the sheet another size; the items keep their place on it. Borders and bridges are scaled as artwork is
       that has to fit into the new size. */
    void scaleTo (double newWidthMM, double newHeightMM, KelvaneSheetResult* = nullptr);

    /** The same for a sheet that is stretched with its page. Borders and bridges follow the shorter side: they are as
        wide as before when the page gets its former size back, whatever it had meanwhile. */
    void stretchTo (double newWidthMM, double newHeightMM, KelvaneSheetResult*);

    /** Gives the sheet another outline, or none. */
    void cutTo (const Path& newOutline);

    /** Mirrors the sheet with all that is on it, left to right when horizontal. */
    void flip (bool horizontal, KelvaneSheetResult* = nullptr);

    /** Before any change but one of its bridges: those that were added to fixed ones go. What they held was whole, and
        is tied anew. */
    void dropTies (KelvaneSheetResult&);

    /** Scales items, bridges and openings about a pivot and moves them, all in fractions of the sheet. */
    void transformLayout (Point<float> scale, Point<float> pivot, Point<float> offset);

    static KelvaneDesign fromTextDesign (const KelvaneTextDesign&, double widthMM, double heightMM, Colour);

    /** Whether the user would find them the same; what is derived does not count. */
    bool equals (const KelvaneDesign&) const;
    bool hasGeneratedItem() const;

    /** The sheet without its items, which their owner saves; loading leaves the design without any. */
    void saveToPropertySet (PropertySet&) const;
    void loadFromPropertySet (const PropertySet&);

    /** Chooses a wood of the content pack; an empty name turns wood off. False, and no change, when there is none. */
    bool setWood (const String& name);

    /** The material over the whole sheet, or a null image when it is a plain colour. The same picture object is
       returned until a setting changes. */
    Image getMaterialImage() const;

    /** Paints the material onto the sheet in millimetres, followed by a transform. */
    FillType getMaterialFill (const AffineTransform&) const;
    void drawMaterial (Graphics&, const Path&, const AffineTransform&) const;

    struct MaterialGeometry
    {
        int imageWidth = 1, imageHeight = 1;
        int tileWidth = 0, tileHeight = 0; // one copy of the wood picture
    };

    MaterialGeometry getMaterialGeometry() const;

    /** Heights of the surface, one channel, 128 is flat. */
    Image getReliefMap (int width, int height) const;

    /** The picture with the grain as this sheet has it. */
    Image getRotatedWood (const Image& woodPicture) const;

    void clearMaterialCache();

private:
    template <typename Design, typename Visitor>
    static void visitFields (Design&, const Visitor&);

    void resize (double newWidthMM, double newHeightMM, double factorOfWidths, KelvaneSheetResult*);

    void updateOlderDesign (const PropertySet&);

    Image getTiledWood (const Image& woodPicture, const MaterialGeometry&) const;
    double getWoodMeanBrightness (const Image& woodPicture) const;

    /** Pictures are compared by identity. */
    struct MaterialCache
    {
        Image materialImage, materialWoodSource;
        Image reliefImage;
        String reliefKey;
        Image tiledWoodSource, tiledWood;
        std::array<int, 4> tileParameters {};
        Image rotatedWoodSource, rotatedWood;
        Image meanSource;
        double meanBrightness = 382.5;
        String materialKey;
    };

    mutable MaterialCache cache;

    /** The choice of a wood that could not be found when loading, written back on saving. */
    String missingWood;
    bool missingUseWood = false;
};
