/** What the calendar says. */
export const calendar = {
  calendar: {
    ACCEPTED_TENTATIVELY: 'Accepted tentatively',
    ALL_DAY: 'All day',
    CHOOSE_DAY: '{0}. Choose another day',
    DECLINED: 'Declined',
    EARLIER: 'Show earlier days',
    EMPTY_DAY: 'No appointments',
    LATER: 'Show later days',
    NOT_ANSWERED: 'Not answered yet',
    REST_FAILED: 'These days did not load.',
    UNTIL: 'until',
  },
};
