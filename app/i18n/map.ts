/** What a map calls its parts, for people who listen. */
export const map = {
  map: {
    MAP: 'Map',
    ZOOM_IN: 'Zoom in',
    ZOOM_OUT: 'Zoom out',
    CURRENT_LOCATION: 'You are here',
    RECORDS: '{0} records',
  },
};
