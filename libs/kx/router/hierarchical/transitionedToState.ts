import type { TransitionResult } from './pageNavigation.ts';
import { Signal } from './signal.ts';

/** Called for every navigation of the page, also of those that change nothing. */
export const transitionedToState = new Signal<TransitionResult>();
