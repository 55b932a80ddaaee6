-- The tutorial for improving crystals, given by the NPC 약손 (Yakson). It opens the alchemy screen itself.

local pages = {
  {text = "약손이 솥을 빌려줬어! 크리스탈을\n넣고 끓이면 더 좋은 게 나와.", button = "가 보자", x = 0, y = 40},
  {text = "오른쪽 주머니에서 하나를 고르면\n같은 등급끼리 솥에 들어가.", button = "다음", x = 60, y = -190},
  {text = "많이 넣을수록 잘 끓어. 나머지가\n어디로 가는지는 약손도 몰라.", button = "알겠어", x = -200, y = 160},
}
local page = 0

local function get(name) return ObjectLinker:GetGameObject(name) end

function Start() Next() end

function Next()
  page = page + 1
  if page > #pages then
    gameObject:GetComponent("TutorialCloser"):SetForceOff()
    VLLuaUtil.DestroyLuaObject(gameObject)
    return
  end
  if page == 2 then
    VLTabManager.setTabMenu("COMPOSE", "CRYSTAL")
    VLLuaUtil.OpenScreen("UI_Compose")
  end
  local now = pages[page]
  get("Text"):GetComponent("Label").text = now.text
  get("Button"):GetComponent("Label").text = now.button
  get("Bubble").Transform.LocalPosition = Vector3.__new(now.x, now.y, 0)
end
