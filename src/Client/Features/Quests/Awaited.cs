// Layouts to come: Scene_Warp_Past_Now, Scene_Warp_Now_Past
