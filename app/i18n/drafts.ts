import { topic } from './translate.ts';

/** When the app has ended in the background while somebody was writing. */
export const say = topic({
  drafts: {
    TITLE: 'Go on where you stopped?',
    MESSAGE: 'The app was closed before you saved this. {0}',
    GO_ON: 'Go on',
    DISCARD: 'Discard',
    LOST_TITLE: 'This can’t be opened any more',
    LOST_MESSAGE: 'What you had written no longer fits the app or what you may change. {0}',
  },
});
