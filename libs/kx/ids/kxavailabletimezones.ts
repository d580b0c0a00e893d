export * as AvailableTimeZones from '../locale/time/availableTimeZones.ts';
