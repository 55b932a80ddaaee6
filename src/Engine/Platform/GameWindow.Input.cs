using System.Numerics;
using SDL;
using static SDL.SDL3;

namespace Larkfield.Engine;

public sealed unsafe partial class GameWindow
{
    // Frames without typing after which no reply of the input method is still under way.
    const int RestInFrames = 20;

    readonly bool[] pressed = new bool[3];
    // What each key was when it was pressed. Another layout or a text field may give it another letter before its release.
    readonly Dictionary<SDL_Scancode, Key> held = [];
    // The last pressed key that types something, unless a text field had the focus. It repeats itself until another one is
    // pressed.
    SDL_Scancode? walkingKey;
    TextInputArea? typedInto;
    int framesSinceTyped;
    uint lastTyped;
    string composition = "";
    bool isStale;

    /// <summary>Processes all window events since the last call, in order.</summary>
    public void TakeEvents()
    {
        fit.Place();
        FollowTextInput();
        var composedAtStart = composition != "";
        framesSinceTyped++;
        SDL_Event e;
        while (SDL_PollEvent(&e))
        {
            if (e.Type is >= SDL_EventType.SDL_EVENT_KEY_DOWN and <= SDL_EventType.SDL_EVENT_TEXT_INPUT)
                framesSinceTyped = 0;
            // After any window event, such as being covered or resized, the system may have discarded the window's
            // content.
            isStale |= e.Type is >= SDL_EventType.SDL_EVENT_WINDOW_FIRST and <= SDL_EventType.SDL_EVENT_WINDOW_LAST;
            switch (e.Type)
            {
                case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED:
                    IsClosed = true;
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED:
                    FitPicture();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED or SDL_EventType.SDL_EVENT_DISPLAY_DESKTOP_MODE_CHANGED:
                    Screen.Display = FindDisplay();
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED:
                    SDL_DisableScreenSaver();
                    World.TellFocus(true);
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST:
                    SDL_EnableScreenSaver();   // also lets the computer sleep
                    CancelPointers();
                    FinishComposition();
                    World.TellFocus(false);
                    break;
                case SDL_EventType.SDL_EVENT_WINDOW_MOUSE_LEAVE when !pressed.Contains(true):
                    // Moves the pointer off the window's content, so that no button stays highlighted.
                    MovePointers(default);
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_MOTION:
                    MovePointers(ToRender(e.motion.x, e.motion.y));
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN or SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP:
                    PressPointer(e.button);
                    break;
                case SDL_EventType.SDL_EVENT_MOUSE_WHEEL:
                    Input.Post(new(InputKind.Wheel, new(e.wheel.x, e.wheel.y)));
                    break;
                case SDL_EventType.SDL_EVENT_KEY_DOWN:
                    // Ignore the Escape key if it has only cancelled a character that an input method was composing.
                    if (!(e.key.key == SDL_Keycode.SDLK_ESCAPE && composedAtStart))
                        PressKey(e.key);
                    break;
                case SDL_EventType.SDL_EVENT_KEY_UP:
                    if (held.Remove(e.key.scancode, out var key))
                        Input.Post(new(InputKind.KeyUp, Key: key));
                    break;
                case SDL_EventType.SDL_EVENT_KEYMAP_CHANGED:
                    Keys.TellLayout();
                    break;
                case SDL_EventType.SDL_EVENT_TEXT_INPUT:
                    composition = "";
                    Input.Post(new(InputKind.Text, Text: e.text.GetText()));
                    break;
                case SDL_EventType.SDL_EVENT_TEXT_EDITING:
                    Compose(e.edit.GetText() ?? "");
                    break;
            }
        }
        // A key that is still with the input method counts, too.
        if (lastTyped != SentBackKeys.LastTyped)
            framesSinceTyped = 0;
        lastTyped = SentBackKeys.LastTyped;
        var flags = SDL_GetWindowFlags(window);
        renderer.IsScreenHidden = (flags & SDL_WindowFlags.SDL_WINDOW_MINIMIZED) != 0;
        HasFocus = (flags & SDL_WindowFlags.SDL_WINDOW_INPUT_FOCUS) != 0;
    }

    void PressKey(SDL_KeyboardEvent e)
    {
        if (!e.repeat && IsForTyping(e.key))
            walkingKey = Screen.TextInput == null ? e.scancode : null;
        held.TryAdd(e.scancode, Keys.Of(e));
        Input.Post(new(InputKind.KeyDown, Key: held[e.scancode], WithShift: (e.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0,
            WithControl: (e.mod & SDL_Keymod.SDL_KMOD_CTRL) != 0));
    }

    // The codes of other keys, such as Enter and Shift, lie outside of this range.
    static bool IsForTyping(SDL_Keycode key) => key is >= SDL_Keycode.SDLK_SPACE and < SDL_Keycode.SDLK_CAPSLOCK;

    void Compose(string text)
    {
        if (text == "" && composition == "")
            return;
        composition = text;
        Input.Post(new(InputKind.Composition, Text: text));
    }

    // Types the unfinished text, because SDL ignores what the input method commits after the window has lost the focus.
    void FinishComposition()
    {
        if (composition != "")
            Input.Post(new(InputKind.Text, Text: composition));
        composition = "";
    }

    // Reports a mouse button as a pointer: left is 0, right is 1, middle is 2.
    void PressPointer(SDL_MouseButtonEvent e)
    {
        var finger = e.Button switch
        {
            SDLButton.SDL_BUTTON_LEFT => 0,
            SDLButton.SDL_BUTTON_RIGHT => 1,
            SDLButton.SDL_BUTTON_MIDDLE => 2,
            _ => -1
        };
        if (finger < 0 || pressed[finger] == e.down)
            return;
        pressed[finger] = e.down;
        Input.Post(new(e.down ? InputKind.PointerDown : InputKind.PointerUp, ToRender(e.x, e.y), finger));
    }

    void MovePointers(Vector2 to)
    {
        for (var finger = 0; finger < pressed.Length; finger++)
            if (finger == 0 || pressed[finger])
                Input.Post(new(InputKind.PointerMove, to, finger));
    }

    // Cancels pressed buttons when the window loses the focus, because it won't receive their release events.
    void CancelPointers()
    {
        float x, y;
        SDL_GetMouseState(&x, &y);
        for (var finger = 0; finger < pressed.Length; finger++)
            if (pressed[finger])
            {
                pressed[finger] = false;
                Input.Post(new(InputKind.PointerCancel, ToRender(x, y), finger));
            }
    }

    // Enables the system's input method only while a text field has the focus, and tells it where the caret is. Once typing
    // has begun, that must wait for a rest: SDL waits for the input method's reply, and letters that come before it get into
    // the wrong order.
    void FollowTextInput()
    {
        var area = Screen.TextInput;
        // A key that is held since before the field had the focus, as for walking, mustn't be typed into it.
        if (typedInto == null && walkingKey is { } key && held.ContainsKey(key))
            return;
        if (typedInto != null && (area == null || area.Context != typedInto.Context))
        {
            SDL_StopTextInput(window);
            Compose("");
            typedInto = null;
        }
        if (area == null || area == typedInto || typedInto != null && framesSinceTyped < RestInFrames)
            return;
        var density = SDL_GetWindowPixelDensity(window);
        var topLeft = fit.ToWindow(area.Position + new Vector2(0, area.Size.Y)) / density;
        var bottomRight = fit.ToWindow(area.Position + new Vector2(area.Size.X, 0)) / density;
        var rectangle = new SDL_Rect
        {
            x = (int)topLeft.X, y = (int)topLeft.Y, w = (int)(bottomRight.X - topLeft.X), h = (int)(bottomRight.Y - topLeft.Y)
        };
        SDL_SetTextInputArea(window, &rectangle, 0);
        if (typedInto == null)
            SDL_StartTextInput(window);
        typedInto = area;
    }
}
