import { HandOver } from '../../navigation/handOver.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { EffectsState } from './scriptEffects.ts';

/** State of a form that the next form for the same record needs, in addition to the record. Can be stored as JSON. */
export interface FormState {
  readonly effects: EffectsState;
  /** See `UserEdits`. */
  readonly editsBegan: string | undefined;
  /** Texts that couldn't be parsed, by the path of their field. Missing in older drafts. */
  readonly unreadableTexts?: Readonly<Record<string, string>>;
  /** Values that the user has entered, by the path of their field. Missing in older drafts. */
  readonly enteredValues?: Readonly<Record<string, unknown>>;
  /** Fields that only scripts have filled. Missing in older drafts. */
  readonly scriptedFields?: readonly string[];
  /** True if the end of an appointment was typed as a time that can also mean 12 hours earlier or later. */
  readonly isEndHalfOpen?: boolean;
  /** True if the end of an appointment was typed together with its day. */
  readonly hasEndDay?: boolean;
}

interface ParkedForm extends FormState {
  /** Scripts that are still running and may change the record. */
  readonly running?: Promise<unknown>;
}

/**
 * State of a form that waits while the user is on another screen. Stored next to its record (see `parkedRow`), under
 * the state ID of the screen to which the user returns.
 */
export const parkedForm = new HandOver<ParkedForm>(Constants.SCRIPT_RESPONSE);
