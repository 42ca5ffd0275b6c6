#include "ItemPictures.h"
#include "InterfacePictures.h"

std::vector<std::pair<String, Image>> drawItemPictures()
{
    const auto plain = [] (const char* name, int width, int height, const char* kind, const char* motif,
                           const char* state = "normal") {
        return std::make_pair (String (name),
                               drawInterfacePicture ({ name, width, height, false, kind, motif, state }));
    };

    // The order in which the placement tools register them.
    return { plain ("align_center", 48, 42, "glyph", "format_align_center"),
             plain ("align_left", 48, 42, "glyph", "format_align_left"),
             plain ("align_right", 48, 42, "glyph", "format_align_right"),
             plain ("butn-text-color", 46, 52, "glyph", "format_color_text"),
             plain ("butn-textured-down", 118, 60, "plate", "raised:lrtb", "down"),
             plain ("butn-textured", 118, 60, "plate", "raised:lrtb"),
             plain ("butn-top-down", 118, 54, "plate", "raised:lrtb", "down"),
             plain ("butn-top", 118, 54, "plate", "raised:lrtb"),
             plain ("butn_calender", 58, 50, "glyph", "calendar_today"),
             plain ("butn_clear-text", 70, 48, "glyph", "backspace"),
             plain ("butn_keyboard", 66, 54, "glyph", "keyboard"),
             plain ("FunStuff-close-over", 69, 71, "handle", "close", "hover"),
             plain ("FunStuff-close", 69, 71, "handle", "close"),
             plain ("funStuffrotate", 377, 430, "handle", "rotate_right"),
             plain ("text-bar", 640, 88, "plate", "raised:"),
             plain ("text-editor_bkgnd", 640, 960, "ground", "panel"),
             plain ("text-editor_panel", 640, 176, "plate", "panel:"),
             plain ("tool_text", 38, 34, "glyph", "title"),
             plain ("tool_text_wrap", 38, 34, "glyph", "wrap_text") };
}
