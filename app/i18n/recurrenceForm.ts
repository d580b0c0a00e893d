import { topic } from './translate.ts';

/** Labels of the recurrence in an appointment's form. */
export const say = topic({
  recurrence: {
    AFTER_COUNT: 'After a number of appointments',
    BY_DATE: 'On a date',
    DAYS: 'On',
    ENDS: 'Ends',
    EVERY_DAYS: 'Every X days',
    EVERY_WEEKDAY: 'Every weekday',
    ON_DATE: 'On a day of the month',
    ON_DAYS: 'On',
    ON_PATTERN: 'On a weekday of the month',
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
