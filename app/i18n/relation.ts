import { topic } from './translate.ts';

/** Ways to add a related record. */
export const say = topic({
  relation: {
    /** {0}: label of a list, such as "contacts". */
    ADD: 'Add {0}',
    CREATE: 'Create a new one',
    PICK: 'Choose from a list',
    SERIES: 'The whole series',
    SERIES_QUESTION: 'Where do you want to add this?',
    THIS_APPOINTMENT: 'This appointment',
  },
});
