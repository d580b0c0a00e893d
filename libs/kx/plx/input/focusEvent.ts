/*
 * Wraps a native focus event and resolves the element on the other side of the focus change to its
 * displayable.
 */
import type { Displayable } from '../scene/displayable.ts';
import { findOwner } from '../scene/owners.ts';
import { BaseEvent } from './baseEvent.ts';

/** The keyboard comes to a drawing, or leaves it. */
export class ToolkitFocusEvent extends BaseEvent<FocusEvent> {
  static readonly FOCUS = 'focus';
  static readonly FOCUSIN = 'focusin';
  static readonly FOCUSOUT = 'focusout';
  static readonly BLUR = 'blur';

  readonly relatedTarget: Displayable | undefined;

  constructor(native: FocusEvent) {
    super(native);
    // Null, or a target that is no Node, such as a window, skips the lookup.
    this.relatedTarget = native.relatedTarget instanceof Node ? findOwner(native.relatedTarget) : undefined;
  }
}
