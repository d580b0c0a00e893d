import { Constants } from '../vocabulary/index.ts';

/** The company's setting that allows or forbids storing passwords. */
export interface PasswordOption {
  readonly value: typeof Constants.PROFILE_OPTION_YES | typeof Constants.PROFILE_OPTION_NO;
  /**
   * True if the last start of the app detected a change. If the company now forbids storing passwords, the next sign-in
   * must ask for the password.
   */
  readonly hasChanged: boolean;
}

export function parsePasswordOption(text: unknown): PasswordOption | undefined {
  return typeof text === 'string' && text ? JSON.parse(text) : undefined;
}

/** Returns the option to store for the server's setting. Undefined if it's stored already. */
export function updatePasswordOption(
  serverSetting: string | undefined,
  storedOption: PasswordOption | undefined,
): PasswordOption | undefined {
  const value = /^no?$/i.test(serverSetting ?? '') ? Constants.PROFILE_OPTION_NO : Constants.PROFILE_OPTION_YES;
  if (storedOption?.value !== value) return { value, hasChanged: true };
  return storedOption.hasChanged ? { value, hasChanged: false } : undefined;
}
