import { appointments } from '../objects/appointments.ts';
import { callReports } from '../objects/callReports.ts';
import type { StandardScript } from './standardScript.ts';

/**
 * Sets default times, because calendars don't show appointments without them, and reports without them don't count as
 * contact with the customer.
 */
export const appointmentScripts: readonly StandardScript[] = [
  {
    scriptId: 'appointmentDefaults',
    type: appointments,
    on: ['onCreate'],
    content: `
      const hour = 3600000;
      const nextHour = new Date();
      nextHour.setMinutes(60, 0, 0);
      const start = row.getColumn('ActivityStartDate') || nextHour.toISOString();
      row.setColumn('ActivityStartDate', start);
      if (!row.getColumn('ActivityEndDate')) {
        row.setColumn('ActivityEndDate', new Date(Date.parse(start) + hour).toISOString());
      }`,
  },
  {
    scriptId: 'callReportDefaults',
    type: callReports,
    on: ['onCreate'],
    content: `
      const quarter = 900000;
      const end = Math.floor(Date.now() / quarter) * quarter;
      if (!row.getColumn('ActivityStartDate') && !row.getColumn('ActivityEndDate')) {
        row.setColumn('ActivityStartDate', new Date(end - 4 * quarter).toISOString());
        row.setColumn('ActivityEndDate', new Date(end).toISOString());
      }`,
  },
  {
    scriptId: 'appointmentForm',
    type: appointments,
    on: ['onLoad'],
    content: `
      row.setColumnMandatory('ActivityStartDate', true);
      row.setColumnMandatory('ActivityEndDate', true);`,
  },
];
