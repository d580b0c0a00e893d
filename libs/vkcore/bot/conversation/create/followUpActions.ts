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

/**
 * Returns the action by which scripts know what a new record is a follow-up to. Empty for other combinations of types.
 */
export const getFollowUpAction = (previousResource: string | undefined, resource: string): string =>
  actions[previousResource ?? '']?.[resource] ?? '';
