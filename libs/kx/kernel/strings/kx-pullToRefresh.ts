/**
 * Labels for a refresh link, before and after refreshing.
 */
export const strings = {
  ariaRefreshLink: 'Refresh',
  ariaRefreshCompleteLink: 'Refreshed',
};
