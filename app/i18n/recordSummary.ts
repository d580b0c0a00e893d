/** What the head of a record's page says, and the strips of cards below it. */
export const recordSummary = {
  accessibility: { DATE_SELECTED: 'Records of {0}', OPEN_CARD: 'Open' },
  // By the code of the answer to an invitation.
  appointment: {
    ACCEPT: 'Accepted',
    NO_RESPONSE: 'Respond',
    REJECT: 'Declined',
    TENTATIVELY_ACCEPT: 'Tentative',
  },
  contact: { primaryAddress: 'Primary address' },
  labels: {
    ADD: 'Add',
    edit: 'Edit',
    HEADER_CALL: 'Call',
    MORE_BUTTONS: 'MORE',
    usePrimaryAddress: 'Use the account’s primary address',
    viewAll: 'Show all',
  },
  tasks: { COMPLETED: 'Completed', MARK_AS_COMPLETE: 'Mark as complete', OVERDUE: 'This task is overdue' },
};
