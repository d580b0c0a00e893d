import type { Displayable } from '../../scene/displayable.ts';
import { findOwner } from '../../scene/owners.ts';
import { BaseEvent } from '../baseEvent.ts';
import { linesOfWheel } from './wheelSteps.ts';

/** Event of a mouse or its wheel, or of native drag and drop. Exported as `MouseEvent`. */
export class ToolkitMouseEvent<Native extends MouseEvent = MouseEvent> extends BaseEvent<Native> {
  static readonly CLICK = 'click';
  static readonly DBLCLICK = 'dblclick';
  static readonly MOUSEOVER = 'mouseover';
  static readonly MOUSEOUT = 'mouseout';
  static readonly MOUSEDOWN = 'mousedown';
  static readonly MOUSEUP = 'mouseup';
  static readonly MOUSEMOVE = 'mousemove';
  static readonly MOUSEWHEEL = 'wheel';
  static readonly RIGHT_CLICK_BUTTON = 2;

  readonly relatedTarget: Displayable | undefined;
  readonly button: number;
  /** Ctrl or Command. */
  readonly ctrlKey: boolean;
  readonly shiftKey: boolean;
  readonly pageX: number;
  readonly pageY: number;
  /** Number of lines. Positive when the user turns the wheel away from them. */
  readonly wheelDelta: number | undefined;
  readonly deltaMode: number | undefined;
  readonly deltaY: number | undefined;

  constructor(native: Native) {
    super(native);
    this.relatedTarget = native.relatedTarget instanceof Node ? findOwner(native.relatedTarget) : undefined;
    this.button = native.button;
    this.ctrlKey = native.ctrlKey || native.metaKey;
    this.shiftKey = native.shiftKey;
    this.pageX = native.pageX;
    this.pageY = native.pageY;
    this.wheelDelta = linesOfWheel(native);
    if (native instanceof WheelEvent) {
      this.deltaMode = native.deltaMode;
      this.deltaY = native.deltaY;
    }
  }
}

export type ToolkitDragEvent = ToolkitMouseEvent<DragEvent>;
