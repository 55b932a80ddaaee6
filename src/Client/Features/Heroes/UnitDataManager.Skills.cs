using RC;

namespace Larkfield;

// The levels of the main hero's skills, by skill group.
public partial class UnitDataManager
{
    Dictionary<int, rk.UnitSkill> skillLevelDic = [];

    public void loadSkillLevel(Action? cb) => unit.get_skill_level(Server, OnReply<unit.get_skill_level_res>(reply =>
    {
        if (!reply.result)
        {
            PopupManager.ToastAlert(L.T("서버 처리 중 오류가 발생했습니다."));
            return;
        }
        skillLevelDic = reply.skillMap ?? [];
        cb?.Invoke();
    }));

    public int GetSkillLevel(int skill_group) => skillLevelDic.GetValueOrDefault(skill_group)?.LEVEL ?? 0;
    public int GetUseSkillPoint() => skillLevelDic.Values.Sum(skill => skill.LEVEL);
}
