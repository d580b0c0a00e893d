/*
 * Decides which drawing, title and message the error panel shows for a given state. The view model
 * looks up the element's `type` in the exported map and translates the keys it finds; a state
 * without an entry gives empty texts. The type of valid names is derived from the same table, so
 * the two can't drift apart.
 */
import type { say } from '../../../i18n/errorInfo.ts';
import type { KeyOf } from '../../../i18n/translate.ts';

/** Content of a panel. Its texts are translation keys. */
export interface Panel {
  /** Drawing above the text. Default: a crow on a wire. */
  readonly scene?: 'error' | 'offline';
  /**
   * Without a title, that line stays empty.
   */
  readonly title?: KeyOf<typeof say>;
  /** Property of the element that fills the title's placeholder. */
  readonly titleWith?: 'objectLabelSingular' | 'action';
  /**
   * Is translated with an empty parameter, so a placeholder in this text would not be filled.
   */
  readonly message: KeyOf<typeof say>;
}

/**
 * `satisfies` checks each entry but keeps the literal keys, which an annotation as `Record<string,
 * Panel>` would widen to any string. Keys must match the element's `type` exactly, including the
 * capital letter in "activityStreamnoresults". As an example of `titleWith`, "norecentresults"
 * with the label "Account" gives a title that begins "No Account opened recently".
 */
const panels = {
  nosearchresults: {
    title: 'errorMessages.NO_RESULT_TITLE',
    message: 'errorMessages.NO_SEARCH_RESULT_MESSAGE',
  },
  nosearchlocations: {
    title: 'errorMessages.NO_LOCATION_TITLE',
    message: 'errorMessages.NO_SEARCH_RESULT_MESSAGE',
  },
  noresults: { title: 'errorMessages.NO_RESULT_TITLE', message: 'errorMessages.NO_FILTER_RESULT_MESSAGE' },
  nosearchrecentresults: {
    title: 'errorMessages.NO_SEARCH_RECENT_TITLE',
    message: 'errorMessages.NO_SEARCH_RECENT_RESULT_MESSAGE',
  },
  nosearchrecentlocations: {
    title: 'errorMessages.NO_SEARCH_RECENT_TITLE',
    message: 'errorMessages.NO_SEARCH_RECENT_LOCATION_MESSAGE',
  },
  norecentresults: {
    title: 'errorMessages.NO_RECENT_RESULT_MESSAGE_PRIMARY',
    titleWith: 'objectLabelSingular',
    message: 'errorMessages.NO_RECENT_RESULT_MESSAGE_SECONDARY',
  },
  error: { title: 'errorMessages.ERROR_TITLE', scene: 'error', message: 'errorMessages.NO_ACCESS_MESSAGE' },
  erroroffline: {
    title: 'errorMessages.NO_CONNECTION',
    scene: 'offline',
    message: 'errorMessages.NOT_AVAILABLE_OFFLINE_MESSAGE',
  },
  errorofflinemaps: {
    scene: 'offline',
    title: 'errorMessages.NO_CONNECTION',
    message: 'errorMessages.MAPS_NOT_AVAILABLE_OFFLINE_MESSAGE',
  },
  locationdenied: { title: 'errorMessages.LOCATION_DENIED_ERROR', message: 'errorMessages.NO_LOCATION_ACCESS_MESSAGE' },
  featureobjectsdisabled: {
    title: 'errorMessages.FEATURE_OBJECTS_DISABLED_ERROR',
    message: 'errorMessages.FEATURE_OBJECTS_DISABLED_MESSAGE',
  },
  missinggeolocation: { title: 'errorMessages.MAPS_MISSING_GEO', message: 'errorMessages.MAPS_MISSING_GEO_MESSAGE' },
  bireportlistnoresults: {
    title: 'errorMessages.NO_REPORTS_FOUND',
    message: 'errorMessages.CONTACT_ADMIN_USER_ACTION_MESSAGE',
  },
  activityStreamnoresults: {
    title: 'errorMessages.NO_RESULT_TITLE',
    message: 'errorMessages.NO_FILTER_RESULT_MESSAGE',
  },
  bireportnosearchresults: {
    title: 'errorMessages.NO_REPORTS_FOUND',
    message: 'errorMessages.SEARCH_NO_REPORT_ACTION_MESSAGE',
  },
  notifypickerlistnoresults: {
    title: 'notifyPicker.NO_ATTENDEE_FOUND_FOR_ACTION',
    titleWith: 'action',
    message: 'notifyPicker.NO_RESULTS',
  },
  notifypickernosearchresults: { title: 'notifyPicker.NO_ATTENDEES_FOUND', message: 'notifyPicker.NO_SEARCH_RESULTS' },
  recommendationnoresults: {
    title: 'errorMessages.NO_RECOMMENDATION_TITLE',
    message: 'errorMessages.NO_RECOMMENDATION_MESSAGE',
  },
  dclfiltersearchtoselect: { title: 'errorMessages.SEARCH_TO_SELECT_DCL', message: 'errorMessages.SEARCH_DCL_MESSAGE' },
} satisfies Record<string, Panel>;

export type ErrorInfoType = keyof typeof panels;

/**
 * The keys are widened to `string` because screens may pass states of their own: "loading" finds
 * no entry and shows nothing. Unlike a plain object, a map also finds nothing for inherited names
 * such as "constructor".
 */
export const panelsByType: ReadonlyMap<string, Panel> = new Map(Object.entries(panels));
