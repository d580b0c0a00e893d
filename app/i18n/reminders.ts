import { topic } from './translate.ts';

/** Texts of the phone's reminders, below the subject of the appointment. */
export const say = topic({
  reminders: {
    SOON: 'Starts in {0} minutes',
    NOW: 'Starts now',
  },
});
