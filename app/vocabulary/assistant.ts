// Constants of the protocol between the assistant and the app.

export const BOT_PICK_ONE = 'pick_one';
/** Also the name of a contextual action that cards in the chat don't offer, like BOT_DELETE. */
export const BOT_CREATE = 'create';
export const BOT_EDIT = 'edit';
export const BOT_DELETE = 'delete';
export const BOT_DID_YOU_MEAN = 'did_you_mean';
export const BOT_PROMPT = 'prompt';
export const BOT_PROMPT_REPEAT = 'prompt_repeat';
/** The phone performs this action and the next three. */
export const BOT_ACTION_CALL = 'CALL';
export const BOT_ACTION_EMAIL = 'EMAIL';
export const BOT_ACTION_SMS = 'SMS';
export const BOT_ACTION_SCAN = 'CARDSCAN';
export const BOT_CONFIRM_CONTEXT = 'confirm_context';
export const BOT_MESSAGE = 'message';
export const BOT_CREATE_FIELD_INPUT = 'create_field_input';
export const BOT_CONFIRM_COMMIT = 'confirm_commit';
export const BOT_CONFIRM_CANCEL = 'confirm_cancel';
export const BOT_CONFIRM_CREATE_AFTER_NO_RESPONSE = 'confirm_commit_create_no_response';
export const BOT_CONFIRM_FOLLOW_UP_TYPE = 'confirm_follow_up_type';
export const BOT_DISPLAY_MESSAGE = 'display_message';
export const BOT_DISPLAY_MESSAGE_CHOOSE = 'choose_one';
export const BOT_DISPLAY_MESSAGE_SUGGESTIONS = 'suggestions';
export const BOT_START_NEW_SEARCH = 'start_new_search';
export const BOT_SELECT_ITEM = 'select_item';
export const BOT_SEARCH_ALL_RESULTS = 'search_all_results';
export const BOT_REQUESTED_FIELD = 'requested_field';
export const BOT_HELP_MESSAGE = 'help_message';
/** This and the next four tell the chat about the outcome of a create or edit that it started. */
export const CREATE_BACK = 'create_back';
export const EDIT_BACK = 'edit_back';
export const CREATE_SAVE = 'create_save';
export const EDIT_SAVE = 'edit_save';
/**
 * The record was created after the user had confirmed it in the chat. Can be accompanied by messages from the server's
 * scripts.
 */
export const CREATE_ISSUED = 'Create issued';
export const AVAILABLE_BOT_LANGUAGES = ['en'] as const;
