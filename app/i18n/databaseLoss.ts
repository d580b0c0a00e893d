import { topic } from './translate.ts';

/** Texts for a damaged local database, and for browsers that can't store one. */
export const say = topic({
  databaseLoss: {
    TITLE: 'This phone has lost some data',
    TEXT: 'Its copy of your records was damaged. The app has mended it, and reads your records again.',
    KEPT: 'Changes not sent yet that could be kept: {0}. Others may be lost: look through what you changed last.',
    NONE_KEPT: 'Changes that were not sent yet may be lost: look through what you changed last.',
    NO_COPY_TITLE: 'This window keeps no records',
    NO_COPY:
      'Your browser gives the app no room here, as in some private windows. You can work as long as you are online. To work offline too, open the app in an ordinary window.',
  },
});
