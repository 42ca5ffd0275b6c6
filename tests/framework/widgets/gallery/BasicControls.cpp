#include "Gallery.h"

#include "framework/core/Resources.h"
#include "framework/widgets/buttons/SxCheckbox.h"
#include "framework/widgets/buttons/SxNotifyButton.h"
#include "framework/widgets/buttons/SxRoundRectangleButton.h"
#include "framework/widgets/buttons/SxThreeImageButton.h"
#include "framework/widgets/dialogs/SxAlertComponent.h"
#include "framework/widgets/dialogs/SxAlertFadeMessage.h"
#include "framework/widgets/dialogs/SxNamingDialog.h"
#include "framework/widgets/dialogs/SxPluginAlertComponent.h"
#include "framework/widgets/looks/Palette.h"
#include "framework/widgets/panels/SxPreferenceComponent.h"
#include "framework/widgets/panels/SxRoundedComponent.h"
#include "framework/widgets/panels/SxSlideInComponent.h"
#include "framework/widgets/pictures/SxActivityContainer.h"

void addBasicControls (Gallery& gallery)
{
    gallery.addControl ("SxThreeImageButton", 100, 23, [] { return new SxThreeImageButton ("a", "Done", false); });
    gallery.addControl ("styled", 100, 23, [] { return new SxThreeImageButton ("a", "Apply", true); });
    gallery.addControl ("SxRoundRectangleButton", 71, 22,
                        []
                        {
                            return new SxRoundRectangleButton ("a", "Ok", {}, 3, toPixel (Palette::accent),
                                                               toPixel (Palette::accent), toPixel (0xFF51C4D4),
                                                               toPixel (Palette::accentDark));
                        });
    gallery.addControl ("SxMainMenuButton", 51, 30,
                        [] { return new SxMainMenuButton ("a", getInterfaceImage ("tool_save"), {}); });
    gallery.addControl ("highlighted", 51, 30,
                        []
                        {
                            auto* button = new SxMainMenuButton ("a", getInterfaceImage ("tool_undo"), {});
                            button->setHighlighted (true);
                            return button;
                        });
    gallery.addControl ("SxNotifyButton", 51, 30,
                        []
                        {
                            auto* button = new SxNotifyButton ("a", getInterfaceImage ("tool_info"), {});
                            button->setNumber (7);
                            return button;
                        });
    gallery.addControl ("SxCheckbox", 140, 31, [] { return new SxCheckbox ("a", "Show Tooltips", nullptr); });
    gallery.addControl ("checked", 140, 31,
                        []
                        {
                            auto* box = new SxCheckbox ("a", "Show Tooltips", nullptr);
                            box->setChecked (true);
                            return box;
                        });

    gallery.addControl ("TextButton", 90, 26, [] { return new TextButton ("Browse..."); });
    gallery.addControl ("TextEditor", 120, 25,
                        []
                        {
                            auto* editor = new TextEditor();
                            editor->setText ("Kelvane");
                            return editor;
                        });
    gallery.addControl ("ComboBox", 120, 24,
                        []
                        {
                            auto* box = new ComboBox();
                            box->addItem ("Landscape", 1);
                            box->setSelectedId (1);
                            return box;
                        });
    gallery.addControl ("Slider", 140, 24,
                        []
                        {
                            auto* slider = new Slider (Slider::LinearHorizontal, Slider::NoTextBox);
                            slider->setValue (6.0);
                            return slider;
                        });

    gallery.addScene ("SxAlertComponent", 640, 190,
                      [] (Stage&)
                      {
                          new SxAlertComponent ("a", "Too Many Layers",
                                                "Cannot add this as it will exceed the maximum number of layers.",
                                                nullptr);
                      });
    gallery.addScene ("a long message", 640, 190,
                      [] (Stage&)
                      {
                          String text;

                          for (int i = 0; i < 12; ++i)
                              text << "The picture has colours that the sheet cannot hold. ";

                          new SxAlertComponent ("a", "Color Shape", text, nullptr);
                      });
    gallery.addScene ("SxPluginAlertComponent", 640, 190,
                      [] (Stage&) {
                          new SxPluginAlertComponent ("a", "Quit or Apply?",
                                                      "Plugin is active, would you like to Quit or Apply?", nullptr);
                      });
    gallery.addScene ("SxNamingDialog", 640, 140, [] (Stage&) { new SxNamingDialog ("a", nullptr, "Save Preset"); });
    gallery.addScene ("SxPreferenceComponent", 470, 240,
                      [] (Stage& stage) {
                          stage.show (new SxPreferenceComponent, { 10, 0, 450, 235 });
                      });
    gallery.addScene ("SxSlideInComponent", 256, 300,
                      [] (Stage& stage)
                      {
                          stage.getEffectControlPanel()->setVisible (true);
                          auto* panel = new SxSlideInComponent ("a", nullptr);
                          panel->showContent ("Select Subject", nullptr, "Close", false);
                      });
    gallery.addScene ("SxActivityContainer", 256, 180,
                      [] (Stage& stage)
                      {
                          auto* box = stage.show (new SxActivityContainer, { 10, 5, 236, 169 });
                          box->setText ("Rendering...");
                          box->startSpinner();
                      });
    gallery.addScene ("SxAlertFadeMessage", 256, 180,
                      [] (Stage&) { new SxAlertFadeMessage ("a", "Registered", nullptr, 200, nullptr); });
    gallery.addScene ("SxRoundedComponent", 320, 200,
                      [] (Stage& stage) {
                          stage.show (new SxRoundedComponent ("a", 4.5f, true, false, true, true), { 0, 0, 320, 200 });
                      });

    gallery.addScene ("AlertWindow", 640, 260,
                      [] (Stage& stage)
                      {
                          auto* box = stage.look.createAlertWindow (
                              "Save Project?", "Do you want to save the changes before the project closes?", "Save",
                              "Don't Save", "Cancel", MessageBoxIconType::QuestionIcon, 3, nullptr);
                          stage.main.addAndMakeVisible (box);
                          box->setCentrePosition (320, 130);
                      });
    gallery.addScene ("PopupMenu", 400, 210,
                      [] (Stage& stage)
                      {
                          PopupMenu sub, menu;
                          sub.addItem (9, "Other");
                          menu.addItem (1, "Save Project", true, false);
                          menu.addItem (2, "Snap to Grid", true, true);
                          menu.addItem (3, "Undo", false, false);
                          menu.addSeparator();
                          menu.addSectionHeader ("Recent");
                          menu.addSubMenu ("Open Recent", sub);
                          menu.showMenuAsync (
                              PopupMenu::Options()
                                  .withParentComponent (&stage.main)
                                  .withTargetScreenArea (stage.main.localAreaToGlobal (Rectangle<int> (20, 5, 10, 1)))
                                  .withInitiallySelectedItem (2));
                      });
    gallery.addScene ("windows and lists", 640, 200,
                      [] (Stage& stage)
                      {
                          struct Model : ListBoxModel
                          {
                              int getNumRows() override { return 20; }
                              void paintListBoxItem (int row, Graphics& g, int w, int h, bool selected) override
                              {
                                  if (selected)
                                      g.fillAll (Colour (Palette::accentDark));

                                  g.setColour (Colour (Palette::text));
                                  g.drawText ("Row " + String (row), 6, 0, w, h, Justification::centredLeft);
                              }
                          };

                          static Model model;
                          auto* list = stage.show (new ListBox ({}, &model), { 10, 10, 160, 180 });
                          list->updateContent();
                          list->selectRow (1);

                          static double progress = 0.4;
                          stage.show (new ProgressBar (progress), { 430, 10, 180, 20 });

                          auto* bubble = new BubbleMessageComponent (10);
                          stage.main.addChildComponent (bubble);
                          AttributedString text;
                          text.append ("12.5 mm", Font (13.0f), Colours::white);
                          bubble->showAt (Rectangle<int> (500, 180, 10, 10), text, 10000, false, false);
                      });
}
