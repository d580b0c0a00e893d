/** When the phone's own copy of the records was damaged. */
export const databaseLoss = {
  databaseLoss: {
    TITLE: 'This phone has lost some data',
    TEXT: 'Its copy of your records was damaged. The app has mended it, and reads your records again.',
    KEPT: 'Changes not sent yet that could be kept: {0}. Others may be lost: look through what you changed last.',
    NONE_KEPT: 'Changes that were not sent yet may be lost: look through what you changed last.',
  },
};
