import { topic } from './translate.ts';

/** What the phone says under the subject of an appointment that is near. */
export const say = topic({
  reminders: {
    SOON: 'Starts in {0} minutes',
    NOW: 'Starts now',
  },
});
