import { appointments } from '../objects/appointments.ts';
import type { StandardScript } from './standardScript.ts';

/** Sets default times, because calendars don't show appointments without them. */
export const appointmentScripts: readonly StandardScript[] = [
  {
    scriptId: 'appointmentDefaults',
    type: appointments,
    on: ['onCreate'],
    content: `
      const hour = 3600000;
      const start = row.getColumn('ActivityStartDate') || new Date(Math.ceil(Date.now() / hour) * hour).toISOString();
      row.setColumn('ActivityStartDate', start);
      if (!row.getColumn('ActivityEndDate')) {
        row.setColumn('ActivityEndDate', new Date(Date.parse(start) + hour).toISOString());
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
