#pragma once

// What the toolkit's keyboard code lacks: letters that are typed with a dead key or the Compose key, and shortcuts on
// keyboards of other scripts. Message thread only.

#include <X11/XKBlib.h>
#include <X11/keysym.h>
#include <chrono>
#include <clocale>
#include <future>
#include <thread>
#include <xkbcommon/xkbcommon-compose.h>

/** Null until the table of letters has been read. Its files can lie on a server that answers only after minutes, and
   Escape has to stop the laser meanwhile. The user's locale has to be set. */
inline xkb_compose_state* getComposeState()
{
    static const auto state = []
    {
        std::packaged_task<xkb_compose_state*()> read (
            [locale = std::string (setlocale (LC_CTYPE, nullptr))]
            {
                auto* context = xkb_context_new (XKB_CONTEXT_NO_DEFAULT_INCLUDES);
                auto* table = xkb_compose_table_new_from_locale (context, locale.c_str(), XKB_COMPOSE_COMPILE_NO_FLAGS);
                return table != nullptr ? xkb_compose_state_new (table, XKB_COMPOSE_STATE_NO_FLAGS) : nullptr;
            });
        auto result = read.get_future().share();
        std::thread (std::move (read)).detach();
        return result;
    }();

    // Mostly it takes some milliseconds. They are waited for, since the first key may be a dead one.
    static const auto giveUpAt = std::chrono::steady_clock::now() + std::chrono::milliseconds (300);
    return state.wait_until (giveUpAt) == std::future_status::ready ? state.get() : nullptr;
}

/** Takes a pressed key's symbol and text. A key that a letter begins with gives neither; the key that ends it gives the
    letter. The user's locale has to be set. */
inline void composeLetter (const XKeyEvent& key, KeySym& symbol, char* text, size_t size)
{
    auto* const state = getComposeState();

    if (state == nullptr)
        return;

    if ((key.state & (ControlMask | Mod1Mask)) != 0) // a shortcut
        return xkb_compose_state_reset (state);

    if (xkb_keysym_to_utf32 ((xkb_keysym_t) symbol) >= 0x80) // missing in the text where no locale is set
        xkb_keysym_to_utf8 ((xkb_keysym_t) symbol, text, size);

    if (xkb_compose_state_feed (state, (xkb_keysym_t) symbol) == XKB_COMPOSE_FEED_IGNORED) // Shift
        return;

    const auto status = xkb_compose_state_get_status (state);

    if (status == XKB_COMPOSE_COMPOSED)
    {
        symbol = xkb_compose_state_get_one_sym (state);
        xkb_compose_state_get_utf8 (state, text, size);
    }
    else if (status == XKB_COMPOSE_COMPOSING || (status == XKB_COMPOSE_CANCELLED && symbol == XK_BackSpace))
    {
        symbol = NoSymbol;
        text[0] = 0;
    }
}

/** Gives a key that types Greek, Cyrillic, Hebrew ... the symbol and code of its Latin letter, by which shortcuts go:
    the one in another layout of the user's, or else the one that stands there on most keyboards. */
inline void useLatinLetter (const XKeyEvent& key, KeySym& symbol, int& keyCode)
{
    const auto letter = xkb_keysym_to_utf32 ((xkb_keysym_t) symbol);

    if (letter < 0x370 || letter >= 0x2000)
        return;

    constexpr char letters[] = "qwertyuiop[]  asdfghjkl;'` \\zxcvbnm,./";
    const auto place = key.keycode - 24u;
    KeySym latin = place < sizeof (letters) - 1 ? (KeySym) letters[place] : XK_space;

    for (int layout = XkbNumKbdGroups; --layout >= 0;)
        if (const auto other = XkbKeycodeToKeysym (key.display, (KeyCode) key.keycode, (unsigned int) layout, 0);
            other > XK_space && other < XK_asciitilde)
            latin = other;

    if (latin != XK_space)
        keyCode = (int) (symbol = latin);
}
