// Destinations. The navigation dispatcher turns each into a router state and its parameters.

export const NAVIGATION_ACTION_CREATE = 'navigation-action-create';
export const NAVIGATION_ACTION_RELATED_CREATE = 'navigation-action-related-create';
export const NAVIGATION_ACTION_RELATED_EDIT = 'navigation-action-related-edit';
export const NAVIGATION_ACTION_EDIT = 'navigation-action-edit';
export const NAVIGATION_DUPLICATE_LIST = 'navigation-action-duplicate-list';
export const NAVIGATION_ACTION_PICKER = 'navigation-action-picker';
export const NAVIGATION_ACTION_SUMMARY = 'navigation-action-summary';
export const NAVIGATION_ACTION_SUGGESTION = 'navigation-action-suggestion';
export const NAVIGATION_ACTION_CHILD_LIST = 'navigation-action-child-list';
export const NAVIGATION_ACTION_REPORT_LIST = 'navigation-action-report-list';
export const NAVIGATION_ACTION_RELATED_LIST = 'navigation-action-related-list';
export const NAVIGATION_ACTION_LUMAFACT_LIST = 'navigation-action-lumafact-list';
export const NAVIGATION_ACTION_LUMAFACT_HOMEPAGE_LIST = 'navigation-action-lumafact-homepage-list';
export const NAVIGATION_ACTION_BIREPORT_CHILD_LIST = 'navigation-action-bireport-child-list';
export const NAVIGATION_ACTION_ACTIVITY_STREAM_LIST = 'navigation-action-activity-stream-list';
export const NAVIGATION_ACTION_MENU = 'navigation-action-menu';
export const NAVIGATION_ACTION_SELECTOR = 'navigation-action-selector';
export const NAVIGATION_ACTION_CHILD_DRILLDOWN = 'navigation-action-child-drilldown';
export const NAVIGATION_ACTION_BACK = 'navigation-action-back';
/** For a screen that was left without the dispatcher: only removes the last record from the stack. */
export const NAVIGATION_ACTION_MOCK_BACK = 'navigation-action-mock-back';
/** Not an action, but the key of the record stack in the application cache. */
export const NAVIGATION_ITEM_ROW = 'navigation-item-row';
/** Doesn't navigate, but keeps the parameters until the app resumes. */
export const NAVIGATION_ACTION_APP_PAUSE = 'navigation-action-app-pause';
/** Not an action, but the key of those parameters in the application cache. */
export const NAVIGATION_ACTION_APP_PAUSE_ACTION = 'navigation-action-app-pause-action';
export const NAVIGATION_ACTION_HOME_LIST = 'navigation-action-home_list';
export const NAVIGATION_ACTION_PRIMARY_KEY_SUMMARY = 'navigation-action-primary-key-summary';
export const NAVIGATION_ACTION_PRIMARY_KEY_EDIT = 'navigation-action-primary-key-edit';
export const NAVIGATION_ACTION_BOT = 'navigation-action-bot';
export const NAVIGATION_ACTION_BOT_LIST = 'navigation_action_bot_list';
/** Not an action, but a mark for a create or edit that the assistant started. */
export const NAVIGATION_ACTION_BOT_CREATE = 'navigation-action-bot_create';
export const NAVIGATION_ACTION_SHARE_LIST = 'navigation_action_share_list';
export const NAVIGATION_ACTION_LEAD_EDIT = 'navigation_action_lead_edit';
export const NAVIGATION_ACTION_LOG_EMAIL_CREATE = 'navigation_action_create_conversation_message';
export const NAVIGATION_ACTION_LOG_EMAIL_EDIT = 'navigation_action_edit_conversation_message';
export const NAVIGATION_ACTION_LOG_INTERACTION_EDIT = 'navigation_action_edit_interaction';
export const NAVIGATION_ACTION_SUGGESTIONS_LIST = 'navigation_action_suggestions_list';
/** This and the next aren't actions, but entries in the log of user actions. */
export const NAVIGATION_ACTION_RECOMMENDATIONS_OVERLAY_SELECT = 'navigation_action_recommendations_select_overlay';
export const NAVIGATION_ACTION_RECOMMENDATIONS_OVERLAY_DISMISS =
  'navigation_action_recommendations_select_overlay_cancel';
export const NAVIGATION_ACTION_BIREPORT_DETAIL = 'navigation_action_bireport_detail';
