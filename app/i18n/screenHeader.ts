import { say as commonTexts } from './common.ts';
import { extendTopics } from './translate.ts';

/** Names of the controls in the header of a screen. */
export const say = extendTopics([commonTexts], {
  screenHeader: {
    SKIP: 'Skip to menu',
    BACK: 'Back',
    OTHER_ACTIONS: 'More actions',
  },
  accessibility: {
    LIST_VIEW: '{0} this list',
    SEARCH: 'Search',
    SCAN: 'Scan',
    secondaryAction: 'Action',
    secondaryActionsMenu: 'Actions',
  },
});
