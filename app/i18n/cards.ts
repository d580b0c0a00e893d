import { say as formattingTexts } from './formatting.ts';
import { say as objectsTexts } from './objects.ts';
import { extendTopics } from './translate.ts';

/** Texts on cards and at the top of a record's page, except for the record's own values. */
export const say = extendTopics([formattingTexts, objectsTexts], {
  appointment: {
    ALL_DAY: 'All day',
    ALL_DAY_APPOINTMENT: 'All day',
    MULTI_ALL_DAY_DATE: '{0} to {1}',
    /** Shown above the time at which an appointment of several days ends. */
    UNTIL: 'Until',
  },
  labels: {
    ADD_OBJECT_LABEL: 'Add {0}',
    CANCELED: 'Canceled',
    COMPLETE: 'Completed',
    CRITICAL_SR: '{0} critical',
    DAY_AGO: '{0} day ago',
    DAYS_AGO: '{0} days ago',
    FUTURE_APPOINTMENTS: 'Upcoming appointments',
    HOT_LEADS: '{0} hot',
    NO_OPEN_DEALS: 'No open opportunities',
    OPEN_IN_DEALS: 'in {0} opportunities',
    OPEN_IN_ONE_DEAL: 'in 1 opportunity',
    OPEN_LEADS: 'Open leads: {0}',
    OPEN_OPPORTUNITIES: 'Open opportunities: {0}',
    OPEN_QUOTES: 'Open quotes: {0}',
    OPEN_SR: 'Open service requests: {0}',
    OPEN_TASKS: 'Open tasks: {0}',
    OTHER_OWNER: 'Owner: {0}',
    OVERDUE: '{0} overdue',
    Primary: 'Main',
    /** {0}: number of pieces. */
    QUANTITY: 'Quantity: {0}',
    RECOMMENDED_ACTION: 'Recommended',
    STAFF: '{0} employees',
    STAFF_OF_ONE: '1 employee',
  },
  // The first placeholder is the type of record, except in texts that schedule a follow-up.
  recommendations: {
    CREATE_APPT_ZERO_PARTICIPANTS: 'Schedule an appointment',
    CREATE_APPT_ONE_PARTICIPANTS: 'Schedule an appointment with {1}',
    CREATE_APPT_MANY_PARTICIPANTS: 'Schedule an appointment with {1} and {2}',
    CREATE_CONTACT_ZERO_PARTICIPANTS: 'Add a contact',
    CREATE_CONTACT_ONE_PARTICIPANTS: 'Add {1} as a contact',
    CREATE_CONTACT_MANY_PARTICIPANTS: 'Add {1} from {2} as a contact',
    CREATE_TASK_ZERO_PARTICIPANTS: 'Create a task',
    CREATE_TASK_ONE_PARTICIPANTS: '{1}',
    CREATE_TASK_MANY_PARTICIPANTS: 'Create a task with {1} and {2}',
    RECOMMENDED_REASON: '{0} “{1}”: {2}',
    SCHEDULE_APPT_ZERO_PARTICIPANTS: 'Schedule a follow-up',
    SCHEDULE_APPT_ONE_PARTICIPANTS: 'Schedule a follow-up with {0}',
    SCHEDULE_APPT_MANY_PARTICIPANTS: 'Schedule a follow-up with {0} and {1}',
    UPDATE_CONTACT_ASSOCIATION: 'Link a contact: {1} {2}',
  },
});
