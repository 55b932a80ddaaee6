/*
 * Delivers the SDK's voice chat messages to the game's listeners. `Dispatch` receives each
 * message, chooses a `Response` method of the single `VoiceTalkEvent` by the text in
 * "ResponseType", and passes it the values read from the message. That method calls the matching
 * listener, or logs that there is none. Listeners should be set before the request whose result
 * they await, because events aren't stored for later.
 */
using System.Text.Json;
using HalvernS.Internal;

namespace HalvernS;

// Events of voice chat rooms. Each has a single listener; setting a new one replaces it.
public static partial class VoiceTalk
{
    public delegate void JoinedDelegate(Result? result);
    public delegate void LeavedDelegate(Result? result);
    public delegate void ChangedProfileDelegate(VoiceTalkProfile profile);
    public delegate void ChangedMyProfileDelegate(VoiceTalkProfile profile);
    public delegate void ReceivedJoinedDelegate(VoiceTalkProfile profile);
    public delegate void ReceivedLeavedDeleagte(VoiceTalkProfile profile);
    public delegate void ChangedStateDelegate(int state);
    public delegate void ActionResultDelegate(int actionType, Result? result);
    public delegate void ReceivedSpeechToTextDelegate(VoiceTalkProfile profile, string? text);

    public sealed class VoiceTalkEvent
    {
        /// <summary>
        /// Shared by `Dispatch` and the game: listeners must be set on this instance, reached
        /// through `GetInstance`, since messages go to no other.
        /// </summary>
        static readonly VoiceTalkEvent instance = new();

        /// <summary>
        /// Null until the game assigns a listener, and setting it back to null stops the delivery.
        /// </summary>
        public JoinedDelegate? JoinedEvent;
        public LeavedDelegate? LeavedEvent;
        public ChangedProfileDelegate? ChangedProfileEvent;
        public ChangedMyProfileDelegate? ChangedMyProfileEvent;
        public ReceivedJoinedDelegate? ReceivedJoinedEvent;
        public ReceivedLeavedDeleagte? ReceivedLeavedEvent;
        public ChangedStateDelegate? ChangedStateEvent;
        public ActionResultDelegate? ActionResultEvent;
        public ReceivedSpeechToTextDelegate? ReceivedSpeechToTextEvent;

        public static VoiceTalkEvent GetInstance() => instance;

        /// <summary>
        /// `Tell` returns the listener it was given, so `?.Invoke` skips the call when there is
        /// none. The other `Response` methods work the same way.
        /// </summary>
        public void ResponseJoined(Result? result) => Tell(JoinedEvent, nameof(JoinedEvent))?.Invoke(result);
        public void ResponseLeaved(Result? result) => Tell(LeavedEvent, nameof(LeavedEvent))?.Invoke(result);
        public void ResponseChangedProfile(VoiceTalkProfile profile)
            => Tell(ChangedProfileEvent, nameof(ChangedProfileEvent))?.Invoke(profile);
        public void ResponseChangedMyProfile(VoiceTalkProfile profile)
            => Tell(ChangedMyProfileEvent, nameof(ChangedMyProfileEvent))?.Invoke(profile);
        public void ResponseReceivedJoined(VoiceTalkProfile profile)
            => Tell(ReceivedJoinedEvent, nameof(ReceivedJoinedEvent))?.Invoke(profile);
        public void ResponseReceivedLeaved(VoiceTalkProfile profile)
            => Tell(ReceivedLeavedEvent, nameof(ReceivedLeavedEvent))?.Invoke(profile);
        public void ResponseChangedState(int state) => Tell(ChangedStateEvent, nameof(ChangedStateEvent))?.Invoke(state);
        public void ResponseActionResult(int actionType, Result? result)
            => Tell(ActionResultEvent, nameof(ActionResultEvent))?.Invoke(actionType, result);
        public void ResponseReceivedSpeechToText(VoiceTalkProfile profile, string? text)
            => Tell(ReceivedSpeechToTextEvent, nameof(ReceivedSpeechToTextEvent))?.Invoke(profile, text);

        /// <summary>
        /// Being generic, it returns the listener with its own delegate type, so each caller can
        /// invoke it with typed arguments. A missing listener is logged, not treated as an error.
        /// </summary>
        static T? Tell<T>(T? listener, string name) where T : Delegate
        {
            if (listener == null)
                voice.Debug(name + " is null");
            return listener;
        }
    }

    /// <summary>
    /// Runs the listener directly and catches nothing, so an exception from a listener goes back to
    /// whatever called this handler.
    /// </summary>
    static void Dispatch(CallbackMessage message)
    {
        var type = message.GetString("ResponseType");
        voice.Debug(message.ToString()).Debug("ResponseType : " + type);
        var events = VoiceTalkEvent.GetInstance();
        // The names must match the SDK's texts exactly, including case. A missing or unknown type
        // matches no case, so it is logged above and otherwise ignored.
        switch (type)
        {
            case "onJoined": events.ResponseJoined(message.GetResult()); break;
            case "onLeaved": events.ResponseLeaved(message.GetResult()); break;
            case "onChangedProfile": WithProfile(events.ResponseChangedProfile); break;
            case "onChangedMyProfile": WithProfile(events.ResponseChangedMyProfile); break;
            case "onReceivedJoined": WithProfile(events.ResponseReceivedJoined); break;
            case "onReceivedLeaved": WithProfile(events.ResponseReceivedLeaved); break;
            case "onChangedState": events.ResponseChangedState(message.GetInt("State")); break;
            case "onActionResult": events.ResponseActionResult(message.GetInt("ActionType"), message.GetResult()); break;
            case "onReceivedSpeechToText":
                // `WithProfile` passes on only the profile, so the lambda adds the recognized text
                // from the same message.
                WithProfile(profile => events.ResponseReceivedSpeechToText(profile, message.GetString("Text")));
                break;
        }

        // Reads the profile of the player that the event is about. Ignores messages without a profile.
        void WithProfile(Action<VoiceTalkProfile> tell)
        {
            // Turns the nested members back into JSON so that the serializer can build the
            // profile. Property names are matched with case, and a missing member keeps the
            // default of the empty constructor: without "Speak", for example, `Speak` is true.
            if (message.GetDictionary("VoiceTalkProfile") is { } members)
                tell(JsonSerializer.Deserialize<VoiceTalkProfile>(Utils.ToJson(members)!)!);
        }
    }
}
