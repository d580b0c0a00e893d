import { Constants } from '../vocabulary/index.ts';

/** The company's setting that allows or forbids storing passwords. */
export interface PasswordOption {
  readonly value: typeof Constants.PROFILE_OPTION_YES | typeof Constants.PROFILE_OPTION_NO;
  /**
   * True from the start that detects a change until the next start. A sign-in in between must ask for the password
   * once.
   */
  readonly hasChanged: boolean;
}

export function parsePasswordOption(text: unknown): PasswordOption | undefined {
  return typeof text === 'string' && text ? JSON.parse(text) : undefined;
}

/** Returns the option to store after the server has answered. Undefined if it's stored already. */
export function updatePasswordOption(
  answer: string | undefined,
  kept: PasswordOption | undefined,
): PasswordOption | undefined {
  const value = /^no?$/i.test(answer ?? '') ? Constants.PROFILE_OPTION_NO : Constants.PROFILE_OPTION_YES;
  if (kept?.value !== value) return { value, hasChanged: true };
  return kept.hasChanged ? { value, hasChanged: false } : undefined;
}
