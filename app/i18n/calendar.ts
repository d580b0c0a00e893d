/** What the calendar says. */
export const calendar = {
  calendar: {
    ACCEPTED_TENTATIVELY: 'Accepted tentatively',
    ALL_DAY: 'All day',
    CHOOSE_DAY: '{0}. Choose another day',
    DECLINED: 'Declined',
    EARLIER: 'Show earlier days',
    EARLIER_FAILED: 'Earlier days did not load. Try again',
    EMPTY_DAY: 'No appointments',
    LATER: 'Show later days',
    LATER_FAILED: 'Later days did not load. Try again',
    NOT_ANSWERED: 'Not answered yet',
    UNTIL: 'until',
  },
};
