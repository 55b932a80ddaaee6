using HalvernS.Internal;

namespace HalvernS;

/// <summary>Tells the publisher's SDK which character is played. Also sets and reads the text tags that the SDK stores
/// for the player and the character.</summary>
public static class Profile
{
    public delegate void SetTagDelegate(Result? result);
    public delegate void RequestMyTagDelegate(Result? result, List<string?>? tagList);

    static readonly Kit profile = new("Profile", "1.0.0.4000");

    public static void SetCharacterID(string? characterID) => profile.Debug("SetCharacterID").Call("setCharacterID", characterID);
    public static void SetTag(string tag, SetTagDelegate? callback)
        => profile.Debug("SetTag").Call("setPlayerIDTag", tag, OnSet(callback));
    public static void SetTag(string tag, string characterID, SetTagDelegate? callback)
        => profile.Debug("SetTag").Call("setCharacterIDTag", tag, characterID, OnSet(callback));
    public static void RequestMyTag(RequestMyTagDelegate? callback)
        => profile.Debug("RequestMyTag").Call("requestMyPlayerIDTag", OnTags(callback));
    public static void RequestMyTag(string characterID, RequestMyTagDelegate? callback)
        => profile.Debug("RequestMyTag").Call("requestMyCharacterIDTag", characterID, OnTags(callback));

    static int OnSet(SetTagDelegate? callback) => profile.Reply("SetTagCalblack: ", callback, (c, m) => c(m.GetResult()));

    static int OnTags(RequestMyTagDelegate? callback)
        => profile.Reply("RequestMyTagCallback: ", callback,
            (c, m) => c(m.GetResult(), m.GetList("tagList")?.ConvertAll(DicExtension.AsText)));
}
