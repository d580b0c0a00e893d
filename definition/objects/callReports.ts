/*
 * Narrows the shared activity records to reports of calls and visits, reusing their attributes and
 * relations.
 */
import { cardStyles } from '../authoring/card.ts';
import { objectType } from '../authoring/objectType.ts';
import { activityRecords, activityRelations } from './activities.ts';

/**
 * The default status replaces NOT_STARTED from the shared attributes, since a report is written
 * about something that is already over. The links to a call report and a logged call are left out
 * because they belong to the appointment, which points to its report.
 */
export const callReports = objectType(activityRecords, {
  name: 'callReports',
  id: 'CallReport',
  labels: ['Call report', 'Call reports'],
  only: [{ attribute: 'ActivityFunctionCode', value: 'CALLREPORT' }],
  defaults: { StatusCode: 'COMPLETE' },
  without: ['DueDate', 'PriorityCode', 'CallReportId', 'CallReportName', 'InteractionId'],
  icon: 'call_outgoing',
  display: ['Subject', 'AccountName'],
  searchResult: { places: { secondaryItem: 'ActivityStartDate', tertiaryItem: 'AccountName' } },
  search: ['Subject', 'AccountName', 'ActivityNumber'],
  related: activityRelations,
  orders: ['-ActivityStartDate', 'Subject'],
  firstFacts: ['PrimaryContactName', 'ActivityDescription'],
  card: {
    style: cardStyles.plain,
    places: {
      primaryItem: 'Subject',
      secondaryItem: 'AccountName',
      tertiaryItem: 'ActivityStartDate',
      tertiarySubItem: 'ActivityEndDate',
    },
  },
  alsoInHead: { tertiaryItem: 'ActivityEndDate', tertiarySubItem: 'ActivityStartDate' },
  alsoInLists: ['ActivityTypeCode', 'StatusCode'],
});
