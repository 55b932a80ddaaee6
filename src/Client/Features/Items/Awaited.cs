// Layouts to come: UseItemResultPopup, UseItemResultAllPopup, SellAlertPopup, CostConfirmPopup
