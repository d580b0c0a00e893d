import { cardStyles } from '../authoring/card.ts';
import { belongsTo, objectType, where } from '../authoring/objectType.ts';
import { activityRecords, activityRelations } from './activities.ts';
import { recurrenceForm } from './recurrence.ts';

const notCanceled = where('StatusCode', 'notequals', 'CANCELED');

export const appointments = objectType(activityRecords, {
  name: 'appointments',
  id: 'Appointment',
  labels: ['Appointment', 'Appointments'],
  only: [{ attribute: 'ActivityFunctionCode', value: 'APPOINTMENT' }],
  without: ['DueDate', 'PriorityCode'],
  icon: 'calendar',
  display: ['Subject', 'AccountName'],
  searchResult: { places: { secondaryItem: 'ActivityStartDate', tertiaryItem: 'AccountName' } },
  search: ['Subject', 'AccountName', 'Location', 'ActivityNumber'],
  related: [
    ...activityRelations,
    belongsTo('callReports', 'CallReportId', 'ActivityId', ['CallReportName', 'Subject']),
  ],
  queries: {
    /** The calendar and the assistant add their own conditions. */
    bot: [],
    today: [where('ActivityStartDate', 'between', '[$sysdatetime+0D0H0M0S]::[$sysdatetime+0D23H59M59S]')],
    /** From midnight on, since all-day appointments of today may be stored with an earlier end. */
    upcoming: [
      where('ActivityEndDate', 'gte', '[$sysdatetime+0D0H0M0S]'),
      notCanceled,
      // A visit can be over, and reported, before its planned end.
      where('StatusCode', 'notequals', 'COMPLETE'),
    ],
    /** Past appointments that may not have been reported yet. */
    defaultCTL: [where('ActivityEndDate', 'between', '[$sysdatetime-14D0H0M0S]::[$sysdatetime]'), notCanceled],
  },
  alsoInHead: { tertiaryItem: 'ActivityEndDate', tertiarySubItem: 'ActivityStartDate' },
  canBeInvitation: true,
  recurrence: recurrenceForm,
  orders: ['ActivityStartDate', 'Subject'],
  firstFacts: ['StatusCode', 'PrimaryContactName', 'CallReportName', 'ActivityDescription'],
  card: {
    style: cardStyles.appointment,
    places: {
      primaryItem: 'Subject',
      secondaryItem: 'AccountName',
      tertiaryItem: 'ActivityStartDate',
      typeItem: 'StatusCode',
      footerItem: 'Location',
    },
    shownAs: { typeItem: 'canceled' },
  },
  actions: [
    'acceptAppt',
    'tentativelyAcceptAppt',
    'rejectAppt',
    'notifyRunningLate',
    'createCallReport',
    'edit',
    'apptRecurEdit',
    'apptSeriesEdit',
    'delete',
    'apptRecurDelete',
    'apptSeriesDelete',
  ],
  actionConditions: {
    acceptAppt: '@ResponseCode != null',
    tentativelyAcceptAppt: '@ResponseCode != null',
    rejectAppt: '@ResponseCode != null',
    notifyRunningLate: "@ActivityEndDate > [$sysdatetime] && @StatusCode != 'COMPLETE' && @StatusCode != 'CANCELED'",
    // Also for calls that the user has removed from the calls to log by mistake, and for visits that are over early.
    createCallReport:
      "@ActivityStartDate < [$sysdatetime+1D0H0M0S] && @RecurRecType != 'S' && @CallReportId == null && @InteractionId == null",
    edit: "@RecurRecType != 'I' && @RecurRecType != 'S'",
    apptRecurEdit: "@RecurRecType == 'I'",
    apptSeriesEdit: "@RecurRecType == 'S'",
    delete: "@RecurRecType != 'I' && @RecurRecType != 'S'",
    apptRecurDelete: "@RecurRecType == 'I'",
    apptSeriesDelete: "@RecurRecType == 'S'",
  },
  alsoInLists: [
    'ActivityEndDate',
    'ActivityTypeCode',
    'StatusCode',
    'ResponseCode',
    'RecurRecType',
    'RecurSeriesId',
    'InteractionId',
    'CreationDate',
  ],
});

/** Past appointments that still need a report. */
export const callsToLog: typeof appointments = {
  ...appointments,
  name: 'callsToLog',
  id: 'CallToLog',
  labels: ['Call to log', 'Calls to log'],
  icon: 'call_add',
  orders: ['-ActivityStartDate', 'Subject'],
  card: {
    style: cardStyles.plain,
    places: {
      primaryItem: 'Subject',
      secondaryItem: 'AccountName',
      tertiaryItem: 'ActivityStartDate',
      tertiarySubItem: 'ActivityEndDate',
    },
  },
  actions: ['createWrapUpForAppt', 'dismissCTL'],
  // This form is for phone calls. A tap on the card opens the report for all kinds of appointments.
  actionConditions: { createWrapUpForAppt: "@ActivityTypeCode == 'CALL'" },
  isSecondView: true,
};
