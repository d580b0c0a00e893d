import { topic } from './translate.ts';

/** What a map calls its parts, for people who listen. */
export const say = topic({
  map: {
    MAP: 'Map',
    ZOOM_IN: 'Zoom in',
    ZOOM_OUT: 'Zoom out',
    CURRENT_LOCATION: 'You are here',
    RECORDS: '{0} records',
  },
});
