export {
  type DateTimePreferences,
  getDateTimePreferences,
  setDateTimePreferences,
} from '../locale/converter/preferences.ts';
