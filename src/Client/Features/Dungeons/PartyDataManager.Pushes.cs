namespace Larkfield;

// Handles server pushes about the party.
public partial class PartyDataManager
{
    public void PartyUpdated(string? type, long user_seq)
    {
        loadPartyInfo();
        LoadingController.AddLoadingDoneEvent(() => TellOfChange(type, user_seq));
    }

    public void PartyJoined(string? user_name, int memCnt)
        => TellOfMember("<{0}>님이 파티에 가입하였습니다.", user_name, memCnt, JoinSound);

    public void PartyLeaved(string? user_name, int memCnt)
        => TellOfMember("<{0}>님이 파티에서 탈퇴하였습니다.", user_name, memCnt, LeaveSound);

    public void PartyBattlePowerUpdated(long user_seq, int battle_power)
    {
        var found = false;
        foreach (var party in (rk.PartyInfo?[])[MODE_PARTY, CURRENT_PARTY])
            if (party?.MEMBERS?.FirstOrDefault(member => member.LEADER_UNIT?.USER_SEQ == user_seq) is { LEADER_UNIT: { } unit })
                (unit.BATTLE_POWER, found) = (battle_power, true);
        if (found)
            onPartyUpdated.Raise();
    }

    /// <summary>Removes a player who has left the game mode from `MODE_PARTY`. If he is also in the player's own party,
    /// he stays listed and is only marked as gone.</summary>
    public void RemoveModePartyUser(long user_seq)
    {
        if (user_seq == 0 || MODE_PARTY?.MEMBERS is not { } members
            || Array.Find(members, member => member.Seq == user_seq) is not { } leaver)
            return;
        if (CURRENT_PARTY?.Has(user_seq) == true)
            leaver.IS_MODE_LEAVED = true;
        else
            MODE_PARTY.MEMBERS = Array.FindAll(members, member => member != leaver);
        onPartyUpdated.Raise();
    }

    void TellOfChange(string? type, long user_seq)
    {
        switch (type)
        {
            case "LEAVE":
                Toast("파티에서 탈퇴했습니다.");
                break;
            case "KICKED":
                Toast("파티에서 추방당했습니다.");
                SoundGroups.Play(LeaveSound);
                break;
            case "CHANGE_MANAGER":
                Toast(user_seq == OwnSeq ? "파티장이 되셨습니다." : "파티장이 변경되었습니다.");
                if (MODE_PARTY == null)
                    break;
                MODE_PARTY.MANAGER = user_seq;
                onPartyUpdated.Raise();
                break;
        }
    }

    // Shows who has joined or left. Plays the sound only when the party has two members, so when it forms or dissolves.
    static void TellOfMember(string text, string? name, int members, string sound) => LoadingController.AddLoadingDoneEvent(() =>
    {
        Toast(string.Format(L.T(text), name));
        if (members == 2)
            SoundGroups.Play(sound);
    });

    // Shows a message. If another one is still visible, waits until it has closed.
    static void Toast(string text) => PopupManager.ToastAlert_NoDuplicate(L.T(text), 2);
}
