import { topic } from './translate.ts';

/** What the app calls the places that its menu leads to, where it does not leave that to the application definition. */
export const say = topic({
  home: { HOME_LABEL: 'Home' },
  labels: {
    account: 'Account',
    accounts: 'Accounts',
    appointment: 'Appointment',
    appointments: 'Appointments',
    aroundMe: 'Nearby',
    BIREPORT: 'Report',
    BIREPORTS: 'Reports',
    callReport: 'Call report',
    callReports: 'Call reports',
    callsToLog: 'Calls to log',
    callToLog: 'Call to log',
    contact: 'Contact',
    contacts: 'Contacts',
    language: 'Language',
    recommendations: 'Recommendations',
    salesOrders: 'Sales orders',
    task: 'Task',
    tasks: 'Tasks',
  },
  /** Child collections, by name. A company's own texts only find a place in groups that exist. */
  related: {},
  settings: { SETTINGS: 'Settings' },
});
