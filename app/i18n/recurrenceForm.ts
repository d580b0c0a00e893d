import { topic } from './translate.ts';

/** Texts about the recurrence in an appointment's form. */
export const say = topic({
  recurrence: {
    AFTER_COUNT: 'After a number of appointments',
    BY_DATE: 'On a date',
    DAYS: 'Days',
    ENDS: 'Ends',
    EVERY_DAYS: 'Every day or every few days',
    EVERY_WEEKDAY: 'Every weekday',
    ON_DATE: 'A day of the month',
    ON_DAYS: 'On',
    ON_PATTERN: 'A day of the week',
    WHEN: 'On',
    RecurFriFlag: 'Fri',
    RecurMonFlag: 'Mon',
    RecurSatFlag: 'Sat',
    RecurSunFlag: 'Sun',
    RecurThuFlag: 'Thu',
    RecurTueFlag: 'Tue',
    RecurWedFlag: 'Wed',
  },
  /** Shown before a save that deletes appointments, because the new rule of their series leaves them out. */
  newRule: {
    TITLE: 'Delete appointments?',
    /** {0}: day of the first deleted appointment. */
    ALL_FROM: 'All appointments in this series from {0} on will be deleted with their notes. You can’t undo this.',
    SOME: 'Some appointments in this series, such as {0}, will be deleted with their notes. You can’t undo this.',
    DELETE: 'Delete appointments',
    KEEP: 'Keep editing',
  },
});
