import type { Displayable } from '../../scene/displayable.ts';
import { BaseEvent } from '../baseEvent.ts';
import type { ToolkitTouch } from './touch.ts';

type HoverType = 'touchhoverstart' | 'touchhovermove' | 'touchhoverend' | 'touchhoverover' | 'touchhoverout';

/**
 * Event of a finger that hovers over items like a mouse. The native event is the last one that the browser sent for it.
 */
export class ComponentTouchEvent extends BaseEvent<TouchEvent> {
  static readonly TOUCH_HOVER_START_TYPE = 'touchhoverstart';
  static readonly TOUCH_HOVER_MOVE_TYPE = 'touchhovermove';
  static readonly TOUCH_HOVER_END_TYPE = 'touchhoverend';
  static readonly TOUCH_HOVER_OVER_TYPE = 'touchhoverover';
  static readonly TOUCH_HOVER_OUT_TYPE = 'touchhoverout';

  declare readonly type: HoverType;
  readonly touch: ToolkitTouch;
  /** Node under the finger. */
  override readonly target: Displayable | undefined;
  readonly relatedTarget: Displayable | undefined;

  constructor(
    type: HoverType,
    native: TouchEvent,
    touch: ToolkitTouch,
    target: Displayable | undefined,
    relatedTarget?: Displayable,
  ) {
    super(native, type);
    this.touch = touch;
    this.target = target;
    this.relatedTarget = relatedTarget;
  }
}
