import type { TransitionResult } from './pageNavigation.ts';
import { Signal } from './signal.ts';

/** Dispatched after every navigation of the page, even if it changed nothing. */
export const transitionedToState = new Signal<TransitionResult>();
