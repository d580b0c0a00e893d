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
    interactionLogged: 'The call was logged.',
    messageLogged: 'The message was logged.',
    emailLogged: 'The email was logged.',
    alreadyLinked: '{0} is already linked to this record.',
    untitled: 'The record',
    review: 'Open',
    leadConversionProgressMessage: 'Converting the lead to an opportunity…',
    leadConversionPending: 'The lead will be converted when you’re back online.',
    leadConverted: '{0} is now an opportunity.',
    leadNotConverted: '{0} couldn’t be converted.',
    leadRefused: '{0} couldn’t be converted: {1}',
    untitledLead: 'The lead',
  },
});
