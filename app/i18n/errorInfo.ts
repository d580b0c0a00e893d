import { topic } from './translate.ts';

/** Texts that replace missing content: the reason, and what the user can do. */
export const say = topic({
  errorMessages: {
    TRY_AGAIN: 'Try again',
    NO_RESULT_TITLE: 'Nothing found',
    NO_LOCATION_TITLE: 'Place not found',
    NO_SEARCH_RESULT_MESSAGE: 'Check the spelling or try fewer words.',
    NO_FILTER_RESULT_MESSAGE: 'Try a different search or filter.',
    NO_SEARCH_RECENT_TITLE: 'What are you looking for?',
    NO_SEARCH_RECENT_RESULT_MESSAGE: 'Records you’ve opened appear here. Type to search.',
    NO_SEARCH_RECENT_LOCATION_MESSAGE: 'Places you’ve looked up appear here. Type to search.',
    NO_RECENT_RESULT_MESSAGE_PRIMARY: 'No {0} opened recently',
    NO_RECENT_RESULT_MESSAGE_SECONDARY: 'Search for one, or choose a saved search.',
    ERROR_TITLE: 'Something went wrong',
    NO_ACCESS_MESSAGE:
      'There’s a problem with the server or your connection, or you don’t have access. Your saved work is safe.',
    NOT_AVAILABLE_OFFLINE_MESSAGE: 'Open this page again when you’re back online.',
    NO_CONNECTION: 'You’re offline',
    MAPS_NOT_AVAILABLE_OFFLINE_MESSAGE: 'The map will load when you’re back online.',
    LOCATION_DENIED_ERROR: 'Location access is off',
    NO_LOCATION_ACCESS_MESSAGE: 'Allow location access in your device’s settings.',
    FEATURE_OBJECTS_DISABLED_ERROR: 'The map isn’t set up yet',
    FEATURE_OBJECTS_DISABLED_MESSAGE: 'Ask your administrator to set it up for the records you work with.',
    MAPS_MISSING_GEO: 'Nothing to show on the map',
    MAPS_MISSING_GEO_MESSAGE: 'Your records don’t have map locations yet. Ask your administrator to add them.',
    NO_REPORTS_FOUND: 'No reports found',
    CONTACT_ADMIN_USER_ACTION_MESSAGE: 'Ask your administrator to share reports with you.',
    SEARCH_NO_REPORT_ACTION_MESSAGE: 'Try another word from the report’s name.',
    NO_RECOMMENDATION_TITLE: 'No recommendations',
    NO_RECOMMENDATION_MESSAGE: 'You’re up to date. New recommendations will appear here.',
    SEARCH_TO_SELECT_DCL: 'Type to search',
    SEARCH_DCL_MESSAGE: 'Enter a few letters to see matching choices.',
  },
  notifyPicker: {
    NO_ATTENDEE_FOUND_FOR_ACTION: '“{0}” isn’t available',
    NO_RESULTS: 'The attendees have no contact details for this. Choose another way to notify them.',
    NO_ATTENDEES_FOUND: 'No attendees found',
    NO_SEARCH_RESULTS: 'Check the spelling or try part of the name.',
  },
});
