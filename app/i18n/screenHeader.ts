/** What the header of a screen calls its controls. */
export const screenHeader = {
  screenHeader: {
    SKIP: 'Skip to the menu',
    BACK: 'Back',
    OTHER_ACTIONS: 'More actions',
  },
  labels: { create: 'Create' },
  accessibility: {
    LIST_VIEW: '{0} this list',
    SEARCH: 'Search',
    SCAN: 'Scan',
    secondaryAction: 'Action',
    secondaryActionsMenu: 'Actions',
  },
};
