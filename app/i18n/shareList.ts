import { say as pickerTexts } from './picker.ts';
import { extendTopics } from './translate.ts';

/** Texts for attaching files and notes from other apps to a record. */
export const say = extendTopics([pickerTexts], {
  labels: {
    SHARE_ATTACHMENT_TITLE: 'Attach to {0}',
    SHARE_NOTE_TITLE: 'Add as a note to {0}',
  },
  shareList: {
    ATTACH: 'Attach',
    ATTACHED: 'Attached to {0}',
    ATTACHING: 'Attaching…',
    FAILED: 'Couldn’t attach to {0}. Try again.',
    NEXT: 'Continue',
    REMOVE: 'Remove {0}',
    SEARCH: 'Search all records',
    TITLE: 'Choose records',
    UNREADABLE: 'Couldn’t read the shared content',
    UNREADABLE_HINT: 'Share it again from the other app.',
  },
});
