interface ActionFacts {
  readonly iconId: string;
  /** What the app does; it knows these codes. */
  readonly value: string;
  /** The object type of which it creates a record. */
  readonly creates?: string;
  /** The type of the record that it creates the other one from. */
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
  createTask: { iconId: 'task', value: 'CREATE', creates: 'tasks' },
  createAppointment: { iconId: 'calendar_add', value: 'CREATE', creates: 'appointments' },
  acceptAppt: { iconId: 'check_circle_s', value: 'ACCEPTAPPT' },
  tentativelyAcceptAppt: { iconId: 'question_circle_s', value: 'TENTATIVELYACCEPTAPPT' },
  rejectAppt: { iconId: 'close_circle', value: 'REJECTAPPT' },
  notifyRunningLate: { iconId: 'clock', value: 'NOTIFYRUNNINGLATE' },
  /** These two ask whether one appointment is meant or its whole series. */
  apptRecurEdit: { iconId: 'edit', value: 'APPTRECUREDIT' },
  apptRecurDelete: { iconId: 'trash', value: 'APPTRECURDELETE' },
  dismissCTL: { iconId: 'close', value: 'DISMISSCTL' },
  convertLeadToOpty: { iconId: 'pipeline', value: 'CUSTOMACTION' },
  retireLead: { iconId: 'flag', value: 'RETIRELEAD' },
  rejectLead: { iconId: 'close_circle', value: 'CUSTOMACTION' },
  qualifyLead: { iconId: 'check_circle_s', value: 'QUALIFYLEAD' },
} as const satisfies Record<string, ActionFacts>;

export type ActionId = keyof typeof actions;

/** What users can do with records, as the app's screens look it up. */
export const actionDefinitions = Object.entries<ActionFacts>(actions).map(([id, { creates, source, ...facts }]) => ({
  id,
  labelId: `actions.${id}`,
  ...facts,
  ...(creates && { context: { ...(source && { source }), target: { name: creates } } }),
}));
