namespace Larkfield;

// Layouts to come: EventPopup
