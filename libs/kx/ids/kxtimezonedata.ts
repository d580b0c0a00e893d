export { TimezoneData } from '../locale/time/timezoneData.ts';
