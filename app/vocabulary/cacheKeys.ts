/*
 * Keys by which screens hand over values in the application cache. Where a comment shows a longer key, its parts are
 * joined by hyphens; "state" is the router-state id of a screen, so each opened screen has entries of its own.
 */

/** Whether the last sign-in went by OAuth. */
export const IS_OAUTH_LOGIN_SUCCESS = 'isOAuthLoginSuccess';
/** picker-selected-item-<state that opened the picker>: what was picked, taken once. */
export const PICKER_SELECTED_ITEM = 'picker-selected-item';
/** What was created from within a picker, taken once. */
export const PICKER_CREATED_ITEM = 'picker-created-item';
/**
 * <picker's state>-picker-created-flow: what the picker shows while a record is created from it. Further keys add
 * -selectedItems, -selectedRows, -rawCollectionOfRows, -filterItems or -associatedFilterItems.
 */
export const PICKER_CREATE_FLOW = 'picker-created-flow';
/** <state>-possible-duplicates-list-flow: true while a create shows possible duplicates. */
export const POSSIBLE_DUPLICATES_FLOW = 'possible-duplicates-list-flow';
/** picker-selected-filter-<object>. */
export const PICKER_SELECTED_FILTER = 'picker-selected-filter';
/** The record that was chosen instead of creating another. */
export const DUPLICATE_SELECTED_ITEM = 'duplicate-selected-item';
/**
 * current-row-<state>: the record that a screen is opened with. Also current-row-child-item-key,
 * parentrow-current-row and current-row-chatbot.
 */
export const CURRENT_ROW = 'current-row';
/** Only behind CURRENT_ROW: the key of a child. */
export const CHILD_ITEM_KEY = 'child-item-key';
/** picker-field-properties-<state>: of the field that is picked for. */
export const PICKER_FIELD_PROPERTIES = 'picker-field-properties';
/** <object>-saved-searches. */
export const SAVED_SEARCHES = 'saved-searches';
/** A link that waits for the bootstrap. */
export const DEEPLINK_KEY = 'deepLink';
/** What the assistant wants of the create or edit screen. */
export const BOT_NAVIGATION_KEY = 'bot_navigation_type';
/** How that ended, for the chat. */
export const BOT_ISSUE_MESSAGE = 'bot_issue_message';
/** Set while a many-to-many create runs. */
export const M2M_CREATE_FLOW = 'm2m-create-flow';
export const M2M_CREATED_ITEM = 'm2m-created-item';
/** The child collection that joins the two records. */
export const M2M_INTERSECTION_NAME = 'm2m-intersection-name';
export const M2M_INTERSECTION_PROPERTIES = 'm2m-intersection-props';
export const CREATED_RECORD_DETAILS = 'created_record_details';
/** A tapped notification that waits for the bootstrap, like the next. */
export const NOTIFICATION_KEY = 'clicked-notification';
export const LOCAL_NOTIFICATION_KEY = 'clicked-local-notification';
/** Whom the user called or wrote to, to log it when the app resumes. */
export const OUTBOUND_RELATED_CONTACT = 'OUTBOUND_CONTACT_ROW';
export const BOT_SELECTED_ITEM = 'bot-selected-item';
/** Addresses of shared files that wait for the bootstrap. */
export const SHARELIST_FILES = 'sharelist_files';
/** Record: the state of each open edit screen to true. */
export const EDIT_VIEW_STATE_IDS = 'edit_view_state_ids';
/** Record: what the server's scripts answered, by state. */
export const SCRIPT_RESPONSE = 'script_response';
/** The list of reports while one of them is open. */
export const BI_REPORT_LIST_ITEMS = 'biReportsListItems';
