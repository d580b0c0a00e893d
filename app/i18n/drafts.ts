import { say as formsTexts } from './forms.ts';
import { extendTopics } from './translate.ts';

/** Texts for restoring a form that was open when the app was closed in the background. */
export const say = extendTopics([formsTexts], {
  drafts: {
    TITLE: 'Pick up where you left off?',
    MESSAGE: 'The app closed before you saved this:\n{0}',
    GO_ON: 'Continue',
    DISCARD: 'Discard',
    LOST_TITLE: 'Couldn’t restore your draft',
    LOST_MESSAGE: 'The app has changed since then, or you no longer have access to this:\n{0}',
  },
});
