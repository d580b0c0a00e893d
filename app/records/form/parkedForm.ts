import { HandOver } from '../../navigation/handOver.ts';
import { Constants } from '../../vocabulary/index.ts';
import type { EffectsState } from './scriptEffects.ts';

/** What a form knows beside its record, as far as the next form for the record has to know it too. Can be kept as JSON. */
export interface FormState {
  readonly effects: EffectsState;
  /** See `UserEdits`. */
  readonly editsBegan: string | undefined;
}

interface ParkedForm extends FormState {
  /** Scripts that may still change the record. */
  readonly running?: Promise<unknown>;
}

/** Left beside the parked record, under the state id of the screen that the user comes back to. */
export const parkedForm = new HandOver<ParkedForm>(Constants.SCRIPT_RESPONSE);
