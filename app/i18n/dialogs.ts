/** What dialogs, sheets and banners say by themselves. */
export const dialogs = {
  labels: {
    ok: 'OK',
    close: 'Close',
    cancel: 'Cancel',
    more: 'More',
  },
  accessibility: {
    ACTION_SHEET: 'Choices',
    CLOSE_ACTION_SHEET: 'Close',
    CLOSE_CARD_MENU: 'Action Sheet Close',
  },
  toastBanner: {
    recordCreated: '{0} was created.',
    interactionLogged: 'The interaction was logged.',
    emailLogged: 'The e-mail was logged.',
    alreadyLinked: '{0} is linked already.',
    untitled: 'The record',
    review: 'Open',
    leadConversionProgressMessage: 'The lead is on its way to becoming an opportunity.',
    leadConverted: 'The lead is an opportunity now.',
    leadNotConverted: 'The lead could not be converted.',
  },
};
