import { say as cardsTexts } from './cards.ts';
import { say as errorInfoTexts } from './errorInfo.ts';
import { say as recordCardTexts } from './recordCard.ts';
import { say as reportsTexts } from './reports.ts';
import { extendTopics } from './translate.ts';

export const say = extendTopics([cardsTexts, errorInfoTexts, recordCardTexts, reportsTexts], {
  accessibility: {
    APPOINTMENTS_CARD: 'Appointments that need attention card',
    PIPELINE_CARD: 'Opportunities Pipeline Card',
    SUGGESTION_CARD: 'Sales Suggestion card',
    TASKS_CARD: 'Tasks card',
  },
  biReports: {
    /** The placeholder is the name of a report, or `THIS_REPORT` if the name is unknown. */
    NOT_AVAILABLE_OFFLINE_MESSAGE: '{0} will load when you’re back online.',
    THIS_REPORT: 'This report',
  },
  errorMessages: { BIREPORT_DETAIL_NO_RESULTS: 'This report has no results.' },
  home: {
    APPOINTMENT: 'Appointments',
    APPOINTMENT_LINK: 'Show all appointments',
    APPOINTMENT_NONE: 'No upcoming appointments',
    APPOINTMENT_NONE_LINK: 'Open the calendar',
    APPOINTMENT_WITH: 'Your next appointment',
    AROUND_ME_TEXT: 'Customers near you',
    CLOSING_SOON: 'Closing within 30 days',
    COMPANY_NEWS: 'Company news',
    LUMAFACT_VIEW_ALL: 'Show all ({0})',
    MY_REPORTS: 'Your numbers at a glance',
    OPEN_OPPORTUNITIES: 'opportunities',
    OPEN_OPPORTUNITY: 'opportunity',
    OPEN_PIPELINE: 'Open pipeline',
    PERSONALIZE_HOME_LUMAFACT_NO_NEWS: 'No news about your customers right now',
    PERSONALIZE_HOME_NO_RECO: 'No recommendations right now',
    PIPELINE: 'Pipeline',
    // Empty, since the amount needs no title. A company can add one.
    PIPELINE_TITLE: '',
    TASK: 'Tasks',
    TASK_AHEAD: 'Nothing due today',
    TASK_ATTENTION: 'Some tasks need your attention',
    TASK_DUE_FUTURE: 'due later',
    TASK_DUE_NEXT: 'next {0} days',
    TASK_DUE_TODAY: 'due today',
    TASK_NONE: 'No tasks due',
    TASK_PAST_DUE: 'overdue',
    // A card that a company adds has three texts, named after the card's ID. These three belong to the packaged card
    // "leads".
    leads_footer_c: 'Total budget',
    leads_header_c: 'Leads',
    leads_title_c: 'Waiting to hear from you',
  },
  labels: { recommendation: 'Recommendation' },
  recommendations: { VIEW_ALL_RECOMMENDATIONS: 'Show all' },
});
