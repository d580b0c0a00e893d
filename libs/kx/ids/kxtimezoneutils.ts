export {
  type AvailableTimeZone,
  getAvailableTimeZonesImpl as getAvailableTimeZones,
} from '../locale/time/availableTimeZones.ts';
