import { topic } from './translate.ts';

/** Names of the destinations in the menu, unless the application definition provides them. */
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
  /** Names of child collections. Empty, but must exist, because companies can only add texts to existing groups. */
  related: {},
  settings: { SETTINGS: 'Settings' },
});
