export { CrvTimeZone } from '../locale/dates/zone/crvTimeZone.ts';
