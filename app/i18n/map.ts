import { topic } from './translate.ts';

/** Names of the parts of a map, for screen readers. */
export const say = topic({
  map: {
    MAP: 'Map',
    ZOOM_IN: 'Zoom in',
    ZOOM_OUT: 'Zoom out',
    CURRENT_LOCATION: 'You are here',
    RECORDS: '{0} records',
  },
});
