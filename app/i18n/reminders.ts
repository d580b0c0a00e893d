/** What the phone says under the subject of an appointment that is near. */
export const reminders = {
  reminders: {
    SOON: 'Starts in {0} minutes',
    NOW: 'Starts now',
  },
};
