import { topic } from './translate.ts';

/** Texts of reports and their charts. */
export const say = topic({
  accessibility: { VISUALIZATION_CHART: 'Chart of {0}' },
  biReports: {
    ALL_HIDDEN: 'You have hidden them all. Arrange your reports to see them again.',
    COUNT: 'Count',
    HIDECARD: 'Hide {0}',
    LOADING: 'The report is on its way',
    OPEN_HINT: 'Double-tap a value to see its records.',
    OPEN_HINT_MOUSE: 'Double-click a value to see its records.',
    PERSONALIZE_HELP: 'Choose the reports that you want to see, and drag them into your order.',
    REPORTS: 'Reports, one a page',
    RESET_CONFIRM_TEXT: 'All reports show again, in the order that your company chose.',
    RESET_CONFIRM_TITLE: 'Reset your reports?',
    /** Shown below a pie of which only a part is drawn. The placeholder is a type of records, such as "leads". */
    SHARE_OF_ALL: 'Percent of all {0}',
    SHARE_OF_REPORT: 'Percent of the whole report',
    SHOWCARD: 'Show {0}',
  },
  labels: { NO_DATA: 'This report found nothing.', PERSONALIZE_LIST: 'Arrange your reports' },
});
