// Names in the application definition, and codes of the server, that the app compares or writes.

export const CHILD_NOTE = 'Note';
export const CHILD_NOTES = 'notes';
export const NOTE_PRIVATE = 'PRIVATE';
export const NOTE_INTERNAL = 'INTERNAL';
export const CHILD_ATTACHMENT = 'Attachment';
/** Keys of an entry about the use of an object type. */
export const USAGE_KEY_OBJECT_TYPE = 'objectType';
export const USAGE_KEY_VIEW_NAME = 'viewName';
export const USAGE_KEY_OBJECT_TIMESTAMP = 'timestamp';
/** This saved search and the next exist on every server. */
export const MY_CALLS_TO_LOG_SAVED_SEARCH_ID = '42d890ae-60d9-4a39-8f60-2afe5039a1c1';
export const MY_APPOINTMENTS_SAVED_SEARCH_ID = '19c74777-95ea-4b1a-9dfe-9c108fc15829';
export const NOTIFICATION_STATUS = 'Status';
export const NOTIFICATION_STATUS_READ = 'READ';
export const NOTIFICATION_STATUS_NEW = 'NEW';
/** Slots of a card. */
export const PRIMARY_ITEM = 'primaryItem';
export const SECONDARY_ITEM = 'secondaryItem';
export const DO_NOT_CONTACT_FIELD = 'DoNotContactFlag';
export const DO_NOT_CONTACT_FIELD_LEADCONTACT = 'ContactDoNotContactFlag';
export const DO_NOT_CALL_FIELD = 'DoNotCallFlag';
export const DO_NOT_CALL_FIELD_LEADCONTACT = 'ContactDoNotCallFlag';
export const DO_NOT_EMAIL_FIELD = 'DoNotEmailFlag';
export const DO_NOT_MAIL_FIELD = 'DoNotMailFlag';
export const AROUND_ME_RESOURCES = ['opportunities', 'leads', 'contacts', 'accounts'] as const;
/** In the order in which the nearby map lists them. */
export const AROUND_ME_RESOURCE_PRIORITY = ['opportunities', 'leads', 'contacts', 'accounts'] as const;
export const GEOLOCATION_ATTRIBUTE_ACC_CONT = 'PrimaryAddress.GeoLocation';
export const GEOLOCATION_ATTRIBUTE_LEAD = 'GeoLocation';
export const GEOLOCATION_ATTRIBUTE_OPTY = 'CustomerAccount.PrimaryAddress.GeoLocation';
/** Value of the option "Other" at the end of a list. */
export const OTHER_VALUE_NO_RESULT = 'otherValueNoResult';
/** Object types from the server's older REST services. */
export const PQEBC_OBJECTS = [
  'competitors',
  'resources',
  'products',
  'productGroups',
  'languagesLOV',
  'queues',
  'channels',
] as const;
export const M2M_RELATION = 'M2M';
export const M2M_QUERY = 'm2m';
export const REPORT_CONFIG_RESOURCE_NAME = 'dataVisualizationConfigs';
export const ACTIVITY_STREAM_RESOURCE_NAME = 'activityStream';
/** Name of the query that an object type's list uses. */
export const DEFAULT_QUERY = 'default';
export const RELATION_CREATION_OPTIONS = { CREATE: 'create', PICK: 'pick', CREATE_OR_PICK: 'pickOrCreate' } as const;
export const SHOW = 'show';
export const HIDE = 'hide';
export const RECIPIENT_RESPONSE_CODE = {
  DISMISSED: 'DISMISSED',
  ACTED_ON: 'ACTED_ON',
  VIEWED: 'VIEWED',
  NEW: 'NEW',
} as const;
export const PERSONALIZE = 'Personalize';
/**
 * Home cards that have their own label, "home." followed by the name. All others share "home.ENTITY_VIEW_LIST_LABEL".
 */
export const HOME_PAGE_ENTITY_LIST_WITH_LABELS = [
  'tasks',
  'callsToLog',
  'contacts',
  'opportunities',
  'accounts',
  'partners',
] as const;
export const EMAIL_RECIPIENT_FIELDS = ['To', 'CC', 'BCC'] as const;
export const EMAIL_TO = 'CRV_WQP_TO';
export const EMAIL_CC = 'CRV_WQP_CC';
export const EMAIL_BCC = 'CRV_WQP_BCC';
/** Channel of text messages in the history of calls. */
export const CHANNEL_TEXT_MESSAGE = 'CRV_WQP_SMS';
export const RECOMMENDATIONS_SOURCE_TYPE = {
  SALES_SUGGESTIONS: 'SALES_SUGGESTIONS',
  SALES_INSIGHTS: 'SALES_INSIGHTS',
  NEXT_BEST_ACTION: 'NEXT_BEST_ACTION',
} as const;
