import { say } from '../i18n/login.ts';
import type { KeyOf } from '../i18n/translate.ts';
import { VKErrors } from '../vocabulary/index.ts';
import { errorCodeOf } from './signInError.ts';

const noResponseCodes = ['NETWORK_UNKOWN_ERROR', 'no-answer'];

/** Whether the server didn't answer at all, as in a dead spot where the phone still reports a connection. */
export const isNoResponseError = (error: unknown): boolean => noResponseCodes.includes(errorCodeOf(error) ?? '');

const messageKeys: Readonly<Record<string, KeyOf<typeof say>>> = {
  [VKErrors.INVALID_CREDENTIALS]: 'login.LOGIN_INVALID_CREDENTIALS',
  [VKErrors.MAX_LOGIN_ATTEMPTS_DONE]: 'login.LOGIN_INVALID_CREDENTIALS',
  [VKErrors.INVALID_BASIC_AUTH_URL]: 'login.HOST_INVALID',
  [VKErrors.UNTRUSTED_SERVER_ERROR]: 'login.HOST_UNTRUSTED',
  [VKErrors.IDM_INTERNAL_ERROR]: 'login.PHONE_FORGOT',
  NETWORK_OFFLINE: 'login.OFFLINE_FIRST_LOGIN',
};

/** Returns a message that tells the user what to do after a failed sign-in. */
export function signInFailureMessage(error: unknown, host: string): string {
  const key = isNoResponseError(error)
    ? 'login.HOST_SILENT'
    : (messageKeys[errorCodeOf(error) ?? ''] ?? 'login.HOST_IN_TROUBLE');
  return say(key, host);
}
