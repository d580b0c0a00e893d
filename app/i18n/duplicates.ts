import { topic } from './translate.ts';

/** Texts of a form whose new record may already exist. */
export const say = topic({
  labels: { POSSIBLE_DUPLICATES: 'Possible duplicates' },
  possibleDuplicates: {
    accounts_description: 'This account may already exist. Choose it from the list, or create a new one.',
    contacts_description: 'This contact may already exist. Choose it from the list, or create a new one.',
    existingEntityHeader: 'Existing {0}',
    CREATE: 'Create anyway',
    NEW_DETAILS: 'You’ve entered details that {1} doesn’t have: {0}',
    ADD: 'Add',
    OTHER_DETAILS: 'You’ve entered different details for {1}: {0}',
    CHANGED_DETAIL: '{0} {1} instead of {2}',
    REPLACE: 'Replace',
    NOT_ADDED: 'Can’t be added to {1}: {0}',
    FAILED: 'Couldn’t open this record. Try again.',
  },
});
