import { topic } from './translate.ts';

/** Texts that many screens share. */
export const say = topic({
  accessibility: {
    page: 'page',
  },
  labels: {
    ALL: 'All',
    cancel: 'Cancel',
    close: 'Close',
    create: 'Create',
    edit: 'Edit',
    ERROR: 'Something went wrong',
    ok: 'OK',
    RESET: 'Reset',
    save: 'Save',
    saving: 'Saving…',
    SEARCH: 'Search',
  },
});
