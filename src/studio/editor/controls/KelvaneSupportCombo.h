#pragma once

#include "framework/widgets/fields/SxComboBox.h"

struct KelvaneTextSheet;

/** Chooses how the loose pieces of a sheet are supported. Choosing the present mode again counts, too: it plans the
    supports anew. */
class KelvaneSupportCombo : public SxComboBox
{
public:
    explicit KelvaneSupportCombo (const String& name);

    void showChoices();

    /** A pattern that cannot be chosen here is shown by its name. */
    void showSupportsOf (const KelvaneTextSheet&);

    void mouseDown (const MouseEvent&) override;
    bool keyPressed (const KeyPress&) override;

    std::function<void (int id)> onChoice;

private:
    void choiceMade (int id);

    bool menuShowing = false;
};

/** Manual supports keep the drawn bridges; an automatic pattern replaces them. */
void applySupportChoice (KelvaneTextSheet&, int choiceId);
