interface ActionFacts {
  readonly iconId: string;
  /** Code of the action. The app knows what each code does. */
  readonly value: string;
  /** Object type of the record that the action creates. */
  readonly creates?: string;
  /** Object type of the record from which the new one is created. */
  readonly source?: string;
}

const actions = {
  create: { iconId: 'plus', value: 'CREATE' },
  edit: { iconId: 'edit', value: 'EDIT' },
  delete: { iconId: 'trash', value: 'DELETE' },
  share: { iconId: 'share', value: 'SHARE' },
  logCall: { iconId: 'call_add', value: 'LOGANINTERACTION', creates: 'interactions' },
  logEmail: { iconId: 'email', value: 'LOGANEMAIL', creates: 'conversationMessages' },
  createWrapUpForAppt: {
    iconId: 'call_add',
    value: 'LOGANINTERACTION',
    creates: 'interactions',
    source: 'appointments',
  },
  createCallReport: { iconId: 'call_add', value: 'CREATE', creates: 'callReports' },
  makeMainAddress: { iconId: 'flag', value: 'PRIMARY' },
  makeMainContact: { iconId: 'person', value: 'PRIMARY' },
  makeOwner: { iconId: 'person', value: 'OWNER' },
  createTask: { iconId: 'task', value: 'CREATE', creates: 'tasks' },
  createAppointment: { iconId: 'calendar_add', value: 'CREATE', creates: 'appointments' },
  acceptAppt: { iconId: 'check_circle_s', value: 'ACCEPTAPPT' },
  tentativelyAcceptAppt: { iconId: 'question_circle_s', value: 'TENTATIVELYACCEPTAPPT' },
  rejectAppt: { iconId: 'close_circle', value: 'REJECTAPPT' },
  notifyRunningLate: { iconId: 'clock', value: 'NOTIFYRUNNINGLATE' },
  /** This and the next ask whether the action applies to one appointment or to the whole series. */
  apptRecurEdit: { iconId: 'edit', value: 'APPTRECUREDIT' },
  apptRecurDelete: { iconId: 'trash', value: 'APPTRECURDELETE' },
  /** For the record of a series itself, which opens right after the user has created the series. */
  apptSeriesEdit: { iconId: 'edit', value: 'APPTSERIESEDIT' },
  apptSeriesDelete: { iconId: 'trash', value: 'APPTSERIESDELETE' },
  dismissCTL: { iconId: 'close', value: 'DISMISSCTL' },
  convertLeadToOpty: { iconId: 'pipeline', value: 'CUSTOMACTION' },
  retireLead: { iconId: 'flag', value: 'RETIRELEAD' },
  rejectLead: { iconId: 'close_circle', value: 'CUSTOMACTION' },
  qualifyLead: { iconId: 'check_circle_s', value: 'QUALIFYLEAD' },
} as const satisfies Record<string, ActionFacts>;

export type ActionId = keyof typeof actions;

/** Actions on records, in the format that the app's screens need. */
export const actionDefinitions = Object.entries<ActionFacts>(actions).map(([id, { creates, source, ...facts }]) => ({
  id,
  labelId: `actions.${id}`,
  ...facts,
  ...(creates && { context: { ...(source && { source }), target: { name: creates } } }),
}));
