import { say as commonTexts } from './common.ts';
import { say as objectsTexts } from './objects.ts';
import { extendTopics } from './translate.ts';

/** Texts of reports and their charts. */
export const say = extendTopics([commonTexts, objectsTexts], {
  accessibility: { VISUALIZATION_CHART: 'Chart of {0}' },
  biReports: {
    ALL_HIDDEN: 'You’ve hidden all reports. To show them again, choose “Arrange your reports”.',
    COUNT: 'Count',
    HIDECARD: 'Hide {0}',
    LOADING: 'Loading the report…',
    /** Label of a bar or slice for records without a value. */
    NONE: 'None',
    OPEN_HINT: 'Double-tap a value to open its records.',
    OPEN_HINT_MOUSE: 'Double-click a value to open its records.',
    PERSONALIZE_HELP: 'Choose which reports to show, and drag them into order.',
    REPORTS: 'Reports, one per page',
    RESET_CONFIRM_TEXT: 'All reports will be shown in the order your company chose.',
    RESET_CONFIRM_TITLE: 'Reset your reports?',
    OFFLINE: 'You’re offline, so these figures may be out of date.',
    OFFLINE_MESSAGE: 'It will load when you’re back online.',
    /** Shown below a pie of which only a part is drawn. The placeholder is a type of records, such as "leads". */
    SHARE_OF_ALL: 'Percent of all {0}',
    SHARE_OF_REPORT: 'Percent of the whole report',
    /** Name of a slice's share for screen readers, while only a part of the pie is drawn. */
    SHARE_OF_CHART: 'Share of this chart',
    SHOWCARD: 'Show {0}',
  },
  labels: {
    NO_DATA: 'This report has no results.',
    PERSONALIZE_LIST: 'Arrange your reports',
  },
});
