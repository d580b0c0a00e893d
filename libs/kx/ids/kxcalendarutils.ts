export * as CalendarUtils from '../locale/calendarUtils.ts';
