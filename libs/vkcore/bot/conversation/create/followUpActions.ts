const actions: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  appointments: {
    appointments: 'createFollowUpApptForAppt',
    callReports: 'createFollowUpApptForCR',
    tasks: 'createFollowUpTaskForAppt',
  },
  tasks: {
    appointments: 'createFollowUpApptForAppt',
    callReports: 'createFollowUpApptForCR',
    tasks: 'createFollowUpTaskForTask',
  },
  callReports: { appointments: 'createFollowUpApptForCR', tasks: 'createFollowUpApptForCR' },
};

/** By which the scripts of a new record know what it follows. Empty for all other pairs. */
export const getFollowUpAction = (before: string | undefined, resource: string): string =>
  actions[before ?? '']?.[resource] ?? '';
