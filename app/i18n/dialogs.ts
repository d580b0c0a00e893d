import { topic } from './translate.ts';

/** Default texts of dialogs, sheets and banners. */
export const say = topic({
  labels: {
    more: 'More',
  },
  accessibility: {
    ACTION_SHEET: 'Choices',
    CLOSE_ACTION_SHEET: 'Close',
    CLOSE_CARD_MENU: 'Action Sheet Close',
  },
  /** Titles of messages in front of the screens, by severity. */
  messageKinds: { error: 'Error' },
  toastBanner: {
    recordCreated: '{0} was created.',
    interactionLogged: 'The interaction was logged.',
    emailLogged: 'The e-mail was logged.',
    alreadyLinked: '{0} is linked already.',
    untitled: 'The record',
    review: 'Open',
    leadConversionProgressMessage: 'The lead is on its way to becoming an opportunity.',
    leadConverted: '{0} is an opportunity now.',
    leadNotConverted: '{0} could not be converted.',
    leadRefused: '{0} could not be converted: {1}',
    untitledLead: 'The lead',
  },
});
