import { say as commonTexts } from './common.ts';
import { say as listTexts } from './list.ts';
import { extendTopics } from './translate.ts';

/** Texts of the map that shows customers near the user. */
export const say = extendTopics([commonTexts, listTexts], {
  nearby: {
    ADDRESS: 'Town or address',
    ADDRESSES: 'Addresses',
    ALLOW_OR_TYPE: 'Allow location access in your device’s settings, or search for a town or address.',
    AROUND_KM: 'kilometer radius',
    AROUND_MI: 'mile radius',
    BACK: 'Back',
    CLOSE_LIST: 'Close list',
    CURRENT_LOCATION: 'Current location',
    DIRECTIONS: 'Get directions',
    FILTER: 'Filter',
    FOUND: '{0} found',
    GO_TO_CURRENT_LOCATION: 'Go to current location',
    KILOMETRES: 'km',
    LARGER_LIST: 'Expand list',
    LIST: 'List',
    LOCATING: 'Finding your location…',
    LOOKING: 'Searching this area…',
    MILES: 'mi',
    /** {0}: maximum number of records of each type. */
    NEAREST: 'Only the nearest {0} of each type are shown.',
    NO_ADDRESS: 'Place not found',
    NONE: 'Nothing here. Try a larger radius.',
    NOT_IN_LIST: 'Nothing in the list matches.',
    NOTHING_CHOSEN: 'Use the filter to choose what to show.',
    OF: '{0} of {1}',
    PART_FAILED: 'Couldn’t load some records.',
    RADIUS: 'Radius',
    SAVED_SEARCH: '{0}: {1}',
    SEARCH_LIST: 'Search this list',
    SEARCH_THIS_AREA: 'Search this area',
    SHOW: 'Show on map',
    SMALLER_LIST: 'Shrink list',
    TRY_AGAIN: 'Try again',
  },
  accessibility: {
    AROUND_ME_FILTER_SECTION: 'Map filter',
    PAGE_VIEW: '{0}, page',
  },
  errorMessages: {
    AROUND_ME_SEARCH_FAILED: 'Couldn’t look up this place. Try again.',
    CURRENT_LOCATION_FETCH_FAILED: 'Couldn’t find your location. You can search for a town or address instead.',
  },
});
