/*
 * Keys in the application cache, through which screens exchange values. If a comment shows a longer key, its parts are
 * joined by hyphens. "state" is the router-state ID of a screen, so each open screen has its own entries.
 */

/** True if the last sign-in used OAuth. */
export const IS_OAUTH_LOGIN_SUCCESS = 'isOAuthLoginSuccess';
/** picker-selected-item-<state that opened the picker>: the picked record. Removed when read. */
export const PICKER_SELECTED_ITEM = 'picker-selected-item';
/** Record that was created from within a picker. Removed when read. */
export const PICKER_CREATED_ITEM = 'picker-created-item';
/**
 * <picker's state>-picker-created-flow: content of the picker while a record is being created from it. Further keys add
 * -selectedItems, -selectedRows, -rawCollectionOfRows, -filterItems or -associatedFilterItems.
 */
export const PICKER_CREATE_FLOW = 'picker-created-flow';
/** <state>-possible-duplicates-list-flow: true while a create form shows possible duplicates. */
export const POSSIBLE_DUPLICATES_FLOW = 'possible-duplicates-list-flow';
/** picker-selected-filter-<object>. */
export const PICKER_SELECTED_FILTER = 'picker-selected-filter';
/** Existing record that the user chose instead of creating a new one. */
export const DUPLICATE_SELECTED_ITEM = 'duplicate-selected-item';
/**
 * current-row-<state>: the record with which a screen is opened. Other keys are current-row-child-item-key,
 * parentrow-current-row and current-row-chatbot.
 */
export const CURRENT_ROW = 'current-row';
/** Key of a child item. Only used as the second part of a key, after CURRENT_ROW. */
export const CHILD_ITEM_KEY = 'child-item-key';
/** picker-field-properties-<state>: properties of the field for which a record is picked. */
export const PICKER_FIELD_PROPERTIES = 'picker-field-properties';
/** <object>-saved-searches. */
export const SAVED_SEARCHES = 'saved-searches';
/** Link that is opened after the bootstrap. */
export const DEEPLINK_KEY = 'deepLink';
/** Request of the assistant to the create or edit screen. */
export const BOT_NAVIGATION_KEY = 'bot_navigation_type';
/** Outcome of that request, for the chat. */
export const BOT_ISSUE_MESSAGE = 'bot_issue_message';
/** Set while a many-to-many relation is being created. */
export const M2M_CREATE_FLOW = 'm2m-create-flow';
export const M2M_CREATED_ITEM = 'm2m-created-item';
/** Child collection that joins the two records. */
export const M2M_INTERSECTION_NAME = 'm2m-intersection-name';
export const M2M_INTERSECTION_PROPERTIES = 'm2m-intersection-props';
export const CREATED_RECORD_DETAILS = 'created_record_details';
/** Tapped notification that is handled after the bootstrap. The next key is the same for local notifications. */
export const NOTIFICATION_KEY = 'clicked-notification';
export const LOCAL_NOTIFICATION_KEY = 'clicked-local-notification';
/** Contact whom the user called or wrote to. It's needed to log the call or message when the app resumes. */
export const OUTBOUND_RELATED_CONTACT = 'OUTBOUND_CONTACT_ROW';
export const BOT_SELECTED_ITEM = 'bot-selected-item';
/** Shared files that are handled after the bootstrap. */
export const SHARELIST_FILES = 'sharelist_files';
/** Record with the router-state ID of each open edit screen as a key, and true as its value. */
export const EDIT_VIEW_STATE_IDS = 'edit_view_state_ids';
/** State of a form that the user will return to, including the results of the server's scripts, by router-state ID. */
export const SCRIPT_RESPONSE = 'script_response';
/** List of reports, while one of them is open. */
export const BI_REPORT_LIST_ITEMS = 'biReportsListItems';
