import { topic } from './translate.ts';

/** Texts of a form whose new record may already exist. */
export const say = topic({
  labels: { POSSIBLE_DUPLICATES: 'Possible duplicates' },
  possibleDuplicates: {
    accounts_description: 'Is one of these the company you mean? Then go on with it. If not, create the new account.',
    contacts_description: 'Is one of these the person you mean? Then go on with them. If not, create the new contact.',
    existingEntityHeader: 'Existing {0}',
    CREATE: 'Create anyway',
    FAILED: 'This record could not be opened. Try again.',
  },
});
