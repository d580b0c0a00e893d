import { say as objectsTexts } from './objects.ts';
import { extendTopics } from './translate.ts';

/**
 * Texts that layouts need, but that the application definition doesn't contain: actions, their confirmations, and some
 * labels.
 */
export const say = extendTopics([objectsTexts], {
  actions: {
    acceptAppt: 'Accept',
    apptRecurDelete: 'Delete',
    apptRecurEdit: 'Edit',
    apptSeriesDelete: 'Delete',
    apptSeriesEdit: 'Edit',
    convertLeadToOpty: 'Convert to opportunity',
    create: 'New',
    createAppointment: 'New appointment',
    createCallReport: 'Write a report',
    createTask: 'New task',
    createWrapUpForAppt: 'Log a call',
    delete: 'Delete',
    deleteActionText: 'Delete this record? You can’t undo this.',
    deleteOnSaveText: 'Delete this when you save?',
    deleteSeriesQuestion: 'What do you want to delete?',
    deleteSeriesText: 'Delete all appointments in this series, including past ones? You can’t undo this.',
    dismissCTL: 'No report needed',
    edit: 'Edit',
    editSeriesQuestion: 'What do you want to edit?',
    logCall: 'Log a call',
    logEmail: 'Log an email',
    makeMainAddress: 'Make main address',
    makeMainContact: 'Make main contact',
    makeOwner: 'Make owner',
    notifyRunningLate: 'Running late',
    qualifyLead: 'Qualify',
    rejectAppt: 'Decline',
    rejectLead: 'Reject',
    remove: 'Remove',
    removeActionText: 'Remove this from the list? The record itself won’t be deleted.',
    retireLead: 'Retire',
    share: 'Share',
    tentativelyAcceptAppt: 'Accept tentatively',
  },
  home: { REPORTS: 'Reports' },
  labels: {
    accountNews: 'Company news',
    apptInstance: 'This appointment',
    apptSeries: 'The whole series',
    BCC: 'Bcc',
    cancelNoAction: 'Keep',
    CC: 'Cc',
    confirm: 'Delete',
    email: 'Email',
    lead: 'Lead',
    opportunity: 'Opportunity',
    text: 'Text message',
    To: 'To',
  },
});
