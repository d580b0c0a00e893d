import type { Context } from '../scene/context.ts';
import { BaseEvent } from './baseEvent.ts';

/** Wraps what comes from the page. All who handle the same event in one drawing get the same object. */
function newEvent(native: Event, context: Context): BaseEvent {
  return context.shareEvent(native, () => new BaseEvent(native));
}

export const DomEventFactory = { newEvent } as const;
