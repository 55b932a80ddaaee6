using System.Collections;
using System.Globalization;
using vw;

namespace Larkfield;

// Runs the Lua scripts that the server sends to show notice banners, and shows the publisher's notice page.
public partial class MainDataManager
{
    const string PlainSlot = "LuaLoader";

    // Notices that haven't been shown yet. They are kept when the player returns to the title.
    static readonly List<SessionMessage> notice_msg_list = [];

    // The banner that is currently shown. Its own script removes it.
    static SceneObject? notice_obj;

    Routine? noticeCheck;

    public static void NoticeMsg(SessionMessage msg)
    {
        notice_msg_list.Add(msg);
        NoticeMsgCheck();
    }

    /// <summary>Shows the waiting notices one after the other.</summary>
    public static void NoticeMsgCheck()
    {
        if (instance.OrNull() is { } hub && hub.noticeCheck is not { IsRunning: true })
            hub.noticeCheck = hub.StartRoutine(ShowNotices());
    }

    static IEnumerator ShowNotices()
    {
        while (notice_msg_list.Count > 0)
        {
            if (notice_obj.Alive())
            {
                yield return new WaitSeconds(1);
                continue;
            }
            var next = notice_msg_list[0];
            notice_msg_list.RemoveAt(0);
            notice_obj = DoLua(next);
            chatMgr?.AddMsgNoticeOnly(next);
        }
    }

    /// <summary>Shows a notice. The message names its layout, and can name a script that fills it.</summary>
    public static SceneObject? DoLua(SessionMessage msg)
    {
        var slotName = string.IsNullOrEmpty(msg.StringValue) ? PlainSlot : msg.StringValue;
        if (PopupManager.NoticeLayer is not { } layer
            || PopupManager.getSlotWithParent(slotName, layer.Transform) is not { } slot)
            return null;
        if (slot.GetComponent<VLLua>() is not { } lua)
            return null;
        if (!string.IsNullOrEmpty(lua.script_name))
            return slot;
        lua.script_name = msg.Msg ?? "";
        lua.setData("Msg", msg.Msg ?? "");
        lua.setData("StringValue", msg.StringValue ?? "");
        lua.setData("StringValue2", msg.StringValue2 ?? "");
        lua.setData("IntValue", msg.IntValue.ToString(CultureInfo.InvariantCulture));
        lua.setData("IntValue2", msg.IntValue2.ToString(CultureInfo.InvariantCulture));
        lua.RefreshLuaScript();
        return slot;
    }

    /// <summary>Shows the publisher's notice once after each login, but not during a tutorial, a dungeon or a
    /// cutscene.</summary>
    public static void CheckNotice()
    {
        var isTutorial = areaNpcMgr?.IsTutoStage() == true;
        var isInstance = areaNpcMgr?.IsIDStage() == true;
        var inCutScene = NewQuestSceneManager.InCutScene();
        var publisher = SDKManager.instance.OrNull()?.halvernMgr.OrNull();
        Log.Info(
            $"[CheckNotice] TUTO {!isTutorial} ID {!isInstance} CUTSCENE {!inCutScene} FLAG {publisher.Alive() && publisher.flagNotice}");
        if (isTutorial || isInstance || inCutScene || !publisher.Alive() || !publisher.flagNotice)
            return;
        publisher.flagNotice = false;
        publisher.ShowNotice(HalvernS.Notice.INTRO, () => publisher.ShowPromotion(HalvernS.Promotion.MAIN, null));
    }
}
