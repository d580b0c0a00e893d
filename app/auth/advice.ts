/*
 * Turns the error code of a failed sign-in into a translated instruction that can mention the
 * host.
 */
import { Translations } from 'kxs/kxtranslation';
import { VKErrors } from '../vocabulary/index.ts';
import { errorCodeOf } from './signInError.ts';

const advice: Readonly<Record<string, string>> = {
  [VKErrors.INVALID_CREDENTIALS]: 'LOGIN_INVALID_CREDENTIALS',
  [VKErrors.MAX_LOGIN_ATTEMPTS_DONE]: 'LOGIN_INVALID_CREDENTIALS',
  [VKErrors.INVALID_BASIC_AUTH_URL]: 'HOST_INVALID',
  [VKErrors.UNTRUSTED_SERVER_ERROR]: 'HOST_UNTRUSTED',
  NETWORK_OFFLINE: 'OFFLINE_FIRST_LOGIN',
  NETWORK_UNKOWN_ERROR: 'HOST_SILENT',
  'no-answer': 'HOST_SILENT',
};

/** What a failed sign-in tells the user to do. */
export function adviceFor(error: unknown, host: string): string {
  // The code 'no-answer' gives `login.HOST_SILENT`. An error without a code, or with an unlisted
  // one, gives `login.HOST_IN_TROUBLE`.
  return Translations.getTranslatedString(`login.${advice[errorCodeOf(error) ?? ''] ?? 'HOST_IN_TROUBLE'}`, host);
}
