import { topic } from './translate.ts';

/** Descriptions of how an appointment recurs. */
export const say = topic({
  appointment: {
    ALL_DAY_STARTING: 'From {0}, all day',
    ALL_DAY_STARTING_UNTIL: 'From {0} until {1}, all day',
    FRI: 'Friday',
    MON: 'Monday',
    RECUR_DAILY_EVERYDAY_PLURAL: 'Every {0} days',
    RECUR_DAILY_EVERYDAY_SINGULAR: 'Every day',
    RECUR_DAILY_WEEKDAY: 'Every weekday',
    RECUR_MONTHLY_DAY_PLURAL: 'On day {0}, every {1} months',
    RECUR_MONTHLY_DAY_SINGULAR: 'On day {0} of every month',
    RECUR_MONTHLY_WEEK_DAY_PLURAL: 'On the {0} {1}, every {2} months',
    RECUR_MONTHLY_WEEK_DAY_SINGULAR: 'On the {0} {1} of every month',
    RECUR_WEEKLY_PLURAL: 'Every {0} weeks on {1}',
    RECUR_WEEKLY_SINGULAR: 'Every week on {0}',
    RECUR_YEARLY_PATTERN_PLURAL: 'Every {0} years on the {1} {2} of {3}',
    RECUR_YEARLY_PATTERN_SINGULAR: 'Every year on the {0} {1} of {2}',
    RECUR_YEARLY_PLURAL: 'Every {0} years on {1} {2}',
    RECUR_YEARLY_SINGULAR: 'Every year on {0} {1}',
    SAT: 'Saturday',
    STARTING_FROM_TO: 'From {0}, {1} to {2}',
    STARTING_UNTIL_FROM_TO: 'From {0} until {1}, {2} to {3}',
    SUN: 'Sunday',
    THUR: 'Thursday',
    TUES: 'Tuesday',
    WED: 'Wednesday',
  },
});
