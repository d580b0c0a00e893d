/** What layouts show beside the texts of the application definition: actions, what they ask back, and some labels. */
export const layouts = {
  actions: {
    create: 'New',
    createAppointment: 'New appointment',
    createTask: 'New task',
    delete: 'Delete',
    deleteActionText: 'Delete this record? This cannot be undone.',
    edit: 'Edit',
    logCall: 'Log a call',
    qualifyLead: 'Qualify',
    share: 'Share',
  },
  home: { REPORTS: 'Reports' },
  labels: {
    accountNews: 'Company news',
    apptInstance: 'This appointment',
    apptSeries: 'The whole series',
    BCC: 'BCC',
    cancelNoAction: 'Keep it',
    CC: 'CC',
    confirm: 'Delete',
    email: 'Email',
    lead: 'Lead',
    opportunity: 'Opportunity',
    text: 'Text message',
    To: 'To',
  },
};
