import { topic } from './translate.ts';

/** Texts for a damaged local database, and for browsers that can't store one. */
export const say = topic({
  databaseLoss: {
    TITLE: 'Some data on this phone was lost',
    TEXT: 'The copy of your records was damaged. It has been repaired, and your records are loading again.',
    KEPT: 'Pending changes recovered: {0}. Others may be lost. Check the records you edited last.',
    NONE_KEPT: 'Pending changes may be lost. Check the records you edited last.',
    NO_COPY_TITLE: 'This window can’t store records',
    NO_COPY:
      'This can happen in private windows. You can work here while you’re online. To work offline, open the app in a regular window.',
  },
});
