-- The lantern button at the edge of the town's screen. Opens the news.

function Open() PopupManager.showPopup("LanternNews") end
