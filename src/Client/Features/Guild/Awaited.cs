namespace Larkfield;

// Layouts to come: UI_NPC_Function
