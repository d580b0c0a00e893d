/*
 * The router shows the screen with the same name as the state. Some states have no screen: they are types in a route
 * definition or in router parameters.
 */

export const ROUTER_STATE_LOGIN = 'login';
export const ROUTER_STATE_ABOUT = 'about';
export const ROUTER_STATE_SETTINGS = 'settings';
export const ROUTER_STATE_LIST = 'list';
/** A type, not a screen: a change made on the summary of a record. */
export const ROUTER_STATE_DETAIL = 'detail';
export const ROUTER_STATE_EDIT = 'edit';
export const ROUTER_STATE_INTERACTION_EDIT = 'interactionEdit';
/** A type, not a screen: the edit screen for a new record. */
export const ROUTER_STATE_CREATE = 'create';
export const ROUTER_STATE_SUMMARY = 'summary';
export const ROUTER_STATE_PICKER = 'picker';
export const ROUTER_STATE_HIER_PICKER = 'hierarchicalPicker';
export const ROUTER_STATE_INTEL_ACTIONS = 'intelActions';
export const ROUTER_STATE_USAGE = 'usage';
export const ROUTER_STATE_RECENT = 'recent';
export const ROUTER_STATE_FAVORITE = 'favorite';
export const ROUTER_STATE_CALENDAR = 'calendar';
/** Lists child items, related records, rows of a report or a home card, suggestions, or results of the assistant. */
export const ROUTER_STATE_CHILD_LIST = 'childList';
export const ROUTER_STATE_CHILD_DETAIL = 'childDetail';
export const ROUTER_STATE_MASTERDETAIL = 'masterDetail';
export const ROUTER_NAVIGATING_TO = 'vk-navigating-to';
export const ROUTER_STATE_GLOBAL_SEARCH = 'globalSearch';
export const ROUTER_STATE_COMMIT = '_commit';
export const ROUTER_STATE_SHARE_LIST = 'shareList';
export const ROUTER_STATE_SHARE_PREVIEW = 'sharePreview';
export const ROUTER_STATE_ATTACHMENT_PREVIEW = 'attachmentPreview';
export const ROUTER_STATE_ATTACHMENT_EDIT = 'attachmentEdit';
export const ROUTER_STATE_LEAD_RETIRE_REJECT_EDIT = 'leadRetireRejectReasonEdit';
export const ROUTER_STATE_NOTE = 'note';
export const ROUTER_STATE_PENDING_SYNC = 'pendingSync';
export const ROUTER_STATE_BOT = 'chatbot';
export const ROUTER_STATE_NOTIFICATIONS = 'notifications';
export const ROUTER_STATE_SALES_SUGGESTIONS = 'salesSuggestions';
export const ROUTER_STATE_LOG_CONVERSATION_MESSAGE = 'conversationMessages';
export const ROUTER_STATE_RECOMMENDATIONS = 'recommendations';
export const ROUTER_STATE_BIREPORT_DETAIL = 'biReportDetail';
