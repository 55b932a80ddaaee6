namespace Larkfield;

// Stand-ins for what other code already calls. Delete each when the real member arrives.
// Layouts to come: ItemProvPopup_E, ItemProvPopup_C
