// Settings that a company's device management can provide.

export const EMM_AUTH_TYPE_KEY = 'VKM_AUTH_TYPE';
export const EMM_HOST_KEY = 'VKM_HOST';
/**
 * The one key here without the VKM_ prefix, so the prefix can't be added to all names alike.
 */
export const EMM_MAIL_CLIENT_KEY = 'MAIL_CLIENT';
export const EMM_CLIENT_SECRET_KEY = 'VKM_CLIENT_SECRET';
export const EMM_CLIENT_ID_KEY = 'VKM_CLIENT_ID';
export const EMM_TOPOLGY_URL_KEY = 'VKM_TOPOLGY_URL';
export const EMM_CPQ_SCOPE_KEY = 'VKM_CPQ_SCOPE';
/**
 * The lookup uses the text VKM_DISABLE_COPYPASTE, which differs from the constant's name.
 */
export const EMM_DISABLE_EDIT_ACTIONS = 'VKM_DISABLE_COPYPASTE';
export const EMM_DISABLE_SCREEN_CAPTURE = 'VKM_DISABLE_SCREEN_CAPTURE';
export const EMM_VKM_ACCESS_KEY = 'VKM_ACCESS_KEY';
