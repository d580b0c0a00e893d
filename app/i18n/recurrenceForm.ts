import { topic } from './translate.ts';

/** Labels of the recurrence in an appointment's form. */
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
});
