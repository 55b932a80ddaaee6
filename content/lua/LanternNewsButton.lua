-- The lantern at the edge of the town's screen.

function Open() PopupManager.showPopup("LanternNews") end
