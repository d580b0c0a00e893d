export * from '../locale/legacy/dateTime.ts';
