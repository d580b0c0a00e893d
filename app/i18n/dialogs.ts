/** What stands in dialogs, sheets and banners by itself. */
export const dialogs = {
  labels: {
    ok: 'OK',
    close: 'Close',
    cancel: 'Cancel',
  },
  accessibility: {
    CLOSE_ACTION_SHEET: 'Close',
  },
};
