import { Constants } from '../vocabulary/index.ts';

/** Whether the company lets its people keep their password. */
export interface PasswordOption {
  readonly value: typeof Constants.PROFILE_OPTION_YES | typeof Constants.PROFILE_OPTION_NO;
  /** From the start that found it changed until the next one: a sign-in between has to ask once. */
  readonly hasChanged: boolean;
}

export function parsePasswordOption(text: unknown): PasswordOption | undefined {
  return typeof text === 'string' && text ? JSON.parse(text) : undefined;
}

/** What to keep now that the server has spoken. Undefined when that is kept already. */
export function followServer(answer: string | undefined, kept: PasswordOption | undefined): PasswordOption | undefined {
  const value = /^no?$/i.test(answer ?? '') ? Constants.PROFILE_OPTION_NO : Constants.PROFILE_OPTION_YES;
  if (kept?.value !== value) return { value, hasChanged: true };
  return kept.hasChanged ? { value, hasChanged: false } : undefined;
}
