import { isEmpty, type Values } from '../../templates/record.ts';

const repeated = [
  'Subject',
  'ActivityTypeCode',
  'ActivityStartDate',
  'ActivityEndDate',
  'Location',
  'AccountId',
  'AccountName',
  'PrimaryContactId',
  'PrimaryContactName',
  'OpportunityId',
  'OpportunityName',
  'LeadId',
  'LeadName',
];

/** What the report of a call says from the start: when it was held, and with whom. */
export const findReportValues = (appointment: Values): Values =>
  Object.fromEntries(repeated.flatMap((name) => (isEmpty(appointment[name]) ? [] : [[name, appointment[name]]])));
