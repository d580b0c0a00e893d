import type { Context } from '../scene/context.ts';
import type { Displayable } from '../scene/displayable.ts';
import { findOwner } from '../scene/owners.ts';
import { BaseEvent } from './baseEvent.ts';
import { ToolkitKeyboardEvent } from './keyboard/keyboardEvent.ts';
import { ToolkitMouseEvent } from './pointer/mouseEvent.ts';
import { ToolkitTouchEvent } from './touch/touchEvent.ts';

/** The drawing gains or loses the keyboard focus. */
class ToolkitFocusEvent extends BaseEvent<FocusEvent> {
  static readonly FOCUS = 'focus';
  static readonly FOCUSIN = 'focusin';
  static readonly FOCUSOUT = 'focusout';
  static readonly BLUR = 'blur';

  readonly relatedTarget: Displayable | undefined;

  constructor(native: FocusEvent) {
    super(native);
    this.relatedTarget = native.relatedTarget instanceof Node ? findOwner(native.relatedTarget) : undefined;
  }
}

/** Checks the type, because some browsers without a touch screen lack the class. */
const isByTouch = (native: Event): native is TouchEvent => native.type.startsWith('touch');

function wrap(native: Event): BaseEvent {
  if (native instanceof MouseEvent) return new ToolkitMouseEvent(native);
  return native instanceof FocusEvent ? new ToolkitFocusEvent(native) : new BaseEvent(native);
}

/**
 * Wraps a browser event. All handlers of the same mouse or focus event in a drawing get the same object. For touches
 * and keys, each handler gets its own.
 */
function newEvent(native: Event, context: Context): BaseEvent {
  if (isByTouch(native)) return new ToolkitTouchEvent(native);
  if (native instanceof KeyboardEvent) return new ToolkitKeyboardEvent(native);
  return context.shareEvent(native, () => wrap(native));
}

export const DomEventFactory = { newEvent } as const;
