import { topic } from './translate.ts';

/** Texts for restoring a form that was open when the app was closed in the background. */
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
